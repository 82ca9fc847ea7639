// An emitter of small textured squares. Its particles are born on a rectangle in its own x and y,
// fly along its z, tumble, fade in and out, die, and are born again. All are drawn at once.
//
// Settings are set directly, but for those that have a function here; whoever does so calls
// mark_changed. Lengths are 16.16, angles 16.16 degrees, times are steps.

#pragma once

#include <optional>

#include "j3/surface/material.h"

inline constexpr int32_t kMaxParticles = 16384;  // whose corners 16-bit indices can name

struct J3Particle {
    bool is_alive = false;   // its clock runs
    bool is_active = false;  // it has been born
    int32_t birth = 0, death = 0, now = 0;
    MATRIX4 rotation;  // at birth
    VECTOR3 position, velocity;
    VFIXED tumble_angle = 0, tumble_step = 0;
    VFIXED alpha = kFixedOne, alpha_step = 0;
};

// As GL reads them: four corners and six indices for each particle.
struct J3ParticleQuads {
    Vector<VECTOR3> positions;
    Vector<VECTOR4> colours;
    Vector<VFIXED> texture_coordinates;
    Vector<uint16_t> indices;
    int32_t count = 0;  // made by the last step
};

struct J3ParticleSys : J3ObjectHeader {
    using J3ObjectHeader::J3ObjectHeader;

    VECTOR3 position, rotation;                    // of the emitter; it turns about x, y, then z
    VFIXED width = kFixedOne, height = kFixedOne;  // of its rectangle
    MATRIX4 particle_rotation;                     // of each square
    VFIXED half_width = 2, half_height = 2;        // of each square, along its x and z

    bool is_visible = true;
    bool is_processing = true;  // dead particles are born again
    bool is_billboard = false;
    bool is_random = true;  // in the times of birth, the speed along z and the tumbling

    VFIXED speed = kFixedOne, variation = 0;
    VFIXED tumble_rate = 0;  // 1.0 is two turns in a step
    VECTOR3 tumble_axis = {kFixedOne, kFixedOne, kFixedOne};
    int32_t life_minimum = 0, life_maximum = 30;
    int32_t fade_in = 5, fade_out = 5;

    // In pixels of the framebuffer. With a width and a height, nothing is drawn outside it.
    int32_t scissor_x = 0, scissor_y = 0, scissor_width = 0, scissor_height = 0;

    Shared<J3Material> material;  // nothing is drawn without one that has a texture
    Vector<J3Particle> particles;
    J3ParticleQuads quads;
};

// Starts the random numbers of the context anew.
Shared<J3ParticleSys> J3_CreateParticleSys(J3Context& context);

// The copy has a material of its own, and as many particles, all of them new.
Shared<J3ParticleSys> J3_CopyParticleSys(const J3ParticleSys& original,
                                         const std::optional<J3Name>& name = {});

// New particles in place of the old ones, from 0 to kMaxParticles.
void J3_InitializeParticleSys(J3ParticleSys& system, int32_t count, VFIXED half_width,
                              VFIXED half_height);

// The maximum is raised to the minimum.
void J3_SetParticleSysAge(J3ParticleSys& system, int32_t minimum, int32_t maximum);

// Both are shortened to fit into a life.
void J3_SetParticleSysFade(J3ParticleSys& system, int32_t fade_in, int32_t fade_out);

void J3_SetParticleSysParticleRotation(J3ParticleSys& system, VFIXED x, VFIXED y, VFIXED z);

// The material becomes two-sided. Null takes it away.
void J3_SetParticleSysMaterial(J3ParticleSys& system, J3Material* material);

// One of as many evenly spaced numbers from `low` towards `high` as `high` has whole units.
VFIXED j3_RandomRange(J3Context& context, VFIXED low, VFIXED high);

// One step, once a tick. `billboard` turns a square to the camera. True when the picture has
// changed.
bool J3_ProcessParticleSys(J3ParticleSys& system, const MATRIX4& billboard);

// Inside a pass, once the camera is set. When the pass draws into the target of an effector, x and
// y tell where that will lie in the framebuffer; else they are 0.
void J3_RenderParticleSys(const J3ParticleSys& system, int32_t target_x, int32_t target_y);

// ---- The player calls none of this

// Has nothing to do: a system draws all its particles at once.
inline void J3_RenderParticle(const J3Particle&) {}
