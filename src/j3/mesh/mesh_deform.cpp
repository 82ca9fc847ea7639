#include "j3/mesh/mesh_deform.h"

#include <algorithm>

#include "j3/animation/key_tracks.h"
#include "j3/scene/frame.h"

namespace {

void add_weighted(VECTOR3& sum, const VECTOR3& vector, VFIXED weight)
{
    VECTOR3 part;
    J3_VECTOR3_ScalarProduct(part, vector, weight);
    J3_VECTOR3_Add2(sum, part);
}

void mix_targets(Vector<VECTOR3>& mixed, std::span<const VECTOR3> base, VFIXED base_weight,
                 std::span<const VECTOR3> targets, std::span<const VFIXED> weights)
{
    mixed.resize(base.size());
    for (size_t i = 0; i < base.size(); ++i)
        J3_VECTOR3_ScalarProduct(mixed[i], base[i], base_weight);
    for (size_t target = 0; target < weights.size(); ++target) {
        const VFIXED weight = weights[target];
        if (weight == 0) continue;
        const auto vectors = targets.subspan(target * base.size());
        for (size_t i = 0; i < base.size(); ++i) add_weighted(mixed[i], vectors[i], weight);
    }
}

std::span<const VECTOR3> first_filled(std::span<const VECTOR3> a, std::span<const VECTOR3> b)
{
    return a.empty() ? b : a;
}

}  // namespace

void J3_AnimateMorphMesh(J3Mesh& mesh, bool with_normals)
{
    const J3MeshBase& base = *mesh.base;
    const MorphTargets& targets = *base.morph;
    std::span<const VFIXED> weights =
        mesh.morph_weight_count > 0 ? mesh.morph_weights : targets.weights;
    weights = weights.first(std::min(weights.size(), targets.weights.size()));

    VFIXED base_weight = kFixedOne;
    if (!targets.are_relative) {
        for (const VFIXED weight : weights) base_weight -= weight;
    }
    mix_targets(mesh.morphed.positions, base.positions, base_weight, targets.positions, weights);
    if (with_normals) {
        mix_targets(mesh.morphed.normals, base.normals, base_weight, targets.normals, weights);
    } else {
        mesh.morphed.normals.clear();
    }
}

void update_bone_matrices(J3Mesh& mesh)
{
    const Bone* bone = mesh.base->skin->bones.data();
    for (BoneMover& mover : bone_movers_of(mesh)) {
        const MATRIX4& offset = bone++->offset;
        mover.skin_matrix = offset;
        if (mover.frame) j3_MATRIX4_Multiply4x3(mover.skin_matrix, mover.frame->combined, offset);
    }
}

void J3_AnimateSkinMesh(J3Mesh& mesh, bool with_normals)
{
    const J3MeshBase& base = *mesh.base;
    const Skin& skin = *base.skin;
    const Vector<BoneMover>& movers = bone_movers_of(mesh);
    const auto positions = first_filled(mesh.morphed.positions, base.positions);
    const auto normals = first_filled(mesh.morphed.normals, base.normals);
    mesh.skinned.positions.resize(positions.size());
    mesh.skinned.normals.resize(with_normals ? normals.size() : 0);

    for (size_t i = 0; i < positions.size(); ++i) {
        const auto influences = skin.influences_of(i);
        VECTOR3 position, normal, moved;
        for (const auto [bone, weight] : influences) {
            const MATRIX4& matrix = movers[bone].skin_matrix;
            J3_VECTOR3_Transform4x3(moved, matrix, positions[i]);
            add_weighted(position, moved, weight);
            if (!with_normals) continue;
            J3_VECTOR3_Transform3x3_2(moved, matrix, normals[i]);
            add_weighted(normal, moved, weight);
        }
        mesh.skinned.positions[i] = influences.empty() ? base.positions[i] : position;
        if (with_normals) mesh.skinned.normals[i] = influences.empty() ? base.normals[i] : normal;
    }
}

void J3_AnimateAnimMesh(J3Mesh& mesh)
{
    const Vector<VECTOR3>& at_rest = mesh.base->positions;
    if (mesh.moved_positions.empty()) mesh.moved_positions = at_rest;
    for (const VertexOffset& slot : mesh.vertex_offsets)
        J3_VECTOR3_Add(mesh.moved_positions[slot.vertex], at_rest[slot.vertex], slot.offset);
}

void deform_mesh(J3Mesh& mesh, bool with_normals)
{
    J3MeshBase& base = *mesh.base;
    if (base.skin) update_bone_matrices(mesh);
    if (base.gpu_skin) {
        // GL starts from the base, so morph targets do not show.
        mesh.morphed.positions.clear();
        mesh.skinned.positions.clear();
        return;
    }
    if (base.morph) J3_AnimateMorphMesh(mesh, with_normals);
    if (base.skin) J3_AnimateSkinMesh(mesh, with_normals);
    if (!base.skin && !base.morph && !mesh.vertex_offsets.empty()) J3_AnimateAnimMesh(mesh);
}

bool can_deform(const J3Mesh& mesh)
{
    return mesh.base->skin || mesh.base->morph || !mesh.vertex_offsets.empty() ||
           mesh.vertex_set_keys;
}

ShownVertices shown_vertices(J3Mesh& mesh)
{
    const J3MeshBase& base = *mesh.base;
    if (base.page && !base.page->casts_shadows && !mesh.material) return {};
    if (base.gpu_skin && mesh.skinned.positions.empty()) J3_AnimateSkinMesh(mesh, false);

    for (const DeformedVertices* own : {&mesh.skinned, &mesh.morphed}) {
        if (!own->positions.empty())
            return {own->positions, first_filled(own->normals, base.normals)};
    }
    // A page that curls gets another number of vertices.
    if (mesh.vertex_set_keys && has_vertex_sets_for(*mesh.vertex_set_keys, mesh)) {
        const VertexSet set = vertex_set_of_key(*mesh.vertex_set_keys, mesh.vertex_set);
        return {.positions = set.positions,
                .normals = first_filled(set.normals, base.normals),
                .are_of_vertex_set = true};
    }
    if (!mesh.moved_positions.empty()) return {mesh.moved_positions, base.normals};
    return {base.positions, base.normals, true};
}
