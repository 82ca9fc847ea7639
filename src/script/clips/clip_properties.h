// Properties of clips, buttons and text fields by name, with the values that scripts see.

#pragma once

#include "display/script_ops/clip_properties.h"
#include "kernel/actor_type.h"
#include "script/class_table.h"
#include "script/values/value.h"

struct Actor;
struct ScriptEngine;

// The names of all properties by their numbers. They are known for as long as the result lives.
Vector<ScriptName> make_property_names();

// The number of a property such as "_x" or "tabIndex". Most names with an underscore may be spelled
// in any case, the others only by code below SWF 7.
PropertyType get_property_type_by_string(ScriptEngine& engine, const ScriptName& name);

// Whether actors of this kind have the property.
bool q5_isVaildProperty(ActorTypeCode type, PropertyType id);

// Whether the name is that of a property of clips.
bool is_clip_property(ScriptEngine& engine, const ScriptName& name);

// Undefined for what the actor does not have.
ScriptValue get_property(ScriptEngine& engine, Actor& actor, PropertyType id);

// What the actor or the property does not accept changes nothing.
void set_property(ScriptEngine& engine, Actor& actor, PropertyType id, const ScriptValue& value);

// ---- The computed members of the classes MovieClip, Button and TextField

// Nothing for a property that was never set, such as `menu` or `hitArea`: a prototype or `_global`
// may have something of that name.
std::optional<ScriptValue> get_clip_member(ScriptEngine& engine, ScriptObject& object,
                                           const ScriptName& name);
MemberStore set_clip_member(ScriptEngine& engine, ScriptObject& object, const ScriptName& name,
                            const ScriptValue& value);
