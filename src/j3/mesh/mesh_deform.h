// Bends meshes: by morph targets, by bones, and by offsets of single vertices.
//
// A mesh is bent into arrays of its own; its base stays as it is. Only the first time takes memory.
// Normals are not brought back to a length of 1.

#pragma once

#include "j3/mesh/mesh.h"

// Mixes the targets of a base that has some.
void J3_AnimateMorphMesh(J3Mesh& mesh, bool with_normals);

// Takes the skin matrices from the frames of the bones. A bone without a frame has its offset.
void update_bone_matrices(J3Mesh& mesh);

// Applies the skin matrices as they stand, to the morphed vertices if there are any. The result is
// in the world's coordinates. A vertex without influences stays at rest.
void J3_AnimateSkinMesh(J3Mesh& mesh, bool with_normals);

// Applies the vertex offsets. A vertex that no slot names any more stays where it is.
void J3_AnimateAnimMesh(J3Mesh& mesh);

// Whichever of these the mesh needs. Bones that GL applies only get their matrices.
void deform_mesh(J3Mesh& mesh, bool with_normals);

// Whether the mesh can have another shape after the next deform_mesh.
bool can_deform(const J3Mesh& mesh);

struct ShownVertices {
    std::span<const VECTOR3> positions, normals;  // as many as the base has
    bool are_of_base = false;
    bool are_of_vertex_set = false;
};

// The vertices as of the last deform_mesh: what is drawn, casts shadows and is hit. The shadow of a
// page has none without a material. If GL applies the bones, the first call after it computes the
// positions, so drawing should not ask then.
ShownVertices shown_vertices(J3Mesh& mesh);
