// The arguments of a 3D method, taken one after the other.
//
// Nothing is converted. The list ends at the first argument that is missing or of another kind: it
// and all after it take their defaults. NaN and the infinities are no numbers.
//
//     const VFIXED distance = arguments.fixed();
//     if (arguments.has_ended()) return;              // it is required
//     const VECTOR3 direction = arguments.vector();   // these are not

#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "base/fixed_point.h"
#include "j3/math/vector3.h"
#include "j3script/objects/wrappers.h"

struct ActorPool;
struct WindowRect;

class CallArguments {
public:
    CallArguments(ScriptEngine& engine, std::span<const ScriptValue> values)
        : engine(engine), values_(values)
    {
    }

    ScriptEngine& engine;
    J3Context& context() const;
    ActorPool& pool() const;

    size_t size() const { return values_.size(); }
    bool has_ended() const { return has_ended_; }

    // Whatever has been taken so far.
    const ScriptValue& at(size_t i) const { return i < size() ? values_[i] : undefined_value; }

    // From here on, an argument of another kind takes its own default and ends nothing.
    void let_each_stand_alone() { each_stands_alone_ = true; }

    // ---- These end the list when they do not fit

    double number(double otherwise = 0)
    {
        const ScriptValue& value = any();
        return fits(value.is_number()) ? value.number() : otherwise;
    }
    int32_t integer(int32_t otherwise = 0) { return to_integer<int32_t>(number(otherwise)); }
    uint32_t natural(uint32_t otherwise = 0) { return to_integer<uint32_t>(number(otherwise)); }
    float real(float otherwise = 0) { return narrowed(number(otherwise)); }

    VFIXED fixed(VFIXED otherwise = 0)
    {
        const ScriptValue& value = any();
        return fits(value.is_number()) ? float_to_fixed(narrowed(value.number())) : otherwise;
    }
    VECTOR3 vector(const VECTOR3& otherwise = {})
    {
        return {fixed(otherwise.x), fixed(otherwise.y), fixed(otherwise.z)};
    }

    bool boolean(bool otherwise)
    {
        const ScriptValue& value = any();
        return fits(value.is_boolean()) ? value.is_true() : otherwise;
    }

    // It is good for the time of the call.
    std::optional<std::string_view> text()
    {
        const ScriptValue& value = any();
        return fits(value.is_string()) ? std::optional(value.string().view()) : std::nullopt;
    }

    // ---- These end nothing

    const ScriptValue& any()
    {
        return has_ended_ || next_ == values_.size() ? undefined_value : values_[next_++];
    }

    // Flags that are set only by true, and those that are cleared only by false.
    bool is_true() { return any().is_true(); }
    bool is_not_false() { return !any().is_false(); }

    // Null for anything but a wrapper of a T.
    template <class T>
    T* object()
    {
        return engine_object_of<T>(any());
    }

    // A material, or the null that takes one away; nothing for all other values.
    std::optional<J3Material*> material_or_null();

    // For a new object: a text, or else a default name made of the word.
    J3Name new_name(const char* word);

private:
    static float narrowed(double number);

    bool fits(bool is_of_its_kind)
    {
        if (!is_of_its_kind && !each_stands_alone_) has_ended_ = true;
        return is_of_its_kind;
    }

    std::span<const ScriptValue> values_;
    size_t next_ = 0;
    bool has_ended_ = false;
    bool each_stands_alone_ = false;
};

// Takes x, y, width and height of a part of the screen, in pixels from its top left corner. A size
// of 0 is that of the screen. The result counts as GL does, and is cut at the edges; none when
// nothing is left.
enum class NegativeSize { is_empty, is_zero };
std::optional<WindowRect> area_of_screen(CallArguments& arguments, NegativeSize negative);

// Take what translate and translateXYZ are given: a distance and a direction; x, y and z. None
// without the first number.
std::optional<VECTOR3> way_by_distance(CallArguments& arguments);
std::optional<VECTOR3> way_by_components(CallArguments& arguments);
