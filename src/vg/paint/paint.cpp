#include "vg/paint/paint.h"

#include <GLES2/gl2.h>

#include <algorithm>

#include "base/numbers.h"
#include "vg/context.h"
#include "vg/image/image.h"

namespace {

constexpr uint32_t kAllPaintModes = VG_STROKE_PATH | VG_FILL_PATH;

float channel_of(uint32_t color, int32_t shift)
{
    return float((color >> shift) & 0xFF) * 0.003921569f;
}

}  // namespace

ZVGPaint::~ZVGPaint()
{
    if (ramp_texture != 0) glDeleteTextures(1, &ramp_texture);
}

ZVGPaint& current_paint(VGContext& context, VGPaintMode mode)
{
    const VGHandle handle = mode == VG_FILL_PATH ? context.fill_paint : context.stroke_paint;
    ZVGPaint* const paint = context.handles.find<ZVGPaint>(handle);
    return paint ? *paint : context.default_paint;
}

ZVGImage* pattern_image(const VGContext& context, const ZVGPaint& paint)
{
    ZVGImage* const image = context.handles.find<ZVGImage>(paint.pattern);
    return image && image->serial == paint.pattern_serial ? image : nullptr;
}

VGHandle ovgCreatePaint()
{
    return in_context(
        [](VGContext& context) { return context.handles.add(make_owned<ZVGPaint>()); });
}

void ovgDestroyPaint(VGHandle handle)
{
    in_context([&](VGContext& context) {
        if (!find_object<ZVGPaint>(context, handle)) return;
        if (context.fill_paint == handle) context.fill_paint = 0;
        if (context.stroke_paint == handle) context.stroke_paint = 0;
        context.handles.remove(handle);
    });
}

void ovgSetPaint(VGHandle handle, uint32_t paint_modes)
{
    in_context([&](VGContext& context) {
        if (handle != 0 && !find_object<ZVGPaint>(context, handle)) return;
        if (paint_modes > kAllPaintModes) return zvgSetError(context, VG_ILLEGAL_ARGUMENT_ERROR);
        if (paint_modes == 0) return;
        const bool fills = paint_modes & VG_FILL_PATH;
        context.fill_paint = fills ? handle : 0;
        context.stroke_paint = fills ? 0 : handle;
    });
}

void ovgSetColor(VGHandle handle, uint32_t color)
{
    in_context([&](VGContext& context) {
        ZVGPaint* const paint = find_object<ZVGPaint>(context, handle);
        if (!paint) return;
        paint->color = {channel_of(color, 24), channel_of(color, 16), channel_of(color, 8),
                        channel_of(color, 0)};
    });
}

void ovgPaintPattern(VGHandle handle, VGHandle image_handle)
{
    in_context([&](VGContext& context) {
        ZVGPaint* const paint = find_object<ZVGPaint>(context, handle);
        if (!paint) return;
        const ZVGImage* const image = find_object<ZVGImage>(context, image_handle);
        if (!image) return;
        paint->pattern = image_handle;
        paint->pattern_serial = image->serial;
    });
}

void ovgSetColorMatrixZKI(VGHandle handle, int32_t enable, const float* values)
{
    in_context([&](VGContext& context) {
        ZVGPaint* const paint = find_object<ZVGPaint>(context, handle);
        if (!paint) return;
        if (!values) return zvgSetError(context, VG_ILLEGAL_ARGUMENT_ERROR);
        paint->has_color_matrix = enable != 0;
        std::copy_n(values, paint->color_matrix.size(), paint->color_matrix.begin());
    });
}

namespace {

// A channel from 0 to 1 as a byte.
uint32_t byte_of(float channel)
{
    return to_integer<uint32_t>(std::clamp(double(channel), 0.0, 1.0) * 255 + 0.5);
}

}  // namespace

VGHandle ovgGetPaint(uint32_t paint_mode)
{
    return in_context([&](VGContext& context) -> VGHandle {
        if (paint_mode > kAllPaintModes) zvgSetError(context, VG_ILLEGAL_ARGUMENT_ERROR);
        if (paint_mode == 0 || paint_mode > kAllPaintModes) return 0;
        return paint_mode & VG_FILL_PATH ? context.fill_paint : context.stroke_paint;
    });
}

uint32_t ovgGetColor(VGHandle handle)
{
    return in_context([&](VGContext& context) -> uint32_t {
        const ZVGPaint* const paint = find_object<ZVGPaint>(context, handle);
        if (!paint) return 0;
        const ZVGColor& color = paint->color;
        return byte_of(color.red) << 24 | byte_of(color.green) << 16 | byte_of(color.blue) << 8 |
               byte_of(color.alpha);
    });
}

void vgTextureFilterModeZKI(VGHandle handle, int32_t nearest)
{
    in_context([&](VGContext& context) {
        ZVGPaint* const paint = find_object<ZVGPaint>(context, handle);
        if (!paint) return;
        paint->is_nearest_texel = nearest != 0;
        if (!pattern_image(context, *paint)) zvgSetError(context, VG_BAD_HANDLE_ERROR);
    });
}
