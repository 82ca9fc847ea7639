// Clips by their paths, and paths of clips.
//
// Paths come in two styles: "_root.a.b" and "/a/b", with "..", "_parent", "this" and level names in
// their places. A path that does not begin at the top begins at the current clip.

#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "script/objects/script_object.h"
#include "script/values/value.h"

struct Actor;
struct ScriptEngine;

// ---- Names with a meaning

// "_root" and "/" are the movie that the code works for; "_level0", "_level" and "_flash0" always
// the main movie. Null for all other names.
Actor* root_by_name(ScriptEngine& engine, std::string_view name);

// Where a path goes on behind its leading "/". `_target` tells the way from the main movie, so that
// is meant when the movie at work has nothing of the first name, and the main movie a clip.
Actor* start_of_absolute_path(ScriptEngine& engine, std::string_view rest);

// The number in "_level5".
std::optional<int32_t> is_level_by_name(std::string_view name);

// ---- From a path to a clip, button or text field; null when there is none

Actor* get_sprite_by_name(ScriptEngine& engine, std::string_view path);
Actor* get_sprite_by_name_in_sprite(ScriptEngine& engine, std::string_view path, Actor* from);

// What a value designates: a path, the bare name of a child of the current clip, the object of an
// actor, or a BitmapData that an actor shows.
Actor* q5_getSpriteFromVariable(ScriptEngine& engine, const ScriptValue& value);

// The same for a path or the object of an actor only, which may also be a button.
Actor* q5_getActorFromVariable(ScriptEngine& engine, const ScriptValue& value);

// ---- From a clip to its path, such as "_level0.a.b"; "not valid" for one that is gone

ScriptString get_name_by_sprite(ScriptEngine& engine, const Actor* actor);

// ---- Values by path

// How the names between the separators are looked up.
enum class PathNames {
    actors,     // children on the stage first, then variables
    variables,  // variables, at the end also the properties of clips
};

// The value at the path as seen from a clip, or nothing. With `with_colon`, what stands before a
// ":" names a clip.
std::optional<ScriptValue> get_value_by_name(ScriptEngine& engine, Actor* clip,
                                             std::string_view path, PathNames names,
                                             bool with_colon);

// A variable that holds a removed clip gets the one that has since been placed under the same path.
void replace_removed_clip(ScriptEngine& engine, ScriptVariable& variable);
inline void q5_scriptUpdateDeletedActor(ScriptEngine& engine, ScriptVariable& variable)
{
    const ScriptObject* const object = variable.value.object();
    if (object && object->type == ObjectType::removed_clip) replace_removed_clip(engine, variable);
}

// ---- The player calls none of this

// "_root.a.b" becomes "/a/b".
String convert_name_to_target(std::string_view name);
