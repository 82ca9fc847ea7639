#include "j3/animation/key_tracks.h"

#include <algorithm>
#include <initializer_list>

KeyTrack& J3_SetNumKeys(Shared<J3AnimationBase>& keys, Track track, size_t count,
                        size_t record_size)
{
    if (keys.owner_count() != 1) {
        const auto shared = std::exchange(keys, make_shared_value<J3AnimationBase>());
        if (shared) keys->tracks = shared->tracks;
    }
    keys->vertex_set_buffers.clear();
    const size_t record_words = record_size >> 2;
    return (*keys)[track] = {Vector<uint32_t>(count), Vector<int32_t>(count * record_words),
                             record_words};
}

std::span<const VFIXED> weights_of_key(const KeyTrack& track, int32_t key)
{
    return track.record(key).subspan(sizeof(MorphKeyHeader) >> 2);
}

bool has_vertex_sets_for(const J3AnimationBase& keys, const J3Mesh& mesh)
{
    const KeyTrack& track = keys[Track::vertex_set];
    if (track.count() == 0) return false;
    const auto counts = track.value<VertexSetHeader>(0);
    return counts.position_count == J3_GetNumMeshVertices(mesh) &&
           counts.record_size() == track.record(0).size_bytes();
}

VertexSet vertex_set_of_key(const J3AnimationBase& keys, int32_t key)
{
    constexpr size_t header_words = sizeof(VertexSetHeader) >> 2;

    const KeyTrack& track = keys[Track::vertex_set];
    const auto counts = track.value<VertexSetHeader>(0);
    const auto* const positions =
        reinterpret_cast<const VECTOR3*>(&track.record(key)[header_words]);
    const VECTOR3* const normals = positions + counts.position_count;
    const VECTOR3* const corners = normals + counts.normal_count;
    const bool has_normals = counts.normal_count >= counts.position_count;
    return {{positions, counts.position_count},
            {normals, has_normals ? counts.position_count : 0},
            {corners[0], corners[1]}};
}

namespace {

using Bytes = std::span<const std::byte>;

Bytes bytes_of(const auto& value) { return std::as_bytes(std::span(&value, 1)); }

void fill_next_key(KeyTrack& track, uint32_t time, std::initializer_list<Bytes> parts)
{
    size_t size = 0;
    for (const Bytes part : parts) size += part.size();
    if (track.filled >= track.times.size() || size != track.record_words * sizeof(int32_t)) return;

    auto place =
        std::as_writable_bytes(std::span(track.words)).subspan(track.filled * size).begin();
    for (const Bytes part : parts) place = std::ranges::copy(part, place).out;
    track.times[track.filled++] = time;
}

}  // namespace

void J3_SetKeyMatrix(J3AnimationBase& keys, uint32_t time, const MATRIX4& matrix)
{
    fill_next_key(keys[Track::matrix], time, {bytes_of(matrix)});
}

void J3_SetKeyPos(J3AnimationBase& keys, uint32_t time, const VECTOR3& position)
{
    fill_next_key(keys[Track::position], time, {bytes_of(position)});
}

void J3_SetKeyRot(J3AnimationBase& keys, uint32_t time, const QUAT& rotation)
{
    fill_next_key(keys[Track::rotation], time, {bytes_of(rotation)});
}

void J3_SetKeyScale(J3AnimationBase& keys, uint32_t time, const VECTOR3& scale)
{
    fill_next_key(keys[Track::scale], time, {bytes_of(scale)});
}

void J3_SetKeyMesh(J3AnimationBase& keys, uint32_t time, const VertexOffset& offset)
{
    fill_next_key(keys[Track::vertex_offset], time, {bytes_of(offset)});
}

void J3_SetKeyVcache(J3AnimationBase& keys, uint32_t time, const VertexSet& set)
{
    const VertexSetHeader header = {uint32_t(set.positions.size()), uint32_t(set.normals.size())};
    fill_next_key(keys[Track::vertex_set], time,
                  {bytes_of(header), std::as_bytes(set.positions), std::as_bytes(set.normals),
                   bytes_of(set.box)});
}

void J3_SetKeyMorph(J3AnimationBase& keys, uint32_t time, std::span<const VFIXED> weights)
{
    const MorphKeyHeader header = {uint32_t(weights.size())};
    fill_next_key(keys[Track::morph_weights], time, {bytes_of(header), std::as_bytes(weights)});
}
