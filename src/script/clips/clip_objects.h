// The script side of clips, buttons and text fields: their objects come and go with them, and the
// object of a clip is a variable of its parent, under its instance name.

#pragma once

#include <string_view>

#include "display/upward_calls.h"
#include "script/events/listeners.h"
#include "script/values/value.h"

struct Actor;
struct ActorPool;
struct ScriptEngine;
struct ScriptVariable;

// What scripts keep with an actor beside its object. Few actors have any of it.
struct ActorScriptData {
    ListenerList listeners;  // of a text field
};

// Also for actors that have no script side, which changes nothing.
void q5_scriptNotifyActorExistanceChange(ScriptEngine& engine, Actor& actor,
                                         ExistenceChange change);

// Call it before the actor takes the new name.
void q5_scriptNotifyActorNameChange(ScriptEngine& engine, Actor& actor, std::string_view new_name);

// The objects of the root and of the main movie.
void q5_scriptEngine_Util_CreateScriptObject(ScriptEngine& engine, Actor& actor,
                                             bool is_main_movie);

// Gives a new clip its registered class, and the members of the object given to attachMovie.
void q5_setMovieClipInitObject(ScriptEngine& engine, Actor& clip, const ScriptValue& init_object);

// Makes the object of a clip one of the class; false when that has no prototype.
bool q5_actorPoolUpdateRegisterClassInfo(ScriptObject& object, ScriptFunction& own_class);

// The class that is registered for the clip's symbol, or null.
ScriptFunction* registered_class_of(ScriptEngine& engine, const Actor& clip);

// Binds it, once.
void bind_registered_class(ScriptEngine& engine, Actor& clip);

// The variable by which the parent knows the actor; null when another value has that name, or none.
ScriptVariable* name_in_parent(const Actor& actor);

// The full path of a clip that has an object, which keeps it: there it leads to whichever clip is
// placed after this one.
const ScriptString& path_of_clip(ScriptEngine& engine, const Actor& clip);

// Lets go of all script objects that actors hold, when the engine ends.
void release_clip_objects(ActorPool& pool);
