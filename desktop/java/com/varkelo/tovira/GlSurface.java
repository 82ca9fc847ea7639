package com.varkelo.tovira;

import java.awt.image.BufferedImage;

/** An OpenGL ES surface in memory. It is current on the thread that has made it, and only used there. */
public final class GlSurface implements AutoCloseable {
    static {
        System.loadLibrary("jnigraphics");
    }

    /** Smooth ones take four samples for each pixel. Where the driver has none, edges are hard. */
    public enum Edges { HARD, SMOOTH }

    private final Edges edges;
    private int width;
    private int height;

    /** The first surface decides how the edges of all look. */
    public GlSurface(int width, int height, Edges edges) {
        this.edges = edges;
        resize(width, height);
    }

    /** The picture is lost; everything else that was made with GL stays. */
    public void resize(int width, int height) {
        boolean isMade = makeCurrent(width, height, edges == Edges.SMOOTH);
        if (!isMade) throw new IllegalStateException("There is no OpenGL ES here");
        this.width = width;
        this.height = height;
    }

    public int width() {
        return width;
    }

    public int height() {
        return height;
    }

    /** The pixels as 0xAARRGGBB, the upper row first. */
    public int[] pixels() {
        int[] pixels = new int[width * height];
        readPixels(width, height, pixels);
        return pixels;
    }

    /** The picture as a screen shows it, where what is transparent is black. */
    public BufferedImage picture() {
        BufferedImage picture = new BufferedImage(width, height, BufferedImage.TYPE_INT_RGB);
        picture.getRaster().setDataElements(0, 0, width, height, pixels());
        return picture;
    }

    @Override
    public native void close();

    private static native boolean makeCurrent(int width, int height, boolean smooth);

    private static native void readPixels(int width, int height, int[] pixels);
}
