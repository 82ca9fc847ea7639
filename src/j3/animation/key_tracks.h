// The keys of one animated frame, in seven tracks. Copies of an animation share them.
//
// A track is a row of times and a row of records of one size, made of 32-bit words just as files
// hold them. Records may come from any file: whoever applies one checks that it fits the model.

#pragma once

#include <array>
#include <cstdint>
#include <cstring>
#include <span>

#include "j3/engine/gl_name.h"
#include "j3/math/quaternion.h"
#include "j3/mesh/mesh.h"

// With what their records hold.
enum class Track {
    matrix,         // MATRIX4
    position,       // VECTOR3
    rotation,       // QUAT
    scale,          // VECTOR3
    vertex_offset,  // VertexOffset
    vertex_set,     // VertexSetHeader, the positions, the normals, a BoundingBox
    morph_weights,  // MorphKeyHeader, the weights
};
inline constexpr size_t kTrackCount = 7;

// Only the first record's counts tell sizes. Unused words are written back as they came.
struct VertexSetHeader {
    uint32_t position_count = 0, normal_count = 0;
    uint32_t unused[3] = {};

    uint64_t record_size() const
    {
        return sizeof(VertexSetHeader) + sizeof(BoundingBox) +
               sizeof(VECTOR3) * (uint64_t{position_count} + normal_count);
    }
};

struct MorphKeyHeader {
    uint32_t weight_count = 0;  // after the first record: 0 for one that leads nowhere
    uint32_t unused = 0;

    uint64_t record_size() const
    {
        return sizeof(MorphKeyHeader) + sizeof(VFIXED) * uint64_t{weight_count};
    }
};

static_assert(sizeof(MATRIX4) == 64 && sizeof(QUAT) == 16 && sizeof(VertexOffset) == 20);
static_assert(sizeof(VertexSetHeader) == 20 && sizeof(BoundingBox) == 24);
static_assert(sizeof(MorphKeyHeader) == 8);

struct KeyTrack {
    Vector<uint32_t> times;  // milliseconds, ascending unless a file is damaged
    Vector<int32_t> words;
    size_t record_words = 0;
    size_t filled = 0;  // by J3_SetKeyPos and its kin

    int32_t count() const { return int32_t(times.size()); }
    std::span<const int32_t> record(int32_t key) const
    {
        return {words.data() + size_t(key) * record_words, record_words};
    }

    // What a record begins with.
    template <class Value>
    Value value(int32_t key) const
    {
        Value result;
        std::memcpy(static_cast<void*>(&result), record(key).data(), sizeof(Value));
        return result;
    }
};

struct J3AnimationBase {
    std::array<KeyTrack, kTrackCount> tracks;

    // GL's copies of the positions in vertex sets, each from the first time that a static mesh
    // shows it.
    Vector<GLName> vertex_set_buffers;

    KeyTrack& operator[](Track track) { return tracks[size_t(track)]; }
    const KeyTrack& operator[](Track track) const { return tracks[size_t(track)]; }
};

// Gives a track so many keys, all 0, in place of those it has. Makes the base when there is none,
// and a copy when others share it. The size is in bytes, and at least that of the track's type.
KeyTrack& J3_SetNumKeys(Shared<J3AnimationBase>& keys, Track track, size_t count,
                        size_t record_size);

// The weights of one key of a morph track.
std::span<const VFIXED> weights_of_key(const KeyTrack& track, int32_t key);

// The vertices of one picture of an animation.
struct VertexSet {
    std::span<const VECTOR3> positions, normals;  // normals may be empty
    BoundingBox box;
};

// Whether there are vertex sets, and the mesh has as many vertices.
bool has_vertex_sets_for(const J3AnimationBase& keys, const J3Mesh& mesh);

// One of the sets of such keys.
VertexSet vertex_set_of_key(const J3AnimationBase& keys, int32_t key);

// ---- The player calls none of this

// Each fills the next key, unless the track is full or its records have another size.
void J3_SetKeyMatrix(J3AnimationBase& keys, uint32_t time, const MATRIX4& matrix);
void J3_SetKeyPos(J3AnimationBase& keys, uint32_t time, const VECTOR3& position);
void J3_SetKeyRot(J3AnimationBase& keys, uint32_t time, const QUAT& rotation);
void J3_SetKeyScale(J3AnimationBase& keys, uint32_t time, const VECTOR3& scale);
void J3_SetKeyMesh(J3AnimationBase& keys, uint32_t time, const VertexOffset& offset);
void J3_SetKeyVcache(J3AnimationBase& keys, uint32_t time, const VertexSet& set);
void J3_SetKeyMorph(J3AnimationBase& keys, uint32_t time, std::span<const VFIXED> weights);
