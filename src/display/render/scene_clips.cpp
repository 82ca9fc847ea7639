#include "display/render/scene_clips.h"

#include <algorithm>

#include "display/tree/actor_pool.h"
#include "display/upward_calls.h"

namespace {

// True when the picture has changed.
bool prepare(ActorPool& pool, Actor& clip, SceneStep step)
{
    if (!clip.scene || clip.scene_hidden) return false;
    const std::optional<vsrect> bounds = prepare_scene(pool, clip, step);
    if (!bounds) return false;
    add_dirty_bounds(pool, std::exchange(clip.screen_bounds, *bounds));
    add_dirty_bounds(pool, *bounds);
    return true;
}

}  // namespace

void set_scene(ActorPool& pool, Actor& clip, J3Scene* scene)
{
    if (scene && std::ranges::count(pool.scene_clips, ActorRef(&clip)) == 0) {
        pool.scene_clips.push_back(&clip);
    }
    clip.scene = scene;
    if (clip.removed) return;
    add_dirty_place_of(pool, clip);
    mark_changed(clip, ActorFlag::matrix_changed | ActorFlag::child_changed);
}

void follow_with_scene(ActorPool& pool, Actor& clip) { prepare(pool, clip, SceneStep::none); }

void move_scenes(ActorPool& pool)
{
    const bool is_due =
        std::exchange(pool.scene_passes, pool.timeline_passes) != pool.timeline_passes;
    const SceneStep step = is_due ? SceneStep::next : SceneStep::none;
    std::erase_if(pool.scene_clips, [](const ActorRef& reference) {
        const Actor* const clip = reference.get();
        return !clip || clip->removed || !clip->scene;
    });
    for (const ActorRef& reference : pool.scene_clips) {
        Actor& clip = *reference.get();
        const SceneStep its_step = clip.scene_disabled ? SceneStep::none : step;
        if (prepare(pool, clip, its_step)) mark_changed(clip, ActorFlag::child_changed);
    }
}
