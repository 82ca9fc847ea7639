package com.varkelo.tovira;

import java.awt.GraphicsEnvironment;
import java.io.File;
import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.Path;
import javax.imageio.ImageIO;

/** Plays a movie in a window, or writes its pictures where there is no display or none is wanted. */
public final class Play {
    private static final String USAGE =
            "Usage: MOVIE [--size WIDTHxHEIGHT] [--frames FOLDER] [--ticks COUNT]";

    private String movie;
    private int width = 640;
    private int height = 480;
    private String frames;
    private int ticks = 50;

    public static void main(String[] arguments) throws IOException {
        Play play = new Play();
        try {
            play.read(arguments);
        } catch (RuntimeException mistake) {
            System.err.println(USAGE);
            System.exit(2);
        }
        if (play.frames == null && !GraphicsEnvironment.isHeadless()) {
            new PlayerWindow(play.movie, play.width, play.height);
        } else {
            System.exit(play.writeFrames(Path.of(play.frames == null ? "frames" : play.frames)) ? 0 : 1);
        }
    }

    private void read(String[] arguments) {
        for (int i = 0; i < arguments.length; ++i) {
            switch (arguments[i]) {
                case "--frames" -> frames = arguments[++i];
                case "--ticks" -> ticks = Integer.parseInt(arguments[++i]);
                case "--size" -> {
                    String[] size = arguments[++i].split("x");
                    width = Integer.parseInt(size[0]);
                    height = Integer.parseInt(size[1]);
                }
                default -> movie = arguments[i];
            }
        }
        if (movie == null) throw new IllegalArgumentException();
    }

    /** Writes a picture after each tick; false when the movie did not play to the end. */
    private boolean writeFrames(Path folder) throws IOException {
        Files.createDirectories(folder);
        try (GlSurface surface = new GlSurface(width, height)) {
            Player player = new Player(surface);
            player.open(movie);
            int tick = 0;
            while (tick < ticks && player.wantsTick()) {
                player.tick();
                File file = folder.resolve(String.format("%04d.png", ++tick)).toFile();
                ImageIO.write(surface.picture(), "png", file);
            }
            player.destroy();
            System.out.println(tick + " pictures in " + folder);
            return tick == ticks;
        }
    }
}
