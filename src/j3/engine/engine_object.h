// What all objects have in common that scripts can hold: scenes, models, cameras, lights,
// materials, channels, particle systems, effectors and controllers.
//
// They are made by make_shared_value, have J3ObjectHeader as their first base class, and live while
// anybody holds a Shared of them. A script's wrapper is one owner among others.

#pragma once

#include <cstdint>
#include <string_view>

#include "j3/engine/context.h"
#include "j3/engine/link.h"

// The name of an object, a frame, a mesh or a bone. A longer text is cut at 43 bytes, before a
// UTF-8 character that does not fit whole, and at a zero byte.
class J3Name {
public:
    static constexpr size_t kMaxLength = 43;

    J3Name() = default;
    J3Name(std::string_view text);
    J3Name(const char* text) : J3Name(std::string_view(text)) {}
    J3Name(const String& text) : J3Name(std::string_view(text)) {}

    std::string_view view() const { return {text_, length_}; }
    const char* c_str() const { return text_; }
    bool empty() const { return length_ == 0; }
    bool operator==(const J3Name& other) const { return view() == other.view(); }

private:
    char text_[kMaxLength + 1] = {};
    uint8_t length_ = 0;
};

struct J3ObjectHeader : LinkTarget {
    explicit J3ObjectHeader(J3Context& context) : context(context) {}

    // A copy has the name of the original, and no wrapper.
    J3ObjectHeader(const J3ObjectHeader& original)
        : LinkTarget(), context(original.context), name(original.name)
    {
    }

    J3Context& context;
    J3Name name;
    void* wrapper = nullptr;     // the script object that stands for this one
    uint64_t change_number = 0;  // the context's, at the latest change
};

// Call it after every change that can be seen. Each world that holds the object then draws anew,
// whichever of them is prepared first; while nothing is marked, none of them looks.
inline void mark_changed(J3ObjectHeader& object)
{
    object.change_number = ++object.context.change_number;
}
