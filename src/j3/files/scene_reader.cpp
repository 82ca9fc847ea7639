/*
 * Brings files into worlds, models and channels. load_file fetches a path, read_file opens the
 * header and hands each top chunk to a lambda, which picks the decoder by tag. Objects of a scene
 * are built apart and attached only if no damage has shown up, so the world gets no half-read
 * ones; a model or channel from the caller is filled in place. One damage flag runs through the
 * readers of a file and decides the answer.
 */
#include "j3/files/scene_reader.h"

#include <algorithm>

#include "j3/engine/file_names.h"
#include "j3/engine/host_services.h"
#include "j3/files/file_fields.h"
#include "j3/files/model_reader.h"
#include "j3/scene/world_objects.h"
#include "kernel/log.h"

namespace {

// The chunks of the track follow in `animation`, after the one with the number of keys.
void read_track(ChunkReader& animation, uint32_t count, const TrackInFile& row,
                Shared<J3AnimationBase>& keys)
{
    // For vertex sets and morph weights the size of a record follows from counts in the file: two
    // for the former, one for the latter.
    uint64_t record_size = row.record_size;
    if (row.track == Track::vertex_set) {
        const uint32_t positions = animation.j3f_GetField().number();
        record_size = VertexSetHeader{positions, animation.j3f_GetField().number()}.record_size();
    } else if (row.track == Track::morph_weights) {
        record_size = MorphKeyHeader{animation.j3f_GetField().number()}.record_size();
    }
    // Both arrays are looked up in the file first, so damage ends here, before a track is set up
    // for them.
    const auto times = animation.j3f_GetField().array(count, sizeof(uint32_t));
    const auto records = animation.j3f_GetField().array(count, record_size);
    if (animation.is_damaged()) return;

    KeyTrack& track = J3_SetNumKeys(keys, row.track, count, size_t(record_size));
    if (count == 0) return;
    std::memcpy(track.times.data(), times.data(), times.size());
    std::memcpy(track.words.data(), records.data(), records.size());
    track.filled = count;
    // The first record carries its own counts, which must give the size that the fields gave.
    if (row.track == Track::vertex_set)
        animation.require(track.value<VertexSetHeader>(0).record_size() == record_size);
}

J3Animation j3f_DecodeAnimation(ChunkReader chunk)
{
    J3Animation animation;
    while (auto field = chunk.next()) {
        animation_fields(*field, animation);
        const auto row = std::ranges::find(kTracksInFile, field->tag(), &TrackInFile::first_tag);
        // A track's other chunks are siblings of the one found, so read_track takes them from
        // `chunk`, and the loop goes on behind them.
        if (row != std::end(kTracksInFile))
            read_track(chunk, field->number(), *row, animation.keys);
    }
    return animation;
}

void j3f_DecodeChannel(ChunkReader chunk, J3Channel& channel)
{
    // Starts from the channel's own timing, so a field that the file lacks keeps its value.
    ChannelTiming timing = channel.timing;
    Vector<J3Animation> animations;
    while (auto field = chunk.next()) {
        field->field(J3Tag::channel_name, channel.name);
        timing_fields(*field, timing);
        if (field->tag() != J3Tag::animation) continue;
        J3Animation animation = j3f_DecodeAnimation(*field);
        if (!chunk.is_damaged()) animations.push_back(std::move(animation));
    }
    // New animations go in front, last one first: A and B from the file and an old C give B, A, C.
    // What was read before a damage is added too.
    channel.animations.insert(channel.animations.begin(), animations.rbegin(), animations.rend());
    channel.tree = nullptr;
    set_channel_timing(channel, timing);
}

void add_model(ChunkReader chunk, J3World& world)
{
    const Shared<J3Model> model = J3_CreateModel(world.context);
    j3f_DecodeModel(chunk, *model);
    if (!chunk.is_damaged()) J3_AttachObject(world, *model);
}

J3Camera* j3f_DecodeCamera(ChunkReader chunk, J3World& world)
{
    const Shared<J3Camera> camera = J3_CreateCamera(world.context, false);
    while (auto field = chunk.next()) camera_fields(*field, *camera);
    if (chunk.is_damaged()) return nullptr;

    // The fields of a camera hold no aspect, so it comes from the world's view.
    J3_SetAspect(*camera, J3_GetViewAspect(world));
    J3_AttachCamera(world, *camera);
    // The file gives up in the axes of the eye's frame, which the camera must have been attached
    // to by now. The matrix may scale, so up is brought back to length 1.
    J3_VECTOR3_Transform3x3(camera->eye.frame()->local, camera->up);
    J3_VECTOR3_Normalize(camera->up);
    J3_AttachObject(world, *camera);
    return camera.get();
}

void j3f_DecodeLight(ChunkReader chunk, J3World& world)
{
    // light_fields passes over cutoff and exponent until `spot` has been read as true, so the file
    // must give that first.
    const Shared<J3Light> light = J3_CreateLight(world.context);
    while (auto field = chunk.next()) light_fields(*field, *light);
    if (chunk.is_damaged()) return;
    J3_AttachLight(world, *light);
    J3_AttachObject(world, *light);
}

void add_channel(ChunkReader chunk, J3World& world)
{
    const Shared<J3Channel> channel = J3_CreateChannel(world.context);
    j3f_DecodeChannel(chunk, *channel);
    if (!chunk.is_damaged()) J3_AttachObject(world, *channel);
}

int32_t read_file(std::span<const uint8_t> file, J3FileKind kind, const auto& read_chunk)
{
    bool is_damaged = false;
    // The flag can still be set while chunks are read, so it is looked at only after the loop.
    ChunkReader body = j3f_DecodeHeader(file, kind, is_damaged);
    while (const auto chunk = body.next()) read_chunk(*chunk);
    return is_damaged ? kJ3FileUnreadable : 0;
}

bool load_file(auto& object, std::string_view path, const auto& decode)
{
    const String full_path = j3_MakeFileFullPath(object.context.base_directory, path);
    const std::optional<Vector<uint8_t>> file = J3a_FileRead(full_path);
    if (file && decode(object, *file) == 0) return true;
    log_line(LogLevel::warning, kLogTag, "3D file \"%s\": %s", full_path.c_str(),
             file ? "damaged, or of another kind" : "not found");
    return false;
}

}  // namespace

int32_t J3f_DecodeScene(J3Scene& scene, std::span<const uint8_t> file)
{
    J3World& world = scene.world;
    J3Camera* first_camera = nullptr;
    const int32_t result = read_file(file, J3FileKind::scene, [&](ChunkReader chunk) {
        if (chunk.tag() == J3Tag::model) add_model(chunk, world);
        if (chunk.tag() == J3Tag::light) j3f_DecodeLight(chunk, world);
        if (chunk.tag() == J3Tag::channel) add_channel(chunk, world);
        if (chunk.tag() != J3Tag::camera) return;
        J3Camera* const camera = j3f_DecodeCamera(chunk, world);
        // A damaged camera comes back as null and does not count; without any camera the active
        // one stays.
        if (!first_camera) first_camera = camera;
    });
    if (first_camera) world.active_camera = first_camera;
    return result;
}

int32_t J3f_DecodeModel(J3Model& model, std::span<const uint8_t> file)
{
    return read_file(file, J3FileKind::model, [&](ChunkReader chunk) {
        if (chunk.tag() == J3Tag::model) j3f_DecodeModel(chunk, model);
    });
}

int32_t J3f_DecodeAnimation(J3Channel& channel, std::span<const uint8_t> file)
{
    // Unlike in a scene, the channel is the caller's own, so several channel chunks would all add
    // to it.
    return read_file(file, J3FileKind::animation, [&](ChunkReader chunk) {
        if (chunk.tag() == J3Tag::channel) j3f_DecodeChannel(chunk, channel);
    });
}

bool J3_LoadSceneFromFile(J3Scene& scene, std::string_view path)
{
    return load_file(scene, path, J3f_DecodeScene);
}

bool J3_LoadModelFromFile(J3Model& model, std::string_view path)
{
    return load_file(model, path, J3f_DecodeModel);
}

bool J3_LoadChannelFromFile(J3Channel& channel, std::string_view path)
{
    return load_file(channel, path, J3f_DecodeAnimation);
}
