/*
 * Builds boxes, single box faces and planes from quads of four corners. The whole box and the
 * single face both take their quads from face_of_box, so they agree in corners, normals and
 * texture. The single face and the plane become meshes through quad_mesh, while the box fills its
 * own arrays. Faces share no vertices, since each needs its own normal.
 */
#include "j3/mesh/primitive_meshes.h"

namespace {

constexpr VFIXED kOne = kFixedOne;

// By the signs of their coordinates.
constexpr struct {
    // Plain signs of -1, 0 and 1, not 16.16 numbers. The rows stand in the order of BoxFace, which
    // is the index.
    VECTOR3 normal, corners[4];
} kFaces[kBoxFaceCount] = {
    {{0, 0, -1}, {{-1, -1, -1}, {-1, 1, -1}, {1, 1, -1}, {1, -1, -1}}},
    {{0, 0, 1}, {{-1, -1, 1}, {1, -1, 1}, {1, 1, 1}, {-1, 1, 1}}},
    {{0, -1, 0}, {{-1, -1, -1}, {1, -1, -1}, {1, -1, 1}, {-1, -1, 1}}},
    {{1, 0, 0}, {{1, -1, -1}, {1, 1, -1}, {1, 1, 1}, {1, -1, 1}}},
    {{0, 1, 0}, {{1, 1, -1}, {-1, 1, -1}, {-1, 1, 1}, {1, 1, 1}}},
    {{-1, 0, 0}, {{-1, 1, -1}, {-1, -1, -1}, {-1, -1, 1}, {-1, 1, 1}}},
};

}  // namespace

Quad face_of_box(const VECTOR3& half_size, BoxFace face)
{
    const auto& signs = kFaces[size_t(face)];
    Quad quad;
    J3_VECTOR3_ScalarProduct_i(quad.normal, signs.normal, kOne);
    for (size_t i = 0; i < 4; ++i)
        J3_VECTOR3_ElementMul(quad.corners[i], signs.corners[i], half_size);
    // Seen from outside, this face begins at its lower right corner and goes up first; the others
    // begin at the lower left and go along the bottom, which for the side faces is the edge at
    // minus z.
    if (face == BoxFace::minus_z) {
        quad.texture_coordinates = {{{kOne, kOne}, {kOne, 0}, {0, 0}, {0, kOne}}};
    } else {
        quad.texture_coordinates = {{{0, kOne}, {kOne, kOne}, {kOne, 0}, {0, 0}}};
    }
    return quad;
}

J3Mesh quad_mesh(const J3Name& name, const Quad& quad)
{
    constexpr uint16_t indices[] = {0, 1, 2, 0, 2, 3};
    const VECTOR3 normals[] = {quad.normal, quad.normal, quad.normal, quad.normal};
    J3Mesh mesh = J3_CreateMesh(name);
    J3_SetStaticMeshBuffer(*mesh.base, quad.corners, normals, quad.texture_coordinates, indices);
    return mesh;
}

J3Mesh J3_CreateBoxMesh(VFIXED width, VFIXED height, VFIXED depth)
{
    constexpr uint16_t corners_of_triangles[] = {0, 1, 2, 2, 3, 0};

    J3Mesh mesh = J3_CreateMesh("||PREDEFINED_J3_BOX_MESH");
    J3MeshBase& base = *mesh.base;
    // 24 vertices and 12 triangles, thus 36 indices.
    J3_CreateMeshBaseBuffer(base, 4 * kBoxFaceCount, 2 * kBoxFaceCount);
    base.is_static = true;
    for (size_t face = 0; face < kBoxFaceCount; ++face) {
        const Quad quad = face_of_box({width >> 1, height >> 1, depth >> 1}, BoxFace(face));
        for (size_t i = 0; i < 4; ++i) {
            base.positions[4 * face + i] = quad.corners[i];
            base.normals[4 * face + i] = quad.normal;
            base.texture_coordinates[4 * face + i] = quad.texture_coordinates[i];
        }
        // Indices count through the whole mesh, so face 2 gets 8, 9, 10, 10, 11, 8.
        for (size_t i = 0; i < 6; ++i)
            base.indices[6 * face + i] = uint16_t(4 * face + corners_of_triangles[i]);
    }
    return mesh;
}

J3Mesh J3_CreateCubeMesh(VFIXED width, VFIXED height, VFIXED depth, BoxFace face)
{
    char name[] = "||PREDEFINED_J3_CUBE_MESH_0";
    // The size includes the closing zero, so the digit is the last but one. Faces 0 to 5 keep it a
    // single digit: plus_x gives 3.
    name[sizeof name - 2] += char(face);
    return quad_mesh(name, face_of_box({width >> 1, height >> 1, depth >> 1}, face));
}

J3Mesh J3_CreatePlaneMesh(VFIXED width, VFIXED height)
{
    const VFIXED x = width >> 1, y = height >> 1;
    J3Mesh mesh =
        quad_mesh("||PREDEFINED_J3_PLANE_MESH",
                  {.corners = {{{-x, y, 0}, {-x, -y, 0}, {x, -y, 0}, {x, y, 0}}},
                   .normal = {0, 0, kOne},
                   .texture_coordinates = {{{0, 0}, {0, kOne}, {kOne, kOne}, {kOne, 0}}}});
    // One for each vertex: u grows along the tangent, while v grows against the binormal.
    mesh.base->tangents.assign(4, {kOne, 0, 0});
    mesh.base->binormals.assign(4, {0, kOne, 0});
    return mesh;
}
