package com.varkelo.tovira;

import java.util.ArrayDeque;
import java.util.Queue;
import java.util.function.Consumer;
import java.util.function.Supplier;

/** The one thread that talks to the engine: it does what others post, and between that the movie's ticks. */
final class EngineThread extends Thread {
    private final Supplier<Player> opening;
    private final Queue<Consumer<Player>> tasks = new ArrayDeque<>();

    EngineThread(Supplier<Player> opening) {
        super("engine");
        this.opening = opening;
    }

    synchronized void post(Consumer<Player> task) {
        tasks.add(task);
        notify();
    }

    /** Ends the movie. The engine has to rest when the process ends, so this waits for it, but not for long. */
    void end() {
        interrupt();
        try {
            join(1000);
        } catch (InterruptedException hurry) {
            // The process ends all the same.
        }
    }

    @Override
    public void run() {
        Player player = opening.get();
        try {
            while (true) nextTask(player).accept(player);
        } catch (InterruptedException end) {
            player.destroy();
        }
    }

    private synchronized Consumer<Player> nextTask(Player player) throws InterruptedException {
        if (interrupted()) throw new InterruptedException();
        while (tasks.isEmpty() && !player.wantsTick()) wait();
        return tasks.isEmpty() ? Player::tick : tasks.remove();
    }
}
