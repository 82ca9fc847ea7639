// The GLSL of the 3D programs. shader_sources.cpp puts the switches in front of each text that
// choose what is compiled.

#pragma once

struct J3ShaderText {
    const char* shared;  // declared in both stages, and what either may call
    const char* vertex_stage;
    const char* fragment_stage;
};

extern const J3ShaderText kSurfaceText;
extern const J3ShaderText kColourText;
extern const J3ShaderText kSkyText;
extern const J3ShaderText kDepthText;
extern const J3ShaderText kShadowText;
extern const J3ShaderText kParticleText;
extern const J3ShaderText kEffectorText;

// In front of all texts of a stage. HIGH is the best precision that both stages have.
extern const char kVertexPrelude[];
extern const char kFragmentPrelude[];
