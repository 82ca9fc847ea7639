package com.varkelo.tovira;

import java.util.ArrayList;
import java.util.List;
import java.util.concurrent.BlockingQueue;
import java.util.concurrent.CountDownLatch;
import java.util.concurrent.LinkedBlockingQueue;
import java.util.concurrent.TimeUnit;

/**
 * The work of the one thread that talks to the engine: the movie's ticks, and between them what others
 * post. The wait for a tick is here and not inside the engine, where no touch could come in.
 */
final class EngineLoop {
    private final BlockingQueue<Command> posted = new LinkedBlockingQueue<>();
    private final CountDownLatch rest = new CountDownLatch(1);
    private volatile boolean isToEnd;

    void post(Command command) {
        posted.add(command);
    }

    /** Ends the movie. The engine has to rest when the process ends, so this waits for it, but not for long. */
    void end() {
        isToEnd = true;
        post(new Command(player -> {})); // ends the wait for a tick
        try {
            rest.await(1, TimeUnit.SECONDS);
        } catch (InterruptedException hurry) {
            // The process ends all the same.
        }
    }

    /** Plays an opened movie, and destroys it. False when it has failed; the engine has said why. */
    boolean run(Player player, int ticks, Runnable afterTick) {
        List<Command> later = new ArrayList<>();
        try {
            while (!isToEnd && player.ticks() < ticks) {
                Command command = nextBeforeTick(player);
                if (command == null) {
                    player.tick();
                    if (!player.wantsTick()) return false;
                    afterTick.run();
                    posted.addAll(later);
                    later.clear();
                } else if (command.tick() > player.ticks() + 1) {
                    later.add(command);
                } else {
                    command.action().accept(player);
                    player.hurry();
                }
            }
        } catch (InterruptedException end) {
            // Whoever interrupts this thread wants the movie to end.
        } finally {
            player.destroy();
            rest.countDown();
        }
        return true;
    }

    /** Waits for a command, or until the next tick is due: then null. */
    private Command nextBeforeTick(Player player) throws InterruptedException {
        if (player.takesInput()) return posted.poll(player.timeToTick(), TimeUnit.NANOSECONDS);
        TimeUnit.NANOSECONDS.sleep(player.timeToTick());
        return null;
    }
}
