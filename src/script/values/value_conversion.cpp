#include "script/values/value_conversion.h"

#include <array>

#include "base/numbers.h"
#include "display/tree/scale_rotation.h"
#include "script/class_table.h"
#include "script/engine_record.h"
#include "script/lookup/member_access.h"
#include "script/objects/variables.h"
#include "script/values/known_names.h"
#include "script/values/number_text.h"

namespace {

const std::array kRectangleMembers = {names::x, names::y, names::width, names::height};

// The text of an object can contain the texts of its members, and these can lead back to it. An
// object within its own text, or below too many others, is "".
class TextOfObject {
public:
    explicit TextOfObject(const ScriptObject& object) : object_(object), around_(innermost_)
    {
        for (const TextOfObject* text = around_; text; text = text->around_) {
            if (&text->object_ == &object || ++depth_ > kDeepest) is_endless_ = true;
        }
        innermost_ = this;
    }
    ~TextOfObject() { innermost_ = around_; }
    TextOfObject(const TextOfObject&) = delete;
    TextOfObject& operator=(const TextOfObject&) = delete;

    bool is_endless() const { return is_endless_; }

private:
    static constexpr int32_t kDeepest = 200;
    static inline const TextOfObject* innermost_ = nullptr;

    const ScriptObject& object_;
    const TextOfObject* const around_;
    int32_t depth_ = 0;
    bool is_endless_ = false;
};

ScriptString text_of_object(ScriptEngine& engine, ScriptObject& object)
{
    const TextOfObject text(object);
    if (text.is_endless()) return {};
    const ClassRow* const row = class_table_of(engine).find(object.type);
    return row && row->to_string ? row->to_string(engine, object) : ScriptString("[object Object]");
}

// Numbers of the four members in the order x, y, width, height.
bool read_rectangle(const ScriptValue& value, std::array<double, 4>& numbers)
{
    const ScriptObject* const object = value.object();
    if (!object || object->type != ObjectType::rectangle) return false;
    for (size_t i = 0; i < numbers.size(); ++i) {
        numbers[i] = convert_variable_to_double(get_member(*object, kRectangleMembers[i]));
    }
    return true;
}

bool write_rectangle(const ScriptValue& value, const std::array<double, 4>& numbers)
{
    ScriptObject* const object = value.object();
    if (!object || object->type != ObjectType::rectangle) return false;
    for (size_t i = 0; i < numbers.size(); ++i) {
        set_member(*object, kRectangleMembers[i], numbers[i]);
    }
    return true;
}

}  // namespace

bool convert_other_to_boolean(const ScriptValue& value, uint8_t swf_version)
{
    switch (value.tag()) {
        case ScriptValueTag::object:
        case ScriptValueTag::function:
        case ScriptValueTag::positive_infinity:
        case ScriptValueTag::negative_infinity:
            return true;
        case ScriptValueTag::number:
            return value.number() != 0;
        case ScriptValueTag::string:
            if (swf_version >= 7) return !value.string().empty();
            return convert_string_to_double_strict(value.string().view()).value_or(0) != 0;
        default:
            return false;
    }
}

ScriptValue convert_variable_to_number(const ScriptValue& value)
{
    switch (value.tag()) {
        case ScriptValueTag::true_value:
            return 1;
        case ScriptValueTag::nan:
        case ScriptValueTag::positive_infinity:
        case ScriptValueTag::negative_infinity:
        case ScriptValueTag::number:
            return value;
        case ScriptValueTag::object:
            return value.object()->type == ObjectType::number ? value.object()->number : 0.0;
        case ScriptValueTag::string:
            return convert_string_to_double(value.string().view()).value_or(NAN);
        default:
            return 0;
    }
}

double convert_other_to_double(const ScriptValue& value)
{
    switch (value.tag()) {
        case ScriptValueTag::true_value:
            return 1;
        case ScriptValueTag::nan:
            return NAN;
        case ScriptValueTag::positive_infinity:
            return INFINITY;
        case ScriptValueTag::negative_infinity:
            return -INFINITY;
        case ScriptValueTag::number:
            return value.number();
        case ScriptValueTag::object: {
            const ScriptObject& object = *value.object();
            const bool holds_number =
                object.type == ObjectType::number || object.type == ObjectType::date;
            return holds_number ? object.number : 0;
        }
        case ScriptValueTag::string:
            return convert_string_to_double(value.string().view()).value_or(0);
        default:
            return 0;
    }
}

ScriptString convert_variable_to_string(ScriptEngine& engine, const ScriptValue& value)
{
    switch (value.tag()) {
        case ScriptValueTag::true_value:
            return ScriptString("true");
        case ScriptValueTag::false_value:
            return ScriptString("false");
        case ScriptValueTag::null:
            return ScriptString("null");
        case ScriptValueTag::undefined:
            return ScriptString(running_swf_version(engine) < 7 ? "" : "undefined");
        case ScriptValueTag::nan:
            return ScriptString("NaN");
        case ScriptValueTag::positive_infinity:
            return ScriptString("Infinity");
        case ScriptValueTag::negative_infinity:
            return ScriptString("-Infinity");
        case ScriptValueTag::function:
            return ScriptString("[type Function]");
        case ScriptValueTag::number:
            return ScriptString(convert_double_to_string(value.number()));
        case ScriptValueTag::string:
            return value.string();
        case ScriptValueTag::object:
            return text_of_object(engine, *value.object());
    }
    return {};
}

ScriptName convert_variable_to_name(ScriptEngine& engine, const ScriptValue& value)
{
    if (value.is_string()) return value.string();
    if (value.is_number()) {
        const auto index = to_integer<uint32_t>(value.number());
        if (index == value.number()) return ScriptName::of_index(index);
    }
    return convert_variable_to_string(engine, value);
}

ScriptValue q5_variabletoString(ScriptEngine& engine, const ScriptValue& value,
                                std::span<const ScriptValue> arguments)
{
    if (value.is_null() || value.is_undefined()) return {};

    const ScriptObject* const object = value.object();
    const bool ignores_radix =
        object &&
        (object->type == ObjectType::matrix || object->type == ObjectType::color_transform ||
         object->type == ObjectType::point || object->type == ObjectType::rectangle);
    if (arguments.empty() || ignores_radix) return convert_variable_to_string(engine, value);

    const auto radix = convert_variable_to_integer(arguments[0]);
    if (value.is_nan()) return radix == 10 ? "NaN" : "0";
    return ScriptString(convert_double_to_radix_string(convert_variable_to_double(value), radix));
}

ScriptValue method_value_of(ScriptEngine& engine, const ScriptValue& value)
{
    const ScriptObject* const object = value.object();
    if (!object) return value;
    switch (object->type) {
        case ObjectType::number:
        case ObjectType::date:
            return object->number;
        case ObjectType::boolean:
            return get_member(*object, names::value);
        case ObjectType::removed_clip:
            return {};  // this is how scripts ask whether it is gone
        default:
            return convert_variable_to_string(engine, value);
    }
}

bool q5_scriptRectangleGetRect(const ScriptValue& value, PixelRectangle& rectangle)
{
    std::array<double, 4> numbers;
    if (!read_rectangle(value, numbers)) return false;
    rectangle = {.x = int16_t(to_integer<int32_t>(numbers[0])),
                 .y = int16_t(to_integer<int32_t>(numbers[1])),
                 .width = uint16_t(to_integer<uint32_t>(numbers[2])),
                 .height = uint16_t(to_integer<uint32_t>(numbers[3]))};
    return true;
}

bool q5_scriptRectangleGetVsRect(const ScriptValue& value, vsrect2& rectangle)
{
    std::array<double, 4> numbers;
    if (!read_rectangle(value, numbers)) return false;
    const auto units = [](double pixels) { return to_integer<int32_t>(pixels * kUnitsPerPixel); };
    rectangle = {units(numbers[0]), units(numbers[1]), units(numbers[2]), units(numbers[3])};
    return true;
}

bool q5_scriptRectangleSetVsRect(const ScriptValue& value, const vsrect2& rectangle)
{
    return write_rectangle(value,
                           {pixels_for_scripts(rectangle.x), pixels_for_scripts(rectangle.y),
                            pixels_for_scripts(rectangle.w), pixels_for_scripts(rectangle.h)});
}

bool q5_scriptRectangleSetRect(const ScriptValue& value, const PixelRectangle& rectangle)
{
    return write_rectangle(value, {double(rectangle.x), double(rectangle.y),
                                   double(rectangle.width), double(rectangle.height)});
}
