// The functions that scripts call without an object, such as parseInt and setInterval.

#pragma once

#include "script/calls/method_handler.h"

// The function of exactly this name, or null. It ignores the object that it is given.
Method gf_get_global_function(const ScriptName& name);
