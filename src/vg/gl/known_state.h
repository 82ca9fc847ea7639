// The switches of GL that draws set again and again, mostly to what they are already.
//
// Others use GL between the calls of the library, so as a rule each draw sets all that it needs and
// switches its arrays off afterwards. Only during a RunOfDraws the library remembers what it has
// set, and leaves out the calls that would change nothing.

#pragma once

#include <array>
#include <cstdint>
#include <optional>

enum class GLSwitch { blend, scissor_test, stencil_test, depth_test, cull_face };

// Points of two coordinates that lie in memory, as GL takes them.
struct ArrayPlace {
    const void* first = nullptr;
    uint32_t type = 0;   // of a coordinate
    int32_t stride = 0;  // bytes from point to point

    bool operator==(const ArrayPlace&) const = default;
};

struct KnownState {
    int32_t runs = 0;  // that are under way; without one, nothing below counts

    std::array<std::optional<bool>, 5> switches = {};  // by GLSwitch
    std::optional<std::array<uint32_t, 4>> blend_factors = std::nullopt;
    std::optional<std::array<float, 4>> colour = std::nullopt;
    std::array<std::optional<ArrayPlace>, 3> arrays = {};  // those that are on, by VertexAttribute
};

void switch_gl(GLSwitch which, bool on);

// Of source and destination: for the colours, then for alpha.
void set_blend_factors(const std::array<uint32_t, 4>& factors);

// For programs that take one: red, green, blue and alpha.
void set_vertex_colour(const std::array<float, 4>& colour);

// An array that is released may stay on until a draw has no use for it.
void use_array(uint32_t attribute, const ArrayPlace& place);
void release_array(uint32_t attribute);
void do_without_array(uint32_t attribute);
