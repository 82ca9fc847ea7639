// Writes 3D scene, model and animation files for tests and examples. It knows nothing of the
// engine, so that the two do not share their mistakes.
//
//     const SceneFileWriter writer;
//     const FileBytes file = writer.model_file({.name = "earth", .root = {.meshes = {ball(50)}}});
//
// Numbers are plain ones, angles are degrees, times are milliseconds.

#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

using FileBytes = std::vector<uint8_t>;
using FilePoint = std::array<double, 3>;
using FileColour = std::array<double, 4>;      // red, green, blue and alpha, from 0 to 1
using FileQuaternion = std::array<double, 4>;  // x, y, z, w
using FileMatrix = std::array<double, 16>;     // column after column

FileMatrix moved_by(const FilePoint& offset);
FileQuaternion turned_about(const FilePoint& unit_axis, double degrees);

struct FileTexture {
    enum Slot : uint32_t { front = 0, backside = 1, mask = 2 };

    uint32_t slot = front;
    std::string path = {};
    FileMatrix matrix = moved_by({});
    bool tiled = false, smooth = true;
};

struct FileMaterial {
    std::string name = {};
    FileColour colour = {1, 1, 1, 1}, multipliers = {1, 1, 1, 1};
    bool one_sided = true;
    uint32_t shade_mode = 2;  // 0 unlit, 2 per vertex, 3 per pixel
    FileColour emission = {0, 0, 0, 1}, ambient = {0.2, 0.2, 0.2, 1};
    FileColour diffuse = {0.8, 0.8, 0.8, 1}, specular = {0, 0, 0, 1};
    double specular_level = 1, glossiness = 10;
    std::vector<FileTexture> textures = {};
};

struct FileBone {
    std::string frame = {};
    FileMatrix offset = moved_by({});  // from the mesh to the bone at rest
};

struct FileInfluence {
    uint32_t bone = 0;
    double weight = 1;
};

struct FileMorphTarget {
    double weight = 0;
    std::vector<FilePoint> positions = {}, normals = {};
};

// Arrays without entries are left out of the file.
struct FileMesh {
    std::string name = {};
    std::vector<FilePoint> positions = {}, normals = {};
    std::vector<std::array<double, 2>> texture_coordinates = {};
    std::vector<std::array<uint16_t, 3>> triangles = {};
    std::vector<FilePoint> tangents = {}, binormals = {};
    std::vector<FileBone> bones = {};
    std::vector<std::vector<FileInfluence>> influences = {};  // for each vertex
    std::vector<FileMorphTarget> morph_targets = {};
    uint32_t morph_weight_count = 0, offset_slot_count = 0;
    std::optional<FileMaterial> material = FileMaterial{};
};

struct FileFrame {
    std::string name = {};
    uint32_t flags = 0;
    FileMatrix matrix = moved_by({});
    std::vector<FileMesh> meshes = {};
    bool stores_bound = true;  // the box around its meshes
    std::vector<FileFrame> children = {};
};

struct FileModel {
    std::string name = {};
    FileFrame root = {};
};

struct FileCamera {
    std::string name = {}, eye_frame = {}, target_frame = {};
    bool orthographic = false;
    double field_of_view = 60, left = -1, right = 1, near = 10, far = 5000;
    FilePoint up = {0, 1, 0};
};

struct FileLight {
    std::string name = {}, frame = {}, target_frame = {};
    FileColour ambient = {0, 0, 0, 1}, diffuse = {1, 1, 1, 1}, specular = {1, 1, 1, 1};
    double intensity = 1;
    bool spot = false;
    double cutoff = 45, exponent = 0;  // written for all lights
};

template <class Value>
struct FileKey {
    uint32_t time = 0;
    Value value = {};
};

struct FileVertexOffset {
    uint32_t slot = 0, vertex = 0;
    FilePoint offset = {};
};

struct FileVertexSet {
    std::vector<FilePoint> positions = {}, normals = {};
};

struct FileAnimation {
    std::string frame = {};
    FilePoint base_scale = {1, 1, 1};
    FileQuaternion base_rotation = {0, 0, 0, 1};
    FilePoint base_position = {};
    std::vector<FileKey<FileMatrix>> matrices = {};
    std::vector<FileKey<FilePoint>> positions = {};
    std::vector<FileKey<FileQuaternion>> rotations = {};
    std::vector<FileKey<FilePoint>> scales = {};
    std::vector<FileKey<FileVertexOffset>> vertex_offsets = {};
    std::vector<FileKey<FileVertexSet>> vertex_sets = {};
    std::vector<FileKey<std::vector<double>>> morph_weights = {};
};

struct FileChannel {
    std::string name = {};
    uint32_t frames_per_second = 30, start_time = 0, end_time = 1000;
    std::vector<FileAnimation> animations = {};
};

struct FileScene {
    std::vector<FileModel> models = {};
    std::vector<FileCamera> cameras = {};
    std::vector<FileLight> lights = {};
    std::vector<FileChannel> channels = {};
};

struct SceneFileWriter {
    // Puts a chunk that no reader knows wherever one may stand.
    bool unknown_chunks = false;
    // Chunks with this tag claim so many bytes more than they have.
    uint16_t tag_with_wrong_length = 0;
    int32_t length_error = 0;

    FileBytes scene_file(const FileScene& scene) const;
    FileBytes model_file(const FileModel& model) const;
    FileBytes animation_file(const FileChannel& channel) const;
};

// Around the origin with its poles on the y axis, with tangents and binormals. It has
// (rings + 1) x (segments + 1) vertices.
FileMesh ball(double radius, int rings = 16, int segments = 32);

// An open tube from the origin up the y axis. Its bones are a chain of frames, "bone0" at the
// origin, "bone1" and so on, and each vertex follows the `bones_per_vertex` nearest ones.
struct TubeShape {
    double radius = 10, height = 100;
    int bones = 2, bones_per_vertex = 2;
    int rings = 16, segments = 12;
};

// The root is named "tube". It has the mesh, and "bone0" is its child.
FileFrame tube_with_bones(const TubeShape& shape = {});
