package com.varkelo.tovira;

import java.util.Queue;
import java.util.concurrent.ConcurrentLinkedQueue;
import java.util.concurrent.CountDownLatch;
import java.util.concurrent.TimeUnit;

/** The work of the one thread that talks to the engine: the movie's ticks, and between them what others post. */
final class EngineLoop {
    private final Queue<Command> posted = new ConcurrentLinkedQueue<>();
    private final CountDownLatch rest = new CountDownLatch(1);
    private volatile boolean isToEnd;

    void post(Command command) {
        posted.add(command);
    }

    /** Ends the movie. The engine has to rest when the process ends, so this waits for it, but not for long. */
    void end() {
        isToEnd = true;
        try {
            rest.await(1, TimeUnit.SECONDS);
        } catch (InterruptedException hurry) {
            // The process ends all the same.
        }
    }

    /** Plays an opened movie, and destroys it. False when it has failed; the engine has said why. */
    boolean run(Player player, int ticks, Runnable afterTick) {
        try {
            while (!isToEnd && player.ticks() < ticks) {
                for (int count = posted.size(); count > 0; --count) {
                    Command command = posted.remove();
                    if (command.tick() > player.ticks() + 1) {
                        posted.add(command);
                    } else {
                        command.action().accept(player);
                    }
                }
                player.tick();
                if (!player.wantsTick()) return false;
                afterTick.run();
            }
            return true;
        } finally {
            player.destroy();
            rest.countDown();
        }
    }
}
