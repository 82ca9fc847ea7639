#include "display/text_fields/device_drawing.h"

#include <algorithm>
#include <array>

#include "base/pixel_colour.h"
#include "content/shapes/shape_manager.h"
#include "content/shapes/style_paints.h"
#include "display/render/bounds_update.h"
#include "display/tree/actor_pool.h"
#include "kernel/log.h"
#include "kernel/player_handle.h"
#include "text/device/field_painter.h"

namespace {

int32_t image_format(const TextLooks& looks)
{
    return looks.bytes_per_pixel == 4 ? VG_sRGBA_8888_PRE : VG_A_8;
}

// False when there can be no such image.
bool provide_image(ActorPool& pool, DeviceTextImage& picture, const DeviceTextGeometry& box,
                   const TextLooks& looks)
{
    if (picture.image && picture.width == box.width && picture.height == box.height &&
        picture.bytes_per_pixel == looks.bytes_per_pixel) {
        return true;
    }
    picture = {};
    if (box.width > ovgGeti(VG_MAX_IMAGE_WIDTH) || box.height > ovgGeti(VG_MAX_IMAGE_HEIGHT)) {
        log_line(LogLevel::warning, kLogTag, "A text field of %d x %d pixels is left out",
                 box.width, box.height);
        return false;
    }
    picture.memory = VMemoryShare(pool.cache, uint32_t(box.width), uint32_t(box.height),
                                  uint32_t(looks.bytes_per_pixel));
    picture.image = VectorImage(ovgCreateImage(image_format(looks), box.width, box.height,
                                               VG_IMAGE_QUALITY_NONANTIALIASED));
    picture.width = box.width;
    picture.height = box.height;
    picture.bytes_per_pixel = looks.bytes_per_pixel;
    return bool(picture.image);
}

void q5_actorPoolMakeEditTextDeviceBuffer(ActorPool& pool, Actor& field)
{
    const DeviceTextObject& object = field.device_text->shown();
    DeviceTextImage& picture = field.device_text->picture;
    const DeviceTextGeometry& box = object.geometry;
    const TextLooks looks = looks_of(*field.text_field, object, pool.focused_actor.get() == &field);
    if (picture.looks == looks) return;

    picture.looks.reset();
    ovgGetError();  // whoever left one
    if (provide_image(pool, picture, box, looks)) {
        const int32_t stride = box.width * looks.bytes_per_pixel;
        Vector<uint8_t> pixels(size_t(stride) * size_t(box.height));
        q5a_TextField_Render_make_DeviceTextRenderingBuffer(pool.kernel.kernel, object, looks,
                                                            pixels);
        const int32_t painted = looks.bytes_per_pixel == 4 ? VG_sRGBA_8888 : VG_A_8;
        ovgImageSubData(picture.image.get(), pixels.data(), stride, painted, 0, 0, box.width,
                        box.height);
    }
    if (!vector_library_agreed()) picture = {};
    picture.looks = looks;
}

std::array<float, 20> colour_matrix(const vcolor_transform& transform, const DeviceTextField& text)
{
    std::array<float, 20> matrix = colour_matrix_of(transform);
    // Added alpha shows more of the text, and not what lies around it.
    matrix[15] = std::clamp(matrix[15] + std::exchange(matrix[19], 0.0f), 0.0f, 1.0f);
    if (text.picture.bytes_per_pixel == 4) return matrix;

    // An image of coverage is black, and gets its colour by the additions.
    const uint32_t colour = vis_apply_ct(*text.shown().only_colour, transform);
    for (const int i : {0, 1, 2}) {
        matrix[5 * i] = 0;
        matrix[16 + i] = uint8_t(colour >> (16 - 8 * i)) / 255.0f;
    }
    return matrix;
}

void q5_rendererDrawEditText(const Renderer& renderer, const Actor& field, const vsrect& area)
{
    const vsrect seen = touched_pixels(area);
    const int32_t left = seen.x1 >> 5, top = seen.y1 >> 5;
    const int32_t right = seen.x2 >> 5, bottom = seen.y2 >> 5;
    const int32_t clip[] = {left, renderer.height - 1 - bottom, right - left + 1, bottom - top + 1};

    const DeviceTextField& text = *field.device_text;
    const vmatrix place = place_of_picture(field.world_matrix, text.shown().bounds);
    ovgDrawEditTextZKI(text.picture.image.get(), clip, surface_matrix(renderer, place),
                       colour_matrix(field.world_colour, text),
                       !vcolor_transform_is_identity(field.world_colour),
                       text.picture.bytes_per_pixel);
}

}  // namespace

void q5_actorDrawEditText(ActorPool& pool, Actor& field, const vsrect& area)
{
    q5_actorPoolMakeEditTextDeviceBuffer(pool, field);
    if (!field.device_text->picture.image) return;
    q5_rendererDrawEditText(pool.renderer, field, area);
    vector_library_agreed();
}
