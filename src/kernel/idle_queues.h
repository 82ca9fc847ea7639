// Queues of events and timers for a platform that has no event loop of its own. The Java host has
// one, so nothing feeds them here.
//
// The player calls none of this.

#pragma once

#include <cstdint>
#include <optional>

#include "base/memory.h"
#include "kernel/swf_player.h"

struct PlayerHandle;

// ---- Events, first in first out

struct KernelEvent {
    PlayerHandle* target = nullptr;
    HostEvent event;
};
using KernelEventQueue = Vector<KernelEvent>;

void q5w_evtPutEvent(KernelEventQueue& queue, const KernelEvent& event);
std::optional<KernelEvent> q5w_evtGetEvent(KernelEventQueue& queue);

// Takes the first event. Its player gets it when its code is 6000 or more.
void q5w_evtProcessOne(KernelEventQueue& queue);

// ---- Timers, by the tick at which they are due

struct KernelTimer {
    using Callback = void (*)(const KernelTimer& timer);

    PlayerHandle* owner = nullptr;
    int32_t id = 0;
    Callback callback = nullptr;
    void* argument = nullptr;
    uint32_t due = 0;  // of the monotonic clock, which wraps
};
using KernelTimerQueue = Vector<KernelTimer>;

KernelTimer q5w_tmrCreateInfo(PlayerHandle* owner, int32_t id, uint32_t milliseconds,
                              KernelTimer::Callback callback, void* argument);
void q5w_tmrInsertIntoQueue(KernelTimerQueue& queue, const KernelTimer& timer);
const KernelTimer* q5w_tmrFindFromQueue(const KernelTimerQueue& queue, const PlayerHandle* owner,
                                        int32_t id);
void q5w_tmrDeleteFromQueue(KernelTimerQueue& queue, const PlayerHandle* owner, int32_t id);

// Takes out and calls those that are due. Callbacks may change the queue; one that keeps adding
// timers that are due at once does not keep this going.
void q5w_tmrProcess(KernelTimerQueue& queue);
