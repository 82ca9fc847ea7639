package com.varkelo.tovira;

import java.awt.Dimension;
import java.nio.file.Path;
import java.util.ArrayList;
import java.util.Iterator;
import java.util.List;

/** What the command line asks for. Paths are absolute, because a launch may change the working folder. */
final class Options {
    static final int LONGEST_SIDE = 4096;

    static final String HELP = """
            Usage: play MOVIE [OPTION...]     plays a movie in a window; the mouse is the finger
              --size WIDTHxHEIGHT     of the screen; by default the movie's own
              --frames FOLDER         writes a picture after each tick, and needs no display
              --ticks N               ends after so many ticks; with --frames 50 by default
              --pictures FOLDER       has the host's N.png, icon-N.png and labels icon-N.txt;
                                      by default the folder of the movie
              --type N                the launch type; other than 0 for the engine's own variant
              --verbose               also tells of downloads and of touches that have arrived
              --do '[@TICK] COMMAND'  after the launch, or before that tick
            Commands can also be lines on standard input. "Quotes" keep words together.
            """;

    Path movie;
    Dimension size; // null: the movie's own
    Path frames; // null: a window
    Path pictures;
    int ticks;
    int type;
    boolean verbose;
    final List<Command> commands = new ArrayList<>();

    /** Throws IllegalArgumentException, whose message names the mistake. */
    Options(List<String> arguments) {
        for (Iterator<String> rest = arguments.iterator(); rest.hasNext(); ) {
            String argument = rest.next();
            try {
                read(argument, rest);
            } catch (IllegalArgumentException mistake) {
                throw new IllegalArgumentException(argument + ": " + mistake.getMessage());
            }
        }
        if (movie == null) throw new IllegalArgumentException("No movie is named");
        if (pictures == null) pictures = movie.resolveSibling(".");
        if (ticks == 0) ticks = frames == null ? Integer.MAX_VALUE : 50;
    }

    static int number(String text, int least, int most) {
        long number = text.matches("-?[0-9]{1,18}") ? Long.parseLong(text) : Long.MIN_VALUE;
        if (number >= least && number <= most) return (int) number;
        throw new IllegalArgumentException(text + " is no number from " + least + " to " + most);
    }

    private void read(String argument, Iterator<String> rest) {
        switch (argument) {
            case "--size" -> size = size(value(rest));
            case "--frames" -> frames = path(value(rest));
            case "--ticks" -> ticks = number(value(rest), 1, Integer.MAX_VALUE);
            case "--pictures" -> pictures = path(value(rest));
            case "--type" -> type = number(value(rest), 0, Integer.MAX_VALUE);
            case "--verbose" -> verbose = true;
            case "--do" -> commands.add(Command.read(value(rest)));
            default -> {
                if (argument.startsWith("-")) throw new IllegalArgumentException("there is no such option");
                if (movie != null) throw new IllegalArgumentException("only one movie can play");
                movie = path(argument);
            }
        }
    }

    private static String value(Iterator<String> rest) {
        if (!rest.hasNext()) throw new IllegalArgumentException("its value is missing");
        return rest.next();
    }

    private static Path path(String text) {
        return Path.of(text).toAbsolutePath();
    }

    private static Dimension size(String text) {
        String[] sides = text.split("x", -1);
        if (sides.length != 2) throw new IllegalArgumentException(text + " is not WIDTHxHEIGHT");
        return new Dimension(number(sides[0], 1, LONGEST_SIDE), number(sides[1], 1, LONGEST_SIDE));
    }
}
