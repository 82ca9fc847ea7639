// A box around the origin that shows the surroundings from inside. It is drawn first and writes no
// depth, so everything else stands in front of it.

#pragma once

#include "j3/surface/material.h"

struct J3Skybox {
    bool is_visible = true;
    MATRIX4 scale;                        // from the cube between -1 and 1
    Shared<J3Material> material;          // may be null
    GLName corners, directions, indices;  // made by the first drawing
};

Shared<J3Skybox> J3_CreateSkybox(VFIXED width, VFIXED height, VFIXED depth);

// Only a material with a texture is taken, and it becomes two-sided. Null takes the material away.
void J3_SetSkyboxMaterial(J3Skybox& skybox, J3Material* material);
inline J3Material* J3_GetSkyboxMaterial(const J3Skybox& skybox) { return skybox.material.get(); }

// Inside a pass, once the camera is set. Also tells the shader what surfaces reflect.
void J3_RenderSkybox(J3Context& context, J3Skybox& skybox);
