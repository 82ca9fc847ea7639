/*
 * Passes settings on to GL and, while a run is under way, drops those that repeat what the context
 * remembers. Outside a run known_state() gives null, so settings go straight to GL and an array
 * goes off when it is released. Within a run arrays stay on until a draw does without them or
 * hand_over_gl() switches them off and forgets the rest.
 */
#include "vg/gl/known_state.h"

#include <GLES2/gl2.h>

#include "vg/context.h"

namespace {

// By GLSwitch.
constexpr GLenum kSwitches[] = {GL_BLEND, GL_SCISSOR_TEST, GL_STENCIL_TEST, GL_DEPTH_TEST,
                                GL_CULL_FACE};

// Null outside a run.
KnownState* known_state()
{
    return g_q5_context && g_q5_context->known.runs > 0 ? &g_q5_context->known : nullptr;
}

}  // namespace

void switch_gl(GLSwitch which, bool on)
{
    KnownState* const known = known_state();
    // An empty entry equals neither true nor false, so the first call in a run reaches GL.
    if (known && std::exchange(known->switches[size_t(which)], on) == on) return;
    (on ? glEnable : glDisable)(kSwitches[size_t(which)]);
}

void set_blend_factors(const std::array<uint32_t, 4>& factors)
{
    KnownState* const known = known_state();
    if (known && std::exchange(known->blend_factors, factors) == factors) return;
    glBlendFuncSeparate(factors[0], factors[1], factors[2], factors[3]);
}

void set_vertex_colour(const std::array<float, 4>& colour)
{
    KnownState* const known = known_state();
    if (known && std::exchange(known->colour, colour) == colour) return;
    glVertexAttrib4f(kColAttr, colour[0], colour[1], colour[2], colour[3]);
}

void use_array(uint32_t attribute, const ArrayPlace& place)
{
    KnownState* const known = known_state();
    const auto earlier = known ? std::exchange(known->arrays[attribute], place) : std::nullopt;
    if (earlier == place) return;
    glVertexAttribPointer(attribute, 2, place.type, GL_FALSE, place.stride, place.first);
    // An array that was on already only gets its new place; enabling it again would change
    // nothing.
    if (!earlier) glEnableVertexAttribArray(attribute);
}

void release_array(uint32_t attribute)
{
    if (!known_state()) glDisableVertexAttribArray(attribute);
}

void do_without_array(uint32_t attribute)
{
    KnownState* const known = known_state();
    if (known && std::exchange(known->arrays[attribute], std::nullopt))
        glDisableVertexAttribArray(attribute);
}

RunOfDraws::RunOfDraws()
{
    if (g_q5_context) ++g_q5_context->known.runs;
}

RunOfDraws::~RunOfDraws()
{
    // This has to come before the count drops: at zero known_state() gives null, and the arrays
    // would stay on.
    hand_over_gl();
    if (g_q5_context) --g_q5_context->known.runs;
}

void hand_over_gl()
{
    KnownState* const known = known_state();
    if (!known) return;
    for (uint32_t attribute = 0; attribute < known->arrays.size(); ++attribute)
        do_without_array(attribute);
    *known = {.runs = known->runs};
}
