package com.varkelo.tovira;

import android.graphics.Bitmap;
import java.awt.image.BufferedImage;
import java.nio.file.Path;
import java.util.Arrays;
import java.util.TimeZone;
import java.util.function.Consumer;

/**
 * A movie on a surface. The engine asks for each tick, and what it asks for last counts. Who calls
 * {@link #tick} does the waiting: inside the engine no touch could come in.
 */
public class Player extends KetuInterface {
    // The codes of events, and the kinds of touches.
    static final int TICK = 1;
    static final int KEY_DOWN = 10;
    static final int KEY_UP = 12;
    static final int TOUCH = 20;
    static final int FOCUS = 7000;
    static final int COMPOSED_TEXT = 8000;
    static final int FINGER_DOWN = 1;
    static final int FINGER_UP = 2;
    static final int FINGER_MOVE = 3;

    private static final int QUIET = 100; // milliseconds between ticks while the movie shows nothing new
    private static final int PLACES_FOR_INPUT = 45;
    private static final int WITH_LABEL = 1;

    Pictures pictures = new Pictures(Path.of("."));
    Consumer<BufferedImage> screen; // gets each picture that is shown
    boolean verbose;

    private final GlSurface surface;
    private final DeviceText text = new DeviceText();
    private int ticks;
    private boolean wantsTick;

    // Nanoseconds
    private long lastTick;
    private long nextTick;
    private long frame;

    // What waits in the engine for the next tick
    private int placesTaken;
    private boolean isMoveLast;

    public Player(GlSurface surface) {
        this.surface = surface;
    }

    /** Plays a movie file, whose first picture comes with the next tick. */
    public void open(String movie, int type) {
        lastTick = System.nanoTime();
        launchwithtype(movie, surface.width(), surface.height(), type);
        setBackgroundColorAlpha(255);
    }

    /** True when the engine has asked for a tick. It does not when there is no movie to go on with. */
    public boolean wantsTick() {
        return wantsTick;
    }

    /** Nanoseconds until the next tick is due. */
    long timeToTick() {
        return nextTick - System.nanoTime();
    }

    /** Brings the next tick of a quiet movie forward to the end of the frame. The frame rate stays as it is. */
    void hurry() {
        nextTick = Math.min(nextTick, lastTick + frame);
    }

    /** Lets the movie go on. */
    public void tick() {
        wantsTick = false;
        placesTaken = 0;
        isMoveLast = false;
        lastTick = System.nanoTime();
        ++ticks;
        handlePlayerEventTime(TICK, 0, 0, 0, 0); // without the wait of handlePlayerEvent
    }

    /** How many it has run. */
    public int ticks() {
        return ticks;
    }

    /** False when the engine might drop the next touch or key, since too many wait for the tick already. */
    boolean takesInput() {
        return placesTaken + 2 <= PLACES_FOR_INPUT;
    }

    /** A finger that goes down takes two places. Moves in a row share one. */
    void touch(int type, int x, int y, int milliseconds) {
        boolean isMove = type == FINGER_MOVE;
        if (!isMove || !isMoveLast) placesTaken += type == FINGER_DOWN ? 2 : 1;
        isMoveLast = isMove;
        handlePlayerEventTime(TOUCH, type, x, y, milliseconds);
    }

    /** A key, a composed character or a move of the focus. */
    void input(int code, int value) {
        ++placesTaken;
        handlePlayerEvent(code, value, 0, 0);
    }

    public void resize(int width, int height) {
        surface.resize(width, height);
        resizeFrame(width, height);
    }

    @Override
    public void callback_knlSetTimer(int milliseconds) {
        nextTick = System.nanoTime() + milliseconds * 1_000_000L;
        if (milliseconds != QUIET) frame = nextTick - lastTick;
        wantsTick = true;
    }

    @Override
    public void callback_swapbuffer() {
        if (screen != null) screen.accept(surface.picture());
    }

    @Override
    public void callback_getMouseEventReturn(int code, int x, int y) {
        if (verbose) System.out.println("pointer " + code + " " + x + " " + y);
    }

    @Override
    public int callback_GetTimezone() {
        return -TimeZone.getDefault().getOffset(System.currentTimeMillis()) / 60000;
    }

    @Override
    public void callback_fscommand2(String command, int count, String[] arguments) {
        System.out.println("fscommand2 " + command + " " + Arrays.toString(arguments));
    }

    @Override
    public int callback_downloadHttpContents(int request, String url, String path) {
        if (verbose) System.out.println("download " + url + " " + path);
        return Downloads.fetch(url, path) ? 1 : 0;
    }

    @Override
    public void callback_GetFont(int size, int style) {
        text.chooseFont(size, style);
    }

    @Override
    public void callback_FontMeasureText(String string, int limit) {
        MeasureInfo = text.measure(string, limit);
    }

    @Override
    public void callback_FontDraw(String string, int width, int height) {
        Bitmap bitmap = text.draw(string, width, height);
        fontbitmap_address = nativeLockBitmap(bitmap);
        fbwidth = bitmap.getWidth();
        nativeUnLockBitmap(bitmap);
    }

    @Override
    public Bitmap callback_PictureBitmap(int number, String name) {
        BufferedImage picture = pictures.picture(number);
        if (picture == null) return null;
        int width = picture.getWidth();
        int height = picture.getHeight();
        Bitmap bitmap = Bitmap.createBitmap(width, height);
        bitmap.setPixels(Pictures.pixelsOf(picture), 0, width, 0, 0, width, height);
        return bitmap;
    }

    /** A label is half as wide again as its icon, which stands in the middle above it. */
    @Override
    public void callback_makeIconRawdraw(int number, int mode) {
        BufferedImage icon = pictures.icon(number);
        viewrect = null;
        if (icon == null) return;
        int width = icon.getWidth();
        int height = icon.getHeight();
        linearicon = Pictures.pixelsOf(icon);
        viewrect = new int[] {width, height};
        if (mode != WITH_LABEL) return;

        BufferedImage label = pictures.label(number, width * 3 / 2);
        int labelWidth = label.getWidth();
        int labelHeight = label.getHeight();
        labelbuffer = Pictures.pixelsOf(label);
        iconrect = new int[] {width, height, (labelWidth - width) / 2, 0};
        labelrect = new int[] {labelWidth, labelHeight, 0, height, labelWidth, labelHeight};
        viewrect = new int[] {labelWidth, height + labelHeight};
    }
}
