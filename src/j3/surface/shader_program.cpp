/*
 * Builds one GL program and records where its uniforms and attributes are, so that drawing needs
 * no look-up by name. The program is left in use, which J3_SetShader allows for.
 */
#include "j3/surface/shader_program.h"

#include <GLES2/gl2.h>

#include "vg/vector_graphics.h"

namespace {

// The position in this list is the attribute's number in GL, which J3_ShaderPointerEnable counts
// on.
constexpr const char* kAttributeNames[] = {"aVertex",  "aNormal",   "aTexCoord", "aColorArray",
                                           "aTangent", "aBinormal", "aBIndex",   "aBWeight"};
static_assert(std::size(kAttributeNames) == kJ3AttributeCount);

// In the order of J3Uniform, which indexes the places found with these names.
constexpr const char* kUniformNames[] = {
    "uMVPMatrix",    "uMMatrix",       "uTexMatrix",     "uTexCubeMatrix", "uBMatrix",
    "uEyePos",       "uColor",         "uOffset",        "uNormalDir",     "uEmissionColor",
    "uAmbientColor", "uDiffuseColor",  "uSpecularColor", "uLightPos",      "uAmbientLight",
    "uDiffuseLight", "uSpecularLight", "uSpotCutOff",    "uSpotDirection", "uFogColor",
    "uFogValues",    "uLPMatrix",      "uLVMatrix",      "uShadowColor",   "uDepthBias",
    "uDarkening",    "uPixelSize",     "uPremultiplied"};
static_assert(std::size(kUniformNames) == kJ3UniformCount);

constexpr const char* kSamplersByUnit[] = {"uTexID0", "uTexID1", "uTexID2", "uTexID3"};

}  // namespace

J3ShaderProgram build_program(J3Program program)
{
    const J3ProgramSource source = source_of(program);
    const GLuint name = build_gl_program(source.name.c_str(), source.vertex_stage.c_str(),
                                         source.fragment_stage.c_str(), kAttributeNames);
    J3ShaderProgram built = {.name = GLName(GLName::Kind::program, name), .places = {}};
    built.places.fill(-1);
    glUseProgram(name);
    // A failed build keeps -1 for all places.
    if (name == 0) return built;

    for (size_t i = 0; i < kJ3UniformCount; ++i) {
        built.places[i] = glGetUniformLocation(name, kUniformNames[i]);
    }
    for (size_t i = 0; i < kJ3AttributeCount; ++i) {
        // GL reports -1 for attributes the program does not use; their arrays stay off.
        if (glGetAttribLocation(name, kAttributeNames[i]) >= 0) built.attributes |= 1u << i;
    }
    GLint unit = 0;
    for (const char* sampler : kSamplersByUnit) {
        // Sets the program in use; a missing sampler is ignored, but still takes up its unit.
        glUniform1i(glGetUniformLocation(name, sampler), unit++);
    }
    return built;
}
