/*
 * Builds GL programs from their sources on first use and keeps them in the context's table, one
 * for each pair of program and texel search. zglUseProgram() finds the slot, has it compiled,
 * linked and its uniforms looked up if that was not tried before, and makes it current. The
 * table's `current` has to match what GL has in use, since a request for the same program makes no
 * GL call; vgUseLastProgramZKI() restores that after others have used GL.
 */
#include "vg/gl/programs.h"

#include <GLES2/gl2.h>

#include <initializer_list>

#include "kernel/log.h"
#include "vg/context.h"
#include "vg/gl/draw_state.h"
#include "vg/gl/program_sources.h"

namespace {

constexpr GLsizei kLogSize = 512;

// The source of a stage, in pieces.
using Texts = std::initializer_list<const char*>;

void report_failure(const char* name, const char* step, const char* details)
{
    log_line(LogLevel::error, kLogTag, "GL program \"%s\" does not %s: %s", name, step, details);
}

// Adds a stage to a program, which keeps it; false when it does not compile.
bool zglCompileShader(GLuint program, const char* name, GLenum stage, Texts texts)
{
    const GLuint shader = glCreateShader(stage);
    glShaderSource(shader, GLsizei(texts.size()), texts.begin(), nullptr);
    glCompileShader(shader);
    GLint compiled = GL_FALSE;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (!compiled) {
        // Starts empty, so that the report has a valid text even if GL writes none.
        char details[kLogSize] = "";
        glGetShaderInfoLog(shader, kLogSize, nullptr, details);
        report_failure(name, "compile", details);
    }
    glAttachShader(program, shader);
    // GL only marks an attached shader for deletion and frees it along with the program, so nobody
    // has to keep its number. This holds after a failed compile too, as build() then deletes the
    // program.
    glDeleteShader(shader);
    return compiled;
}

bool link(GLuint program, const char* name, std::span<const char* const> attributes)
{
    // Locations that are bound take effect at the next link, so this has to come first. Names that
    // a program does not use do no harm: "basic" has no texAttr0.
    for (GLuint i = 0; i < attributes.size(); ++i) glBindAttribLocation(program, i, attributes[i]);
    glLinkProgram(program);
    GLint linked = GL_FALSE;
    glGetProgramiv(program, GL_LINK_STATUS, &linked);
    if (!linked) {
        char details[kLogSize] = "";
        glGetProgramInfoLog(program, kLogSize, nullptr, details);
        report_failure(name, "link", details);
    }
    return linked;
}

GLuint build(const char* name, Texts vertex_stage, Texts fragment_stage,
             std::span<const char* const> attributes)
{
    const GLuint program = glCreateProgram();
    // The first step that fails ends the chain, so the log names that step alone, and the
    // unfinished program is deleted below.
    if (zglCompileShader(program, name, GL_VERTEX_SHADER, vertex_stage) &&
        zglCompileShader(program, name, GL_FRAGMENT_SHADER, fragment_stage) &&
        link(program, name, attributes)) {
        return program;
    }
    glDeleteProgram(program);
    return 0;
}

// Looks up the uniforms and gives the samplers their texture units.
void zglInitLoc(ZGLProgram& program)
{
    const auto location = [&](const char* name) { return glGetUniformLocation(program.id, name); };
    program.myMVMatrix = location("myMVMatrix");
    program.myTexMatrix = location("myTexMatrix");
    program.myTexM = location("myTexM");
    program.myImgFMatrix = location("myImgFMatrix");
    program.myImgFAdd = location("myImgFAdd");
    program.premultiplied = location("premultiplied");
    program.TexWidth = location("TexWidth");
    program.TexHeight = location("TexHeight");
    program.Pixel_x = location("Pixel_x");
    program.Pixel_y = location("Pixel_y");

    // glUniform1i sets uniforms of the program in use, so the program has to be selected before
    // its samplers. GL ignores the location -1 of a sampler that the program lacks.
    glUseProgram(program.id);
    glUniform1i(location("image_0"), 0);
    glUniform1i(location("image_1"), 1);
}

void zglLoadProgram(ZGLProgram& program, const ProgramSource& source, TexelSearch search)
{
    constexpr const char* kAttributes[] = {"myVertex", "colAttr", "texAttr0"};  // VertexAttribute
    // The order matters: the stage itself uses HIGH and TEXEL, so their definitions have to stand
    // in front of it.
    const Texts fragment_stage = {kFragmentPrecision, kTexelDefinitions[size_t(search)],
                                  source.fragment_stage};
    program.id = build(source.name, {source.vertex_stage}, fragment_stage, kAttributes);
    program.has_failed = program.id == 0;
    if (!program.has_failed) zglInitLoc(program);
}

}  // namespace

// Takes the stages as they are: no precision or TEXEL is put in front, and no uniforms are looked
// up. The program does not enter the table, so deleting it is up to the caller; 0 means that it
// failed.
uint32_t build_gl_program(const char* name, const char* vertex_stage, const char* fragment_stage,
                          std::span<const char* const> attributes)
{
    return build(name, {vertex_stage}, {fragment_stage}, attributes);
}

ProgramTable::~ProgramTable()
{
    glUseProgram(0);  // GL keeps the one in use
    for (const auto& of_one_search : programs) {
        // Slots that were never built, or failed, hold 0, which GL ignores here.
        for (const ZGLProgram& program : of_one_search) glDeleteProgram(program.id);
    }
}

const ZGLProgram& zglUseProgram(VGContext& context, Program program, TexelSearch search)
{
    ZGLProgram& selected = context.programs.programs[size_t(search)][size_t(program)];
    if (context.programs.current == &selected) return selected;

    // A program that failed keeps the id 0, so without the second test each switch to it would
    // compile it and fill the log again.
    if (selected.id == 0 && !selected.has_failed) {
        zglLoadProgram(selected, shader_list[size_t(program)], search);
    }
    glUseProgram(selected.id);
    context.programs.current = &selected;
    return selected;
}

void vgUseLastProgramZKI()
{
    if (!g_q5_context) return;
    hand_over_gl();  // forgets what the library has set while others had it
    glUseProgram(g_q5_context->programs.current->id);

    // With a buffer bound GL would take the addresses of our arrays as offsets into it.
    glBindBuffer(GL_ARRAY_BUFFER, 0);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, 0);
    GLint arrays = 0;
    glGetIntegerv(GL_MAX_VERTEX_ATTRIBS, &arrays);
    // Others may have switched on arrays beyond the three that our programs use, so this goes
    // through all that GL has.
    for (GLint array = 0; array < arrays; ++array) glDisableVertexAttribArray(GLuint(array));
    glActiveTexture(GL_TEXTURE0);
    reset_tests();
}
