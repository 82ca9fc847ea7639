// What the readers and the writer of 3D files agree on beyond the tags: the fields that go between
// a file and a record just as they are, in the order in which they are written.
//
// `file` is the ChunkWriter, or the ChunkReader of one field, which finds its row.

#pragma once

#include "j3/animation/key_tracks.h"
#include "j3/files/chunks.h"

void material_fields(auto& file, auto& material, auto& shade)
{
    file.field(J3Tag::material_name, material.name);
    file.field(J3Tag::colour, material.colour);
    file.field(J3Tag::multipliers, material.multipliers);
    file.field(J3Tag::one_sided, material.is_one_sided);
    file.field(J3Tag::shade_mode, shade.mode);
    file.field(J3Tag::emission, shade.emission);
    file.field(J3Tag::ambient, shade.ambient);
    file.field(J3Tag::diffuse, shade.diffuse);
    file.field(J3Tag::specular, shade.specular);
    file.field(J3Tag::specular_level, shade.specular_level);
    file.field(J3Tag::glossiness, shade.glossiness);
}

// In a file, up is given in the axes of the eye's frame.
void camera_fields(auto& file, auto& camera)
{
    file.field(J3Tag::orthographic, camera.frustum.is_orthographic);
    file.field(J3Tag::fov, camera.frustum.fov);
    file.field(J3Tag::left, camera.frustum.left);
    file.field(J3Tag::right, camera.frustum.right);
    file.field(J3Tag::near, camera.frustum.near);
    file.field(J3Tag::far, camera.frustum.far);
    file.field(J3Tag::camera_name, camera.name);
    file.field(J3Tag::eye_frame, camera.eye.frame_name);
    file.field(J3Tag::camera_target_frame, camera.target.frame_name);
    file.field(J3Tag::up, camera.up);
}

void light_fields(auto& file, auto& light)
{
    file.field(J3Tag::light_name, light.name);
    file.field(J3Tag::light_frame, light.place.frame_name);
    file.field(J3Tag::light_target_frame, light.target.frame_name);
    file.field(J3Tag::light_ambient, light.ambient);
    file.field(J3Tag::light_diffuse, light.diffuse);
    file.field(J3Tag::light_specular, light.specular);
    file.field(J3Tag::intensity, light.intensity);
    file.field(J3Tag::spot, light.is_spot);
    if (!light.is_spot) return;
    file.field(J3Tag::cutoff, light.cutoff);
    file.field(J3Tag::exponent, light.exponent);
}

void timing_fields(auto& file, auto& timing)
{
    file.field(J3Tag::frames_per_second, timing.frames_per_second);
    file.field(J3Tag::start_time, timing.start_time);
    file.field(J3Tag::end_time, timing.end_time);
}

void animation_fields(auto& file, auto& animation)
{
    file.field(J3Tag::target_name, animation.target_name);
    file.field(J3Tag::base_scale, animation.base_scale);
    file.field(J3Tag::base_rotation, animation.base_rotation);
    file.field(J3Tag::base_position, animation.base_position);
}

struct TrackInFile {
    Track track;
    J3Tag first_tag;
    size_t record_size;  // 0 where the file tells it
};
inline constexpr TrackInFile kTracksInFile[kTrackCount] = {
    {Track::matrix, J3Tag::matrix_track, sizeof(MATRIX4)},
    {Track::position, J3Tag::position_track, sizeof(VECTOR3)},
    {Track::rotation, J3Tag::rotation_track, sizeof(QUAT)},
    {Track::scale, J3Tag::scale_track, sizeof(VECTOR3)},
    {Track::vertex_offset, J3Tag::vertex_offset_track, sizeof(VertexOffset)},
    {Track::vertex_set, J3Tag::vertex_set_track, 0},
    {Track::morph_weights, J3Tag::morph_track, 0},
};

struct TextureInFile {
    uint32_t number;
    std::optional<J3Texture> J3Material::*slot;
};
inline constexpr TextureInFile kTexturesInFile[] = {
    {0, &J3Material::texture},
    {2, &J3Material::mask_texture},
    {1, &J3Material::backside_texture},
};

// Triangles are stored in pairs; an odd one out is followed by one that means nothing.
constexpr uint64_t indices_in_file(uint64_t triangle_count)
{
    return 3 * (triangle_count + (triangle_count & 1));
}
