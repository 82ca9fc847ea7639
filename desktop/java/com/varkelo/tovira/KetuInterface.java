package com.varkelo.tovira;

import android.graphics.Bitmap;

/**
 * The engine, as Java sees it: what an application calls, what the engine calls, and the fields
 * through which a callback answers.
 *
 * <p>An application extends this class and overrides the callbacks that it serves. All native methods
 * are called on one thread, on which an OpenGL ES surface is current. A callback comes in the middle of
 * the engine's work and may call all of them, but a resize and the end wait until that work is done, and
 * ticks and {@link #externalInterface} are refused. docs/hosting.md tells what else may wait.
 *
 * <p>The engine finds methods and fields by their names and types.
 */
public class KetuInterface {
    static {
        System.loadLibrary("KetuEngine");
    }

    // ---- Life. Movies play one at a time: launch does nothing while one plays.

    /** Plays a movie file on a screen of this size in pixels. */
    public native int launch(String path, int width, int height);

    /**
     * The same for the engine's own variant of movies, whose type is not 0. Their folder becomes the
     * working directory of the process.
     */
    public native int launchwithtype(String path, int width, int height, int type);

    /** Ends the movie. The process should not end before this has returned. */
    public native int destroy();

    // ---- Events

    /**
     * Code 1 is a tick: it waits for {@code a} milliseconds and lets the movie go on. Codes 10 and 12 are
     * keys pressed and released, with {@code a} = virtual key * 256 + character; 7000 moves the focus (1
     * first, 2 none, 3 previous, 4 next); 8000 is a character of composed text in the Korean code page.
     */
    public native int handlePlayerEvent(int code, int a, int b, int c);

    /**
     * Code 20 is a touch: {@code a} is 1 for down, 2 for up and 3 for a move, {@code b} and {@code c} are
     * the point. Scripts get the gesture when the finger lifts.
     */
    public native int handlePlayerEventTime(int code, int a, int b, int c, int milliseconds);

    /** Drops all input that waits for the next tick. */
    public native int eventQueueDeleteAll();

    // ---- Calls into the movie

    /** The first text names the event; its listeners get the others with the next tick. */
    public native int sendExtendedEvent(String[] texts, int count);

    public native int setFlashVar(String name, String value);

    /** A separator other than 0 splits the value into an Array. */
    public native int setFlashVarEx(String name, String value, int separator);

    /** Calls the function that scripts offer as "iconplay": 1, or 0 without one. */
    public native int externalInterface();

    // ---- The screen

    public native int resizeFrame(int width, int height);

    /** 0 draws only what has changed, 1 all of the screen, 2 chooses by the surface, 3 forces all. */
    public native int setFullupdateMode(int mode);

    public native int setBackgroundColor(int red, int green, int blue, int alpha);

    /** The background is transparent until this is called. */
    public native int setBackgroundColorAlpha(int alpha);

    public native int support3DView(int on);

    public native int set3DEyeAngle(float degrees);

    // ---- Files and bitmaps

    /** Mode 1 reads, 2 writes. The result is a number for the file, or 0. */
    public native int fileOpen(String path, int mode);

    public native int fileRead(int file, byte[] target, int size);

    public native int fileWrite(int file, byte[] source, int size);

    public native int fileClose(int file);

    /** What a field with the address of pixels takes; 0 when there are none. */
    public native int nativeLockBitmap(Bitmap bitmap);

    public native int nativeUnLockBitmap(Bitmap bitmap);

    public native int nativeCheckPixelFromBitmap(Bitmap bitmap);

    // ---- Figures that this engine does not keep: -1

    public native int getDebugUsedMem();

    public native int getDebugUsedAdapterMem();

    public native int getDebugUsedTexMem();

    public native int getDebugUsedJ3TexMem();

    // ---- Callbacks

    /** The engine wants its next tick after so many milliseconds. */
    public void callback_knlSetTimer(int milliseconds) {}

    /** A picture was shown. */
    public void callback_swapbuffer() {}

    /** The minutes that turn local time into UTC. */
    public int callback_GetTimezone() {
        return 0;
    }

    /** A script has called fscommand2. */
    public void callback_fscommand2(String command, int count, String[] arguments) {}

    public void callback_getMouseEventReturn(int code, int x, int y) {}

    /** Chooses a font for the next two: its size in pixels, and 1 italic + 2 bold + 4 underlined. */
    public void callback_GetFont(int size, int style) {}

    /** Fills {@link #MeasureInfo}. */
    public void callback_FontMeasureText(String text, int limit) {}

    /** Draws text into {@link #fontbitmap_address}. */
    public void callback_FontDraw(String text, int width, int height) {}

    /** Puts the file of a URL at a path before it returns. */
    public int callback_downloadHttpContents(int request, String url, String path) {
        return 0;
    }

    /** A picture that scripts have asked for, or null. */
    public Bitmap callback_PictureBitmap(int number, String name) {
        return null;
    }

    /** Fills the icon's fields: mode 0 is the icon alone, mode 1 the icon with its label. */
    public void callback_makeIconRawdraw(int number, int mode) {}

    // ---- Answers of the callbacks

    /** The level of the Android system. Above 7, pixels are given by their address. */
    public int version_sdk = 8;

    /** How many characters fit into the limit, their width and their height in pixels. */
    public int[] MeasureInfo;

    /** A locked bitmap with the text, whose alpha counts, and the pixels in its rows. */
    public int fontbitmap_address;
    public int fbwidth;

    /** The text's pixels, up to level 7. */
    public int[] fontbuffer;

    /** The pixels of the icon and of its label. */
    public int[] linearicon;
    public int[] labelbuffer;

    /** The same as locked bitmaps, for premultiplied pixels above level 7. */
    public int mIconbitmap_32bit;
    public int mFontBitmap_address;

    /** Width and height of the icon's picture. */
    public int[] viewrect;

    /** Width, height, x and y in the picture; for the label also the pixels in its rows and its rows. */
    public int[] iconrect;
    public int[] labelrect;

    /** 1 when pixels are premultiplied; 1 when a locked icon has the byte order red, green, blue, alpha. */
    public int premultiplied_enable;
    public int skbitmap_rgba_or_not;
}
