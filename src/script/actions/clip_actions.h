// Commands to the host.

#pragma once

struct ScriptRun;

// Takes the number of values, the command and its arguments from the stack and leaves the result.
void fscommand_2(ScriptRun& run);
