// What models cost before they are drawn: resting, being bent, and being read.

#include <GLES2/gl2.h>

#include "authoring/writers/scenes/scene_file_writer.h"
#include "j3/files/scene_reader.h"
#include "j3/math/float_matrix.h"
#include "j3/mesh/mesh_buffers.h"
#include "j3/mesh/mesh_deform.h"
#include "j3/render/world_preparation.h"
#include "j3/scene/world_objects.h"
#include "ratio.h"
#include "support/gl_surface.h"

namespace {

// Builds models in code or from file bytes and times the stages ahead of drawing: preparing a
// world, bending a mesh by its bones, and decoding a model into GL buffers. Each stage has its own
// baseline here, namely the same world with every box marked as moved, a plain float loop, and a
// bare copy with an upload. Set-up and one-time conversions happen before compare is called, so
// that only the closures are timed. Just the loading of models needs a GL surface.
Shared<J3Scene> scene_of_boxes(J3Context& context, int count)
{
    Shared<J3Scene> scene = J3_CreateScene(context);
    const Shared<J3Camera> camera = J3_CreateCamera(context, true);
    J3_SetEyePos(*camera, 0, 0, 900 * kFixedOne);
    J3_AddCamera(scene->world, *camera);
    J3_SetViewport(scene->world, 0, 0, 480, 800);
    for (int i = 0; i < count; ++i) {
        const Shared<J3Model> box = J3_CreateModel(context);
        J3_MakeBox(*box, J3_CreateMaterial(context).get(), 8 * kFixedOne, 8 * kFixedOne,
                   8 * kFixedOne);
        // For 2000 boxes this gives 40 columns from x = -400 to 380 and 50 rows from y = -500 to
        // 480, so no two share a place.
        J3_SetLocalPos(J3_SetModelTransform(*box), (i % 40 - 20) * 20 * kFixedOne,
                       (i / 40 - 25) * 20 * kFixedOne, 0);
        J3_AttachObject(scene->world, *box);
    }
    return scene;
}

void prepare_and_show(J3World& world)
{
    prepare_world(world);
    // Nothing is drawn here, so the mark of a changed picture is taken off by hand. Otherwise it
    // would still be set when the next preparation begins.
    world.flags &= ~kWorldPictureChanged;
}

// Preparations of 2000 boxes that rest, against those of 2000 that turn.
void resting_frames(benchmark::State& state)
{
    constexpr int ticks = 20;

    // Each world has a context of its own, so that the moving one cannot disturb the resting one
    // through it.
    J3Context quiet_context, busy_context;
    const Shared<J3Scene> resting = scene_of_boxes(quiet_context, 2000);
    const Shared<J3Scene> turning = scene_of_boxes(busy_context, 2000);
    // The first preparation has all boxes still to do. It is done here, so the timed ones find a
    // world at rest.
    prepare_and_show(resting->world);
    for (const Shared<J3Model>& box : turning->world.models)
        J3_SetRotateY(*box->placement, 30 * kFixedOne);

    const auto rest = [&] {
        for (int tick = 0; tick < ticks; ++tick) prepare_and_show(resting->world);
    };
    const auto turn = [&] {
        for (int tick = 0; tick < ticks; ++tick) {
            // The rotation stays the same. Marking the box is enough to have it count as moved in
            // each tick.
            for (const Shared<J3Model>& box : turning->world.models) mark_moved(*box);
            prepare_and_show(turning->world);
        }
    };
    // A goal of 0.01 means that a world at rest may take a hundredth of the time of the moving
    // one, so even a brief look at every box would weigh.
    compare(state, {.work = rest, .against = turn, .goal = 0.01});
}
RATIO_BENCHMARK(resting_frames);

struct FloatVertex {
    VECTOR3f position, normal;
};
struct FloatInfluence {
    uint32_t bone;
    float weight;
};

void bend_in_floats(std::vector<FloatVertex>& bent, const std::vector<FloatVertex>& at_rest,
                    const std::vector<std::array<FloatInfluence, 4>>& influences,
                    const std::vector<MATRIX4f>& bones)
{
    // `bent` must already be as long as `at_rest`, as it is written by index. Each result is a
    // weighted sum over four bones: two bones of weight 0.5 that shift by 2 and 6 along x, with
    // the others at 0, move a vertex by 4. The weights have to add up to 1 for that.
    for (size_t i = 0; i < at_rest.size(); ++i) {
        const auto& [p, n] = at_rest[i];
        FloatVertex sum;
        for (const auto [bone, weight] : influences[i]) {
            const MATRIX4f& m = bones[bone];
            sum.position.x += weight * (m[0] * p.x + m[4] * p.y + m[8] * p.z + m[12]);
            sum.position.y += weight * (m[1] * p.x + m[5] * p.y + m[9] * p.z + m[13]);
            sum.position.z += weight * (m[2] * p.x + m[6] * p.y + m[10] * p.z + m[14]);
            // Normals are directions, so the shift in m[12] to m[14] is left out. They are not
            // brought back to length 1.
            sum.normal.x += weight * (m[0] * n.x + m[4] * n.y + m[8] * n.z);
            sum.normal.y += weight * (m[1] * n.x + m[5] * n.y + m[9] * n.z);
            sum.normal.z += weight * (m[2] * n.x + m[6] * n.y + m[10] * n.z);
        }
        bent[i] = sum;
    }
}

// Positions and normals of 10,000 vertices with four bones each, against the same sums in floats.
void cpu_bones(benchmark::State& state)
{
    // With their far edges included, 99 rings and 99 segments make 100 * 100 = 10,000 vertices.
    const TubeShape shape = {.bones = 8, .bones_per_vertex = 4, .rings = 99, .segments = 99};
    J3Context context;
    const Shared<J3Model> model = J3_CreateModel(context);
    J3f_DecodeModel(*model, SceneFileWriter().model_file({.root = tube_with_bones(shape)}));
    J3Mesh& mesh = model->root->meshes[0];
    const J3MeshBase& base = *mesh.base;
    deform_mesh(mesh, true);

    // The bones do not move during the benchmark, so one float copy of their matrices serves every
    // turn.
    std::vector<MATRIX4f> bones(mesh.bone_movers.size());
    for (size_t i = 0; i < bones.size(); ++i)
        j3_MATRIX4_CopyToFloat(bones[i], mesh.bone_movers[i].skin_matrix);
    std::vector<FloatVertex> at_rest(base.positions.size()), bent(at_rest.size());
    std::vector<std::array<FloatInfluence, 4>> influences(at_rest.size());
    for (size_t i = 0; i < at_rest.size(); ++i) {
        J3_VECTOR3_CopyToFloat(at_rest[i].position, base.positions[i]);
        J3_VECTOR3_CopyToFloat(at_rest[i].normal, base.normals[i]);
        // Four influences are read without a check, which relies on the `bones_per_vertex = 4` of
        // the shape.
        for (size_t k = 0; k < 4; ++k) {
            const Influence influence = base.skin->influences_of(i)[k];
            influences[i][k] = {influence.bone, fixed_to_float(influence.weight)};
        }
    }

    const auto plain_loop = [&] {
        bend_in_floats(bent, at_rest, influences, bones);
        // Nobody reads the result of the loop. These two calls make the compiler treat it as used,
        // so it cannot drop the work.
        benchmark::DoNotOptimize(bent.data());
        benchmark::ClobberMemory();
    };
    compare(state, {.work = [&] { deform_mesh(mesh, true); }, .against = plain_loop, .goal = 2});
}
RATIO_BENCHMARK(cpu_bones);

// A model of 50,000 vertices from memory into GL, against copying its arrays and handing them over.
void model_load(benchmark::State& state)
{
    const GLSurface surface(480, 800);
    J3Context context;
    // 200 * 250 gives the 50,000 vertices, which 16-bit indices can still address.
    FileMesh described = ball(100, 199, 249);
    // Without these two the model keeps the same arrays as the baseline: positions, normals,
    // texture coordinates and triangles.
    described.tangents.clear();
    described.binormals.clear();
    const FileBytes file = SceneFileWriter().model_file({.root = {.meshes = {described}}});
    const size_t vertices = described.positions.size();
    // Bytes per entry: three or two numbers of 4 bytes for a vertex, and three indices of 2 bytes
    // for a triangle. Positions of 50,000 vertices take 600,000 bytes.
    const size_t sizes[] = {12 * vertices, 12 * vertices, 8 * vertices,
                            6 * described.triangles.size()};

    // The model is released when the lambda ends, so freeing it is part of the time, as is the
    // deletion of buffers on the other side.
    const auto load = [&] {
        const Shared<J3Model> model = J3_CreateModel(context);
        J3f_DecodeModel(*model, file);
        J3_SetMeshVBO(*model->root->meshes[0].base);
        glFinish();
    };
    const auto copy = [&] {
        std::vector<uint8_t> arrays[4];
        GLuint buffers[4];
        glGenBuffers(4, buffers);
        // The bytes are taken from the start of the file, whatever they mean, since only their
        // number matters here. The file must be at least as long as the four sizes together.
        const uint8_t* place = file.data();
        for (size_t i = 0; i < 4; ++i) {
            arrays[i].assign(place, place + sizes[i]);
            place += sizes[i];
            const GLenum target = i == 3 ? GL_ELEMENT_ARRAY_BUFFER : GL_ARRAY_BUFFER;
            glBindBuffer(target, buffers[i]);
            glBufferData(target, GLsizeiptr(sizes[i]), arrays[i].data(), GL_STATIC_DRAW);
        }
        glFinish();
        glDeleteBuffers(4, buffers);
    };
    compare(state, {.work = load, .against = copy, .goal = 2});
}
RATIO_BENCHMARK(model_load);

}  // namespace
