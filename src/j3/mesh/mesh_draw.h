// Draws one mesh, inside a ShaderScope and with the placement that the shader has.

#pragma once

#include "j3/mesh/mesh.h"

struct J3Shader;

// With its material: the front, and the back where that looks different.
void J3_RenderMesh(J3Context& context, J3Mesh& mesh);

// The same shape with the current program, which reads nothing but positions.
void draw_mesh_positions(J3Shader& shader, J3Mesh& mesh);
