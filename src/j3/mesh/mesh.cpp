#include "j3/mesh/mesh.h"

#include "j3/mesh/page_mesh.h"

J3Mesh J3_CreateMesh(const J3Name& name)
{
    return {.name = name, .base = make_shared_value<J3MeshBase>()};
}

void J3_CreateMeshBaseBuffer(J3MeshBase& base, size_t vertex_count, size_t triangle_count)
{
    base.positions.resize(vertex_count);
    base.normals.resize(vertex_count);
    base.texture_coordinates.resize(vertex_count);
    base.indices.resize(3 * triangle_count);
}

void J3_SetDynamicMeshBuffer(J3MeshBase& base, std::span<const VECTOR3> positions,
                             std::span<const VECTOR3> normals,
                             std::span<const TextureCoordinate> texture_coordinates,
                             std::span<const uint16_t> indices)
{
    base.positions.assign(positions.begin(), positions.end());
    base.normals.assign(normals.begin(), normals.end());
    base.texture_coordinates.assign(texture_coordinates.begin(), texture_coordinates.end());
    base.indices.assign(indices.begin(), indices.end());
    base.is_static = false;
    base.buffers = nullptr;
}

void J3_SetStaticMeshBuffer(J3MeshBase& base, std::span<const VECTOR3> positions,
                            std::span<const VECTOR3> normals,
                            std::span<const TextureCoordinate> texture_coordinates,
                            std::span<const uint16_t> indices)
{
    J3_SetDynamicMeshBuffer(base, positions, normals, texture_coordinates, indices);
    base.is_static = true;
}

void set_vertex_offset_slots(J3Mesh& mesh, size_t count)
{
    mesh.vertex_offsets.assign(count, {});
    for (uint32_t slot = 0; slot < count; ++slot) mesh.vertex_offsets[slot].slot = slot;
}

J3Mesh J3_CopyMesh(const J3Mesh& original)
{
    J3Mesh copy = {.name = original.name,
                   .base = original.base->page ? copy_page_base(*original.base) : original.base,
                   .morph_weight_count = original.morph_weight_count,
                   .bone_movers = original.bone_movers,
                   .moved_positions = original.moved_positions};
    set_vertex_offset_slots(copy, original.vertex_offsets.size());
    if (original.material) copy.material = J3_CopyMaterial(*original.material);
    return copy;
}

int32_t J3_GetMeshNSide(const J3Mesh& mesh)
{
    const J3Material* const material = mesh.material.get();
    return material && (material->backside_texture || !material->is_one_sided) ? 2 : 1;
}

size_t J3_GetNumMeshIndice(const J3Mesh& mesh) { return divide(mesh.base->indices.size(), 3u); }
