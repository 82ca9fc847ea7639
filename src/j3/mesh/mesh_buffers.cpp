#include "j3/mesh/mesh_buffers.h"

#include <GLES2/gl2.h>

#include "j3/animation/key_tracks.h"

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

uint32_t buffer_of_vertex_set(const J3Mesh& mesh)
{
    J3AnimationBase& keys = *mesh.vertex_set_keys;
    keys.vertex_set_buffers.resize(keys[Track::vertex_set].times.size());
    GLName& buffer = keys.vertex_set_buffers[size_t(mesh.vertex_set)];
    if (!buffer) {
        buffer =
            make_vertex_buffer(std::as_bytes(vertex_set_of_key(keys, mesh.vertex_set).positions));
    }
    return buffer.get();
}
