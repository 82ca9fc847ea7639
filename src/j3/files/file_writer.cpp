/*
 * Turns a scene, a model or a channel into the bytes of a file. The functions at the end each own
 * one ChunkWriter and pass it down; the encoders write their fields and inner chunks within a
 * lambda, so calls nest as chunks do: model, frame, mesh, material, texture. Where the reader
 * takes fields by position, or needs a count or flag before an array, the order of the calls is
 * part of the format. What has to be adapted for the file is changed in a copy.
 */
#include "j3/files/file_writer.h"

#include <GLES2/gl2.h>

#include "j3/engine/file_names.h"
#include "j3/files/file_fields.h"

namespace {

// The reader puts the base directory in front again.
std::string_view path_in_file(const J3Texture& texture)
{
    // With the folder "data/", "data/wall.png" goes out as "wall.png"; a path from elsewhere stays
    // whole. The result is a view of the texture's name, not of the local `folder`.
    const std::string_view path = J3_GetTextureName(texture);
    const String folder = j3_MakeFileFullPath(texture.base->context.base_directory, "");
    return path.starts_with(folder) ? path.substr(folder.size()) : path;
}

void j3f_EncodeTexture(ChunkWriter& file, uint32_t number, const J3Texture& texture)
{
    file.chunk(J3Tag::texture, [&] {
        // The reader takes these five by position, so none may be left out or moved.
        file.field(J3Tag::texture_slot, number);
        file.j3f_EncodeName(J3Tag::texture_path, path_in_file(texture));
        file.field(J3Tag::texture_matrix, drawn_matrix(texture));
        file.field(J3Tag::texture_wrap, J3_GetTiled(texture) ? GL_REPEAT : GL_CLAMP_TO_EDGE);
        file.field(J3Tag::texture_filter, J3_GetSmooth(texture) ? GL_LINEAR : GL_NEAREST);
    });
}

void j3f_EncodeMaterial(ChunkWriter& file, const J3Material& material)
{
    file.chunk(J3Tag::material, [&] {
        // A material without a shade goes out as an unlit one, so that the shade's fields have
        // values to write.
        const J3Shade shade = material.shade.value_or(J3Shade{.mode = J3ShadeMode::unlit});
        material_fields(file, material, shade);
        for (const auto& [number, slot] : kTexturesInFile) {
            if (material.*slot) j3f_EncodeTexture(file, number, *(material.*slot));
        }
    });
}

void j3f_EncodeSkin(ChunkWriter& file, const Skin& skin)
{
    file.chunk(J3Tag::skin, [&] {
        file.count(J3Tag::bone_count, skin.bones.size());
        for (const Bone& bone : skin.bones) {
            file.field(J3Tag::bone_name, bone.name);
            file.field(J3Tag::bone_offset, bone.offset);
        }
        file.field(J3Tag::skin_word, skin.stored_word);
        file.count(J3Tag::skin_vertex_count, skin.influence_ends.size());
        for (size_t vertex = 0; vertex < skin.influence_ends.size(); ++vertex) {
            // The skin keeps running ends, the file a count for each vertex: ends of 2, 2 and 5
            // become counts of 2, 0 and 3.
            file.count(J3Tag::influence_count, skin.influences_of(vertex).size());
            for (const Influence& influence : skin.influences_of(vertex)) {
                file.field(J3Tag::influence_bone, influence.bone);
                file.field(J3Tag::influence_weight, influence.weight);
            }
        }
    });
}

void j3f_EncodeMorph(ChunkWriter& file, const MorphTargets& targets)
{
    file.chunk(J3Tag::morph, [&] {
        file.field(J3Tag::morph_mode, targets.are_relative);
        file.count(J3Tag::target_count, targets.weights.size());
        file.array(J3Tag::target_weights, targets.weights);
        file.array(J3Tag::target_positions, targets.positions);
        file.array(J3Tag::target_normals, targets.normals);
    });
}

// Files know no strips.
Vector<uint16_t> triangles_of(const J3MeshBase& base)
{
    Vector<uint16_t> indices = base.indices;
    // A strip of n positions makes n - 2 triangles: 5 give 3, thus 9 indices. Adding 2 to `i`,
    // rather than taking 2 from the size, keeps the test right for fewer than two positions.
    for (size_t i = 0; base.page && i + 2 < base.positions.size(); ++i) {
        for (const size_t index : triangle_of_strip(i)) indices.push_back(uint16_t(index));
    }
    return indices;
}

void j3f_EncodeMesh(ChunkWriter& file, const J3Mesh& mesh, J3Context& context)
{
    const J3MeshBase& base = *mesh.base;
    Vector<uint16_t> indices = triangles_of(base);
    const size_t triangle_count = divide(indices.size(), 3u);
    // The 9 indices of three triangles grow to 12 here, while the triangle count in the file
    // remains 3.
    indices.resize(size_t(indices_in_file(triangle_count)));

    file.chunk(J3Tag::mesh, [&] {
        // Name, vertex count and triangle count come first because the reader takes them by
        // position. The flags and counts behind them must stand before the arrays whose reading
        // depends on them.
        file.field(J3Tag::mesh_name, mesh.name);
        file.count(J3Tag::vertex_count, base.positions.size());
        file.count(J3Tag::triangle_count, triangle_count);
        file.count(J3Tag::has_tangents, 3 * base.tangents.size());
        file.count(J3Tag::has_binormals, 3 * base.binormals.size());
        file.count(J3Tag::offset_slot_count, mesh.vertex_offsets.size());
        file.array(J3Tag::positions, base.positions);
        file.array(J3Tag::normals, base.normals);
        file.array(J3Tag::texture_coordinates, base.texture_coordinates);
        if (!indices.empty()) file.array(J3Tag::triangles, indices);
        if (!base.tangents.empty()) file.array(J3Tag::tangents, base.tangents);
        if (!base.binormals.empty()) file.array(J3Tag::binormals, base.binormals);
        if (base.skin) j3f_EncodeSkin(file, *base.skin);
        if (base.morph) j3f_EncodeMorph(file, *base.morph);
        file.field(J3Tag::morph_weight_count, mesh.morph_weight_count);
        j3f_EncodeMaterial(file, J3_GetMeshMaterial(context, mesh));
    });
}

void j3f_EncodeBound(ChunkWriter& file, const J3BoundModel& bound)
{
    file.chunk(J3Tag::bound, [&] {
        file.field(J3Tag::bound_minimum, bound.box.minimum);
        file.field(J3Tag::bound_maximum, bound.box.maximum);
        file.field(J3Tag::corner_count, bound.corner_count);
        file.field(J3Tag::corners, bound.corner_room);
    });
}

void j3f_EncodeFrame(ChunkWriter& file, const J3Frame& frame, J3Context& context)
{
    file.chunk(J3Tag::frame, [&] {
        file.field(J3Tag::frame_name, frame.name);
        file.field(J3Tag::frame_flags, frame.flags);
        file.field(J3Tag::frame_matrix, frame.local);
        for (const J3Mesh& mesh : frame.meshes) j3f_EncodeMesh(file, mesh, context);
        // The bound has to follow the meshes: in the reader the first mesh gives the frame its
        // bound, and a bound chunk that finds none is skipped.
        if (frame.bound) j3f_EncodeBound(file, *frame.bound);
        for (const Owned<J3Frame>& child : frame.children) j3f_EncodeFrame(file, *child, context);
    });
}

void j3f_EncodeModel(ChunkWriter& file, const J3Model& model)
{
    file.chunk(J3Tag::model, [&] {
        file.field(J3Tag::model_name, model.name);
        if (model.root) j3f_EncodeFrame(file, *model.root, model.context);
    });
}

void j3f_EncodeCamera(ChunkWriter& file, J3Camera camera, bool convert_up)
{
    // For an orthographic camera the field of view is worked out from the distance between eye and
    // target. `camera` is a copy, so the scene's own keeps its value.
    if (camera.frustum.is_orthographic) {
        const VFIXED distance = J3_VECTOR3_Distance(J3_GetEye(camera), J3_GetLookat(camera));
        camera.frustum.fov = fov_of_width_at(camera.frustum, distance);
    }
    if (convert_up) {
        camera.up = {camera.up.x, camera.up.z, -camera.up.y};
    } else if (const J3Frame* const frame = camera.eye.frame()) {
        // The reader turns up by the eye frame's local matrix, so the inverse is applied here.
        // Without a frame, up goes out as it is.
        MATRIX4 to_frame;
        j3_MATRIX4_Inverse3x3(to_frame, frame->local);
        J3_VECTOR3_Transform3x3(to_frame, camera.up);
    }
    file.chunk(J3Tag::camera, [&] { camera_fields(file, camera); });
}

void j3f_EncodeLight(ChunkWriter& file, const J3Light& light)
{
    file.chunk(J3Tag::light, [&] { light_fields(file, light); });
}

void write_track(ChunkWriter& file, const KeyTrack& track, const TrackInFile& row)
{
    if (track.count() == 0) return;
    // The chunks of a track have consecutive tags from the row's first one: count, times and
    // records for a plain track, with one more number before the times for morph weights and two
    // for vertex sets. A chunk added or left out would shift the tags behind it.
    auto next_tag = [tag = uint16_t(row.first_tag)]() mutable { return J3Tag(tag++); };
    file.field(next_tag(), track.count());
    if (row.track == Track::vertex_set) {
        // Key 0 speaks for the whole track, whose records are all of one size; the return for an
        // empty track makes sure that it exists.
        const auto header = track.value<VertexSetHeader>(0);
        file.field(next_tag(), header.position_count);
        file.field(next_tag(), header.normal_count);
    } else if (row.track == Track::morph_weights) {
        file.count(next_tag(), weights_of_key(track, 0).size());
    }
    file.array(next_tag(), track.times);
    file.array(next_tag(), track.words);
}

void j3f_EncodeAnimation(ChunkWriter& file, const J3Animation& animation)
{
    file.chunk(J3Tag::animation, [&] {
        animation_fields(file, animation);
        if (!animation.keys) return;
        for (const TrackInFile& row : kTracksInFile)
            write_track(file, (*animation.keys)[row.track], row);
    });
}

void j3f_EncodeChannel(ChunkWriter& file, const J3Channel& channel, const ChannelTiming& timing)
{
    file.chunk(J3Tag::channel, [&] {
        file.field(J3Tag::channel_name, channel.name);
        file.count(J3Tag::animation_count, channel.animations.size());
        timing_fields(file, timing);
        for (const J3Animation& animation : channel.animations)
            j3f_EncodeAnimation(file, animation);
    });
}

}  // namespace

Vector<uint8_t> J3f_EncodeScene(const J3Scene& scene, bool convert_up, const ChannelTiming& timing)
{
    const J3World& world = scene.world;
    ChunkWriter file(J3FileKind::scene);
    // Models come first, since the reader attaches cameras and lights to a world that must already
    // hold their frames.
    for (const auto& model : world.models) j3f_EncodeModel(file, *model);
    for (const auto& camera : world.cameras) j3f_EncodeCamera(file, *camera, convert_up);
    for (const auto& light : world.lights) j3f_EncodeLight(file, *light);
    for (const auto& channel : world.channels) j3f_EncodeChannel(file, *channel, timing);
    return file.finish();
}

Vector<uint8_t> J3f_EncodeModel(const J3Model& model)
{
    ChunkWriter file(J3FileKind::model);
    j3f_EncodeModel(file, model);
    return file.finish();
}

Vector<uint8_t> J3f_EncodeAnimation(const J3Channel& channel, const ChannelTiming& timing)
{
    ChunkWriter file(J3FileKind::animation);
    j3f_EncodeChannel(file, channel, timing);
    return file.finish();
}
