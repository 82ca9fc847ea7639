// The class ColorTransform: a multiplier and an offset for each of red, green, blue and alpha.

#include <algorithm>

#include "classes/geometry/geometry_classes.h"
#include "classes/geometry/geometry_objects.h"
#include "classes/method_arguments.h"
#include "script/lookup/number_members.h"
#include "script/objects/variables.h"

namespace {

// The four multipliers, then the four offsets.
using Numbers = std::array<double, 8>;
constexpr size_t kChannels = 4;

const auto& kNames = kColorTransformMembers;

ConstructResult construct(ScriptEngine&, ScriptObject& object,
                          std::span<const ScriptValue> arguments)
{
    if (arguments.size() < kNames.size()) {
        set_numbers(object, kNames, Numbers{1, 1, 1, 1, 0, 0, 0, 0});
    } else {
        set_converted_numbers(object, kNames, arguments);
    }
    return ConstructResult::done;
}

ScriptString text_of_transform(ScriptEngine& engine, ScriptObject& object)
{
    return text_of_members(engine, object, kNames, kNames);
}

// The other one is applied first.
void concat(const MethodCall& call)
{
    const ScriptObject* const other = call.arguments.object(0, ObjectType::color_transform);
    if (!other) return;
    Numbers own = get_numbers(call.object(), kNames);
    const Numbers first = get_numbers(*other, kNames);
    for (size_t i = 0; i < kChannels; ++i) {
        own[kChannels + i] += own[i] * first[kChannels + i];
        own[i] *= first[i];
    }
    set_numbers(call.object(), kNames, own);
}

constexpr ClassMethod kMethods[] = {{"concat", method<concat>}};

ScriptValue get_rgb(ScriptEngine&, ScriptObject& object)
{
    double rgb = 0;
    for (const ScriptName& offset : std::span(kNames).subspan(kChannels, 3)) {
        rgb = rgb * 256 + to_integer<int32_t>(get_number(object, offset));
    }
    return rgb;
}

// Any colour becomes this one; its alpha changes as before.
MemberStore set_rgb(ScriptEngine&, ScriptObject& object, const ScriptValue& value)
{
    const auto rgb = convert_variable_to_integer<uint32_t>(value);
    const auto byte = [&](int shift) { return double(rgb >> shift & 0xFF); };
    set_numbers(object, kNames, std::array{0.0, 0.0, 0.0});
    set_numbers(object, std::span(kNames).last(kChannels), std::array{byte(16), byte(8), byte(0)});
    return MemberStore::handled;
}

constexpr ComputedMember kMembers[] = {{"rgb", get_rgb, set_rgb}};

MemberStore set_number(ScriptEngine&, ScriptObject& object, const ScriptName& name,
                       const ScriptValue& value)
{
    return set_if_number_member(object, kNames, name, value);
}

}  // namespace

ScriptValue make_color_transform(ScriptEngine& engine, const vcolor_transform& colour)
{
    const ScriptValue numbers[] = {colour.red_multiplier / 256.0,
                                   colour.green_multiplier / 256.0,
                                   colour.blue_multiplier / 256.0,
                                   colour.alpha_multiplier / 256.0,
                                   colour.red_addition,
                                   colour.green_addition,
                                   colour.blue_addition,
                                   colour.alpha_addition};
    return construct_object(engine, ObjectType::color_transform, numbers);
}

const ClassRow color_transform_row = {
    .type = ObjectType::color_transform,
    .construct = construct,
    .methods = kMethods,
    .members = kMembers,
    .set_member = set_number,
    .to_string = text_of_transform,
};
