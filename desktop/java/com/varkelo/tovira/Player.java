package com.varkelo.tovira;

import android.graphics.Bitmap;
import java.util.Arrays;
import java.util.TimeZone;

/**
 * A movie on a surface. The engine asks for each tick; here the last one asked for is kept until
 * {@link #tick} runs it.
 */
public class Player extends KetuInterface {
    private static final int TICK = 1;
    private static final int NONE = -1;

    private final GlSurface surface;
    private final DeviceText text = new DeviceText();
    private int nextTick = NONE; // milliseconds

    public Player(GlSurface surface) {
        this.surface = surface;
    }

    /** Plays a movie file, whose first picture comes with the next tick. */
    public void open(String movie) {
        launch(movie, surface.width(), surface.height());
        setBackgroundColorAlpha(255);
    }

    /** True when the engine has asked for a tick. It does not when there is no movie to go on with. */
    public boolean wantsTick() {
        return nextTick != NONE;
    }

    /** Waits as long as the engine has asked for, and lets the movie go on. */
    public void tick() {
        tickAfter(nextTick);
    }

    protected void tickAfter(int milliseconds) {
        nextTick = NONE;
        handlePlayerEvent(TICK, milliseconds, 0, 0);
    }

    public void resize(int width, int height) {
        surface.resize(width, height);
        resizeFrame(width, height);
    }

    @Override
    public void callback_knlSetTimer(int milliseconds) {
        nextTick = milliseconds;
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
}
