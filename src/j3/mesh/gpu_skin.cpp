/*
 * Moves the bone influences of a mesh into GL vertex buffers and drops them again. Each vertex is
 * cut down to four influences, and the two resulting arrays are uploaded and kept in the mesh
 * base. The frame and tree functions apply this to their meshes and mark the model when something
 * succeeded.
 */
#include "j3/mesh/gpu_skin.h"

#include <GLES2/gl2.h>

#include <algorithm>
#include <numeric>

#include "j3/mesh/mesh_buffers.h"
#include "j3/scene/model.h"

GpuInfluences strongest_influences(std::span<const Influence> influences)
{
    GpuInfluences kept;
    auto& weights = kept.weights;
    for (size_t i = 0; i < influences.size(); ++i) {
        size_t slot = i;
        if (i >= weights.size()) {
            // All slots are taken, so a heavier influence replaces the lightest; on a tie the
            // earlier one stays.
            slot = size_t(std::ranges::min_element(weights) - weights.begin());
            if (influences[i].weight <= weights[slot]) continue;
        }
        kept.bones[slot] = VFIXED(influences[i].bone) * kFixedOne;
        weights[slot] = influences[i].weight;
    }
    if (influences.size() > weights.size()) {
        // Weights 0.1, 0.2, 0.3, 0.2, 0.2 keep 0.2, 0.2, 0.3, 0.2, which sum to 0.9 and are
        // divided by it. Up to four weights stay as given.
        const VFIXED sum = std::accumulate(weights.begin(), weights.end(), 0);
        for (VFIXED& weight : weights) weight = j3_divide(weight, sum);
    }
    return kept;
}

bool J3_CreateSkinBuffer(J3MeshBase& base)
{
    if (!base.skin || base.skin->bones.size() > kMaxGpuBones) return false;
    // Existing buffers are kept and not filled again, and this counts as success.
    if (base.gpu_skin) return true;

    // One entry for each position, so that the buffers run in step with the vertices.
    Vector<std::array<VFIXED, 4>> bones(base.positions.size()), weights(base.positions.size());
    for (size_t vertex = 0; vertex < bones.size(); ++vertex) {
        const GpuInfluences kept = strongest_influences(base.skin->influences_of(vertex));
        bones[vertex] = kept.bones;
        weights[vertex] = kept.weights;
    }
    base.gpu_skin = make_shared_value<J3SkinBuffer>();
    base.gpu_skin->bones = make_vertex_buffer(std::as_bytes(std::span(bones)));
    base.gpu_skin->weights = make_vertex_buffer(std::as_bytes(std::span(weights)));
    base.is_static = true;
    glBindBuffer(GL_ARRAY_BUFFER, 0);  // this is outside a pass, and the vector library binds none
    return true;
}

bool J3_ReleaseSkinBuffer(J3MeshBase& base) { return bool(std::exchange(base.gpu_skin, nullptr)); }

bool J3_GetOneFrameGPUSkin(const J3Frame& frame)
{
    const auto skinned = std::ranges::find_if(frame.meshes, J3_IsSkinMesh);
    return skinned != frame.meshes.end() && skinned->base->gpu_skin;
}

bool J3_SetOneFrameGPUSkin(J3Frame& frame, bool on)
{
    bool has_worked = false;
    for (J3Mesh& mesh : frame.meshes) {
        // The operator does not short-circuit, so every mesh is handled even after one has
        // succeeded.
        has_worked |= on ? J3_CreateSkinBuffer(*mesh.base) : J3_ReleaseSkinBuffer(*mesh.base);
    }
    if (has_worked && frame.model) mark_changed(*frame.model);
    return has_worked;
}

bool J3_SetFramesGPUSkin(J3Frame& tree, bool on)
{
    bool has_worked = false;
    for_each_frame(tree, [&](J3Frame& frame) { has_worked |= J3_SetOneFrameGPUSkin(frame, on); });
    return has_worked;
}
