// A value of a script: what variables and members hold, what operators and functions take and give.
//
// It is 16 bytes and owns what it holds: strings, objects and functions are counted, a copy is one
// more owner. NaN and the infinities are values of their own, never numbers.

#pragma once

#include <cmath>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <string_view>
#include <utility>

#include "script/values/script_string.h"

struct MemberOwner;
struct ScriptFunction;
struct ScriptObject;

enum class ScriptValueTag : uint8_t {
    true_value = 1,
    false_value = 2,
    null = 3,
    undefined = 4,
    nan = 5,
    positive_infinity = 6,
    negative_infinity = 7,
    object = 8,
    function = 9,
    number = 10,
    string = 11,
};

struct ScriptValue {
    constexpr ScriptValue() {}  // undefined
    ScriptValue(std::nullptr_t) : tag_(ScriptValueTag::null) {}
    ScriptValue(std::same_as<bool> auto value)
        : tag_(value ? ScriptValueTag::true_value : ScriptValueTag::false_value)
    {
    }
    ScriptValue(double number) : tag_(tag_of(number)), number_(number) {}
    ScriptValue(std::integral auto number) requires(!std::same_as<decltype(number), bool>)
        : ScriptValue(double(number))
    {
    }
    ScriptValue(const ScriptString& text) : tag_(ScriptValueTag::string), string_(text) {}
    ScriptValue(ScriptString&& text) : tag_(ScriptValueTag::string), string_(std::move(text)) {}
    ScriptValue(std::string_view text) : ScriptValue(ScriptString(text)) {}
    ScriptValue(const char* text) : ScriptValue(ScriptString(text)) {}
    // No object or function is undefined.
    ScriptValue(ScriptObject* object)
        : tag_(object ? ScriptValueTag::object : ScriptValueTag::undefined), object_(object)
    {
        hold();
    }
    ScriptValue(ScriptFunction* function)
        : tag_(function ? ScriptValueTag::function : ScriptValueTag::undefined), function_(function)
    {
        hold();
    }

    ScriptValue(const ScriptValue& other) : tag_(other.tag_)
    {
        set_word(other.word());
        hold();
    }
    ScriptValue(ScriptValue&& other) noexcept
        : tag_(std::exchange(other.tag_, ScriptValueTag::undefined))
    {
        set_word(other.word());
    }
    ~ScriptValue()
    {
        if (is_counted()) let_go();
    }
    // The old value ends last, because others may end with it and look at this one.
    ScriptValue& operator=(ScriptValue other) noexcept
    {
        std::swap(tag_, other.tag_);
        const uint64_t old = word();
        set_word(other.word());
        other.set_word(old);
        return *this;
    }

    // The same for a number that is known to be finite.
    void set_finite(double number)
    {
        if (is_counted()) [[unlikely]] {
            *this = number;
        } else {
            tag_ = ScriptValueTag::number;
            number_ = number;
        }
    }

    ScriptValueTag tag() const { return tag_; }
    bool is_undefined() const { return tag_ == ScriptValueTag::undefined; }
    bool is_null() const { return tag_ == ScriptValueTag::null; }
    bool is_boolean() const { return is_true() || is_false(); }
    bool is_true() const { return tag_ == ScriptValueTag::true_value; }
    bool is_false() const { return tag_ == ScriptValueTag::false_value; }
    bool is_number() const { return tag_ == ScriptValueTag::number; }  // and finite
    bool is_nan() const { return tag_ == ScriptValueTag::nan; }
    bool is_infinite() const
    {
        return tag_ == ScriptValueTag::positive_infinity ||
               tag_ == ScriptValueTag::negative_infinity;
    }
    bool is_any_number() const { return is_number() || is_nan() || is_infinite(); }
    bool is_string() const { return tag_ == ScriptValueTag::string; }
    bool is_object() const { return tag_ == ScriptValueTag::object; }
    bool is_function() const { return tag_ == ScriptValueTag::function; }

    double number() const { return number_; }               // of a number only
    const ScriptString& string() const { return string_; }  // of a string only
    ScriptString take_string()                              // the same, and leaves undefined
    {
        tag_ = ScriptValueTag::undefined;
        return std::move(string_);
    }
    // None for a value of another kind.
    ScriptObject* object() const { return is_object() ? object_ : nullptr; }
    ScriptFunction* function() const { return is_function() ? function_ : nullptr; }
    MemberOwner* member_owner() const  // an object or a function
    {
        return is_object() || is_function() ? owner_ : nullptr;
    }

private:
    static ScriptValueTag tag_of(double number)
    {
        if (std::isfinite(number)) return ScriptValueTag::number;
        if (std::isnan(number)) return ScriptValueTag::nan;
        return number > 0 ? ScriptValueTag::positive_infinity : ScriptValueTag::negative_infinity;
    }

    // Whatever it is. It is copied as bytes, because it is read as another type afterwards.
    uint64_t word() const
    {
        uint64_t word;
        std::memcpy(&word, &word_, sizeof(word));
        return word;
    }
    void set_word(uint64_t word) { std::memcpy(&word_, &word, sizeof(word)); }

    bool is_counted() const
    {
        constexpr uint32_t counted = 1u << uint32_t(ScriptValueTag::object) |
                                     1u << uint32_t(ScriptValueTag::function) |
                                     1u << uint32_t(ScriptValueTag::string);
        return counted >> uint32_t(tag_) & 1;
    }
    void hold()
    {
        if (is_counted()) ++*references_;
    }
    void let_go()
    {
        if (--*references_ == 0) end(tag_, references_);
    }
    // Takes no `this`, so that values can live in registers.
    static void end(ScriptValueTag tag, uint32_t* record) noexcept;

    ScriptValueTag tag_ = ScriptValueTag::undefined;
    union {
        uint64_t word_ = 0;
        double number_;
        ScriptString string_;
        ScriptObject* object_;
        ScriptFunction* function_;
        MemberOwner* owner_;    // what both begin with
        uint32_t* references_;  // strings, objects and functions begin with their count
    };
};

static_assert(sizeof(ScriptValue) == 16);

// For references to what is not there.
inline constinit const ScriptValue undefined_value;
