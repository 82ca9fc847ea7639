// Where a scene lies on the surface, and how it gets there. The calls that the display list makes
// are in display/upward_calls.h.
//
// The view begins at the origin of the clip, and its size counts in the clip's parent: the clip's
// own scale and turn do not reach it. The viewport is the box around it, in whole pixels.

#pragma once

#include <cstdint>
#include <optional>

#include "j3/scene/picking.h"
#include "j3/scene/world.h"

struct Actor;
struct ActorPool;

// ---- The stage

// In quarter turns, after the player has turned the stage.
void J3i_RotateFrame(J3Context& context, int32_t orientation);

// Views undo it when the stage is stretched more in one direction.
void J3i_ScaleFrame(J3Context& context, VFIXED x_scale, VFIXED y_scale);

// ---- The view

// Does nothing for a rectangle without an area.
void J3i_Scene3D_SetViewport(J3Scene& scene, const WindowRect& viewport);

// The size in pixels, for a scene with or without a clip. With a side of 0 it keeps the one it has.
void set_view_size(ActorPool& pool, J3Scene& scene, uint32_t width, uint32_t height);

// What the picture shows at a pixel of the clip's parent. Without a clip, at its top left corner.
FrameHit J3i_Scene3D_HitTestPoint2D(const ActorPool& pool, J3Scene& scene, int32_t x, int32_t y);

// ---- Drawing

// Lends GL to the 3D engine while it lives.
class [[nodiscard]] GLForScenes {
public:
    GLForScenes();
    ~GLForScenes();
    GLForScenes(const GLForScenes&) = delete;
    GLForScenes& operator=(const GLForScenes&) = delete;
};

// Draws into the target that is active. After a file was loaded, onLoadInit is queued.
void J3i_Scene3D_Render(const ActorPool& pool, J3Scene& scene,
                        const std::optional<WindowRect>& scissor);

// Moves the scene one step on and draws it into the lower left corner of that target, at this size.
void J3i_Scene3D_DrawScene(const ActorPool& pool, J3Scene& scene, int32_t width, int32_t height);
