// The eye that sees clips in perspective. Scripts find it in the global View, and place it there.

#pragma once

#include "display/render/eye_position.h"

struct ScriptEngine;

// The size of the screen has changed. A member of View that is as the old usual eye has it gets the
// value of the new one; any other has been set by a script, and stays.
void follow_usual_eye(ScriptEngine& engine, EyePosition from, EyePosition to);
