#include "kernel/idle_queues.h"

#include <algorithm>

#include "kernel/player_handle.h"
#include "kernel/porting_layer.h"

namespace {

constexpr int32_t kFirstPlayerEvent = 6000;

bool is_later(uint32_t tick, uint32_t other) { return int32_t(tick - other) > 0; }

}  // namespace

void q5w_evtPutEvent(KernelEventQueue& queue, const KernelEvent& event) { queue.push_back(event); }

std::optional<KernelEvent> q5w_evtGetEvent(KernelEventQueue& queue)
{
    if (queue.empty()) return std::nullopt;
    const KernelEvent first = queue.front();
    queue.erase(queue.begin());
    return first;
}

void q5w_evtProcessOne(KernelEventQueue& queue)
{
    const std::optional<KernelEvent> first = q5w_evtGetEvent(queue);
    if (!first || !first->target || int32_t(first->event.code) < kFirstPlayerEvent) return;
    first->target->functions.handle_event(*first->target->player, first->event);
}

KernelTimer q5w_tmrCreateInfo(PlayerHandle* owner, int32_t id, uint32_t milliseconds,
                              KernelTimer::Callback callback, void* argument)
{
    return {owner, id, callback, argument, q5wa_knlGetTick() + milliseconds};
}

void q5w_tmrInsertIntoQueue(KernelTimerQueue& queue, const KernelTimer& timer)
{
    const auto comes_later = [&](const KernelTimer& other) {
        return is_later(other.due, timer.due);
    };
    queue.insert(std::ranges::find_if(queue, comes_later), timer);
}

const KernelTimer* q5w_tmrFindFromQueue(const KernelTimerQueue& queue, const PlayerHandle* owner,
                                        int32_t id)
{
    const auto found = std::ranges::find_if(
        queue, [&](const KernelTimer& timer) { return timer.owner == owner && timer.id == id; });
    return found == queue.end() ? nullptr : &*found;
}

void q5w_tmrDeleteFromQueue(KernelTimerQueue& queue, const PlayerHandle* owner, int32_t id)
{
    const KernelTimer* const timer = q5w_tmrFindFromQueue(queue, owner, id);
    if (timer) queue.erase(queue.begin() + (timer - queue.data()));
}

void q5w_tmrProcess(KernelTimerQueue& queue)
{
    const uint32_t now = q5wa_knlGetTick();
    for (size_t left = queue.size(); left > 0 && !queue.empty(); --left) {
        const KernelTimer timer = queue.front();
        if (is_later(timer.due, now)) return;
        queue.erase(queue.begin());
        timer.callback(timer);
    }
}
