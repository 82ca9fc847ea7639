package android.graphics;

import java.nio.ByteBuffer;
import java.nio.ByteOrder;
import java.nio.IntBuffer;

/** Stands in for the system's class: pixels of 32 bits that native code can reach. */
public final class Bitmap {
    static {
        System.loadLibrary("jnigraphics");
    }

    private final int width;
    private final int height;
    private final IntBuffer pixels; // read by AndroidBitmap_lockPixels

    private Bitmap(int width, int height) {
        this.width = width;
        this.height = height;
        pixels = ByteBuffer.allocateDirect(width * height * 4).order(ByteOrder.nativeOrder()).asIntBuffer();
    }

    public static Bitmap createBitmap(int width, int height) {
        return new Bitmap(width, height);
    }

    public int getWidth() {
        return width;
    }

    public int getHeight() {
        return height;
    }

    public int getRowBytes() {
        return width * 4;
    }

    public void getPixels(int[] target, int offset, int stride, int x, int y, int width, int height) {
        for (int row = 0; row < height; ++row) {
            pixels.get((y + row) * this.width + x, target, offset + row * stride, width);
        }
    }

    public void setPixels(int[] source, int offset, int stride, int x, int y, int width, int height) {
        for (int row = 0; row < height; ++row) {
            pixels.put((y + row) * this.width + x, source, offset + row * stride, width);
        }
    }
}
