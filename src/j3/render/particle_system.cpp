/*
 * Steps the particles of a system and, in the same loop, rebuilds the corners and colours that one
 * indexed draw call reads later. J3_InitializeParticleSys sizes these arrays and fills in the
 * indices and texture coordinates, which stay as they are from then on. J3_ProcessParticleSys
 * winds up each dead particle, moves each living one on, and adds a square for those that are
 * born. J3_RenderParticleSys only reads the result. The random numbers come from one seed in the
 * context, so systems that share a context also share its sequence.
 */
#include "j3/render/particle_system.h"

#include <GLES2/gl2.h>

#include <algorithm>

#include "j3/engine/gl_state.h"
#include "j3/math/rotation.h"
#include "j3/surface/shader.h"

namespace {

constexpr int32_t kFirstSeed = 1, kSeedMultiplier = 1859, kSeedIncrement = 3719;
constexpr VFIXED kDirectionRange = 10 * kFixedOne;
constexpr int32_t kDegreesOfFullTumble = 720;

// Each number is made from the one before: the seed 1 is followed by 3719 + 1 * 1859 = 5578.
int32_t next_random(J3Context& context)
{
    return context.random_seed = kSeedIncrement + context.random_seed * kSeedMultiplier;
}

VFIXED random_within(J3Context& context, VFIXED limit)
{
    return j3_RandomRange(context, -limit, limit);
}

// What is the same for all particles in one step.
struct Step {
    J3ParticleSys& system;
    const MATRIX4& billboard;
    // The emitter's matrix takes points and directions out of its space; rotation_at_birth turns
    // the square itself and has no translation.
    MATRIX4 emitter = {}, rotation_at_birth = {};
    VECTOR4 colour = {};
};

// Sets the clock of a dead particle back, to a time before its next birth.
void wind_up(const J3ParticleSys& system, J3Particle& particle, int64_t index)
{
    const int32_t span = system.life_maximum - system.life_minimum;
    int64_t wait = 0;
    if (system.is_random) {
        // At most one step less than a whole life.
        wait = std::abs(int64_t{remainder_of(next_random(system.context), span)});
    } else if (particle.now <= system.life_maximum) {
        // With lives from 0 to 30 and 10 particles, number 3 waits 3 * 30 / 10 = 9 steps. A
        // particle that has lived out its time has a clock past life_maximum and waits no more,
        // which keeps the distances of the first round.
        wait = divide(index * span, std::ssize(system.particles));  // the first lives are staggered
    }
    particle.birth = system.life_minimum;
    particle.death = system.life_maximum;
    particle.now = int32_t(system.life_minimum - wait);
    particle.is_active = false;
    // While is_processing is off the particle stays dead and comes back here in each step.
    particle.is_alive = system.is_processing;
}

void give_birth(const Step& step, J3Particle& particle)
{
    const J3ParticleSys& system = step.system;
    J3Context& context = system.context;
    const VECTOR3 start = {random_within(context, system.width >> 1),
                           random_within(context, system.height >> 1), 0};
    // Normalizing leaves only the direction of this vector; its length comes from the variation.
    // The speed is added afterwards, along the emitter's z.
    VECTOR3 velocity = {random_within(context, kDirectionRange),
                        random_within(context, kDirectionRange),
                        system.is_random ? random_within(context, kDirectionRange) : 0};
    J3_VECTOR3_Normalize(velocity);
    J3_VECTOR3_ScalarProduct(velocity, velocity, system.variation);
    velocity.z += system.speed;
    // A rate of 0.125 gives 90 degrees a step. At random, this is the limit in both directions.
    const VFIXED tumble = system.tumble_rate * kDegreesOfFullTumble;

    particle.is_active = true;
    J3_VECTOR3_Transform4x3(particle.position, step.emitter, start);
    J3_VECTOR3_Transform3x3_2(particle.velocity, step.emitter, velocity);
    particle.rotation = step.rotation_at_birth;
    particle.tumble_step = system.is_random ? random_within(context, tumble) : tumble;
    particle.tumble_angle = 0;
    particle.alpha = system.fade_in != 0 ? 0 : kFixedOne;
    particle.alpha_step = divide(kFixedOne, system.fade_in);
}

// With a life from 0 to 30 and both fades 5, alpha rises by 0.2 a step from the birth on, is set
// to exactly 1.0 at 5, which removes what rounding has left, and falls by 0.2 from 25 on. When
// both turning points meet in one step, the fade out wins, as it is looked at last.
void fade(const J3ParticleSys& system, J3Particle& particle)
{
    if (system.fade_in != 0 && particle.now == particle.birth + system.fade_in) {
        particle.alpha = kFixedOne;
        particle.alpha_step = 0;
    }
    if (system.fade_out != 0 && particle.now == particle.death - system.fade_out) {
        particle.alpha = kFixedOne;
        particle.alpha_step = divide(-kFixedOne, system.fade_out);
    }
    particle.alpha += particle.alpha_step;
}

void J3_ProcessParticle(const Step& step, J3Particle& particle)
{
    // Birth is tested first, so a particle whose birth and death coincide still lives for one
    // step. With a life from 0 to 30 it is active while the clock shows 0 to 29.
    if (particle.now == particle.birth) {
        give_birth(step, particle);
    } else if (particle.now >= particle.death) {
        particle.is_active = particle.is_alive = false;
    }
    if (particle.is_active) {
        // This runs in the step of birth too: a particle is first seen one velocity away from
        // where it started.
        particle.tumble_angle += particle.tumble_step;
        J3_VECTOR3_Add2(particle.position, particle.velocity);
        fade(step.system, particle);
    }
    ++particle.now;
}

// Half of an edge of a particle's square, which lies along one of its own axes (0 for x, 2 for z).
// A billboard tumbles before it is turned to the camera; any other square tumbles in the world.
VECTOR3 half_edge(const Step& step, const J3Particle& particle, const MATRIX4* tumble, int axis,
                  VFIXED length)
{
    // A column of a rotation matrix is the axis after the turn; for axis 2 these are the elements
    // 8, 9 and 10.
    const auto column_of = [&](const MATRIX4& m) {
        return VECTOR3{m[4 * axis], m[4 * axis + 1], m[4 * axis + 2]};
    };
    VECTOR3 edge = column_of(particle.rotation);
    if (step.system.is_billboard) {
        if (tumble) J3_VECTOR3_Transform3x3_2(edge, particle.rotation, column_of(*tumble));
        J3_VECTOR3_Transform3x3(step.billboard, edge);
    } else if (tumble) {
        J3_VECTOR3_Transform3x3(*tumble, edge);
    }
    J3_VECTOR3_ScalarProduct(edge, edge, length);
    return edge;
}

void add_quad(const Step& step, const J3Particle& particle)
{
    J3ParticleSys& system = step.system;
    MATRIX4 turn;
    const MATRIX4* const tumble = particle.tumble_angle != 0 ? &turn : nullptr;
    if (tumble) j3_MATRIX4_Rotate(turn, system.tumble_axis, particle.tumble_angle);
    const VECTOR3 a = half_edge(step, particle, tumble, 0, system.half_width);
    const VECTOR3 b = half_edge(step, particle, tumble, 2, system.half_height);

    VECTOR3 left, right;
    J3_VECTOR3_Subtract(left, particle.position, a);
    J3_VECTOR3_Add(right, particle.position, a);
    // Squares are packed from the front without gaps, whichever particles they belong to, so the
    // first 6 * count indices cover them. A particle adds at most one in a step, hence the arrays
    // suffice.
    const size_t first = 4 * size_t(system.quads.count++);
    VECTOR3* const corners = &system.quads.positions[first];
    // This order must match the texture coordinates from J3_InitializeParticleSys: (0,0), (0,1),
    // (1,1), (1,0).
    J3_VECTOR3_Subtract(corners[0], left, b);
    J3_VECTOR3_Add(corners[1], left, b);
    J3_VECTOR3_Add(corners[2], right, b);
    J3_VECTOR3_Subtract(corners[3], right, b);
    std::fill_n(&system.quads.colours[first], 4,
                VECTOR4{step.colour.x, step.colour.y, step.colour.z, particle.alpha});
}

// Narrows the scissor to a rectangle while it lives.
class NarrowedScissor {
public:
    NarrowedScissor(int64_t left, int64_t bottom, int64_t right, int64_t top)
        : was_on_(glIsEnabled(GL_SCISSOR_TEST))
    {
        // Read even when the test is off, because the destructor puts the box back in either case.
        glGetIntegerv(GL_SCISSOR_BOX, box_);
        if (was_on_) {
            left = std::max<int64_t>(left, box_[0]);
            bottom = std::max<int64_t>(bottom, box_[1]);
            right = std::min(right, int64_t{box_[0]} + box_[2]);
            top = std::min(top, int64_t{box_[1]} + box_[3]);
        }
        set_scissor(left, bottom, right - left, top - bottom);
    }
    ~NarrowedScissor()
    {
        glScissor(box_[0], box_[1], box_[2], box_[3]);
        switch_gl(GL_SCISSOR_TEST, was_on_);
    }

private:
    bool was_on_;
    GLint box_[4] = {};
};

bool J3_ApplyMaterialForParticle(J3Material& material)
{
    J3Shader& shader = *material.context.shader;
    const J3Texture* const texture = J3_GetMaterialTexture(material, J3Side::front);
    material.context.applied = {};
    if (!texture || !J3_SetShader(shader, J3Program::particle)) return false;

    // The corners have already been through the emitter's matrix, so no model matrix may be
    // applied again.
    shader.placement = {};
    J3_ShaderApplyTransformMatrix(shader);
    J3_ApplyTexture0(shader, *texture);
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    return true;
}

}  // namespace

Shared<J3ParticleSys> J3_CreateParticleSys(J3Context& context)
{
    context.random_seed = kFirstSeed;
    return make_shared_value<J3ParticleSys>(context);
}

Shared<J3ParticleSys> J3_CopyParticleSys(const J3ParticleSys& original,
                                         const std::optional<J3Name>& name)
{
    original.context.random_seed = kFirstSeed;
    Shared<J3ParticleSys> copy = make_shared_value<J3ParticleSys>(original);
    if (name) copy->name = *name;
    if (copy->material) copy->material = J3_CopyMaterial(*original.material);
    // Blank particles are dead, so the next step winds them up. The copied indices and texture
    // coordinates remain in use.
    std::ranges::fill(copy->particles, J3Particle{});
    copy->quads.count = 0;
    return copy;
}

void J3_InitializeParticleSys(J3ParticleSys& system, int32_t count, VFIXED half_width,
                              VFIXED half_height)
{
    const auto size = size_t(std::clamp(count, 0, kMaxParticles));
    J3ParticleQuads quads;
    quads.positions.resize(4 * size);
    quads.colours.resize(4 * size);
    quads.texture_coordinates.reserve(8 * size);
    quads.indices.reserve(6 * size);
    for (size_t i = 0; i < size; ++i) {
        for (const int side : {0, 0, 0, 1, 1, 1, 1, 0})
            quads.texture_coordinates.push_back(side * kFixedOne);
        // The last corner of the last possible particle is 4 * 16383 + 3 = 65535, the greatest
        // uint16_t.
        for (const size_t corner : {0, 1, 2, 0, 2, 3})
            quads.indices.push_back(uint16_t(4 * i + corner));
    }
    system.particles = Vector<J3Particle>(size);
    system.quads = std::move(quads);
    system.half_width = half_width;
    system.half_height = half_height;
}

void J3_SetParticleSysAge(J3ParticleSys& system, int32_t minimum, int32_t maximum)
{
    // Particles keep the birth and death they have until they are next wound up.
    system.life_minimum = minimum;
    system.life_maximum = std::max(minimum, maximum);
}

void J3_SetParticleSysFade(J3ParticleSys& system, int32_t fade_in, int32_t fade_out)
{
    // The fades are fitted to the ages of this moment, so set the ages first. With a span of 30,
    // fades of 20 and 15 become 20 and 10.
    const int32_t span = system.life_maximum - system.life_minimum;
    system.fade_in = std::min(fade_in, span);
    system.fade_out = int64_t{fade_in} + fade_out > span ? span - system.fade_in : fade_out;
}

void J3_SetParticleSysParticleRotation(J3ParticleSys& system, VFIXED x, VFIXED y, VFIXED z)
{
    j3_OP_SetRotateZYX(system.particle_rotation, x, y, z);
}

void J3_SetParticleSysMaterial(J3ParticleSys& system, J3Material* material)
{
    // This changes the material itself, for whoever else uses it too.
    if (material) material->is_one_sided = false;
    system.material = Shared<J3Material>::of(material);
}

VFIXED j3_RandomRange(J3Context& context, VFIXED low, VFIXED high)
{
    // No number is drawn here, so the sequence does not move on.
    if (low == high) return low;
    const int32_t units = (high + kFixedOne / 2) >> 16;
    const int64_t drawn = std::abs(remainder_of(next_random(context), units));
    // The share is 16.16. From -10.0 to 10.0 there are 10 units; a drawn 3 gives the share 0.3
    // and, but for rounding, the result -10 + 20 * 0.3 = -4.
    const int64_t share = divide(drawn << 32, int64_t{high});
    return low + VFIXED(std::abs(int64_t{high} - low) * share >> 16);
}

bool J3_ProcessParticleSys(J3ParticleSys& system, const MATRIX4& billboard)
{
    Step step = {system, billboard};
    j3_OP_SetRotateZYX(step.emitter, system.rotation.x, system.rotation.y, system.rotation.z);
    // The position is not yet in the emitter's matrix here.
    j3_MATRIX4_Multiply3x3(step.rotation_at_birth, system.particle_rotation, step.emitter);
    j3_OP_PreMulTranslatev(step.emitter, system.position);
    const bool is_shown = system.is_visible && system.material;
    if (is_shown) step.colour = multiplied_colour(*system.material);

    const bool was_seen = std::exchange(system.quads.count, 0) > 0;
    int64_t index = 0;
    for (J3Particle& particle : system.particles) {
        if (particle.is_alive) {
            J3_ProcessParticle(step, particle);
        } else {
            wind_up(system, particle, index);
        }
        // A hidden system ages all the same and only adds no squares.
        if (is_shown && particle.is_active) add_quad(step, particle);
        ++index;
    }
    // When the last square has vanished, the picture must be drawn once more without it.
    return was_seen || system.quads.count > 0;
}

void J3_RenderParticleSys(const J3ParticleSys& system, int32_t target_x, int32_t target_y)
{
    const J3ParticleQuads& quads = system.quads;
    if (!system.is_visible || quads.count == 0 || !system.material) return;
    if (!J3_ApplyMaterialForParticle(*system.material)) return;

    std::optional<NarrowedScissor> scissor;
    if (system.scissor_width != 0 && system.scissor_height != 0) {
        // A scissor at 100 for a target that lies at 40 begins at 60 within that target.
        const int64_t x = int64_t{system.scissor_x} - target_x,
                      y = int64_t{system.scissor_y} - target_y;
        scissor.emplace(x, y, x + system.scissor_width, y + system.scissor_height);
    }
    J3VertexArrays arrays;
    arrays[aVertex] = {.components = 3, .memory = quads.positions.data()};
    arrays[aTexCoord] = {.components = 2, .memory = quads.texture_coordinates.data()};
    arrays[aColorArray] = {.components = 4, .memory = quads.colours.data()};
    J3_ShaderPointerEnable(*system.context.shader, arrays);

    const DepthTestScope depth(J3_GetDepthTestEnabled(system.context));
    // With a buffer bound, GL would take the pointer to the indices for an offset into it.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, 0);
    glDrawElements(GL_TRIANGLES, 6 * quads.count, GL_UNSIGNED_SHORT, quads.indices.data());
}
