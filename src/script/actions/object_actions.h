// Making objects by the name of their class.

#pragma once

struct ScriptRun;

// Takes the name and the arguments from the stack and leaves the object there, at once or when its
// constructor is through.
void new_object(ScriptRun& run);
