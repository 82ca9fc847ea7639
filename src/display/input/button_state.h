// The looks of a button: its children are the characters that its definition names for its present
// state. Those that two states share stay on the stage when it changes, and go on playing.
//
// Results are kSuccess, or the error of the tags of a clip that was placed.

#pragma once

#include <cstdint>

#include "display/tree/actor.h"

struct ActorPool;

// Places the characters of a state that the button does not show yet below `parent`, which is the
// button itself but for measurements.
int32_t place_button_looks(ActorPool& pool, const Actor& button, Actor& parent, ButtonState state);

int32_t q5_eventProcess_Util_ChangeButtonState(ActorPool& pool, Actor& button, ButtonState state);
