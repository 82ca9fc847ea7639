#include "player/stages.h"

#include <algorithm>
#include <new>

namespace {

bool run(SwfPlayer& player, const Stage& stage)
{
    try {
        if (stage.run(player) >= 0) return true;
    } catch (const std::bad_alloc&) {
    }
    q5a_knlReportError(stage.code, stage.text);
    return false;
}

}  // namespace

bool run_stages(SwfPlayer& player, std::span<const Stage> stages)
{
    return std::ranges::all_of(stages, [&](const Stage& stage) { return run(player, stage); });
}
