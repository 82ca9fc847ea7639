// A string by its characters, which are of one to three bytes (base/byte_strings.h).
//
// Scripts loop over texts with `length` and `charAt`, so neither may walk the text each time. The
// string's record keeps the count, and the character that was last looked up: the next one is found
// from there. Where all characters are single bytes nothing is walked at all.

#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

#include "script/values/script_string.h"

class StringCharacters {
public:
    StringCharacters(ScriptString text, bool utf8);

    std::string_view bytes() const { return text_.view(); }
    int32_t count() const { return int32_t(text_.record().characters.count); }

    // The byte at which a character begins; the end of the text for an index behind the last.
    size_t position_of(int32_t index) const;

    // The characters that begin before a byte.
    int32_t count_before(size_t position) const;

    // Empty for an index outside the text.
    std::string_view at(int32_t index) const
    {
        return index >= 0 && index < count() ? between(index, index + 1) : std::string_view();
    }

    // From `begin`, which is not negative, up to `end`, as far as the text goes.
    std::string_view between(int32_t begin, int32_t end) const;

private:
    bool has_single_bytes() const { return size_t(count()) == text_.size(); }

    ScriptString text_;
    bool utf8_;
};
