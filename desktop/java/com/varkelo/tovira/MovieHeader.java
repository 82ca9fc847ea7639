package com.varkelo.tovira;

import java.awt.Dimension;
import java.io.ByteArrayInputStream;
import java.io.IOException;
import java.io.InputStream;
import java.nio.charset.StandardCharsets;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.Set;
import java.util.zip.InflaterInputStream;
import javax.imageio.stream.ImageInputStream;
import javax.imageio.stream.MemoryCacheImageInputStream;

/** The beginning of a movie's file: its signature, and behind the file header the size that it is made for. */
final class MovieHeader {
    private static final Set<String> SIGNATURES = Set.of("FWS", "CWS", "KTU", "CTU");
    private static final int FILE_HEADER = 8; // bytes
    private static final int TWIPS = 20; // in a pixel

    private final byte[] start;

    /** Throws IllegalStateException, whose message is for the user, when the file is no movie. */
    MovieHeader(Path movie) {
        if (!Files.exists(movie)) throw new IllegalStateException("There is no file " + movie);
        try (InputStream file = Files.newInputStream(movie)) {
            start = file.readNBytes(4096);
        } catch (IOException failure) {
            throw new IllegalStateException("Unable to read " + movie);
        }
        if (start.length < FILE_HEADER || !SIGNATURES.contains(new String(start, 0, 3, StandardCharsets.ISO_8859_1))) {
            throw new IllegalStateException(movie + " is no movie");
        }
    }

    /** A usual size for a movie that tells none that a screen can have. */
    Dimension size() {
        InputStream body = new ByteArrayInputStream(start, FILE_HEADER, start.length);
        if (start[0] == 'C') body = new InflaterInputStream(body);
        try (ImageInputStream bits = new MemoryCacheImageInputStream(body)) {
            int count = (int) bits.readBits(5);
            return new Dimension(side(bits, count), side(bits, count));
        } catch (IOException noSize) {
            return new Dimension(640, 480);
        }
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
