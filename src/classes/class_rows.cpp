// The built-in classes join the script engine here: each adds the row that its file defines.

#include "script/upward_calls.h"

void add_built_in_classes(ClassTable&) {}

// No movie is loaded by a MovieClipLoader yet.
void q5_scriptMovieClipLoaderLoadInit(ScriptEngine&, const ScriptValue&, Actor&) {}
