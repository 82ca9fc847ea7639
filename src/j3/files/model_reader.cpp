/*
 * Builds a model's tree of frames from its chunk, descending from frame to mesh and on to
 * material, skin and morph targets. The heads of some chunks are taken by position with
 * j3f_GetField; elsewhere a loop over next() offers each field to calls that act on their own tag
 * alone. A failed `require` marks the reading as damaged, which the callers see too. Counts and
 * flags must come before the arrays they describe.
 */
#include "j3/files/model_reader.h"

#include <GLES2/gl2.h>

#include <algorithm>

#include "j3/files/file_fields.h"
#include "j3/files/texture_loader.h"

namespace {

// Frames are read by recursion, so their depth is bounded to spare the stack: the root is 1, and a
// frame at depth 257 is damage.
constexpr int kMostNestedFrames = 256;
// This number has no array behind it that would show it to be too large, so it gets a limit of its
// own.
constexpr uint32_t kMostMorphWeights = 65536;

void j3f_DecodeTexture(ChunkReader chunk, J3Material& material)
{
    ChunkReader first = chunk.j3f_GetField();
    chunk.require(first.tag() == J3Tag::texture_slot);
    const uint32_t number = first.number();
    const String path = chunk.j3f_GetField().text();
    MATRIX4 matrix;
    chunk.j3f_GetField().read(matrix);
    const uint32_t wrap = chunk.j3f_GetField().number();
    const uint32_t filter = chunk.j3f_GetField().number();

    const auto row = std::ranges::find(kTexturesInFile, number, &TextureInFile::number);
    // The fields were taken without a check in between, so damage in them is met here. A slot
    // number that the table does not know drops the texture, not the material.
    if (chunk.is_damaged() || row == std::end(kTexturesInFile)) return;
    const bool is_mask = row->slot == &J3Material::mask_texture;
    std::optional<J3Texture> texture = J3_CreateTextureFromPath(
        material.context, path, is_mask ? J3TextureUse::mask : J3TextureUse::lazy_picture);
    if (!texture) return;
    texture->matrix = matrix;
    // A wrap other than GL_REPEAT clamps, while a filter other than GL_NEAREST smooths.
    J3_SetTiled(*texture, wrap == GL_REPEAT);
    J3_SetSmooth(*texture, filter != GL_NEAREST);
    material.*row->slot = std::move(texture);
}

Shared<J3Material> j3f_DecodeMaterial(ChunkReader chunk, J3Context& context)
{
    Shared<J3Material> material = J3_CreateMaterial(context);
    J3Shade& shade = J3_CreateShade(*material);
    while (auto field = chunk.next()) {
        material_fields(*field, *material, shade);
        if (field->tag() == J3Tag::texture) j3f_DecodeTexture(*field, *material);
    }
    return material;
}

void read_influences_of_vertex(ChunkReader& chunk, Skin& skin)
{
    // The test for damage ends the loop when a count is larger than what the chunk holds.
    for (uint32_t left = chunk.j3f_GetField().number(); left > 0 && !chunk.is_damaged(); --left) {
        Influence influence = {.bone = uint16_t(chunk.j3f_GetField().number())};
        chunk.j3f_GetField().read(influence.weight);
        chunk.require(influence.bone < skin.bones.size());
        skin.influences.push_back(influence);
    }
    // Counts of 2, 0 and 3 give ends of 2, 2 and 5, so a vertex without influences repeats the end
    // before it.
    skin.influence_ends.push_back(uint32_t(skin.influences.size()));
}

// False for a chunk that does not begin as a skin does.
bool j3f_DecodeSkin(ChunkReader chunk, J3MeshBase& base, size_t vertex_count)
{
    auto first = chunk.next();
    if (!first || first->tag() != J3Tag::bone_count) return false;
    const uint32_t bone_count = first->number();
    // A skin without bones leaves the base without one but still counts as a skin, so the mesh
    // will not be static.
    if (bone_count == 0) return true;

    Skin& skin = base.skin.emplace();
    while (skin.bones.size() < bone_count && !chunk.is_damaged()) {
        Bone& bone = skin.bones.emplace_back();
        chunk.j3f_GetField().read(bone.name);
        chunk.j3f_GetField().read(bone.offset);
    }
    skin.stored_word = uint16_t(chunk.j3f_GetField().number());
    // A skin for 120 vertices in a mesh of 100 is read for the first 100.
    const size_t count = std::min<size_t>(uint16_t(chunk.j3f_GetField().number()), vertex_count);
    while (skin.influence_ends.size() < count && !chunk.is_damaged())
        read_influences_of_vertex(chunk, skin);
    return true;
}

// Whatever mode the file names, its targets take the place of the base.
void j3f_DecodeMorph(ChunkReader chunk, J3MeshBase& base, size_t vertex_count)
{
    chunk.j3f_GetField();
    // Held in 64 bits, as the count times the vertices can pass 32 bits.
    const uint64_t count = chunk.j3f_GetField().number();
    if (count == 0) return;
    MorphTargets& targets = base.morph.emplace();
    chunk.j3f_GetField().read_array(targets.weights, count);
    chunk.j3f_GetField().read_array(targets.positions, count * vertex_count);
    chunk.j3f_GetField().read_array(targets.normals, count * vertex_count);
}

// Holds the mesh being read with the numbers and flags that later fields and the final checks
// need. has_skin and has_morph note that the chunk was there, even if it held no bones or targets.
struct MeshInFile {
    J3Mesh mesh;
    uint32_t vertex_count = 0, triangle_count = 0;
    bool has_tangents = false, has_binormals = false;
    bool has_skin = false, has_morph = false;
    uint32_t offset_slot_count = 0;
};

void read_mesh_field(ChunkReader field, MeshInFile& read, J3Context& context)
{
    J3MeshBase& base = *read.mesh.base;
    field.field(J3Tag::has_tangents, read.has_tangents);
    field.field(J3Tag::has_binormals, read.has_binormals);
    field.field(J3Tag::offset_slot_count, read.offset_slot_count);
    field.field(J3Tag::morph_weight_count, read.mesh.morph_weight_count);

    const auto array = [&](J3Tag tag, auto& values, uint64_t count) {
        if (field.tag() == tag) field.read_array(values, count);
    };
    array(J3Tag::positions, base.positions, read.vertex_count);
    array(J3Tag::normals, base.normals, read.vertex_count);
    array(J3Tag::texture_coordinates, base.texture_coordinates, read.vertex_count);
    if (read.has_tangents) array(J3Tag::tangents, base.tangents, read.vertex_count);
    if (read.has_binormals) array(J3Tag::binormals, base.binormals, read.vertex_count);
    // Three triangles take up 12 indices in the file, the last 3 being filler.
    if (read.triangle_count > 0)
        array(J3Tag::triangles, base.indices, indices_in_file(read.triangle_count));

    if (field.tag() == J3Tag::skin) {
        read.has_skin |= j3f_DecodeSkin(field, base, read.vertex_count);
    } else if (field.tag() == J3Tag::morph) {
        j3f_DecodeMorph(field, base, read.vertex_count);
        read.has_morph = true;
    } else if (field.tag() == J3Tag::material) {
        read.mesh.material = j3f_DecodeMaterial(field, context);
    }
}

bool has_sound_indices(const J3MeshBase& base)
{
    // Blocks of a fixed size let the compiler compare many at once.
    constexpr size_t block = 64;
    // Testing the largest index once is enough for all: with 4 positions it may be 3 at most. Of
    // 150 indices, the blocks take 128 and the last loop 22.
    uint16_t largest = 0;
    const auto take = [&](uint16_t index) { largest = index > largest ? index : largest; };
    std::span<const uint16_t> rest = base.indices;
    for (; rest.size() >= block; rest = rest.subspan(block)) {
        for (size_t i = 0; i < block; ++i) take(rest[i]);
    }
    for (const uint16_t index : rest) take(index);
    // Without indices `largest` is 0, which would fail in a mesh without positions; hence the
    // separate test.
    return base.indices.empty() || largest < base.positions.size();
}

// A mesh without a material is left out.
void j3f_DecodeMesh(ChunkReader chunk, J3Frame& frame, const J3Model& model)
{
    MeshInFile read = {J3_CreateMesh(chunk.j3f_GetField().text())};
    read.vertex_count = chunk.j3f_GetField().number();
    read.triangle_count = chunk.j3f_GetField().number();
    // Both counts are held against the bytes that are left before the arrays are read, so one that
    // the file cannot fill is damage at once.
    chunk.require(chunk.has_room_for(read.vertex_count, sizeof(VECTOR3)) &&
                  chunk.has_room_for(read.triangle_count, 3 * sizeof(uint16_t)));
    while (const auto field = chunk.next()) read_mesh_field(*field, read, model.context);

    J3Mesh& mesh = read.mesh;
    if (!chunk.require(read.offset_slot_count <= read.vertex_count &&
                       mesh.morph_weight_count <= kMostMorphWeights))
        return;
    J3_CreateMeshBaseBuffer(*mesh.base, read.vertex_count, read.triangle_count);
    if (!chunk.require(has_sound_indices(*mesh.base))) return;

    set_vertex_offset_slots(mesh, read.offset_slot_count);
    // Static only if nothing in the file points to vertices that change: no skin, no morph
    // targets, no offset slots and no weights.
    mesh.base->is_static = model.has_static_buffers && !read.has_skin && !read.has_morph &&
                           read.offset_slot_count == 0 && mesh.morph_weight_count == 0;
    frame.is_skinned |= read.has_skin;
    if (!mesh.material) return;
    frame.meshes.push_back(std::move(mesh));
    if (!frame.bound) frame.bound.emplace();
}

void j3f_DecodeBound(ChunkReader chunk, J3BoundModel& bound)
{
    // A copy is filled, so a corner count beyond the room leaves the old bound as it was.
    J3BoundModel read = bound;
    while (auto field = chunk.next()) {
        field->field(J3Tag::bound_minimum, read.box.minimum);
        field->field(J3Tag::bound_maximum, read.box.maximum);
        field->field(J3Tag::corner_count, read.corner_count);
        if (read.corner_count > 0) field->field(J3Tag::corners, read.corner_room);
    }
    if (chunk.require(read.corner_count <= read.corner_room.size())) bound = read;
}

// Children and meshes are gathered at the back and turned round at the end, which costs less than
// putting each in front.
void j3f_DecodeFrame(ChunkReader chunk, J3Frame& frame, J3Model& model, int depth)
{
    chunk.require(depth <= kMostNestedFrames);
    while (auto field = chunk.next()) {
        const J3Tag tag = field->tag();
        if (frame.name.empty()) field->field(J3Tag::frame_name, frame.name);
        field->field(J3Tag::frame_matrix, frame.local);
        if (tag == J3Tag::frame_flags) frame.flags |= field->number();
        if (tag == J3Tag::bound && frame.bound) j3f_DecodeBound(*field, *frame.bound);
        if (tag == J3Tag::mesh) j3f_DecodeMesh(*field, frame, model);
        if (tag == J3Tag::frame) {
            J3Frame& child = *frame.children.emplace_back(J3_CreateFrame());
            child.model = &model;
            j3f_DecodeFrame(*field, child, model, depth + 1);
        }
        // Holds for a mesh or an inner frame, so a root alone leaves the model hidden.
        if ((tag == J3Tag::mesh || tag == J3Tag::frame) && !chunk.is_damaged())
            model.is_visible = true;
    }
    // Also reached after damage, so a frame cut short still gets its combined matrix and its
    // order.
    frame.combined = frame.local;
    std::ranges::reverse(frame.children);
    std::ranges::reverse(frame.meshes);
}

}  // namespace

void j3f_DecodeModel(ChunkReader chunk, J3Model& model)
{
    model.is_visible = false;
    mark_changed(model);
    while (auto field = chunk.next()) {
        if (model.name.empty()) field->field(J3Tag::model_name, model.name);
        // The new root hangs in the model before it is read, so what precedes a damage stays. A
        // second frame at this level would replace the first.
        if (field->tag() == J3Tag::frame)
            j3f_DecodeFrame(*field, set_root_frame(model, J3_CreateFrame()), model, 1);
    }
}
