/*
 * Builds objects of the 3D engine from plain numbers, attaches them to one world and draws it. The
 * add functions return references to objects that the world keeps, so tests can go on changing
 * them. A picture takes two steps, prepare and then render, and draw clears the canvas between
 * them. In Stage3D the canvas is the first base, so its graphics context is there before the world
 * and goes after it.
 */
#include "support/players/stage_3d.h"

#include <bit>

#include "j3/files/scene_reader.h"
#include "j3/render/world_preparation.h"
#include "j3/render/world_renderer.h"

namespace {

J3Pixels pixels_of(const PlainPicture& picture)
{
    return {picture.pixel_size == 4 ? J3PixelFormat::rgba : J3PixelFormat::rgb,
            int32_t(picture.width), int32_t(picture.height), picture.bytes};
}

// The rotation brings alpha from the lowest byte to the highest: 0xFF000080 becomes 0x80FF0000.
VECTOR4 colour_of(uint32_t rgba) { return colour_of_argb(std::rotr(rgba, 8)); }

}  // namespace

PlainPicture four_colours(uint32_t pixel_size, uint32_t side)
{
    return paint_picture(side, side, pixel_size, [&](uint32_t x, uint32_t y) {
        constexpr uint32_t kColours[2][2] = {{0xFF0000FF, 0x00FF00FF}, {0x0000FFFF, 0x000000FF}};
        // Doubling before the division gives 0 or 1: with a side of 8, x = 3 gives 6 / 8 = 0 and x
        // = 4 gives 8 / 8 = 1. With an odd side the first half is the larger one.
        return kColours[2 * y / side][2 * x / side];
    });
}

void move_to(J3Model& model, const FilePoint& place)
{
    // Writing the position is not enough by itself: the placement has to be updated from it and
    // the model marked as moved.
    J3_SetModelTransform(model).position = fixed(place);
    J3_UpdateTransform(*model.placement);
    mark_moved(model);
}

void turn_to(J3Model& model, const FilePoint& degrees)
{
    // Replaces the rotation and does not add to it, so turning to 45 degrees twice leaves 45.
    J3_SetModelTransform(model).rotation = fixed(degrees);
    J3_UpdateTransform(*model.placement);
    mark_moved(model);
}

World3D::World3D(int32_t width, int32_t height) : width_(width), height_(height)
{
    // At 90 degrees the view reaches as far to each side as the eye is away, since the tangent of
    // 45 degrees is 1. On a canvas of 100 by 100 the eye stands at z = 50 and sees -50 to 50 in
    // the plane z = 0.
    add_camera({0, 0, width / 2.0}, 90);
    J3_SetViewport(world, 0, 0, width, height);
}

J3Texture World3D::texture(const PlainPicture& picture)
{
    J3Texture texture = J3_CreateTextureFromInfo(*context, "picture", pixels_of(picture)).value();
    // Keeps neighbouring colours from blending, so that a test can compare exact pixels.
    texture.is_smooth = false;
    return texture;
}

Shared<J3Material> World3D::material(uint32_t colour)
{
    Shared<J3Material> material = J3_CreateMaterial(*context);
    material->colour = colour_of(colour);
    return material;
}

Shared<J3Material> World3D::material(const PlainPicture& picture)
{
    Shared<J3Material> material = J3_CreateMaterial(*context);
    material->texture = texture(picture);
    return material;
}

Shared<J3Material> World3D::lit_material(uint32_t diffuse)
{
    Shared<J3Material> material = J3_CreateMaterial(*context);
    material->shade = {.ambient = {}, .diffuse = colour_of(diffuse)};
    return material;
}

Shared<J3Material> World3D::sky_material(const std::array<PlainPicture, 6>& faces)
{
    std::array<J3Pixels, 6> pixels;
    // Keeps the order of the faces, which is the order in which the cube map receives them.
    std::ranges::transform(faces, pixels.begin(), pixels_of);
    Shared<J3Material> material = J3_CreateMaterial(*context);
    material->texture = J3_CreateResTexture(*context, "sky");
    J3_SetTexCubeMap(*material->texture->base, pixels);
    return material;
}

J3Model& World3D::add_model()
{
    const Shared<J3Model> model = J3_CreateModel(*context);
    // The local handle ends with this function, so the returned reference relies on the world
    // holding the model from here on.
    J3_AttachObject(world, *model);
    return *model;
}

J3Model& World3D::add_plane(const Shared<J3Material>& material, double side, const FilePoint& place)
{
    J3Model& model = add_model();
    J3_MakePlane(model, material.get(), fixed(side), fixed(side));
    move_to(model, place);
    return model;
}

J3Model& World3D::add_box(const Shared<J3Material>& material, double side, const FilePoint& place)
{
    J3Model& model = add_model();
    J3_MakeBox(model, material.get(), fixed(side), fixed(side), fixed(side));
    move_to(model, place);
    return model;
}

J3Model& World3D::add_tree(const Shared<J3Material>& material, const FileFrame& root,
                           const FilePoint& place)
{
    J3Model& model = add_model();
    // The tree is written as a model file and decoded again, so it takes the way of a loaded
    // model. The material can be set only afterwards, when the frames exist.
    J3f_DecodeModel(model, SceneFileWriter().model_file({.root = root}));
    J3_SetFrameAllMaterial(*model.root, material.get());
    move_to(model, place);
    return model;
}

J3Light& World3D::add_light(const FilePoint& place)
{
    const Shared<J3Light> light = J3_CreateLight(*context);
    light->place.ensure_frame();
    light->place.offset = fixed(place);
    J3_AttachObject(world, *light);
    return *light;
}

J3Light& World3D::add_spot(const FilePoint& place, const FilePoint& aim, double cone_degrees)
{
    J3Light& light = add_light(place);
    J3_SetLightToSpot(light, fixed(aim), 0, fixed(cone_degrees));
    return light;
}

J3Camera& World3D::add_camera(const FilePoint& eye, double field_of_view)
{
    const Shared<J3Camera> camera = J3_CreateCamera(*context, true);
    camera->eye.ensure_frame();
    camera->target.ensure_frame();
    camera->eye.offset = fixed(eye);
    // The aspect is read from the world at this moment, and the target, which gets no offset,
    // stays at the origin.
    J3_SetPerspective(*camera, fixed(field_of_view), world.view_aspect, fixed(10), fixed(5000));
    J3_AttachObject(world, *camera);
    return *camera;
}

bool World3D::prepare()
{
    prepare_world(world);
    // Read before the flag is cleared. If it stayed set, every later call would report a change.
    const bool has_changed = world.flags & kWorldPictureChanged;
    world.flags &= ~kWorldPictureChanged;
    return has_changed;
}

void World3D::render()
{
    J3_RenderWorld(world);
    vgUseLastProgramZKI();
}

bool World3D::draw()
{
    const bool has_changed = prepare();
    // Clears to white because the VectorCanvas constructor has set that clear colour. The world is
    // drawn even when prepare has found no change.
    ovgClear(0, 0, width_, height_);
    render();
    return has_changed;
}
