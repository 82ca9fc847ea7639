// The classes of text fields, of their formats, and of static texts.

#pragma once

#include "display/script_ops/clip_properties.h"
#include "script/class_table.h"
#include "text/text_format.h"

extern const ClassRow text_field_row;
extern const ClassRow text_field_class_row;
extern const ClassRow text_format_row;
extern const ClassRow text_snapshot_row;

// A TextFormat object keeps what it sets in plain members; null and undefined mean unset.
TextFormat q5_getTextFormatObjectMemberValues(ScriptEngine& engine, const ScriptObject& object);
void q5_setTextFormatObjectMemberValues(ScriptEngine& engine, ScriptObject& object,
                                        const TextFormat& format);

// Whether the object sets a member that is a number or a flag. Any value will do.
bool q5_getTextFormatObjectValueNumber(const ScriptObject& object, const ScriptName& name);

// ---- The player calls none of this

// Whether the object sets a member: a text, or that of a property. True for an id that no format
// has.
bool q5_getTextFormatObjectValueString(const ScriptObject& object, const ScriptName& name);
bool q5_getTextFormatObjectEachMemberValue(const ScriptObject& object, PropertyType id);
