/*
 * Turns text from the engine's bytes into Java's 16-bit units and back, with the local code page
 * as the second try for bytes that do not decode.
 */
#include "host/java_text.h"

#include <optional>

#include "base/utf8.h"
#include "text/code_page.h"

namespace {

// None for a text that is no UTF-8.
std::optional<Ucs2String> units_of_utf8(std::string_view bytes)
{
    const String text = text_of_utf8(bytes);
    Ucs2String units;
    units.reserve(text.size());
    for (std::string_view rest = text; !rest.empty();) {
        const auto unit = take_utf8(rest);
        // One bad sequence gives up the whole text, so that it is never read partly as UTF-8 and
        // partly by the code page.
        if (!unit) return {};
        units += char16_t(*unit);
    }
    return units;
}

Ucs2String units_of(JNIEnv* java, jstring text)
{
    if (!text) return {};
    // The length counts 16-bit units, not characters: one outside the basic plane takes two.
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

String file_path(JNIEnv* java, jstring path) { return utf8_of_text(engine_text(java, path)); }
