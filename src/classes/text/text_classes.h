// The classes of text fields, of their formats, and of static texts.

#pragma once

#include "script/class_table.h"
#include "text/text_format.h"

extern const ClassRow text_field_row;
extern const ClassRow text_field_class_row;
extern const ClassRow text_format_row;
extern const ClassRow text_snapshot_row;

// A TextFormat object keeps what it sets in plain members; null and undefined mean unset.
TextFormat q5_getTextFormatObjectMemberValues(ScriptEngine& engine, const ScriptObject& object);
ScriptValue make_text_format_object(ScriptEngine& engine, const TextFormat& format);
