#include "j3/mesh/mesh_draw.h"

#include <GLES2/gl2.h>

#include "j3/mesh/gpu_skin.h"
#include "j3/mesh/mesh_buffers.h"
#include "j3/mesh/mesh_deform.h"
#include "j3/surface/shader.h"
#include "j3/surface/surface_state.h"

namespace {

template <class Vertices>
J3VertexArray in_memory(const Vertices& vertices)
{
    return {.components = sizeof vertices[0] / sizeof(VFIXED),
            .memory = vertices.empty() ? nullptr : vertices.data()};
}

// What GL has a copy of is drawn from there.
J3VertexArrays arrays_of(const J3Mesh& mesh, const ShownVertices& shown)
{
    J3MeshBase& base = *mesh.base;
    J3VertexArrays arrays;
    arrays[aVertex] = in_memory(shown.positions);
    arrays[aNormal] = in_memory(shown.normals);
    arrays[aTexCoord] = in_memory(base.texture_coordinates);
    arrays[aTangent] = in_memory(base.tangents);
    arrays[aBinormal] = in_memory(base.binormals);
    if (!base.is_static) return arrays;

    const J3MeshBuffers& buffers = J3_SetMeshVBO(base);
    if (shown.are_of_base) arrays[aVertex].buffer = buffers.positions.get();
    if (shown.are_of_vertex_set) arrays[aVertex].buffer = buffer_of_vertex_set(mesh);
    if (shown.normals.data() == base.normals.data()) arrays[aNormal].buffer = buffers.normals.get();
    arrays[aTexCoord].buffer = buffers.texture_coordinates.get();
    return arrays;
}

void add_gpu_skin(J3VertexArrays& arrays, J3Shader& shader, J3Mesh& mesh)
{
    std::array<MATRIX4f, kMaxGpuBones> matrices;
    const Vector<BoneMover>& movers = bone_movers_of(mesh);
    for (size_t i = 0; i < movers.size(); ++i) {
        j3_MATRIX4_CopyToFloat4x3(matrices[i], movers[i].skin_matrix);
    }
    set_uniform(shader, uBMatrix, std::span(matrices).first(movers.size()));
    arrays[aBIndex] = {.components = 4, .buffer = mesh.base->gpu_skin->bones.get()};
    arrays[aBWeight] = {.components = 4, .buffer = mesh.base->gpu_skin->weights.get()};
}

void draw_triangles(const J3MeshBase& base)
{
    if (base.indices.empty()) {
        glDrawArrays(base.page ? GL_TRIANGLE_STRIP : GL_TRIANGLES, 0,
                     GLsizei(base.positions.size()));
        return;
    }
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, base.is_static ? base.buffers->indices.get() : 0);
    glDrawElements(GL_TRIANGLES, GLsizei(base.indices.size()), GL_UNSIGNED_SHORT,
                   base.is_static ? nullptr : base.indices.data());
}

void draw_back(J3Material& material, const J3MeshBase& base)
{
    J3_ApplyMaterialSide(material, J3Side::back);

    // The text over a background image lies exactly where the image has left its depth.
    if (material.text) glDepthFunc(GL_LEQUAL);
    draw_triangles(base);
    if (material.text) glDepthFunc(GL_LESS);
}

}  // namespace

void J3_RenderMesh(J3Context& context, J3Mesh& mesh)
{
    J3MeshBase& base = *mesh.base;
    const ShownVertices shown =
        base.gpu_skin ? ShownVertices{base.positions, base.normals, true} : shown_vertices(mesh);
    if (shown.positions.empty()) return;

    J3Material& material = J3_GetMeshMaterial(context, mesh);
    J3_ShaderSetSkinning(context, bool(base.gpu_skin));
    if (!J3_ApplyMaterial(material)) return;

    J3VertexArrays arrays = arrays_of(mesh, shown);
    if (base.gpu_skin) add_gpu_skin(arrays, *context.shader, mesh);
    J3_ShaderPointerEnable(*context.shader, arrays);
    draw_triangles(base);
    if (J3_IsBacksideRender(material)) draw_back(material, base);
}

void draw_mesh_positions(J3Shader& shader, J3Mesh& mesh)
{
    if (mesh.base->positions.empty()) return;
    J3_ShaderPointerEnable(shader, arrays_of(mesh, shown_vertices(mesh)));
    draw_triangles(*mesh.base);
}
