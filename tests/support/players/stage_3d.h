// A 3D world on a white canvas, for tests that draw and look at pixels.
//
// Its camera stands on the z axis and looks at the origin, from so far away that in the plane z = 0
// one unit is one pixel. Places on the canvas are given in that plane: from the middle, y upwards.
// Colours are 0xRRGGBBAA.

#pragma once

#include <array>

#include "authoring/writers/pictures/picture_files.h"
#include "authoring/writers/scenes/scene_file_writer.h"
#include "j3/scene/world_objects.h"
#include "support/vector_canvas.h"

constexpr VFIXED fixed(double value) { return VFIXED(value * kFixedOne); }
constexpr VECTOR3 fixed(const FilePoint& p) { return {fixed(p[0]), fixed(p[1]), fixed(p[2])}; }

// Red and green above blue and black.
PlainPicture four_colours(uint32_t pixel_size = 3, uint32_t side = 2);

// Both mark the model.
void move_to(J3Model& model, const FilePoint& place);
void turn_to(J3Model& model, const FilePoint& degrees);

// The context and the world alone; a canvas has to be there.
class World3D {
public:
    World3D(int32_t width, int32_t height);

    // Not smooth.
    J3Texture texture(const PlainPicture& picture);

    // Without a shade: of one colour; with a picture.
    Shared<J3Material> material(uint32_t colour);
    Shared<J3Material> material(const PlainPicture& picture);

    // With a shade of this diffuse colour, and no other.
    Shared<J3Material> lit_material(uint32_t diffuse = 0xFFFFFFFF);

    // With a cube map of these faces.
    Shared<J3Material> sky_material(const std::array<PlainPicture, 6>& faces);

    // These belong to the world. The plane is a square that faces the camera.
    J3Model& add_model();
    J3Model& add_plane(const Shared<J3Material>& material, double side,
                       const FilePoint& place = {});
    J3Model& add_box(const Shared<J3Material>& material, double side, const FilePoint& place = {});
    J3Model& add_tree(const Shared<J3Material>& material, const FileFrame& root,
                      const FilePoint& place = {});
    J3Light& add_light(const FilePoint& place);
    J3Light& add_spot(const FilePoint& place, const FilePoint& aim, double cone_degrees);
    J3Camera& add_camera(const FilePoint& eye, double field_of_view);  // it becomes the active one

    // Prepares the world as a player would; true when its picture has changed.
    bool prepare();

    // One pass, over whatever the canvas shows.
    void render();

    // Both, on a white canvas.
    bool draw();

    Owned<J3Context> context = J3_CreateJ3();
    Shared<J3Scene> scene = J3_CreateScene(*context);
    J3World& world = scene->world;

protected:
    int32_t width_, height_;
};

struct StageCanvas {
    VectorCanvas canvas;
};

class Stage3D : public StageCanvas, public World3D {
public:
    explicit Stage3D(int32_t width = 100, int32_t height = 100)
        : StageCanvas{VectorCanvas(width, height)}, World3D(width, height)
    {
    }

    Pixel at(int32_t x, int32_t y) const
    {
        return canvas.surface().pixel(width_ / 2 + x, height_ / 2 + y);
    }
};
