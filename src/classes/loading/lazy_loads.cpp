#include "classes/loading/lazy_loads.h"

// No class can ask for a load yet.
void q5_scriptCheckAndFreeLazyLoadList(ScriptEngine&) {}
