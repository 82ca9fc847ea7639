/*
 * Puts together a small scene by hand, from squares, a ball and a tube with bones. The helpers
 * build the models and the animation channels, and sample_scene joins them with cameras and a
 * light. The parts refer to each other by frame name alone: channels to "bone0" or "morph",
 * cameras to "eye" and "aim". A frame renamed in one place must therefore be renamed in the
 * others.
 */
#include "authoring/writers/scenes/scene_file_sample.h"

namespace {

// The corners run counterclockwise from the top left, seen from +z where the normals point. Both
// triangles share the diagonal from corner 0 to corner 2.
FileMesh square(const char* name)
{
    return {.name = name,
            .positions = {{-8, 8, 0}, {-8, -8, 0}, {8, -8, 0}, {8, 8, 0}},
            .normals = {{0, 0, 1}, {0, 0, 1}, {0, 0, 1}, {0, 0, 1}},
            .texture_coordinates = {{0, 0}, {0, 1}, {1, 1}, {1, 0}},
            .triangles = {{0, 1, 2}, {0, 2, 3}}};
}

// Has the corner order of square(), since morph targets and vertex sets replace its vertices one
// by one.
std::vector<FilePoint> square_of_size(double half)
{
    return {{-half, half, 0}, {-half, -half, 0}, {half, -half, 0}, {half, half, 0}};
}

FileModel shapes()
{
    FileMesh morphing = square("morphing"), poked = square("poked");
    // These targets bring no normals; the writer fills in (0, 0, 1), which is right for a square
    // that faces +z.
    morphing.morph_targets = {{0.25, square_of_size(4)}, {0.5, square_of_size(12)}};
    morphing.morph_weight_count = 2;
    // Must exceed the highest slot that the "poke" animation uses, which is 1.
    poked.offset_slot_count = 2;
    FileMesh round = ball(6, 2, 3);
    round.material = {
        .name = "marble",
        .colour = {1, 0.5, 0.25, 1},
        .multipliers = {1, 1, 0.5, 0.75},
        .one_sided = false,
        .shade_mode = 3,
        .emission = {0.125, 0, 0, 1},
        .ambient = {0, 0.25, 0, 1},
        .diffuse = {0, 0, 0.5, 1},
        .specular = {1, 1, 0, 1},
        .specular_level = 2,
        .glossiness = 30,
        .textures = {{FileTexture::front, "front.png", moved_by({0.5, 0, 0}), true},
                     {.slot = FileTexture::backside, .path = "b.png", .smooth = false}}};
    // The children stand 20 units off the middle. Squares are 16 wide, so at rest a gap of 4 stays
    // between them and the square in the root.
    return {
        "shapes",
        {.name = "shapes",
         .flags = 0x30,
         .meshes = {round, square("plain")},
         .children = {{.name = "morph", .matrix = moved_by({-20, 0, 0}), .meshes = {morphing}},
                      {.name = "poke", .matrix = moved_by({20, 0, 0}), .meshes = {poked}},
                      {.name = "sets", .matrix = moved_by({0, -20, 0}), .meshes = {square("")}}}}};
}

std::vector<FileChannel> channels()
{
    // The position at time 0 is the place of "bone1" at rest: a height of 30 shared by two bones
    // gives 15. Position and rotation have key times of their own.
    const FileAnimation bend = {
        .frame = "bone1",
        .base_scale = {1, 2, 1},
        .positions = {{0, {0, 15, 0}}, {200, {5, 15, 0}}},
        .rotations = {{0, {0, 0, 0, 1}}, {100, turned_about({0, 0, 1}, 90)}},
    };
    const FileAnimation grow = {.frame = "bone0",
                                .base_rotation = turned_about({0, 1, 0}, 30),
                                .base_position = {0, 1, 0},
                                .scales = {{0, {1, 1, 1}}, {300, {2, 1, 2}}}};
    // Each morph key needs two weights, to match morph_weight_count. An offset key names slot,
    // vertex and offset in this order.
    const std::vector<FileAnimation> of_shapes = {
        {.frame = "shapes", .matrices = {{0, moved_by({})}, {100, moved_by({0, 0, 5})}}},
        {.frame = "morph", .morph_weights = {{0, {1, 0}}, {300, {0, 1}}}},
        {.frame = "poke", .vertex_offsets = {{0, {0, 1, {0, 0, 3}}}, {100, {1, 2, {3, 0, 0}}}}},
    };
    const std::vector<FilePoint> normals(4, {0, 0, 1});
    // All sets of a track need equal counts, because the writer stores those of the first set for
    // the whole track.
    const FileAnimation sets = {
        .frame = "sets",
        .vertex_sets = {{0, {square_of_size(2), normals}}, {100, {square_of_size(6), normals}}}};
    return {{"bend", 10, 0, 300, {bend, grow}},
            {"shape", 10, 0, 300, of_shapes},
            {"sets", 10, 0, 300, {sets}}};
}

}  // namespace

FileScene sample_scene()
{
    // No frame here has a mesh, so the model has no bounding box in the file.
    const FileFrame stage = {.name = "stage",
                             .children = {{.name = "eye", .matrix = moved_by({0, 0, 100})},
                                          {.name = "lamp", .matrix = moved_by({30, 30, 80})},
                                          {.name = "aim"}}};
    return {.models = {{"figure",
                        tube_with_bones({.radius = 4, .height = 30, .rings = 1, .segments = 3})},
                       shapes(),
                       {"stage", stage}},
            .cameras = {{.name = "main \U0001F600",
                         .eye_frame = "eye",
                         .target_frame = "aim",
                         .field_of_view = 0,
                         .left = -5,
                         .right = 5},
                        {.name = "other", .field_of_view = 0, .near = 1, .far = 50}},
            .lights = {{.name = "lamp",
                        .frame = "lamp",
                        .target_frame = "aim",
                        .ambient = {0.25, 0.25, 0.25, 1},
                        .intensity = 1.5,
                        .spot = true,
                        .cutoff = 80,
                        .exponent = 2}},
            .channels = channels()};
}
