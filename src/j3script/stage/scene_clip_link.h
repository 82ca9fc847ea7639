// Ties a scene to the clip that shows it.
//
// Either can go first, and another scene can take the clip at any time. So a scene is bound only
// while its clip lives and names this very scene, and each side cuts only its own link.

#pragma once

#include <cstdint>

#include "base/affine_matrix.h"
#include "display/tree/actor_ref.h"

struct ActorPool;
struct J3Scene;

// It belongs to the wrapper of the scene, and ends before the scene does.
class SceneClipLink {
public:
    SceneClipLink(ActorPool& pool, J3Scene& scene);
    ~SceneClipLink();
    SceneClipLink(const SceneClipLink&) = delete;
    SceneClipLink& operator=(const SceneClipLink&) = delete;

    // The clip shows the scene from now on, neither hidden nor disabled.
    void bind(Actor& clip);
    void unbind() noexcept;

    Actor* clip() const;  // null unless it is bound
    bool has_had_clip() const { return clip_.is_set(); }

    // Both do nothing unless it is bound.
    void set_hidden(bool hidden);
    void set_disabled(bool disabled);

    // What scene_view.h remembers of the view.
    uint32_t width = 0, height = 0;  // the last size that was given, in pixels of the clip's parent
    vmatrix axes;                    // whose a to d have last brought that size onto the surface
    bool is_collapsed = false;       // they left it no pixel, which the viewport cannot tell

private:
    void draw_anew(Actor& clip);

    ActorPool& pool_;
    J3Scene& scene_;
    ActorRef clip_;
};

// A scene lives only while its wrapper does, so each has one.
SceneClipLink& link_of(const J3Scene& scene);
