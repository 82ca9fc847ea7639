#include "j3/engine/engine_object.h"

J3Name::J3Name(std::string_view text)
{
    text = text.substr(0, text.find('\0'));
    size_t length = text.size();
    if (length > kMaxLength) {
        constexpr size_t kMostFollowingBytes = 3;
        const auto follows = [&](size_t i) { return (text[i] & 0xC0) == 0x80; };
        length = kMaxLength;
        while (length > kMaxLength - kMostFollowingBytes && follows(length)) --length;
    }
    length_ = uint8_t(text.copy(text_, length));
}
