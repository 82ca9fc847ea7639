// The one context: all that the calls of the library set, and what their draws have made.

#pragma once

#include <cstdint>
#include <new>
#include <type_traits>

#include "base/memory.h"
#include "vg/gl/known_state.h"
#include "vg/gl/matrix_stack.h"
#include "vg/gl/programs.h"
#include "vg/handle_table.h"
#include "vg/image/targets.h"
#include "vg/math/matrices.h"
#include "vg/paint/paint.h"
#include "vg/path/outline.h"
#include "vg/vector_graphics.h"

// In surface pixels, y upwards.
struct ZVGRect {
    float x = 0, y = 0, width = 0, height = 0;
};

struct VGContext {
    VGContext(PlayerHandle* device, int32_t surface_width, int32_t surface_height);
    VGContext(const VGContext&) = delete;
    VGContext& operator=(const VGContext&) = delete;

    PlayerHandle* device;
    int32_t surface_width, surface_height;  // pixels
    bool surface_has_samples = false;
    VGErrorCode error = VG_NO_ERROR;  // the first that nobody has read yet

    // Parameters that draws read.
    int32_t matrix_mode = VG_MATRIX_PATH_USER_TO_SURFACE;
    int32_t blend_mode = VG_BLEND_SRC_OVER;
    int32_t image_mode = VG_DRAW_IMAGE_NORMAL;
    bool scissoring = false;
    Vector<ZVGRect> scissor_rects;
    LineStyle line;
    ZVGColor clear_color;

    // Parameters that are only kept.
    int32_t fill_rule = VG_EVEN_ODD;
    int32_t image_quality = VG_IMAGE_QUALITY_FASTER;
    int32_t rendering_quality = VG_RENDERING_QUALITY_BETTER;
    int32_t pixel_layout = VG_PIXEL_LAYOUT_UNKNOWN;
    int32_t filter_channel_mask = 15;
    bool masking = false;
    bool filter_format_linear = false;
    bool filter_format_premultiplied = false;
    ZVGColor tile_fill_color;

    ZVGMatrix3x3 path_user_to_surface;
    ZVGMatrix3x3 image_user_to_surface;  // the only one that may be projective
    ZVGMatrix3x3 fill_paint_to_user;
    ZVGMatrix3x3 stroke_paint_to_user;

    HandleTable handles;
    VGHandle fill_paint = 0, stroke_paint = 0;  // 0 or live
    ZVGPaint default_paint;

    TargetList targets;
    DrawTarget target;
    MATRIX4f place;  // from the coordinates of the draw at hand to GL's own space
    VGFboId mask = 0;

    MatrixStacks matrix_stacks;
    ProgramTable programs;
    KnownState known;
};

// Null when there is none.
extern VGContext* g_q5_context;

// Whether the pixels that are drawn now have samples.
inline bool draws_samples(const VGContext& context)
{
    return context.surface_has_samples && !context.target.is_offscreen;
}

// Keeps the first error until somebody reads it.
void zvgSetError(VGContext& context, VGErrorCode error);

// What the handle stands for, or null after recording a bad handle.
template <class Object>
Object* find_object(VGContext& context, VGHandle handle)
{
    Object* const object = context.handles.find<Object>(handle);
    if (!object) zvgSetError(context, VG_BAD_HANDLE_ERROR);
    return object;
}

// Does the work of a public function on the context; without one it gives 0.
//
// Lack of memory becomes the context's error and a result of 0. Content that could be made again is
// not freed meanwhile, because paths, paints and images in use would go with it.
template <class Work>
auto in_context(Work work) -> std::invoke_result_t<Work, VGContext&>
{
    using Result = std::invoke_result_t<Work, VGContext&>;
    if (!g_q5_context) return Result();

    const CompactionHold hold;
    try {
        return work(*g_q5_context);
    } catch (const std::bad_alloc&) {
        zvgSetError(*g_q5_context, VG_OUT_OF_MEMORY_ERROR);
        return Result();
    }
}
