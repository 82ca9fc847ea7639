package com.varkelo.tovira;

import android.graphics.Bitmap;
import java.nio.ByteBuffer;
import java.nio.IntBuffer;
import java.nio.file.Path;
import java.util.ArrayList;
import java.util.List;
import java.util.stream.IntStream;

/** The desktop's player, which keeps what tests ask for and never waits. */
public final class TestHost extends Player {
    // One for all, as in an application that plays one movie after the other.
    private static GlSurface surface;

    // The work of the host, which benchmarks take off that of the engine.
    static int calls;
    static double seconds;

    private final List<String[]> commands = new ArrayList<>();
    private int nextDelay;
    private int shownFrames;
    private String reactingCallback = "";
    private String reaction;
    private boolean isReacting;
    private Bitmap bitmap;
    private String drawnText;
    private final Object otherBitmap = new OtherBitmap();
    private final Object alphaBitmap = new AlphaBitmap();

    /** Four pixels of a host that has its own class for them. */
    static class OtherBitmap {
        final IntBuffer pixels = ByteBuffer.allocateDirect(16).asIntBuffer().put(0, new int[] {-1, -1, -1, -1});

        public int getWidth() {
            return 2;
        }

        public int getHeight() {
            return 2;
        }
    }

    /** The same with 8 bits a pixel, as the system can have it. */
    static final class AlphaBitmap extends OtherBitmap {
        public int getRowBytes() {
            return 2;
        }
    }

    public TestHost(int width, int height) {
        super(surfaceOf(width, height));
    }

    private static GlSurface surfaceOf(int width, int height) {
        if (surface == null) {
            surface = new GlSurface(width, height, GlSurface.Edges.HARD);
        } else {
            timed(() -> surface.resize(width, height));
        }
        return surface;
    }

    private static void timed(Runnable work) {
        long start = System.nanoTime();
        work.run();
        ++calls;
        seconds += (System.nanoTime() - start) * 1e-9;
    }

    /** Icons lie beside the movie. */
    @Override
    public void open(String movie, int type) {
        int end = movie.lastIndexOf('/');
        if (end > 0 && movie.chars().allMatch(letter -> letter < 0x80)) {
            pictures = new Pictures(Path.of(movie.substring(0, end)));
        }
        super.open(movie, type);
    }

    /** Another surface, of which the engine is not told. */
    public int changeSurface(int width, int height) {
        surface.resize(width, height);
        return 1;
    }

    /** The number of a new bitmap of one colour, which is unlocked at once. The one before it is gone. */
    public int newBitmap(int width, int height, int colour) {
        bitmap = Bitmap.createBitmap(width, height);
        System.gc();
        bitmap.setPixels(IntStream.generate(() -> colour).limit(width).toArray(), 0, 0, 0, 0, width, height);
        int number = nativeLockBitmap(bitmap);
        nativeUnLockBitmap(bitmap);
        return number;
    }

    /** What one callback does from now on besides its work. A download then fetches nothing. */
    public int react(String callback, String reaction) {
        reactingCallback = callback;
        this.reaction = reaction;
        return 1;
    }

    private void reactTo(String callback) {
        if (isReacting || !callback.equals(reactingCallback)) return;
        isReacting = true;
        switch (reaction) {
            case "destroy" -> destroy();
            case "alpha" -> setBackgroundColorAlpha(100);
            case "blue" -> setBackgroundColor(0, 0, 255, 255);
            case "focus" -> handlePlayerEvent(FOCUS, 1, 0, 0);
            case "text" -> {
                setFlashVar("field.text", "new");
                react("FontDraw", "drawn");
            }
            case "drawn" -> commands.add(new String[] {"drawn", drawnText});
            case "answer" -> {
                setFlashVar("field.text", "new");
                handlePlayerEvent(FOCUS, 1, 0, 0);
            }
            case "all" -> commands.add(new String[] {callback, callAllEntries()});
            default -> commands.add(new String[] {callback});
        }
        isReacting = false;
    }

    /** All that leave the movie playing. */
    private String callAllEntries() {
        Bitmap pixel = Bitmap.createBitmap(1, 1);
        nativeLockBitmap(pixel);
        nativeUnLockBitmap(pixel);
        nativeCheckPixelFromBitmap(pixel);
        int file = fileOpen("movie", 1);
        int[] results = {
            fileRead(file, new byte[1], 1), fileClose(file),
            launch("other", 1, 1), launchwithtype("other", 1, 1, 1), resizeFrame(80, 80),
            setFullupdateMode(0), setFullupdateMode(2), setBackgroundColor(1, 2, 3, 4), setBackgroundColorAlpha(9),
            setFlashVar("text", "a text that is longer than the field is wide"),
            setFlashVar("field.text", "other"), setFlashVar("field.html", "true"),
            setFlashVarEx("list", "a,b", ','), sendExtendedEvent(new String[] {"Name", null}, 2),
            handlePlayerEvent(FOCUS, 1, 0, 0), handlePlayerEvent(FOCUS, 2, 0, 0),
            handlePlayerEvent(FOCUS, 4, 0, 0), eventQueueDeleteAll(),
            handlePlayerEvent(KEY_DOWN, 'A' << 8 | 'a', 0, 0), handlePlayerEvent(COMPOSED_TEXT, 0xB0A1, 0, 0),
            handlePlayerEvent(100, 1, 0, 0), handlePlayerEvent(54, 1, 0, 0),
        };
        if (!reactingCallback.equals("getMouseEventReturn")) handlePlayerEventTime(TOUCH, FINGER_MOVE, 5, 5, 0);
        return "tick " + handlePlayerEvent(TICK, 0, 1, 1) + ", call " + externalInterface() + ", others "
                + (IntStream.of(results).allMatch(result -> result == 1) ? 1 : 0);
    }

    /** The milliseconds that the engine wants to wait; -1 when it does not want a tick. */
    public int nextDelay() {
        return wantsTick() ? nextDelay : -1;
    }

    public int shownFrames() {
        return shownFrames;
    }

    public int[] pixels() {
        return surface.pixels();
    }

    /** Each call's name with its arguments. */
    public String[][] commands() {
        return commands.toArray(new String[0][]);
    }

    @Override
    public void callback_knlSetTimer(int milliseconds) {
        super.callback_knlSetTimer(milliseconds);
        nextDelay = milliseconds;
        reactTo("knlSetTimer");
    }

    @Override
    public void callback_swapbuffer() {
        ++shownFrames;
        reactTo("swapbuffer");
    }

    @Override
    public int callback_GetTimezone() {
        reactTo("GetTimezone");
        return super.callback_GetTimezone();
    }

    @Override
    public void callback_getMouseEventReturn(int code, int x, int y) {
        if ("pointer".equals(reaction)) {
            commands.add(new String[] {code + " " + x + "," + y});
        } else {
            reactTo("getMouseEventReturn");
        }
    }

    @Override
    public int callback_downloadHttpContents(int request, String url, String path) {
        reactTo("downloadHttpContents");
        return reaction != null ? 0 : super.callback_downloadHttpContents(request, url, path);
    }

    /** Without a file the fields stay as a test has set them. */
    @Override
    public void callback_makeIconRawdraw(int number, int mode) {
        reactTo("makeIconRawdraw");
        timed(() -> {
            if (pictures.icon(number) != null) super.callback_makeIconRawdraw(number, mode);
        });
    }

    @Override
    public void callback_GetFont(int size, int style) {
        reactTo("GetFont");
        timed(() -> super.callback_GetFont(size, style));
    }

    @Override
    public void callback_FontDraw(String text, int width, int height) {
        if (!text.equals("as set")) timed(() -> super.callback_FontDraw(text, width, height));
        drawnText = text;
        reactTo("FontDraw");
    }

    /** Tells what was asked for: a row with the number and each character of the name as pixels. */
    @Override
    public Bitmap callback_PictureBitmap(int number, String name) {
        reactTo("PictureBitmap");
        if (name.equals("flat")) return Bitmap.createBitmap(5, 0);
        if (name.isEmpty()) throw new IllegalArgumentException("A test wants to see this exception");
        int width = name.length() + 1;
        Bitmap bitmap = Bitmap.createBitmap(width, 1);
        bitmap.setPixels(new int[] {number}, 0, 1, 0, 0, 1, 1);
        bitmap.setPixels(name.chars().toArray(), 0, width - 1, 1, 0, width - 1, 1);
        return bitmap;
    }

    @Override
    public void callback_FontMeasureText(String text, int limit) {
        if (text.equals("throw")) throw new IllegalArgumentException("A test wants to see this exception");
        timed(() -> super.callback_FontMeasureText(text, limit));
        if (text.equals("negative")) MeasureInfo = new int[] {-1, -1, -1};
        reactTo("FontMeasureText");
    }

    @Override
    public void callback_fscommand2(String command, int count, String[] arguments) {
        String[] call = new String[count + 1];
        call[0] = command;
        System.arraycopy(arguments, 0, call, 1, count);
        commands.add(call);
        reactTo("fscommand2");
    }
}
