// What 3D files are made of. After a header of 12 bytes (signature, version, length of the rest)
// come chunks: a 16-bit tag, a 32-bit length, and then either one value or further chunks. All is
// little-endian and nothing is aligned.
//
// Reading never leaves the chunk that it is in. The first thing that does not fit marks the whole
// file as damaged; from then on there are no more chunks, and reads leave their targets alone. So
// readers ask for damage only before they act on what they have read.

#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <optional>
#include <span>
#include <string_view>
#include <type_traits>

#include "j3/engine/engine_object.h"

static_assert(std::endian::native == std::endian::little, "values are copied as they stand");

inline constexpr int32_t kJ3FileUnreadable = -10;

enum class J3FileKind : uint8_t { scene = 'S', model = 'M', animation = 'A' };

// The fields of a chunk count on from its own tag.
// clang-format off
enum class J3Tag : uint16_t {
    model = 0x2000, model_name,
    frame = 0x3000, frame_name, frame_flags, frame_matrix,
    mesh = 0x4000, mesh_name, vertex_count, triangle_count, offset_slot_count, positions, normals,
        texture_coordinates, triangles, has_tangents, tangents, has_binormals, binormals,
        morph_weight_count,
    skin = 0x5000, bone_count, bone_name, bone_offset, skin_word, skin_vertex_count,
        influence_count, influence_bone, influence_weight,
    morph = 0x5080, morph_mode, target_count, target_weights, target_positions, target_normals,
    bound = 0x6000, bound_minimum, bound_maximum, corner_count, corners,
    material = 0x7000, material_name, colour, multipliers, one_sided, shade_mode, emission, ambient,
        diffuse, specular, specular_level, glossiness,
    texture = 0x8000, texture_slot, texture_path, texture_matrix, texture_wrap, texture_filter,
    camera = 0x9000, orthographic, fov, left, right, near, far, camera_name, eye_frame,
        camera_target_frame, up,
    light = 0xA000, light_name, light_frame, light_target_frame, light_ambient, light_diffuse,
        light_specular, intensity, spot, cutoff, exponent,
    channel = 0xB000, channel_name, animation_count, frames_per_second, start_time, end_time,
    animation = 0xC000, target_name, base_scale, base_rotation, base_position,

    // A track is a row of chunks: the number of keys, what tells the size of a record, the times
    // and the records.
    matrix_track = 0xC005, position_track = 0xC008, rotation_track = 0xC00B, scale_track = 0xC00E,
    vertex_offset_track = 0xC011, vertex_set_track = 0xC014, morph_track = 0xC019,
};
// clang-format on

// What is left of one chunk, or of the body of a file.
class ChunkReader {
public:
    ChunkReader(J3Tag tag, std::span<const uint8_t> payload, bool& is_damaged)
        : tag_(tag), rest_(payload), is_damaged_(&is_damaged)
    {
    }

    J3Tag tag() const { return tag_; }
    bool is_damaged() const { return *is_damaged_; }

    // Marks the file as damaged unless this holds. False for a damaged file.
    bool require(bool condition) { return !(*is_damaged_ |= !condition); }

    // Whether so many things of this size can follow.
    bool has_room_for(uint64_t count, uint64_t size) const;

    // The next chunk inside; none at the end.
    std::optional<ChunkReader> next();

    // The same for a chunk that has to be there, whatever its tag.
    ChunkReader j3f_GetField();

    // The value with which the payload begins.
    template <class Value>
    void read(Value& value)
    {
        static_assert(std::is_trivially_copyable_v<Value>);
        if (require(rest_.size() >= sizeof value))
            std::memcpy(static_cast<void*>(&value), rest_.data(), sizeof value);
    }
    void read(bool& flag);
    void read(J3Name& name) { name = text(); }
    uint32_t number();
    String text() const;  // as the engine's texts are, from UTF-8

    // The payload must be exactly so many values. Without that there are no bytes.
    std::span<const uint8_t> array(uint64_t count, uint64_t size);

    template <class Value>
    void read_array(Vector<Value>& values, uint64_t count)
    {
        const auto bytes = array(count, sizeof(Value));
        if (is_damaged()) return;
        values.resize(size_t(count));
        if (count > 0) std::memcpy(static_cast<void*>(values.data()), bytes.data(), bytes.size());
    }

    // Reads the value if the chunk has this tag.
    void field(J3Tag tag, auto& value)
    {
        if (tag == tag_) read(value);
    }

private:
    J3Tag tag_;
    std::span<const uint8_t> rest_;
    bool* is_damaged_;
};

// The body of a file of this kind.
ChunkReader j3f_DecodeHeader(std::span<const uint8_t> file, J3FileKind kind, bool& is_damaged);

// ---- The player calls none of this

class ChunkWriter {
public:
    explicit ChunkWriter(J3FileKind kind);

    // A chunk of whatever `write_inside` writes.
    void chunk(J3Tag tag, const auto& write_inside)
    {
        const size_t start = begin_chunk(tag);
        write_inside();
        set_length_before(start);
    }

    void j3f_SetField(J3Tag tag, std::span<const std::byte> payload);

    template <class Value>
    void field(J3Tag tag, const Value& value)
    {
        static_assert(std::is_trivially_copyable_v<Value>);
        j3f_SetField(tag, std::as_bytes(std::span(&value, 1)));
    }
    void field(J3Tag tag, bool flag) { field(tag, uint32_t{flag}); }
    void field(J3Tag tag, const J3Name& name) { j3f_EncodeName(tag, name.view()); }
    void j3f_EncodeName(J3Tag tag, std::string_view text);

    void count(J3Tag tag, size_t number) { field(tag, uint32_t(number)); }
    void array(J3Tag tag, const auto& values)
    {
        j3f_SetField(tag, std::as_bytes(std::span(values)));
    }

    Vector<uint8_t> finish();

private:
    size_t begin_chunk(J3Tag tag);
    void set_length_before(size_t start);
    void append(const void* bytes, size_t size);

    Vector<uint8_t> bytes_;
};

// A name up to its first dot, with the dot; none without one.
std::optional<std::string_view> J3_GetTitle(std::string_view name);

// Takes a text from the front that follows its length, a signed byte. Below 1 it is empty.
std::string_view J3_ReadString(std::string_view& source);
