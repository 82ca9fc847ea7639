// The methods of Material3D that give it pictures, and the one that reads them. When a picture
// cannot be had they give false, and the material keeps the one it has.

#include <cstdio>

#include "display/offscreen/attached_bitmaps.h"
#include "display/offscreen/bitmap_record.h"
#include "display/tree/actor.h"
#include "j3/files/texture_loader.h"
#include "j3script/classes/material3d.h"
#include "j3script/stage/picture_capture.h"
#include "j3script/stage/texture_capture.h"
#include "script/clip_methods/clip_drawing_methods.h"
#include "script/lookup/target_paths.h"
#include "script/lookup/transform_objects.h"

namespace {

using Slot = std::optional<J3Texture>;

// For a texture that has no file.
String made_up_name(const char* kind)
{
    // One count serves every kind, so no two kinds get the same number. It is raised before use:
    // the first screen copy is named "||PREDEFINED_J3_SCREEN_0000000001". The fixed parts take 27
    // characters, so a kind may have up to 36. With a longer one snprintf would cut the end, and
    // that is where the number stands.
    static int32_t count = 0;
    char name[64];
    std::snprintf(name, sizeof name, "||PREDEFINED_J3_%s_%010d", kind, ++count);
    return name;
}

// The common end of the setters here. The slot has to belong to the same material, as that is the
// one marked.
bool fill_slot(J3Material& material, Slot& slot, Slot texture)
{
    // Leaving before the assignment is what keeps the old picture, and an attempt that failed
    // marks nothing either.
    if (!texture) return false;
    slot = std::move(texture);
    mark_changed(material);
    return true;
}

// ---- From files

bool J3i_Material3D_LoadFile(J3Material& material, CallArguments& arguments)
{
    // Each read takes the next argument, so the reads stand in statements of their own. Inside one
    // call C++ would leave their order open.
    const auto path = arguments.text();
    const auto use = arguments.is_true() ? J3TextureUse::lazy_picture : J3TextureUse::picture;
    return path && fill_slot(material, material.texture,
                             J3_CreateTextureFromPath(material.context, *path, use));
}

bool J3i_Material3D_LoadBacksideFile(J3Material& material, CallArguments& arguments)
{
    const auto path = arguments.text();
    return path && fill_slot(material, material.backside_texture,
                             J3_CreateTextureFromPath(material.context, *path));
}

ScriptValue J3i_Material3D_LoadAlphaMapFile(J3Material& material, CallArguments& arguments)
{
    const auto path = arguments.text();
    if (!path) return {};
    // Only the number 0 asks for a mask. Any other, such as 1 or -1, loads the file as an ordinary
    // picture, though it still goes into the mask's slot.
    const auto use = arguments.integer() == 0 ? J3TextureUse::mask : J3TextureUse::picture;
    return fill_slot(material, material.mask_texture,
                     J3_CreateTextureFromPath(material.context, *path, use));
}

bool J3i_Material3D_LoadCubeMapFile(J3Material& material, CallArguments& arguments)
{
    std::array<std::string_view, 6> faces;
    // A path that is missing becomes an empty one here, so that the loop takes six arguments in
    // any case. The question whether they ran out is left to the next statement.
    for (std::string_view& face : faces) face = arguments.text().value_or("");
    // Asked after the six reads, so five paths are refused before a file is touched. The cube map
    // goes into the slot that loadFile fills, and takes the place of a flat picture there.
    return !arguments.has_ended() &&
           fill_slot(material, material.texture, J3_CreateCubeMapFromPath(material.context, faces));
}

// ---- From the player

bool J3i_Material3D_AttachBitmap(J3Material& material, CallArguments& arguments)
{
    // An argument that is no bitmap comes back as an empty texture, which fill_slot turns into
    // false.
    return fill_slot(material, material.texture, texture_of_bitmap(arguments, "BITMAPDATA"));
}

bool J3i_Material3D_AttachBacksideBitmap(J3Material& material, CallArguments& arguments)
{
    return fill_slot(material, material.backside_texture,
                     texture_of_bitmap(arguments, "BITMAPDATA_B"));
}

bool J3i_Material3D_AttachColor(J3Material& material, CallArguments& arguments)
{
    // The mask keeps a number that is too large out of the byte for alpha: 0x1FF0000 becomes
    // 0xFF0000. With an alpha of 255, also used when none is given, the whole is 0xFFFF0000.
    const uint32_t rgb = arguments.natural(0xFFFFFF) & 0xFFFFFF;
    change(material, material.colour, colour_of_argb(arguments.natural(255) << 24 | rgb));
    // This has to come before the resets, for after them both slots are empty and the test could
    // not tell that a picture went away. The mask texture is left as it is.
    if (material.texture || material.backside_texture) mark_changed(material);
    material.texture.reset();
    material.backside_texture.reset();
    return true;
}

// As the last draw has left it.
bool J3i_Material3D_AttachScreen(J3Material& material, CallArguments& arguments)
{
    // With no area to copy, the screen is not read at all.
    const std::optional<WindowRect> area = area_of_screen(arguments, NegativeSize::is_empty);
    if (!area) return false;
    Slot copy = J3_CreateTextureFromScreen(material.context, J3PixelFormat::rgb, area->x, area->y,
                                           area->width, area->height, made_up_name("SCREEN"));
    // OpenGL counts the rows of the screen from the bottom, so the copy is turned over. It must be
    // done while the texture is still here, before it moves into the slot.
    if (copy) J3_SetTextureFlipV(*copy);
    return fill_slot(material, material.texture, std::move(copy));
}

// ---- Drawing into it, and reading it

ScriptValue draw_scene_into(J3Material& material, CallArguments& arguments)
{
    J3Scene* const scene = arguments.object<J3Scene>();
    if (!scene) return {};
    // Braces evaluate their items from left to right, so these four reads are sure to take the
    // arguments in order.
    const VECTOR4f ground = {arguments.real(), arguments.real(), arguments.real(),
                             arguments.real()};
    // Read by its place: the scene is argument 0 and the ground takes 1 to 4. When it is true, the
    // scene is drawn without a ground, and the four numbers go unused.
    const bool keep = arguments.at(5).is_true();
    return J3i_Material3D_DrawScene(arguments.pool(), material, *scene,
                                    keep ? std::nullopt : std::optional(ground));
}

const ScriptObject* instance_of(ObjectType type, const ScriptValue& value)
{
    // The test for an object comes first, as only an object has a type to look at. Null stands for
    // any value of another kind.
    return value.is_object() && value.object()->type == type ? value.object() : nullptr;
}

// The sixth argument, a blend mode, is not looked at.
ScriptValue draw_clip_into(J3Material& material, CallArguments& arguments)
{
    // Width is read before height, since designated initializers are evaluated in the order they
    // are written.
    StageLoan loan = {.width = arguments.integer(), .height = arguments.integer()};
    const ScriptValue& clip = arguments.any();
    if (clip.is_undefined() || clip.is_null()) return {};
    // Made before the clip is looked up, and alive until the function returns, so it also covers
    // the drawing below. For a clip that is no bitmap it is given what bitmap_of finds.
    const BitmapStandIn for_a_bitmap(arguments.pool(), bitmap_of(clip));
    Actor* const source = q5_getSpriteFromVariable(arguments.engine, clip);
    if (!source || source->removed) return {};

    // The argument is used up even when it is no matrix, so the colour transform is still found in
    // the next place. The loan then keeps the matrix it began with.
    if (const ScriptObject* const matrix = instance_of(ObjectType::matrix, arguments.any())) {
        loan.matrix = fixed_matrix_of(*matrix);
    }
    if (const auto* const colour = instance_of(ObjectType::color_transform, arguments.any())) {
        loan.colour = limited_color_transform_of(*colour);
    }
    PixelRectangle area;
    // Taken by its place, which steps over the blend mode at 5. Where no rectangle can be read,
    // the area is never looked at and no limit is passed on.
    const bool has_area = q5_scriptRectangleGetRect(arguments.at(6), area);
    return J3s_Actor_Draw(arguments.pool(), material, *source, loan,
                          has_area ? std::optional(area) : std::nullopt);
}

// The back can be had only in place of what the bitmap holds.
void get_bitmap_data(J3Material& material, CallArguments& arguments)
{
    BitmapDataRecord* const bitmap = bitmap_of(arguments.any());
    const bool keep = arguments.boolean(false);
    // With keep and back both true the front is captured; with keep false and back true, the back.
    // The third argument is read before keep is tested.
    const J3Side side = arguments.is_true() && !keep ? J3Side::back : J3Side::front;
    if (bitmap) capture_material(*bitmap, material, side, keep);
}

}  // namespace

// Each row ties the name that scripts use to a function. The array is constant initialised, so it
// is ready before any code runs at start-up.
constinit const ClassMethod picture_methods[] = {
    method_3d<J3i_Material3D_LoadFile>("loadFile"),
    method_3d<J3i_Material3D_LoadBacksideFile>("loadBacksideFile"),
    method_3d<J3i_Material3D_LoadAlphaMapFile>("loadAlphaMapFile"),
    method_3d<J3i_Material3D_LoadCubeMapFile>("loadCubeMapFile"),
    method_3d<J3i_Material3D_AttachBitmap>("attachBitmap"),
    method_3d<J3i_Material3D_AttachBacksideBitmap>("attachBacksideBitmap"),
    method_3d<J3i_Material3D_AttachColor>("attachColor"),
    method_3d<J3i_Material3D_AttachScreen>("attachScreen"),
    method_3d<draw_scene_into>("drawScene"),
    method_3d<draw_clip_into>("draw"),
    method_3d<get_bitmap_data>("getBitmapData"),
};

std::optional<J3Texture> texture_of_bitmap(CallArguments& arguments, const char* kind)
{
    const BitmapDataRecord* const bitmap = bitmap_of(arguments.any());
    // An empty result is enough of a report, because both callers hand it to fill_slot.
    if (!bitmap) return std::nullopt;
    return J3_CreateTextureFromInfo(
        arguments.context(), made_up_name(kind),
        {J3PixelFormat::rgba, bitmap->width, bitmap->height, bitmap->pixels});
}

// ---- The player calls none of this

void J3i_Material3D_AttachTextureID(J3Material& material, J3Side side, uint32_t gl_texture,
                                    int32_t width, int32_t height)
{
    const bool is_front = side == J3Side::front;
    const String name = made_up_name(is_front ? "TEXTUREID" : "TEXTUREID_B");
    // The conditional gives the slot itself and not a copy, so fill_slot writes into the material.
    // Its answer is dropped: the caller is not told when no texture could be made.
    fill_slot(material, is_front ? material.texture : material.backside_texture,
              J3_CreateTextureFromID(material.context, name, gl_texture, J3PixelFormat::rgba, width,
                                     height));
}

bool J3i_Material3D_TextProperty_AttachBgImageID(J3Material& material, uint32_t gl_texture,
                                                 int32_t width, int32_t height)
{
    // The text is tested first, since the slot lies inside it. A material without text gives
    // false, and no texture is made for it.
    return material.text &&
           fill_slot(material, material.text->background_image,
                     J3_CreateTextureFromID(material.context, made_up_name("TEXT_BGIMAGE_ID"),
                                            gl_texture, J3PixelFormat::rgba, width, height));
}
