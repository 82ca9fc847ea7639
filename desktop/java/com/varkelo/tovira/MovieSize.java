package com.varkelo.tovira;

import java.awt.Dimension;
import java.io.ByteArrayInputStream;
import java.io.IOException;
import java.io.InputStream;
import java.nio.file.Path;
import java.util.zip.InflaterInputStream;
import javax.imageio.stream.ImageInputStream;
import javax.imageio.stream.MemoryCacheImageInputStream;

/** The size that a movie is made for, from the rectangle behind its file header. */
final class MovieSize {
    private static final int FILE_HEADER = 8; // bytes
    private static final int TWIPS = 20; // in a pixel

    private MovieSize() {}

    /** A usual size for what tells none that a screen can have. The launch will say what is wrong with it. */
    static Dimension of(Path movie) {
        byte[] start = startOf(movie);
        InputStream body = new ByteArrayInputStream(start, FILE_HEADER, start.length);
        if (start[0] == 'C') body = new InflaterInputStream(body);
        try (ImageInputStream bits = new MemoryCacheImageInputStream(body)) {
            int count = (int) bits.readBits(5);
            return new Dimension(side(bits, count), side(bits, count));
        } catch (IOException noSize) {
            return new Dimension(640, 480);
        }
    }

    private static byte[] startOf(Path movie) {
        KetuInterface engine = new KetuInterface();
        byte[] start = new byte[4096];
        int file = engine.fileOpen(movie.toString(), 1);
        engine.fileRead(file, start, start.length);
        engine.fileClose(file);
        return start;
    }

    private static int side(ImageInputStream bits, int count) throws IOException {
        long begin = signed(bits, count);
        long pixels = (signed(bits, count) - begin) / TWIPS;
        if (pixels < 1 || pixels > Options.LONGEST_SIDE) throw new IOException("no size for a screen");
        return (int) pixels;
    }

    private static long signed(ImageInputStream bits, int count) throws IOException {
        return bits.readBits(count) << -count >> -count;
    }
}
