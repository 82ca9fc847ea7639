// The class Color: the colour transform of the clip, button or text field in its member `target`.

#include <algorithm>
#include <optional>

#include "classes/geometry/geometry_classes.h"
#include "classes/method_arguments.h"
#include "display/script_ops/clip_properties.h"
#include "display/tree/actor.h"
#include "script/lookup/member_access.h"
#include "script/lookup/target_paths.h"
#include "script/objects/variables.h"
#include "script/script_engine.h"

namespace {

const ScriptName kTarget = ScriptName::constant("target");

// As getTransform and setTransform name them.
const struct Channel {
    ScriptName percentage;
    ScriptName offset;
    int16_t vcolor_transform::*multiplier;
    int16_t vcolor_transform::*addition;
} kChannels[] = {
    {ScriptName::constant("ra"), ScriptName::constant("rb"), &vcolor_transform::red_multiplier,
     &vcolor_transform::red_addition},
    {ScriptName::constant("ga"), ScriptName::constant("gb"), &vcolor_transform::green_multiplier,
     &vcolor_transform::green_addition},
    {ScriptName::constant("ba"), ScriptName::constant("bb"), &vcolor_transform::blue_multiplier,
     &vcolor_transform::blue_addition},
    {ScriptName::constant("aa"), ScriptName::constant("ab"), &vcolor_transform::alpha_multiplier,
     &vcolor_transform::alpha_addition},
};

bool is_target(const ScriptValue& value)
{
    return value.is_object() && is_display_object(value.object()->type);
}

ScriptValue find_target(ScriptEngine& engine, const ScriptValue& wanted)
{
    if (!wanted.is_string()) return is_target(wanted) ? wanted : ScriptValue();
    const Actor* const actor = get_sprite_by_name(engine, wanted.string().view());
    return actor ? actor->script_object : nullptr;
}

ConstructResult construct(ScriptEngine& engine, ScriptObject& color,
                          std::span<const ScriptValue> arguments)
{
    if (!arguments.empty()) set_member(color, kTarget, find_target(engine, arguments[0]));
    return ConstructResult::done;
}

// Nothing without a target. One that is not on the stage changes no colour.
std::optional<vcolor_transform> read_colour(const MethodCall& call)
{
    const ScriptValue target = get_member(call.object(), kTarget);
    if (!is_target(target)) return std::nullopt;
    const Actor* const actor = actor_of(target);
    return actor ? actor->local_colour : vcolor_transform();
}

void write_colour(const MethodCall& call, const vcolor_transform& colour)
{
    Actor* const actor = actor_of(get_member(call.object(), kTarget));
    if (actor) q5_vgSetSpriteColorTransform(bridge_of(call.engine), *actor, colour);
}

ScriptValue get_rgb(const MethodCall& call)
{
    const auto colour = read_colour(call);
    if (!colour) return {};
    const auto part = [](int16_t addition) { return std::max<int64_t>(addition, 0); };
    return (part(colour->red_addition) << 16) + (part(colour->green_addition) << 8) +
           part(colour->blue_addition);
}

void set_rgb(const MethodCall& call)
{
    auto colour = read_colour(call);
    if (!colour || call.arguments.empty()) return;
    const uint32_t rgb = call.arguments.to_unsigned(0);
    colour->red_multiplier = colour->green_multiplier = colour->blue_multiplier = 0;
    colour->red_addition = uint8_t(rgb >> 16);
    colour->green_addition = uint8_t(rgb >> 8);
    colour->blue_addition = uint8_t(rgb);
    write_colour(call, *colour);
}

ScriptValue get_transform(const MethodCall& call)
{
    const auto colour = read_colour(call);
    if (!colour) return {};
    ScriptValue record = make_new_script_object(call.engine, ObjectType::object);
    for (const Channel& channel : kChannels) {
        set_member(*record.object(), channel.percentage, *colour.*channel.multiplier * 100 / 256);
        set_member(*record.object(), channel.offset, *colour.*channel.addition);
    }
    return record;
}

std::optional<double> given_number(const ScriptObject& record, const ScriptName& name)
{
    const ScriptValue value = get_member(record, name);
    if (!value.is_number() && !value.is_string()) return std::nullopt;
    return convert_variable_to_double(value);
}

// Offsets can lie far beyond 255. A clip that is faded out stays so when a script fades it further.
void set_transform(const MethodCall& call)
{
    auto colour = read_colour(call);
    const ScriptObject* const record = call.arguments[0].object();
    if (!colour || !record) return;
    for (const Channel& channel : kChannels) {
        if (const auto percentage = given_number(*record, channel.percentage)) {
            *colour.*channel.multiplier = to_integer<int16_t>(*percentage / 100 * 256);
        }
        if (const auto offset = given_number(*record, channel.offset)) {
            *colour.*channel.addition = to_integer<int16_t>(*offset);
        }
    }
    colour->alpha_multiplier = std::max<int16_t>(colour->alpha_multiplier, 0);
    write_colour(call, *colour);
}

constexpr ClassMethod kMethods[] = {
    {"getRGB", method<get_rgb>},
    {"getTransform", method<get_transform>},
    {"setRGB", method<set_rgb>},
    {"setTransform", method<set_transform>},
};

}  // namespace

const ClassRow color_row = {.type = ObjectType::color, .construct = construct, .methods = kMethods};
