// The classes that tell scripts of keys, pointer, focus and the stage. Each has only its class
// object.

#pragma once

#include "script/class_table.h"

struct ActorPool;

extern const ClassRow ime_row;
extern const ClassRow key_row;
extern const ClassRow mouse_row;
extern const ClassRow selection_row;
extern const ClassRow stage_row;
extern const ClassRow system_row;

// ---- The player calls none of this

struct WordRange {
    int32_t begin = 0, end = 0;  // characters
};

// The word around a position of a text field; nothing on a space or a line break.
WordRange q5_callStaticSelectionMethodDoubleClick(ActorPool& pool, Actor& field, int32_t position);
