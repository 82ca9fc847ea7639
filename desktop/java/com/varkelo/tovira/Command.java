package com.varkelo.tovira;

import android.view.IWindowSession;
import android.view.TvrAdvancedScroller;
import java.util.Arrays;
import java.util.List;
import java.util.function.Consumer;
import java.util.function.Function;
import java.util.regex.Pattern;
import java.util.stream.Collectors;

/** Something to tell the engine before a tick; the first one is 1. Users write them as lines of text. */
record Command(int tick, Consumer<Player> action) {
    /** How a command is written, what it does, and what its words become. */
    private record Kind(String usage, String help, Function<String[], Consumer<Player>> reader) {
        String name() {
            return usage.split(" ")[0];
        }

        boolean takes(int words) {
            int wanted = usage.split(" ").length;
            return usage.endsWith("...") ? words >= wanted - 1 : words == wanted;
        }
    }

    private static final List<Kind> KINDS = List.of(
            new Kind("press X Y", "a finger goes down", words -> touch(Player.FINGER_DOWN, words)),
            new Kind("move X Y", "it moves", words -> touch(Player.FINGER_MOVE, words)),
            new Kind("release X Y", "it lifts", words -> touch(Player.FINGER_UP, words)),
            new Kind("focus WHERE", "first, none, previous or next", words -> {
                int move = choice(words[1], "first", "none", "previous", "next") + 1;
                return player -> player.input(Player.FOCUS, move);
            }),
            new Kind("drop", "drops the input that waits", words -> Player::eventQueueDeleteAll),
            new Kind("var NAME VALUE", "sets a variable", words -> player -> player.setFlashVar(words[1], words[2])),
            new Kind("array NAME A,B", "sets one to an Array",
                    words -> player -> player.setFlashVarEx(words[1], words[2], ',')),
            new Kind("event NAME TEXT...", "sends an extended event", words -> player ->
                    player.sendExtendedEvent(Arrays.copyOfRange(words, 1, words.length), words.length - 1)),
            new Kind("call", "calls the callback \"iconplay\"",
                    words -> player -> System.out.println("externalInterface " + player.externalInterface())),
            new Kind("background R G B ALPHA", "each from 0 to 255", words -> {
                int[] parts = Arrays.stream(words).skip(1).mapToInt(word -> Options.number(word, 0, 255)).toArray();
                return player -> player.setBackgroundColor(parts[0], parts[1], parts[2], parts[3]);
            }),
            new Kind("update MODE", "partial, full, auto or forced", words -> {
                int mode = choice(words[1], "partial", "full", "auto", "forced");
                return player -> player.setFullupdateMode(mode);
            }),
            new Kind("resize W H", "turns or changes the screen", words -> {
                int width = Options.number(words[1], 1, Options.LONGEST_SIDE);
                int height = Options.number(words[2], 1, Options.LONGEST_SIDE);
                return player -> player.resize(width, height);
            }),
            new Kind("3d STATE", "off or on: kept, without effect", words -> {
                int state = choice(words[1], "off", "on");
                return player -> player.support3DView(state);
            }),
            new Kind("eye DEGREES", "the same", words -> {
                float degrees = Float.parseFloat(words[1]);
                return player -> player.set3DEyeAngle(degrees);
            }),
            new Kind("info", "tells of this machine", words -> player -> printInfo()));

    private static final Pattern WORD = Pattern.compile("\"([^\"]*)\"|(\\S+)");

    /** For the next tick. */
    Command(Consumer<Player> action) {
        this(0, action);
    }

    /** From a line such as {@code @5 var title "Good morning"}. Throws IllegalArgumentException. */
    static Command read(String line) {
        try {
            String[] words = WORD.matcher(line).results()
                    .map(word -> word.group(word.group(1) != null ? 1 : 2))
                    .toArray(String[]::new);
            if (words.length == 0 || !words[0].startsWith("@")) return new Command(actionOf(words));
            int tick = Options.number(words[0].substring(1), 1, Integer.MAX_VALUE);
            return new Command(tick, actionOf(Arrays.copyOfRange(words, 1, words.length)));
        } catch (IllegalArgumentException mistake) {
            throw new IllegalArgumentException("'" + line + "': " + mistake.getMessage());
        }
    }

    static String help() {
        return KINDS.stream()
                .map(kind -> "  %-24s%s%n".formatted(kind.usage, kind.help))
                .collect(Collectors.joining());
    }

    private static Consumer<Player> actionOf(String[] words) {
        for (Kind kind : KINDS) {
            if (words.length == 0 || !kind.name().equals(words[0])) continue;
            if (!kind.takes(words.length)) throw new IllegalArgumentException("write " + kind.usage);
            return kind.reader.apply(words);
        }
        throw new IllegalArgumentException("there is no such command");
    }

    private static int choice(String word, String... choices) {
        int place = List.of(choices).indexOf(word);
        if (place < 0) throw new IllegalArgumentException(word + " is none of " + List.of(choices));
        return place;
    }

    /** For gestures a tick counts as a thirtieth of a second, so that they are the same on every machine. */
    private static Consumer<Player> touch(int type, String[] words) {
        int x = Options.number(words[1], 0, Options.LONGEST_SIDE);
        int y = Options.number(words[2], 0, Options.LONGEST_SIDE);
        return player -> player.touch(type, x, y, player.ticks() * 33);
    }

    private static void printInfo() {
        TvrAdvancedScroller view = new TvrAdvancedScroller();
        IWindowSession session = new IWindowSession() {};
        view.attach(session);
        System.out.println("time " + LauncherModel.DateFormatyyyyMMddHHmm(System.currentTimeMillis()));
        System.out.println("memory " + Utilities.getTotalMemory());
        System.out.println("renderer " + TvrSettingHelper.getRendererName());
        System.out.println("session " + (view.nativegetsession() == session ? "found" : "not found"));
    }
}
