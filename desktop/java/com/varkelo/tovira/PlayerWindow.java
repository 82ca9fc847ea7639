package com.varkelo.tovira;

import java.awt.Dimension;
import java.awt.Graphics;
import java.awt.event.ComponentAdapter;
import java.awt.event.ComponentEvent;
import java.awt.event.KeyAdapter;
import java.awt.event.KeyEvent;
import java.awt.event.MouseAdapter;
import java.awt.event.MouseEvent;
import java.awt.image.BufferedImage;
import java.nio.charset.Charset;
import java.util.Map;
import javax.swing.JFrame;
import javax.swing.JPanel;

/** A movie in a window. The mouse is the finger. */
final class PlayerWindow extends JPanel {
    private static final int KEY_DOWN = 10;
    private static final int KEY_UP = 12;
    private static final int TOUCH = 20;
    private static final int COMPOSED_TEXT = 8000;

    private static final int FINGER_DOWN = 1;
    private static final int FINGER_UP = 2;
    private static final int FINGER_MOVE = 3;

    /** Where Java's number of a key is not the engine's. */
    private static final Map<Integer, Integer> VIRTUAL_KEYS =
            Map.of(KeyEvent.VK_ENTER, 13, KeyEvent.VK_INSERT, 45, KeyEvent.VK_DELETE, 46);

    private final EngineThread engine;
    private volatile BufferedImage picture;

    PlayerWindow(String movie, int width, int height) {
        engine = new EngineThread(() -> open(movie, width, height));
        setPreferredSize(new Dimension(width, height));
        setFocusable(true);
        setFocusTraversalKeysEnabled(false); // the movie gets the tab key
        listen();

        JFrame frame = new JFrame(movie);
        frame.setDefaultCloseOperation(JFrame.EXIT_ON_CLOSE);
        frame.add(this);
        frame.pack();
        frame.setVisible(true);
        engine.start();
        Runtime.getRuntime().addShutdownHook(new Thread(engine::end));
    }

    private Player open(String movie, int width, int height) {
        GlSurface surface = new GlSurface(width, height);
        Player player = new Player(surface) {
            @Override
            public void callback_swapbuffer() {
                picture = surface.picture();
                repaint();
            }
        };
        player.open(movie);
        if (!player.wantsTick()) Runtime.getRuntime().halt(1); // the engine has said why
        return player;
    }

    @Override
    protected void paintComponent(Graphics graphics) {
        super.paintComponent(graphics);
        graphics.drawImage(picture, 0, 0, null);
    }

    private void listen() {
        MouseAdapter mouse = new MouseAdapter() {
            @Override
            public void mousePressed(MouseEvent event) {
                touch(FINGER_DOWN, event);
            }

            @Override
            public void mouseDragged(MouseEvent event) {
                touch(FINGER_MOVE, event);
            }

            @Override
            public void mouseReleased(MouseEvent event) {
                touch(FINGER_UP, event);
            }
        };
        addMouseListener(mouse);
        addMouseMotionListener(mouse);
        addKeyListener(new KeyAdapter() {
            @Override
            public void keyPressed(KeyEvent event) {
                key(KEY_DOWN, event);
            }

            @Override
            public void keyReleased(KeyEvent event) {
                key(KEY_UP, event);
            }

            @Override
            public void keyTyped(KeyEvent event) {
                composedText(event.getKeyChar());
            }
        });
        addComponentListener(new ComponentAdapter() {
            @Override
            public void componentResized(ComponentEvent event) {
                int width = Math.max(1, getWidth());
                int height = Math.max(1, getHeight());
                engine.post(player -> player.resize(width, height));
            }
        });
    }

    private void touch(int type, MouseEvent event) {
        int time = (int) event.getWhen();
        engine.post(player -> player.handlePlayerEventTime(TOUCH, type, event.getX(), event.getY(), time));
    }

    private void key(int code, KeyEvent event) {
        int virtualKey = VIRTUAL_KEYS.getOrDefault(event.getKeyCode(), event.getKeyCode());
        char typed = event.getKeyChar();
        int character = typed == '\n' ? '\r' : typed < 0x80 ? typed : 0;
        engine.post(player -> player.handlePlayerEvent(code, virtualKey << 8 | character, 0, 0));
    }

    /** Characters beyond ASCII come in the Korean code page, two bytes each. */
    private void composedText(char character) {
        byte[] bytes = String.valueOf(character).getBytes(Charset.forName("EUC-KR"));
        if (bytes.length != 2) return;
        int code = (bytes[0] & 0xFF) << 8 | bytes[1] & 0xFF;
        engine.post(player -> player.handlePlayerEvent(COMPOSED_TEXT, code, 0, 0));
    }
}
