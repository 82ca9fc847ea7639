// Loads that scripts ask for begin at the start of the next tick.

#pragma once

struct ScriptEngine;

void q5_scriptCheckAndFreeLazyLoadList(ScriptEngine& engine);
