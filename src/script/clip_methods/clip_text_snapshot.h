// The static texts of a clip as one text, which scripts search and select in (TextSnapshot).

#pragma once

#include <span>

#include "base/memory.h"
#include "script/calls/method_handler.h"

struct TextSnapshot {
    String text;
    Vector<uint8_t> selected;  // 0 or 1 for each byte of the text
};

// The method of clips: the texts among the children, from the lowest depth up. Refused when a font
// does not tell the characters of its glyphs.
CallResult get_text_snapshot(ScriptEngine& engine, const ScriptValue& object,
                             std::span<const ScriptValue> arguments, ScriptValue& result);
