// The classes that tell scripts of keys, pointer, focus and the stage. Each has only its class
// object.

#pragma once

#include "script/class_table.h"

extern const ClassRow ime_row;
extern const ClassRow key_row;
extern const ClassRow mouse_row;
extern const ClassRow selection_row;
extern const ClassRow stage_row;
extern const ClassRow system_row;
