// Boxes, their single faces, and planes: static meshes around the origin, without a material.

#pragma once

#include "j3/mesh/mesh.h"

enum class BoxFace { minus_z, plus_z, minus_y, plus_x, plus_y, minus_x };
inline constexpr int kBoxFaceCount = 6;

// The corners run counter-clockwise for somebody outside.
struct Quad {
    std::array<VECTOR3, 4> corners;
    VECTOR3 normal;
    std::array<TextureCoordinate, 4> texture_coordinates;
};

// A face of the box that reaches so far from the origin along each axis.
Quad face_of_box(const VECTOR3& half_size, BoxFace face);

// One quad as two triangles.
J3Mesh quad_mesh(const J3Name& name, const Quad& quad);

J3Mesh J3_CreateBoxMesh(VFIXED width, VFIXED height, VFIXED depth);
J3Mesh J3_CreateCubeMesh(VFIXED width, VFIXED height, VFIXED depth, BoxFace face);

// It lies in z = 0, faces +z, and has tangents and binormals.
J3Mesh J3_CreatePlaneMesh(VFIXED width, VFIXED height);
