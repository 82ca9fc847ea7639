// Geometry, in two layers. J3MeshBase has the vertices and what can bend them, and is shared by all
// copies of a model, but for a page. J3Mesh is one use of it in a frame, with its material and its
// own pose.
//
// Whoever fills a base sees to it that every index names a vertex and every influence a bone, and
// that the arrays have one entry for each position unless they may be empty. Drawing and hit tests
// rely on that. Nothing here calls GL.

#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

#include "j3/math/matrix4.h"
#include "j3/mesh/page_curl.h"
#include "j3/surface/material.h"

struct J3AnimationBase;
struct J3Frame;
struct J3MeshBuffers;
struct J3SkinBuffer;

// GL reads arrays of them in place.
struct TextureCoordinate {
    VFIXED u = 0, v = 0;
    bool operator==(const TextureCoordinate&) const = default;
};
static_assert(sizeof(TextureCoordinate) == 8);

struct BoundingBox {
    VECTOR3 minimum, maximum;
    bool operator==(const BoundingBox&) const = default;
};

struct Bone {
    J3Name name;     // of the frame that moves it, in its model or any other of the world
    MATRIX4 offset;  // from the mesh to the bone at rest
};

// What moves a bone of one mesh. Each copy of a model has frames of its own.
struct BoneMover {
    Link<J3Frame> frame;  // none until it has been found
    MATRIX4 skin_matrix;  // from the mesh to the world, as of the last preparation
};

struct Influence {
    uint32_t bone = 0;
    VFIXED weight = 0;
};

struct Skin {
    Vector<Bone> bones;
    Vector<Influence> influences;     // vertex after vertex
    Vector<uint32_t> influence_ends;  // where those of each vertex end; later vertices have none
    uint32_t stored_word = 0;         // files carry it; nothing looks at it

    std::span<const Influence> influences_of(size_t vertex) const
    {
        if (vertex >= influence_ends.size()) return {};
        const uint32_t begin = vertex == 0 ? 0 : influence_ends[vertex - 1];
        return {influences.data() + begin, influence_ends[vertex] - begin};
    }
};

// Other shapes of the same vertices, which are mixed by weights.
struct MorphTargets {
    bool are_relative = false;           // they are added to the base, and do not take its place
    Vector<VFIXED> weights;              // one for each target
    Vector<VECTOR3> positions, normals;  // target after target
};

struct J3MeshBase {
    Vector<VECTOR3> positions, normals;
    Vector<TextureCoordinate> texture_coordinates;
    Vector<VECTOR3> tangents, binormals;  // may be empty

    // Three for each triangle. Without any, the vertices follow each other in threes, and those of
    // a page as one strip.
    Vector<uint16_t> indices;

    std::optional<Skin> skin;
    std::optional<MorphTargets> morph;
    Owned<J3PageBuffer> page;  // of pages and their shadows

    // A static base is drawn from copies in GL, which the first drawing makes. Whoever changes its
    // arrays drops them.
    bool is_static = false;
    Shared<J3MeshBuffers> buffers;
    Shared<J3SkinBuffer> gpu_skin;  // while GL applies the bones
};

// Moves one vertex. Key tracks hold these records as they stand.
struct VertexOffset {
    uint32_t slot = 0, vertex = 0;
    VECTOR3 offset;
};

struct DeformedVertices {
    Vector<VECTOR3> positions, normals;  // each is empty until it has been computed
};

struct J3Mesh {
    J3Name name = {};
    Shared<J3MeshBase> base;           // never null
    Shared<J3Material> material = {};  // without one, the default material is drawn

    // What animations set. With a count of 0 the weights of the base hold; otherwise these do, and
    // missing ones are 0.
    uint32_t morph_weight_count = 0;
    Vector<VFIXED> morph_weights = {};
    Vector<VertexOffset> vertex_offsets = {};
    Shared<J3AnimationBase> vertex_set_keys = {};  // of the animation whose vertices are shown
    int32_t vertex_set = 0;                        // the key that has them

    Vector<BoneMover> bone_movers = {};  // ask bone_movers_of

    // What mesh_deform.h makes of that.
    DeformedVertices morphed = {}, skinned = {};
    Vector<VECTOR3> moved_positions = {};
};

// A mesh with a base of its own, without vertices.
J3Mesh J3_CreateMesh(const J3Name& name);

// Gives the base so many vertices and triangles. New ones are all 0.
void J3_CreateMeshBaseBuffer(J3MeshBase& base, size_t vertex_count, size_t triangle_count);

// Fill a base: one that is drawn from its arrays; one that will not change.
void J3_SetDynamicMeshBuffer(J3MeshBase& base, std::span<const VECTOR3> positions,
                             std::span<const VECTOR3> normals,
                             std::span<const TextureCoordinate> texture_coordinates,
                             std::span<const uint16_t> indices);
void J3_SetStaticMeshBuffer(J3MeshBase& base, std::span<const VECTOR3> positions,
                            std::span<const VECTOR3> normals,
                            std::span<const TextureCoordinate> texture_coordinates,
                            std::span<const uint16_t> indices);

// Gives the mesh so many slots for vertex offsets, none of which moves anything.
void set_vertex_offset_slots(J3Mesh& mesh, size_t count);

// The copy shares the base unless it is a page's, has a copy of the material, and nothing that an
// animation has set. Its bones follow the same frames until others are found.
J3Mesh J3_CopyMesh(const J3Mesh& original);

inline size_t J3_GetNumMeshVertices(const J3Mesh& mesh) { return mesh.base->positions.size(); }

// One for each bone of a base that has some.
inline Vector<BoneMover>& bone_movers_of(J3Mesh& mesh)
{
    mesh.bone_movers.resize(mesh.base->skin->bones.size());
    return mesh.bone_movers;
}

inline bool J3_IsSkinMesh(const J3Mesh& mesh) { return mesh.base->skin.has_value(); }

// The vertices of one triangle of a strip. GL turns every other one over.
constexpr std::array<size_t, 3> triangle_of_strip(size_t i)
{
    return {i + (i & 1), i + 1 - (i & 1), i + 2};
}

// What the mesh is drawn with.
inline J3Material& J3_GetMeshMaterial(J3Context& context, const J3Mesh& mesh)
{
    return mesh.material ? *mesh.material : J3_GetDefaultMaterial(context);
}

// Null takes the material away.
inline void J3_SetMeshMaterial(J3Mesh& mesh, J3Material* material)
{
    mesh.material = Shared<J3Material>::of(material);
}

// 2 when the mesh can be seen from behind, else 1.
int32_t J3_GetMeshNSide(const J3Mesh& mesh);

// ---- The player calls none of this

inline bool J3_IsMorphMesh(const J3Mesh& mesh) { return mesh.base->morph.has_value(); }

// The triangles that have indices.
size_t J3_GetNumMeshIndice(const J3Mesh& mesh);
