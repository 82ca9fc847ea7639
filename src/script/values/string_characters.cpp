#include "script/values/string_characters.h"

#include <algorithm>
#include <utility>

#include "base/byte_strings.h"
#include "script/values/text_encoding.h"

StringCharacters::StringCharacters(ScriptString text, bool utf8)
    : text_(std::move(text)), utf8_(utf8)
{
    StringRecord& record = text_.record();
    if (record.characters.count > 0 && record.is_counted_as_utf8 == utf8) return;
    record.characters = {.count = uint32_t(strlen_kor(bytes(), utf8))};
    record.is_counted_as_utf8 = utf8;
}

size_t StringCharacters::position_of(int32_t index) const
{
    if (index >= count()) return text_.size();
    if (has_single_bytes()) return size_t(index);

    KnownCharacters& known = text_.record().characters;
    if (uint32_t(index) < known.last_index) known = {.count = known.count};
    known.last_position = uint32_t(vis_char_forward_kor(bytes(), known.last_position,
                                                        uint32_t(index) - known.last_index, utf8_));
    known.last_index = uint32_t(index);
    return known.last_position;
}

int32_t StringCharacters::count_before(size_t position) const
{
    if (has_single_bytes()) return int32_t(position);

    KnownCharacters known = text_.record().characters;
    if (position < known.last_position) known = {};
    const std::string_view way =
        bytes().substr(known.last_position, position - known.last_position);
    return int32_t(known.last_index + strlen_kor(way, utf8_));
}

// Only the beginning is remembered, because scripts often ask for the same character again.
std::string_view StringCharacters::between(int32_t begin, int32_t end) const
{
    if (end <= begin) return {};
    const size_t first = position_of(begin);
    const auto length = size_t(end - begin);
    if (has_single_bytes()) return bytes().substr(first, length);
    return bytes().substr(first, vis_char_forward_kor(bytes(), first, length, utf8_) - first);
}
