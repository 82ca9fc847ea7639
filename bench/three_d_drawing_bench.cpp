// What the 3D engine adds to the work of GL, on a surface of 480 by 800.

#include <GLES2/gl2.h>

#include "j3/engine/gl_state.h"
#include "j3/mesh/mesh_buffers.h"
#include "j3/render/particle_system.h"
#include "j3/render/shadow_map.h"
#include "j3/surface/shader.h"
#include "ratio.h"
#include "support/players/stage_3d.h"

namespace {

// Measures 3D frames against bare GL calls for the same boxes, four times the boxes against a
// quarter, the stepping of particles against their drawing, and a scene with a shadow map against
// one without. Boxes drives the engine, and BareDraws repeats the draw list that a drawn Boxes has
// left behind. Each benchmark makes its canvas or stage first, since worlds, buffers and programs
// need a GL context. Closures that draw end with glFinish, so the time includes what GL had
// queued.
constexpr int32_t kWidth = 480, kHeight = 800;

// Small lit and textured boxes side by side, each with geometry of its own.
struct Boxes : World3D {
    explicit Boxes(int count) : World3D(kWidth, kHeight)
    {
        J3_CreateShade(*looks);
        add_light({0, 300, 500});
        for (int i = 0; i < count; ++i) {
            // Rows hold 40 boxes, from x = -215 to 214. With 2000 boxes there are 50 rows, from y
            // = -370 to 365, so even the larger world fits the surface of 480 by 800.
            add_box(looks, 6, {i % 40 * 11.0 - 215, i / 40 * 15.0 - 370, 0});
        }
        // One frame is drawn here, outside the timing. BareDraws relies on it, because it reads
        // the draw list as soon as the boxes exist.
        turn();
        draw();
    }

    void turn()
    {
        // The angle grows on every call, so no tick finds the boxes as the last one left them and
        // every matrix must be worked out again.
        angle += 7;
        for (const Shared<J3Model>& model : world.models) turn_to(*model, {angle, 2 * angle, 0});
    }

    void tick()
    {
        turn();
        prepare();
        render();
        glFinish();
    }

    // This is set after the World3D base and before the constructor's body, which already uses it.
    Shared<J3Material> looks = material(four_colours());
    double angle = 0;
};

// The draws of the boxes as they stand now, with the engine's program, buffers and matrices.
class BareDraws {
public:
    // Needs boxes that have been drawn. Matrices are copied, but program and meshes are only
    // referred to, so the boxes must outlive this object and keep their meshes. When the boxes
    // turn later, these draws stay at the old angles.
    explicit BareDraws(Boxes& boxes)
        : program_(*boxes.context->shader
                        ->programs[size_t(program_with({.lighting = J3Lighting::one_light}))]),
          texture_(J3_GetTextureID(*boxes.looks->texture))
    {
        for (const J3RenderFrame& entry : boxes.world.draw_list) {
            Draw& draw = draws_.emplace_back();
            draw.base = entry.frame->meshes[0].base.get();
            // Converting here leaves the timed calls free of matrix work; they only hand over
            // finished floats.
            j3_MATRIX4_CopyToFloat(draw.model, entry.frame->combined);
            j3_MATRIX4_CopyToFloat(draw.whole, entry.frame->bound->matrix);
        }
    }

    void operator()() const
    {
        // The engine's frames run between these draws and leave GL in a state of their own, so
        // everything the draws depend on is set anew.
        reset_gl_state();
        glUseProgram(program_.name.get());
        glBindTexture(GL_TEXTURE_2D, texture_);
        glDisable(GL_BLEND);
        glEnable(GL_CULL_FACE);
        for (const GLuint array : {aVertex, aNormal, aTexCoord}) glEnableVertexAttribArray(array);
        for (const Draw& draw : draws_) {
            const J3MeshBuffers& buffers = *draw.base->buffers;
            glUniformMatrix4fv(program_.places[uMVPMatrix], 1, GL_FALSE, draw.whole.m);
            glUniformMatrix4fv(program_.places[uMMatrix], 1, GL_FALSE, draw.model.m);
            point_at(aVertex, 3, buffers.positions);
            point_at(aNormal, 3, buffers.normals);
            point_at(aTexCoord, 2, buffers.texture_coordinates);
            glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers.indices.get());
            // With an element buffer bound, the null pointer means an offset of 0 in that buffer.
            // The indices are read as 16-bit numbers.
            glDrawElements(GL_TRIANGLES, GLsizei(draw.base->indices.size()), GL_UNSIGNED_SHORT,
                           nullptr);
        }
        glFinish();
    }

private:
    struct Draw {
        const J3MeshBase* base = nullptr;
        MATRIX4f model, whole;
    };

    static void point_at(GLuint attribute, GLint components, const GLName& buffer)
    {
        // glVertexAttribPointer takes the buffer bound at the moment of the call, so binding must
        // come first. GL_FIXED lets GL read the engine's 16.16 numbers without conversion, and a
        // stride of 0 means they are closely packed.
        glBindBuffer(GL_ARRAY_BUFFER, buffer.get());
        glVertexAttribPointer(attribute, components, GL_FIXED, GL_FALSE, 0, nullptr);
    }

    const J3ShaderProgram& program_;
    GLuint texture_;
    std::vector<Draw> draws_;
};

void moving_frames(benchmark::State& state)
{
    const VectorCanvas canvas(kWidth, kHeight);
    Boxes boxes(500);
    compare(state, {.work = [&] { boxes.tick(); }, .against = BareDraws(boxes), .goal = 1.3});
}
RATIO_BENCHMARK(moving_frames);

void moving_frames_2000_against_500(benchmark::State& state)
{
    const VectorCanvas canvas(kWidth, kHeight);
    Boxes many(2000), few(500);
    // Four times the boxes should cost about 4 times as much; the goal allows a tenth on top.
    compare(state, {.work = [&] { many.tick(); }, .against = [&] { few.tick(); }, .goal = 4.4});
}
RATIO_BENCHMARK(moving_frames_2000_against_500);

void particles(benchmark::State& state)
{
    Stage3D stage(kWidth, kHeight);
    const Shared<J3ParticleSys> system = J3_CreateParticleSys(*stage.context);
    J3_InitializeParticleSys(*system, 10000, kFixedOne, kFixedOne);
    J3_SetParticleSysMaterial(*system, stage.material(four_colours(4)).get());
    J3_SetParticleSysAge(*system, 0, 1000);
    system->width = fixed(400);
    system->height = fixed(700);
    system->speed = 0;
    system->variation = fixed(0.05);
    system->tumble_rate = fixed(0.02);
    J3_AttachObject(stage.world, *system);
    stage.prepare();
    // The first draw comes before any J3_ProcessParticleSys call made here, so the present state
    // is filled from the birth state by hand.
    for (J3Particle& particle : system->particles) particle.now = particle.birth;
    stage.draw();

    // The work is only the stepping, without a draw or glFinish. A goal of 0.5 allows it half the
    // time of drawing the same particles.
    compare(state, {.work = [&] { J3_ProcessParticleSys(*system, {}); },
                    .against = [&] { stage.render(), glFinish(); },
                    .goal = 0.5});
}
RATIO_BENCHMARK(particles);

void shadow_pass(benchmark::State& state)
{
    const VectorCanvas canvas(kWidth, kHeight);
    World3D shadowed(kWidth, kHeight), plain(kWidth, kHeight);
    // One loop builds both worlds, so the shadow map set below is their only difference.
    for (World3D* const stage : {&shadowed, &plain}) {
        const Shared<J3Material> looks = stage->material(four_colours());
        J3_CreateShade(*looks);
        stage->world.depth_test = true;
        stage->add_plane(looks, 1000, {0, 0, -60});
        // The balls stand in two columns and three rows, at x of -100 and 100 and y of -200, 0 and
        // 200. With a radius of 40 around z = 20 they reach down to -20 and stay clear of the
        // plane at -60.
        for (int i = 0; i < 6; ++i) {
            stage->add_tree(looks, {.meshes = {ball(40)}},
                            {i % 2 * 200.0 - 100, i / 2 * 200.0 - 200, 20});
        }
        J3Light& light = stage->add_spot({100, 100, 400}, {0, 0, 0}, 120);
        if (stage == &shadowed) {
            J3_SetShadowMap(light,
                            {false, 0x80000000, fixed(100), fixed(800), 512, fixed(0.05), 0});
        }
        stage->draw();
    }
    // Nothing moves after the untimed draw, so render() alone is repeated, without preparing the
    // worlds again.
    compare(state, {.work = [&] { shadowed.render(), glFinish(); },
                    .against = [&] { plain.render(), glFinish(); },
                    .goal = 2});
}
RATIO_BENCHMARK(shadow_pass);

}  // namespace
