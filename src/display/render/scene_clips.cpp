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

SceneClip* find_entry(ActorPool& pool, const Actor& clip)
{
    const auto entry = std::ranges::find_if(
        pool.scene_clips, [&](const SceneClip& each) { return each.clip.get() == &clip; });
    return entry == pool.scene_clips.end() ? nullptr : &*entry;
}

}  // namespace

void set_scene(ActorPool& pool, Actor& clip, J3Scene* scene)
{
    if (scene && !find_entry(pool, clip)) pool.scene_clips.push_back({&clip, clip.movie});
    clip.scene = scene;
    if (clip.removed) return;
    add_dirty_place_of(pool, clip);
    mark_changed(clip, ActorFlag::matrix_changed | ActorFlag::child_changed);
}

void leave_scene_to_movie(ActorPool& pool, const Actor& clip, StageMovie& movie)
{
    if (SceneClip* const entry = find_entry(pool, clip)) {
        entry->movie = Shared<StageMovie>::of(&movie);
    }
}

void end_scenes_of(ActorPool& pool, const StageMovie& movie)
{
    for (const SceneClip& entry : pool.scene_clips) {
        Actor* const clip = entry.clip.get();
        if (clip && clip->scene && entry.movie.get() == &movie) set_scene(pool, *clip, nullptr);
    }
}

void follow_with_scene(ActorPool& pool, Actor& clip) { prepare(pool, clip, SceneStep::none); }

void move_scenes(ActorPool& pool)
{
    std::erase_if(pool.scene_clips, [](const SceneClip& entry) {
        const Actor* const clip = entry.clip.get();
        return !clip || clip->removed || !clip->scene;
    });
    for (SceneClip& entry : pool.scene_clips) {
        Actor& clip = *entry.clip.get();
        const bool has_moved =
            std::exchange(entry.last_step, pool.timeline_passes) == pool.timeline_passes;
        const SceneStep step = has_moved || clip.scene_disabled ? SceneStep::none : SceneStep::next;
        if (prepare(pool, clip, step)) mark_changed(clip, ActorFlag::child_changed);
    }
}
