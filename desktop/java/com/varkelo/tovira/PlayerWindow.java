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
import java.util.function.Consumer;
import javax.swing.JFrame;
import javax.swing.JPanel;

/** A movie in a window. The mouse is the finger. */
final class PlayerWindow extends JPanel {
    /** Where Java's number of a key is not the engine's: its minus and period are insert and delete there. */
    private static final Map<Integer, Integer> VIRTUAL_KEYS = Map.of(
            KeyEvent.VK_ENTER, 13, KeyEvent.VK_INSERT, 45, KeyEvent.VK_DELETE, 46,
            KeyEvent.VK_MINUS, 189, KeyEvent.VK_PERIOD, 190);

    private final EngineLoop engine;
    private final JFrame frame = new JFrame();
    private volatile BufferedImage picture;

    /** Throws where there is no display. The window opens with its first picture. */
    PlayerWindow(EngineLoop engine, Dimension size, String title) {
        this.engine = engine;
        setPreferredSize(size);
        setFocusable(true);
        setFocusTraversalKeysEnabled(false); // the movie gets the tab key
        listen();
        frame.setTitle(title);
        frame.setDefaultCloseOperation(JFrame.EXIT_ON_CLOSE);
        frame.add(this);
        frame.pack();
    }

    void showPicture(BufferedImage shown) {
        picture = shown;
        repaint();
        if (!frame.isVisible()) frame.setVisible(true);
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
                touch(Player.FINGER_DOWN, event);
            }

            @Override
            public void mouseDragged(MouseEvent event) {
                touch(Player.FINGER_MOVE, event);
            }

            @Override
            public void mouseReleased(MouseEvent event) {
                touch(Player.FINGER_UP, event);
            }
        };
        addMouseListener(mouse);
        addMouseMotionListener(mouse);
        addKeyListener(new KeyAdapter() {
            @Override
            public void keyPressed(KeyEvent event) {
                key(Player.KEY_DOWN, event);
            }

            @Override
            public void keyReleased(KeyEvent event) {
                key(Player.KEY_UP, event);
            }

            @Override
            public void keyTyped(KeyEvent event) {
                composedText(event.getKeyChar());
            }
        });
        addComponentListener(new ComponentAdapter() {
            @Override
            public void componentResized(ComponentEvent event) {
                int width = Math.max(1, Math.min(getWidth(), Options.LONGEST_SIDE));
                int height = Math.max(1, Math.min(getHeight(), Options.LONGEST_SIDE));
                post(player -> player.resize(width, height));
            }
        });
    }

    private void post(Consumer<Player> action) {
        engine.post(new Command(action));
    }

    private void touch(int type, MouseEvent event) {
        int time = (int) event.getWhen();
        post(player -> player.touch(type, event.getX(), event.getY(), time));
    }

    private void key(int code, KeyEvent event) {
        int virtualKey = VIRTUAL_KEYS.getOrDefault(event.getKeyCode(), event.getKeyCode());
        char typed = event.getKeyChar();
        int character = typed == '\n' ? '\r' : typed < 0x80 ? typed : 0;
        post(player -> player.input(code, virtualKey << 8 | character));
    }

    /** Characters beyond ASCII come in the Korean code page, two bytes each. */
    private void composedText(char character) {
        byte[] bytes = String.valueOf(character).getBytes(Charset.forName("EUC-KR"));
        if (bytes.length != 2) return;
        int code = (bytes[0] & 0xFF) << 8 | bytes[1] & 0xFF;
        post(player -> player.input(Player.COMPOSED_TEXT, code));
    }
}
