package com.varkelo.tovira;

import android.graphics.Bitmap;
import java.util.ArrayList;
import java.util.List;

/** The desktop's player, which keeps what tests ask for and never waits. */
public final class TestHost extends Player {
    // One for all, as in an application that plays one movie after the other.
    private static GlSurface surface;

    private final List<String[]> commands = new ArrayList<>();
    private int nextDelay;
    private int shownFrames;

    public TestHost(int width, int height) {
        super(surfaceOf(width, height));
    }

    private static GlSurface surfaceOf(int width, int height) {
        if (surface == null) {
            surface = new GlSurface(width, height);
        } else {
            surface.resize(width, height);
        }
        return surface;
    }

    public void tickAtOnce() {
        tickAfter(0);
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
    }

    @Override
    public void callback_swapbuffer() {
        ++shownFrames;
    }

    /** Tells what was asked for: a row with the number and each character of the name as pixels. */
    @Override
    public Bitmap callback_PictureBitmap(int number, String name) {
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
        super.callback_FontMeasureText(text, limit);
        if (text.equals("negative")) MeasureInfo = new int[] {-1, -1, -1};
    }

    @Override
    public void callback_fscommand2(String command, int count, String[] arguments) {
        String[] call = new String[count + 1];
        call[0] = command;
        System.arraycopy(arguments, 0, call, 1, count);
        commands.add(call);
        if (command.equals("destroy")) destroy();
    }
}
