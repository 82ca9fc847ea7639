/*
 * Turns script arguments into what 3D methods need: materials, names, screen areas and ways to
 * move. Each helper takes its values from the front of the list through the class's own takers, so
 * the order of the calls is the order of the script's parameters.
 */
#include "j3script/objects/call_arguments.h"

#include <algorithm>
#include <cfloat>

#include "display/tree/actor_pool.h"
#include "j3/scene/bound_volume.h"
#include "j3/scene/placement.h"
#include "script/script_engine.h"

J3Context& CallArguments::context() const { return j3_context_of(engine); }
ActorPool& CallArguments::pool() const { return *bridge_of(engine).actor_pool; }

// Null gives an optional that holds a null pointer, which differs from the empty optional given
// for a number or a missing argument.
std::optional<J3Material*> CallArguments::material_or_null()
{
    const ScriptValue& value = any();
    J3Material* const material = engine_object_of<J3Material>(value);
    return material || value.is_null() ? std::optional(material) : std::nullopt;
}

J3Name CallArguments::new_name(const char* word)
{
    const ScriptValue& value = any();
    return value.is_string() ? J3Name(value.string().view()) : J3i_MakeDefaultName(context(), word);
}

// Converting a double beyond the range of float is undefined, so 1e300 becomes FLT_MAX first.
float CallArguments::narrowed(double number)
{
    return float(std::clamp<double>(number, -FLT_MAX, FLT_MAX));
}

// On a screen of 800 by 600, the arguments 10, 20, 0, 100 give a width of 790, a height of 100 and
// a bottom edge at 600 - 20 - 100 = 480. A negative length that is not read as zero passes through
// std::min and ends as no area, as does a corner beyond the edge.
std::optional<WindowRect> area_of_screen(CallArguments& arguments, NegativeSize negative)
{
    const Renderer& screen = arguments.pool().renderer;
    const int32_t x = std::max(arguments.integer(), 0);
    const int32_t y = std::max(arguments.integer(), 0);
    const auto length_within = [&](int32_t room) {
        const int32_t length = arguments.integer();
        const bool is_zero = length == 0 || (length < 0 && negative == NegativeSize::is_zero);
        return is_zero ? room : std::min(length, room);
    };
    const int32_t width = length_within(screen.width - x);
    const int32_t height = length_within(screen.height - y);
    if (width < 1 || height < 1) return std::nullopt;
    return WindowRect{x, screen.height - y - height, width, height};
}

std::optional<VECTOR3> way_by_distance(CallArguments& arguments)
{
    const VFIXED distance = arguments.fixed();
    if (arguments.has_ended()) return std::nullopt;
    return way_towards(arguments.vector(), distance);
}

std::optional<VECTOR3> way_by_components(CallArguments& arguments)
{
    const VFIXED x = arguments.fixed();
    if (arguments.has_ended()) return std::nullopt;
    // Braces evaluate from left to right, so y is taken before z; a call with parentheses would
    // not promise that.
    return VECTOR3{x, arguments.fixed(), arguments.fixed()};
}
