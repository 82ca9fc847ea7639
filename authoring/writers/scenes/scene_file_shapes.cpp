// The shapes and placements that scene_file_writer.h offers ready made.

#include <algorithm>
#include <cmath>
#include <numbers>

#include "authoring/writers/scenes/scene_file_writer.h"

namespace {

constexpr double kPi = std::numbers::pi;

// Joins rings of vertices that run from top to bottom and, seen from outside, from left to right.
void join_rings(FileMesh& mesh, int rings, int segments)
{
    // A ring has segments + 1 vertices, because the last one repeats the place of the first with
    // another texture coordinate. With 3 segments, segment 1 of ring 0 has above = 1 and below =
    // 5, which gives the triangles 1 5 6 and 1 6 2. Indices have 16 bits, so a mesh may have 65536
    // vertices at most.
    for (int ring = 0; ring < rings; ++ring) {
        for (int segment = 0; segment < segments; ++segment) {
            const auto above = uint16_t(ring * (segments + 1) + segment);
            const auto below = uint16_t(above + segments + 1);
            mesh.triangles.push_back({above, below, uint16_t(below + 1)});
            mesh.triangles.push_back({above, uint16_t(below + 1), uint16_t(above + 1)});
        }
    }
}

// `place` counts in lengths of a bone. The nearer the middle of a bone, the more it weighs.
std::vector<FileInfluence> influences_at(double place, const TubeShape& shape)
{
    std::vector<FileInfluence> influences;
    for (int bone = 0; bone < shape.bones; ++bone)
        influences.push_back({uint32_t(bone), std::exp(-3 * std::pow(place - bone - 0.5, 2))});
    // The strongest bones come first, so the cut below drops the weakest. Equal weights keep the
    // order of the bones.
    std::ranges::stable_sort(influences, std::greater(), &FileInfluence::weight);
    influences.resize(size_t(std::min(shape.bones, shape.bones_per_vertex)));

    // Makes the weights that are left add up to 1. At place 1 between two bones both weigh
    // exp(-0.75), about 0.47, and end as 0.5.
    double sum = 0;
    for (const FileInfluence& influence : influences) sum += influence.weight;
    for (FileInfluence& influence : influences) influence.weight /= sum;
    return influences;
}

}  // namespace

FileMatrix moved_by(const FilePoint& offset)
{
    // The offset fills the last column, which is entries 12 to 14.
    return {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, offset[0], offset[1], offset[2], 1};
}

FileQuaternion turned_about(const FilePoint& unit_axis, double degrees)
{
    // A quaternion takes half the angle, hence 360 and not 180. A turn of 90 degrees about z gives
    // about (0, 0, 0.707, 0.707).
    const double half = degrees * kPi / 360, sine = std::sin(half);
    return {unit_axis[0] * sine, unit_axis[1] * sine, unit_axis[2] * sine, std::cos(half)};
}

FileMesh ball(double radius, int rings, int segments)
{
    FileMesh mesh = {.name = "ball"};
    for (int ring = 0; ring <= rings; ++ring) {
        // Ring 0 is the upper pole and the last ring the lower one. `girth` is the radius of the
        // ring on a unit ball.
        const double v = double(ring) / rings, y = std::cos(v * kPi), girth = std::sin(v * kPi);
        for (int segment = 0; segment <= segments; ++segment) {
            const double u = double(segment) / segments;
            // Starts at -z and passes -x at u = 0.25, which is left to right from outside, as
            // join_rings needs.
            const double x = -std::sin(u * 2 * kPi), z = -std::cos(u * 2 * kPi);
            mesh.positions.push_back({radius * girth * x, radius * y, radius * girth * z});
            mesh.normals.push_back({girth * x, y, girth * z});
            // The direction in which u grows. It leaves out `girth`, so it has length 1 even at
            // the poles.
            mesh.tangents.push_back({z, 0, -x});
            // Points to the upper pole, against the growth of v.
            mesh.binormals.push_back({-y * x, girth, -y * z});
            mesh.texture_coordinates.push_back({u, v});
        }
    }
    join_rings(mesh, rings, segments);
    return mesh;
}

FileFrame tube_with_bones(const TubeShape& shape)
{
    FileMesh mesh = {.name = "tube"};
    for (int ring = 0; ring <= shape.rings; ++ring) {
        const double v = double(ring) / shape.rings;
        // Ring 0 is the top of the tube, but bones count from the bottom, so the place runs from
        // shape.bones down to 0. A whole ring shares one list.
        const auto influences = influences_at((1 - v) * shape.bones, shape);
        for (int segment = 0; segment <= shape.segments; ++segment) {
            const double u = double(segment) / shape.segments;
            const double x = -std::sin(u * 2 * kPi), z = -std::cos(u * 2 * kPi);
            mesh.positions.push_back({shape.radius * x, shape.height * (1 - v), shape.radius * z});
            mesh.normals.push_back({x, 0, z});
            mesh.texture_coordinates.push_back({u, v});
            mesh.influences.push_back(influences);
        }
    }
    join_rings(mesh, shape.rings, shape.segments);

    FileFrame root = {.name = "tube"};
    const double length = shape.height / shape.bones;
    FileFrame* parent = &root;
    for (int bone = 0; bone < shape.bones; ++bone) {
        const std::string name = "bone" + std::to_string(bone);
        // Undoes the height of the bone at rest, measured from the origin, while the frame below
        // is placed relative to its parent. With a height of 30 and two bones, "bone1" has the
        // offset -15 and the frame position 15.
        mesh.bones.push_back({name, moved_by({0, -length * bone, 0})});
        parent->children.push_back({.name = name, .matrix = moved_by({0, bone ? length : 0, 0})});
        // The pointer stays valid because each frame gets just one child; a second push_back could
        // move the first.
        parent = &parent->children.back();
    }
    root.meshes.push_back(std::move(mesh));
    return root;
}
