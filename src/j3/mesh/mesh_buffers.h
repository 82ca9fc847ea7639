// The copies that GL has of a static mesh.

#pragma once

#include "j3/engine/gl_name.h"
#include "j3/mesh/mesh.h"

struct J3MeshBuffers {
    GLName positions, normals, texture_coordinates, indices;  // none for an empty array
};

// A buffer of vertices, or of indices, that does not change; none for no bytes. It stays bound.
GLName make_vertex_buffer(std::span<const std::byte> bytes);
GLName make_index_buffer(std::span<const uint16_t> indices);

// Makes the copies, unless the base has them.
J3MeshBuffers& J3_SetMeshVBO(J3MeshBase& base);

// The buffer with the positions of the vertex set that the mesh shows.
uint32_t buffer_of_vertex_set(const J3Mesh& mesh);
