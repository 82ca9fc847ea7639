// The class rows of what every movie has: clips, buttons and plain objects.

#pragma once

#include "script/class_table.h"

// The path of a clip, button or text field.
ScriptString text_of_clip(ScriptEngine& engine, ScriptObject& object);

extern const ClassRow movie_clip_row;
extern const ClassRow button_row;

// What any of them becomes when it has left the stage.
extern const ClassRow removed_clip_row;

// Objects without a class of their own, and the class object of all objects, which is `_global`,
// too.
extern const ClassRow object_row;
extern const ClassRow global_row;
