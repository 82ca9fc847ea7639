#include "j3/mesh/mesh_buffers.h"

#include <GLES2/gl2.h>

namespace {

GLName make_buffer(GLenum target, std::span<const std::byte> bytes)
{
    if (bytes.empty()) return {};
    GLName buffer = GLName::new_buffer();
    glBindBuffer(target, buffer.get());
    glBufferData(target, GLsizeiptr(bytes.size()), bytes.data(), GL_STATIC_DRAW);
    return buffer;
}

}  // namespace

GLName make_vertex_buffer(std::span<const std::byte> bytes)
{
    return make_buffer(GL_ARRAY_BUFFER, bytes);
}

GLName make_index_buffer(std::span<const uint16_t> indices)
{
    return make_buffer(GL_ELEMENT_ARRAY_BUFFER, std::as_bytes(indices));
}

J3MeshBuffers& J3_SetMeshVBO(J3MeshBase& base)
{
    if (base.buffers) return *base.buffers;

    base.buffers = make_shared_value<J3MeshBuffers>();
    J3MeshBuffers& buffers = *base.buffers;
    buffers.positions = make_vertex_buffer(std::as_bytes(std::span(base.positions)));
    buffers.normals = make_vertex_buffer(std::as_bytes(std::span(base.normals)));
    buffers.texture_coordinates =
        make_vertex_buffer(std::as_bytes(std::span(base.texture_coordinates)));
    buffers.indices = make_index_buffer(base.indices);
    return buffers;
}

uint32_t buffer_of_vertex_set(J3MeshBase& base, size_t set)
{
    Vector<GLName>& buffers = J3_SetMeshVBO(base).vertex_sets;
    buffers.resize(base.vertex_sets.size());
    if (!buffers[set]) {
        buffers[set] = make_vertex_buffer(std::as_bytes(base.vertex_sets[set].positions));
    }
    return buffers[set].get();
}
