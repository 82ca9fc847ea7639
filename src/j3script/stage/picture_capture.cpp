/*
 * Renders a scene or a material into an offscreen target and reads the result back into the pixels
 * of a script bitmap. Both ways share one frame: make the target, lay down the old pixels or the
 * fill colour, draw, read back, and tell the actors that show the bitmap. The order of rows is
 * chosen once per kind and must be the same at the beginning and the end, or kept pixels would
 * turn over.
 */
#include "j3script/stage/picture_capture.h"

#include "display/offscreen/bitmap_drawing.h"
#include "display/offscreen/bitmap_record.h"
#include "display/offscreen/offscreen_target.h"
#include "display/tree/actor_pool.h"
#include "j3/render/material_target.h"
#include "j3script/stage/scene_view.h"

namespace {

// A scene stands upright in its target, as on the screen. The picture of a material has its first
// row at the bottom, just as an image of the vector library has.
enum class FirstRow { top, bottom };

void J3s_BitmapData_DrawBegin(BitmapDataRecord& bitmap, bool keep, FirstRow first_row)
{
    ovgSeti(VG_SCISSORING, 0);
    const bool keeps_pixels = keep && bitmap.modified;
    // The pixels in memory may be newer than the image that is about to be drawn, so they are
    // uploaded first.
    if (keeps_pixels) upload_changed_bitmaps(bitmap.pool);
    if (keeps_pixels && first_row == FirstRow::top) {
        return draw_image_upright(bitmap.image.get(), bitmap.height);
    }

    // The colour holds alpha in the top byte, then red, green and blue, while the clear colour
    // wants red first and alpha last. So 0x80FF0000 becomes 1, 0, 0 and about 0.5.
    const auto channel = [&](int shift) { return float(bitmap.fill_colour >> shift & 0xFF) / 255; };
    const float fill[] = {channel(16), channel(8), channel(0), channel(24)};
    ovgSetfv(VG_CLEAR_COLOR, 4, fill);
    ovgClear(0, 0, bitmap.width, bitmap.height);
    if (!keeps_pixels) return;

    ovgSeti(VG_IMAGE_MODE, VG_DRAW_IMAGE_NORMAL);
    ovgSeti(VG_MATRIX_MODE, VG_MATRIX_IMAGE_USER_TO_SURFACE);
    ovgLoadIdentity();
    ovgDrawImage(bitmap.image.get());
}

void J3s_BitmapData_DrawEnd(BitmapDataRecord& bitmap, FirstRow first_row)
{
    if (first_row == FirstRow::top) {
        read_pixels_upright(bitmap);
    } else {
        ovgReadPixels(bitmap.pixels.data(), bitmap.stride(), VG_sRGBA_8888, 0, 0, bitmap.width,
                      bitmap.height);
    }
    // Marks the pixels as worth keeping, so that a later drawing with keep finds them.
    bitmap.modified = true;
    q5_notifyBitmapDataActorUpdate(bitmap);
}

// Without a target the bitmap is left as it was. Reading back has to happen before the scope ends,
// while drawing still goes into the target.
void capture(BitmapDataRecord& bitmap, bool keep, FirstRow first_row, const auto& draw)
{
    const auto target = make_offscreen_target(bitmap.pool.cache, bitmap.width, bitmap.height);
    if (!target) return;
    const DrawingInto drawing(*target);
    J3s_BitmapData_DrawBegin(bitmap, keep, first_row);
    draw();
    J3s_BitmapData_DrawEnd(bitmap, first_row);
}

// As much of the room as has the proportions of the picture.
void fit_target_to(const J3Texture& picture, int64_t width, int64_t height)
{
    const int64_t across = J3_GetWidth(picture), down = J3_GetHeight(picture);
    if (across < 1 || down < 1) return;
    // A picture of 200 by 100 in a room of 100 by 100 gets 100 by 50: the width would be 200 and
    // is cut to the room, the height follows from the proportions. The lower bound keeps a very
    // thin picture at one pixel.
    set_target_size(int32_t(std::clamp<int64_t>(height * across / down, 1, width)),
                    int32_t(std::clamp<int64_t>(width * down / across, 1, height)));
}

void J3i_Material3D_Render(J3Material& material, J3Side side, int32_t width, int32_t height)
{
    const TargetScope whole_target;
    const GLForScenes lent;
    const J3Texture* const picture = picture_of_side(material, side);
    const bool has_background = material.text && material.text->background_image;
    const J3Texture* const text =
        has_background ? picture_of_side(material, J3Side::back) : nullptr;

    // With a background image the back side holds the text. It is drawn last, over the picture,
    // and so sets the size. When the back side itself is asked for, both pointers are equal and it
    // is drawn once.
    if (text || picture) fit_target_to(text ? *text : *picture, width, height);
    J3_RenderMaterial(material, picture);
    if (text && text != picture) J3_RenderMaterial(material, text);
}

}  // namespace

void capture_scene(BitmapDataRecord& bitmap, J3Scene& scene, bool keep)
{
    capture(bitmap, keep, FirstRow::top,
            [&] { J3i_Scene3D_DrawScene(bitmap.pool, scene, bitmap.width, bitmap.height); });
}

void capture_material(BitmapDataRecord& bitmap, J3Material& material, J3Side side, bool keep)
{
    capture(bitmap, keep, FirstRow::bottom,
            [&] { J3i_Material3D_Render(material, side, bitmap.width, bitmap.height); });
}
