// The shadows of a spot light.
//
// The map is a picture of how far each thing is from the light. After the scene, every mesh that
// receives shadows is drawn once more, in the shadow's colour wherever the map knows of something
// nearer to the light. Only the first activated light of a world casts shadows, and only meshes
// whose material has a shade take part.

#pragma once

#include "j3/scene/world.h"

struct J3ShadowSettings {
    bool is_exponential = false;  // soft, and lighter where the caster is near
    uint32_t colour = 0;          // 0xAARRGGBB
    VFIXED near = 0, far = 0;     // from the light
    int32_t size = 0;             // of the square map, in pixels
    VFIXED bias = 0;              // by how much a point may be deeper than the map says
    VFIXED darkening = 0;         // how fast an exponential shadow gets dark
};

struct J3ShadowMap {
    J3ShadowSettings settings;
    J3Texture target;

    // As of the last depth pass.
    MATRIX4 projection = {}, view = {};
    Link<J3World> drawn_for = {};  // a light can shine in several
};

// A light that has a map keeps it as it is. False when GL has no target of this size.
bool J3_SetShadowMap(J3Light& light, const J3ShadowSettings& settings);

// False when it had none.
bool J3_RemoveShadowMap(J3Light& light);

// The light whose shadows the current world shows, or null.
J3Light* light_with_shadows(const J3World& world);

// The two passes, inside a ShaderScope. The first changes the shader's camera, and does nothing
// while the map is up to date. The second needs the world's camera and lights.
void J3_RenderDepth(J3Light& light, J3World& world);
void J3_RenderShadow(const J3ShadowMap& map, J3World& world);

// ---- The player calls none of this

// The map stays as it is when GL has no target of this size.
void J3_SetShadowMapSize(J3ShadowMap& map, int32_t size);

// From here on meshes are drawn as their depth in this camera's frustum. False without a program.
bool J3_SetShaderDepth(const J3Camera& camera);
