package com.varkelo.tovira;

import java.awt.AWTError;
import java.awt.Dimension;
import java.awt.HeadlessException;
import java.io.BufferedReader;
import java.io.IOException;
import java.io.InputStreamReader;
import java.io.OutputStream;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.List;
import javax.imageio.ImageIO;

/**
 * Plays a movie in a window, or writes its pictures. What goes wrong is told in one line, and ends the
 * process with 2 for a mistake in the command line and 1 for all else.
 */
public final class Play {
    private final Options options;
    private final EngineLoop engine = new EngineLoop();

    private Play(Options options) {
        this.options = options;
    }

    public static void main(String[] arguments) {
        System.exit(exitCodeOf(List.of(arguments)));
    }

    private static int exitCodeOf(List<String> arguments) {
        if (arguments.contains("--help")) {
            System.out.print(Options.HELP + Command.help());
            return 0;
        }
        try {
            return new Play(new Options(arguments)).play() ? 0 : 1;
        } catch (IllegalArgumentException mistake) {
            System.err.println(mistake.getMessage() + " (see --help)");
            return 2;
        } catch (HeadlessException | AWTError noDisplay) {
            System.err.println("There is no display for a window; --frames FOLDER writes pictures instead");
            return 1;
        } catch (IllegalStateException failure) {
            System.err.println(failure.getMessage());
            return 1;
        }
    }

    /** False when the movie did not start or has failed. */
    private boolean play() {
        if (options.frames != null) System.setProperty("java.awt.headless", "true");
        MovieHeader movie = new MovieHeader(options.movie);
        Dimension size = options.size != null ? options.size : movie.size();
        PlayerWindow window = options.frames != null ? null
                : new PlayerWindow(engine, size, options.movie.getFileName().toString());

        GlSurface surface = new GlSurface(size.width, size.height, GlSurface.Edges.SMOOTH);
        Player player = new Player(surface);
        player.pictures = new Pictures(options.pictures);
        player.verbose = options.verbose;
        player.open(options.movie.toString(), options.type);
        if (!player.wantsTick()) return false;

        options.commands.forEach(engine::post);
        Thread reader = new Thread(this::readCommands, "commands");
        reader.setDaemon(true);
        reader.start();
        Runtime.getRuntime().addShutdownHook(new Thread(engine::end));

        if (window != null) {
            player.screen = window::showPicture; // not earlier: the launch shows a transparent picture
            return engine.run(player, options.ticks, () -> {});
        }
        if (!engine.run(player, options.ticks, () -> writePicture(surface, player.ticks()))) return false;
        System.out.println(player.ticks() + " pictures in " + options.frames);
        return true;
    }

    private void writePicture(GlSurface surface, int tick) {
        try {
            Path file = Files.createDirectories(options.frames).resolve("%04d.png".formatted(tick));
            try (OutputStream output = Files.newOutputStream(file)) {
                ImageIO.write(surface.picture(), "png", output);
            }
        } catch (IOException failure) {
            throw new IllegalStateException("Unable to write pictures into " + options.frames);
        }
    }

    private void readCommands() {
        try (BufferedReader input = new BufferedReader(new InputStreamReader(System.in))) {
            for (String line = input.readLine(); line != null; line = input.readLine()) {
                try {
                    if (!line.isBlank()) engine.post(Command.read(line));
                } catch (IllegalArgumentException mistake) {
                    System.err.println(mistake.getMessage());
                }
            }
        } catch (IOException noInput) {
            // The movie plays without.
        }
    }
}
