#include "host/java_text.h"

#include <optional>

#include "base/utf8.h"
#include "text/code_page.h"

namespace {

constexpr bool is_first_of_pair(char16_t unit) { return unit >= 0xD800 && unit < 0xDC00; }
constexpr bool is_second_of_pair(char16_t unit) { return unit >= 0xDC00 && unit < 0xE000; }

std::optional<Ucs2String> units_of_utf8(std::string_view text)
{
    Ucs2String units;
    units.reserve(text.size());
    while (!text.empty()) {
        const auto character = take_utf8(text);
        if (!character) return {};
        if (*character < 0x10000) {
            units += char16_t(*character);
        } else {
            units += char16_t(0xD7C0 + (*character >> 10));
            units += char16_t(0xDC00 + (*character & 0x3FF));
        }
    }
    return units;
}

Ucs2String units_of(JNIEnv* java, jstring text)
{
    if (!text) return {};
    Ucs2String units(size_t(java->GetStringLength(text)), u'\0');
    java->GetStringRegion(text, 0, jsize(units.size()), reinterpret_cast<jchar*>(units.data()));
    return units;
}

}  // namespace

jstring java_text(JNIEnv* java, std::string_view text)
{
    const auto units = units_of_utf8(text);
    return java_text(java, units ? *units : q5_utf82unicode(q5_ksc2utf8(text)));
}

jstring java_text(JNIEnv* java, std::u16string_view text)
{
    return java->NewString(reinterpret_cast<const jchar*>(text.data()), jsize(text.size()));
}

String engine_text(JNIEnv* java, jstring text) { return q5_unicode2utf8(units_of(java, text)); }

String file_path(JNIEnv* java, jstring path)
{
    const Ucs2String units = units_of(java, path);
    String result;
    for (size_t i = 0; i < units.size(); ++i) {
        char32_t character = units[i];
        if (is_first_of_pair(units[i]) && i + 1 < units.size() && is_second_of_pair(units[i + 1])) {
            character = 0x10000 + ((character - 0xD800) << 10) + (units[++i] - 0xDC00u);
        }
        append_utf8(result, character);
    }
    return result;
}
