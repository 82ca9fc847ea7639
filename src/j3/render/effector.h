// An effect on the whole picture of a scene.
//
// While effectors play, the scene is drawn into the target of the first. Each one then draws its
// target, through its own program, into that of the next, and the last one to where the scene would
// have gone (effector_chain.h). Water and blur can run through the frames of a sprite sheet.
//
// Whoever changes an effector calls mark_changed.

#pragma once

#include <optional>

#include "j3/math/float_matrix.h"
#include "j3/render/water_ripple.h"
#include "j3/surface/material.h"

enum class J3EffectorType : int32_t {
    none = 0,  // a plain copy
    colour = 1,
    water = 2,
    blur = 3,
    cache = 4,  // shows the last picture again while the world does not change
    depth = 5,  // shows the depth buffer
    ripple = 6,
};

// In pairs of texels, to the right and downwards.
struct J3BlurDirection {
    float x = 0, y = 0;
    bool operator==(const J3BlurDirection&) const = default;
};

struct J3Effector : J3ObjectHeader {
    J3Effector(J3Context& context, J3EffectorType type) : J3ObjectHeader(context), type(type) {}

    const J3EffectorType type;
    int32_t width = 0, height = 0;    // of the view; without a size it takes no part
    std::optional<J3Texture> target;  // made when it is first drawn at that size

    bool is_playing = false;
    bool is_running = false;  // its sheet or ripple moves on; of a cache: it has a picture
    bool loops = false;
    int32_t current_frame = 0, frame_count = 0;
    int32_t elapsed = 0;   // steps since the frame changed
    int32_t interval = 1;  // a frame stays for one step more than this

    // The second picture: the texture of a material, or else a sprite sheet or the ripple's
    // heights.
    Shared<J3Material> material;
    std::optional<J3Texture> sheet;
    int32_t columns = 1, rows = 1;
    bool swaps_uv = false;

    // The size of a pixel of the target, and how far the effect reaches, in texture coordinates.
    // For the colour effect the offsets are the shares of the tinted grey and of the scene's own
    // colour.
    float texel_u = 1, texel_v = 1;
    float offset_x = 0, offset_y = 0;
    std::optional<J3BlurDirection> direction;  // the offsets follow from it, at any size

    VECTOR4f colour = {1, 1, 1, 1};  // of the colour effect
    J3Ripple ripple;                 // of the ripple effect
};

// A new colour effector leaves the picture as it is.
Shared<J3Effector> J3_CreateEffector(J3Context& context, J3EffectorType type);

// The copy has a material of its own and no size.
Shared<J3Effector> J3_CopyEffector(const J3Effector& original,
                                   const std::optional<J3Name>& name = {});

// Tells the size of the view, from which the offsets follow.
void J3_SetEffectorFBO(J3Effector& effector, int32_t width, int32_t height);

// False when it has no size, or GL no target of that size.
bool ensure_effector_target(J3Effector& effector);

// A blur smears along this direction, until it gets a sprite sheet. It loses the one it has.
void set_blur_direction(J3Effector& effector, J3BlurDirection direction);

// ---- Sprite sheets: these do nothing, or answer false, for other types than water and blur

bool takes_sprite_sheet(const J3Effector& effector);

// Tells the layout of the sheet, and gives the offsets their usual size again.
void J3_SetEffectorOffset(J3Effector& effector, int32_t columns, int32_t rows);

// Shows one frame and stays there.
bool J3_SetEffectorCurrentFrame(J3Effector& effector, int32_t frame);

// False at the end of a sheet that does not loop.
bool J3_SetEffectorNextFrame(J3Effector& effector);
bool J3_SetEffectorPrevFrame(J3Effector& effector);

// Whether it has its second picture. A ripple makes its own.
bool J3_IsEffectorResourceLoaded(const J3Effector& effector);
void J3_ReleaseEffectorResource(J3Effector& effector);

// ---- Playing

// Until it is stopped. A sheet of several frames that does not loop also ends by itself.
void J3_PlayEffector(J3Effector& effector, bool loops, int32_t interval);
void J3_StopEffector(J3Effector& effector);

// One step, once a tick. True when the picture has changed.
bool J3_ProcessEffector(J3Effector& effector);

// The world has changed: a cache that loops takes a new picture, and another one stops.
void outdate_cached_picture(J3Effector& effector);

// Whether it plays, and draws also where the scene does not.
bool distorts_view(const J3Effector& effector);

// ---- The player calls none of this

inline void J3_SetEffectorTextureSwapUV(J3Effector& effector, bool swap)
{
    effector.swaps_uv = swap;
}
