/*
 * Links a scene to the clip that shows it. The scene points back to its link from construction to
 * destruction, and the clip's own scene pointer decides whether the binding still holds.
 */
#include "j3script/stage/scene_clip_link.h"

#include "display/render/scene_clips.h"
#include "display/tree/actor.h"
#include "j3/scene/world.h"

SceneClipLink::SceneClipLink(ActorPool& pool, J3Scene& scene) : pool_(pool), scene_(scene)
{
    scene.clip = this;
}

SceneClipLink::~SceneClipLink()
{
    unbind();
    scene_.clip = nullptr;
}

void SceneClipLink::bind(Actor& clip)
{
    unbind();
    draw_anew(clip);
    clip_ = &clip;
    clip.scene_disabled = clip.scene_hidden = false;
}

void SceneClipLink::unbind() noexcept
{
    if (Actor* const bound = clip()) set_scene(pool_, *bound, nullptr);
}

Actor* SceneClipLink::clip() const
{
    // A clip that was given another scene since then no longer counts, so unbinding cannot take
    // that other scene away.
    Actor* const clip = clip_.get();
    return clip && clip->scene == &scene_ ? clip : nullptr;
}

void SceneClipLink::set_hidden(bool hidden)
{
    Actor* const bound = clip();
    // Redraws just when the value really changes.
    if (bound && std::exchange(bound->scene_hidden, hidden) != hidden) draw_anew(*bound);
}

void SceneClipLink::set_disabled(bool disabled)
{
    if (Actor* const bound = clip()) bound->scene_disabled = disabled;
}

void SceneClipLink::draw_anew(Actor& clip)
{
    set_scene(pool_, clip, &scene_);
    scene_.world.flags |= kWorldRedrawAll;
}

SceneClipLink& link_of(const J3Scene& scene) { return *static_cast<SceneClipLink*>(scene.clip); }
