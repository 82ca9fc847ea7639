/*
 * Turns descriptions of scenes, models and animations into nested chunks, each with a tag of two
 * bytes, a length of four and its payload. A public function makes one File with its signature,
 * adds the parts and ends with finish(), which fills in the total length and gives the bytes away.
 * Within File, group() nests chunks, field() and fields() write single values, and all of them go
 * through chunk(), which sets the length once the payload is there. The put overload that fits a
 * value's type decides its layout, so another type in a struct changes the file.
 */
#include "authoring/writers/scenes/scene_file_writer.h"

#include <algorithm>
#include <cmath>
#include <string_view>

namespace {

// Doubles go into the file as 16.16 numbers, integers as they are.
void put(FileBytes& bytes, uint16_t value)
{
    bytes.push_back(uint8_t(value));
    bytes.push_back(uint8_t(value >> 8));
}
// The lower half goes first, so 0x10001 becomes 01 00 01 00.
void put(FileBytes& bytes, uint32_t value)
{
    put(bytes, uint16_t(value));
    put(bytes, uint16_t(value >> 16));
}
// Takes four bytes. Without this overload a bool would fit several others equally well and the
// call would not compile.
void put(FileBytes& bytes, bool value) { put(bytes, uint32_t{value}); }
// 1.5 becomes 98304, and -1 becomes 0xFFFF0000. Values must lie from -32768 to just below 32768.
void put(FileBytes& bytes, double value) { put(bytes, uint32_t(std::llround(value * 65536))); }
// Includes the closing zero, which alone marks the end, as no length is written.
void put(FileBytes& bytes, const std::string& name)
{
    bytes.insert(bytes.end(), name.c_str(), name.c_str() + name.size() + 1);
}
template <class Value, size_t count>
void put(FileBytes& bytes, const std::array<Value, count>& values)
{
    for (const Value& value : values) put(bytes, value);
}
// Writes no count, so callers store one themselves where it is needed. It also takes vectors of
// arrays or of vectors, but only because the overloads for their elements are declared before it.
template <class Value>
void put(FileBytes& bytes, const std::vector<Value>& values)
{
    for (const Value& value : values) put(bytes, value);
}

uint32_t count_of(const auto& values) { return uint32_t(values.size()); }

// Starts inside out at the limits of 16.16 numbers, so the first point sets both corners. Without
// points it stays inside out.
struct Box {
    FilePoint least = {32767, 32767, 32767}, most = {-32768, -32768, -32768};

    void add(const std::vector<FilePoint>& points)
    {
        for (const FilePoint& point : points) {
            for (size_t axis = 0; axis < 3; ++axis) {
                least[axis] = std::min(least[axis], point[axis]);
                most[axis] = std::max(most[axis], point[axis]);
            }
        }
    }
};

// Serves matrices, points and quaternions. The overloads below win for the types they name.
void put_key(FileBytes& bytes, const auto& value) { put(bytes, value); }
void put_key(FileBytes& bytes, const FileVertexOffset& key)
{
    put(bytes, std::array{key.slot, key.vertex});
    put(bytes, key.offset);
}
void put_key(FileBytes& bytes, const FileVertexSet& key)
{
    const uint32_t positions = count_of(key.positions), normals = count_of(key.normals);
    // The fourth number is the size of the points in bytes, at 12 for each: four positions and
    // four normals give 96. The box that follows them is not counted.
    put(bytes, std::array{positions, normals, 0u, 12 * (positions + normals), 0u});
    put(bytes, key.positions);
    put(bytes, key.normals);
    Box box;
    box.add(key.positions);
    put(bytes, std::array{box.least, box.most});
}
void put_key(FileBytes& bytes, const std::vector<double>& weights)
{
    put(bytes, std::array{count_of(weights), 0u});
    put(bytes, weights);
}

class File {
public:
    // The signature must have four characters, since finish() expects the length at byte 8. The
    // zero written here keeps that place free. The options are held by reference and must outlive
    // this object.
    File(const SceneFileWriter& options, std::string_view signature)
        : options_(options), bytes_(signature.begin(), signature.end())
    {
        put(bytes_, std::array{0x10001u, 0u});
    }

    FileBytes finish()
    {
        // Counts what follows the first 12 bytes, so a file of 112 bytes says 100. The buffer is
        // moved out afterwards, so this is the last call on a File.
        set_length(8, count_of(bytes_) - 12);
        return std::move(bytes_);
    }

    void model(const FileModel& model)
    {
        group(0x2000, [&] {
            field(0x2001, model.name);
            frame(model.root);
        });
    }

    void camera(const FileCamera& camera)
    {
        group(0x9000, [&] {
            // Tags count up from the first: 0x9001 to 0x9004 here, and 0x9005 to 0x900A below. A
            // value added in the middle would shift the tags after it.
            fields(0x9001, camera.orthographic, camera.field_of_view, camera.left, camera.right);
            unknown();
            fields(0x9005, camera.near, camera.far, camera.name, camera.eye_frame,
                   camera.target_frame, camera.up);
        });
    }

    void light(const FileLight& light)
    {
        group(0xA000, [&] {
            fields(0xA001, light.name, light.frame, light.target_frame, light.ambient);
            unknown();
            fields(0xA005, light.diffuse, light.specular, light.intensity, light.spot, light.cutoff,
                   light.exponent);
        });
    }

    void channel(const FileChannel& channel)
    {
        group(0xB000, [&] {
            // The count must match the animation groups that follow as children of this chunk.
            fields(0xB001, channel.name, count_of(channel.animations), channel.frames_per_second,
                   channel.start_time, channel.end_time);
            for (const FileAnimation& each : channel.animations) animation(each);
        });
    }

private:
    void set_length(size_t place, uint32_t length)
    {
        for (size_t i = 0; i < 4; ++i) bytes_[place + i] = uint8_t(length >> (8 * i));
    }

    void chunk(uint16_t tag, const auto& write_payload)
    {
        put(bytes_, tag);
        put(bytes_, 0u);
        // An index and not a pointer, because the buffer may move while the payload grows. Inner
        // chunks are finished first, so the outer length includes their tags and lengths.
        const size_t start = bytes_.size();
        write_payload();
        // Falsifies only the length of the chosen tag; the chunks around it keep their true
        // lengths. A negative error works through unsigned wrapping: 10 bytes with -3 claim 7.
        const int32_t error = tag == options_.tag_with_wrong_length ? options_.length_error : 0;
        set_length(start - 4, uint32_t(bytes_.size() - start) + uint32_t(error));
    }

    void field(uint16_t tag, const auto& value)
    {
        chunk(tag, [&] { put(bytes_, value); });
    }

    // Fields whose tags follow each other.
    void fields(uint16_t first_tag, const auto&... values) { (field(first_tag++, values), ...); }

    void array(uint16_t tag, const auto& values)
    {
        if (!values.empty()) field(tag, values);
    }

    void unknown()
    {
        // With its closing zero the text has 11 bytes, so the chunks after it start at odd
        // distances.
        if (options_.unknown_chunks) field(0x7777, std::string("odd length"));
    }

    void group(uint16_t tag, const auto& write_children)
    {
        // Stands before the group, thus in the payload of its parent or at the top level of the
        // file.
        unknown();
        chunk(tag, write_children);
    }

    void frame(const FileFrame& of)
    {
        group(0x3000, [&] {
            fields(0x3001, of.name, of.flags, of.matrix);
            for (const FileMesh& each : of.meshes) mesh(each);
            // The box follows the meshes and comes before the children, whose meshes it leaves
            // out.
            if (of.stores_bound && !of.meshes.empty()) bound(of.meshes);
            for (const FileFrame& child : of.children) frame(child);
        });
    }

    void bound(const std::vector<FileMesh>& meshes)
    {
        Box box;
        for (const FileMesh& each : meshes) box.add(each.positions);
        std::vector<FilePoint> corners;
        for (int i = 0; i < 8; ++i) {
            // Bit 4 of the number picks x, bit 1 y and bit 2 z. Corner 5 thus has the greatest x
            // and y and the least z.
            corners.push_back({(i & 4 ? box.most : box.least)[0], (i & 1 ? box.most : box.least)[1],
                               (i & 2 ? box.most : box.least)[2]});
        }
        group(0x6000, [&] {
            unknown();
            fields(0x6001, box.least, box.most, 8u, corners);
        });
    }

    void mesh(const FileMesh& of)
    {
        auto triangles = of.triangles;
        // An even number of triangles keeps the index data a multiple of four bytes: one triangle
        // has 6 bytes, two have 12. The count below comes from `of` and leaves out the filler.
        if (triangles.size() & 1) triangles.push_back({0xFFFF, 0xFFFF, 0xFFFF});
        group(0x4000, [&] {
            fields(0x4001, of.name, count_of(of.positions), count_of(of.triangles));
            // Counts single numbers, not vectors: 12 tangents give 36. Unlike the array itself,
            // the count is written even when it is 0.
            field(0x4009, 3 * count_of(of.tangents));
            field(0x400B, 3 * count_of(of.binormals));
            field(0x4004, of.offset_slot_count);
            array(0x4005, of.positions);
            array(0x4006, of.normals);
            array(0x4007, of.texture_coordinates);
            array(0x4008, triangles);
            array(0x400A, of.tangents);
            array(0x400C, of.binormals);
            if (!of.bones.empty()) skin(of);
            if (!of.morph_targets.empty()) morph(of.morph_targets);
            field(0x400D, of.morph_weight_count);
            if (of.material) material(*of.material);
        });
    }

    void skin(const FileMesh& of)
    {
        group(0x5000, [&] {
            field(0x5001, count_of(of.bones));
            // Each bone starts again at tag 0x5002, so the pair of name and matrix repeats. The
            // influences below do the same from 0x5007.
            for (const FileBone& bone : of.bones) fields(0x5002, bone.frame, bone.offset);
            fields(0x5004, 4u, count_of(of.influences));
            for (const auto& influences : of.influences) {
                field(0x5006, count_of(influences));
                for (const auto& [bone, weight] : influences) fields(0x5007, bone, weight);
            }
        });
    }

    void morph(const std::vector<FileMorphTarget>& targets)
    {
        // Targets are split up, as the file has all weights first, then all positions, then all
        // normals.
        std::vector<double> weights;
        std::vector<std::vector<FilePoint>> positions, normals;
        for (const FileMorphTarget& target : targets) {
            weights.push_back(target.weight);
            positions.push_back(target.positions);
            normals.push_back(target.normals);
            // Brings the normals to one per position, filling gaps with +z. The lists are written
            // without separators, so a missing normal would shift those of the next target.
            normals.back().resize(target.positions.size(), {0, 0, 1});
        }
        group(0x5080, [&] { fields(0x5081, 0u, count_of(targets), weights, positions, normals); });
    }

    void material(const FileMaterial& of)
    {
        // The values of the OpenGL constants for wrapping and filtering.
        constexpr uint32_t repeat = 10497, clamp = 33071, linear = 9729, nearest = 9728;
        group(0x7000, [&] {
            unknown();
            fields(0x7001, of.name, of.colour, of.multipliers, of.one_sided, of.shade_mode,
                   of.emission, of.ambient, of.diffuse, of.specular, of.specular_level,
                   of.glossiness);
            for (const FileTexture& texture : of.textures) {
                group(0x8000, [&] {
                    fields(0x8001, texture.slot, texture.path, texture.matrix,
                           texture.tiled ? repeat : clamp, texture.smooth ? linear : nearest);
                });
            }
        });
    }

    // `sizes` are the counts that tell how long a record is.
    void track(uint16_t tag, const auto& keys, const auto&... sizes)
    {
        // A track without keys leaves no chunk at all. Otherwise the tags run: count, sizes,
        // times, values. Vertex sets at 0xC014 have two sizes, so their times get 0xC017 and their
        // values 0xC018, and the next track can start at 0xC019. Another size would need another
        // tag there.
        if (keys.empty()) return;
        std::vector<uint32_t> times;
        for (const auto& key : keys) times.push_back(key.time);
        unknown();
        fields(tag, count_of(keys), sizes..., times);
        chunk(uint16_t(tag + 2 + sizeof...(sizes)), [&] {
            for (const auto& key : keys) put_key(bytes_, key.value);
        });
    }

    void animation(const FileAnimation& of)
    {
        group(0xC000, [&] {
            fields(0xC001, of.frame, of.base_scale, of.base_rotation, of.base_position);
            track(0xC005, of.matrices);
            track(0xC008, of.positions);
            track(0xC00B, of.rotations);
            track(0xC00E, of.scales);
            track(0xC011, of.vertex_offsets);
            // The first key is read for the sizes, so the list must not be empty. Its counts are
            // written for the whole track.
            if (!of.vertex_sets.empty()) {
                const FileVertexSet& first = of.vertex_sets[0].value;
                track(0xC014, of.vertex_sets, count_of(first.positions), count_of(first.normals));
            }
            if (!of.morph_weights.empty())
                track(0xC019, of.morph_weights, count_of(of.morph_weights[0].value));
        });
    }

    const SceneFileWriter& options_;
    FileBytes bytes_;
};

}  // namespace

FileBytes SceneFileWriter::scene_file(const FileScene& scene) const
{
    // The closing space makes the signature four bytes long. The parts follow in a fixed order by
    // kind, without a count of each.
    File file(*this, "J3S ");
    for (const FileModel& model : scene.models) file.model(model);
    for (const FileCamera& camera : scene.cameras) file.camera(camera);
    for (const FileLight& light : scene.lights) file.light(light);
    for (const FileChannel& channel : scene.channels) file.channel(channel);
    return file.finish();
}

FileBytes SceneFileWriter::model_file(const FileModel& model) const
{
    File file(*this, "J3M ");
    file.model(model);
    return file.finish();
}

FileBytes SceneFileWriter::animation_file(const FileChannel& channel) const
{
    File file(*this, "J3A ");
    file.channel(channel);
    return file.finish();
}
