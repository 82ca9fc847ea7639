// Names that the engine's own code looks up often.

#pragma once

#include "script/values/script_string.h"

namespace names {

inline const ScriptName proto("__proto__");
inline const ScriptName constructor("__constructor__");
inline const ScriptName prototype("prototype");
inline const ScriptName resolve("__resolve");

inline const ScriptName this_name("this");
inline const ScriptName super("super");
inline const ScriptName arguments("arguments");
inline const ScriptName callee("callee");
inline const ScriptName caller("caller");
inline const ScriptName root("_root");
inline const ScriptName level0("_level0");
inline const ScriptName flash0("_flash0");
inline const ScriptName parent("_parent");
inline const ScriptName global("_global");

inline const ScriptName length("length");
inline const ScriptName value("value");
inline const ScriptName message("message");
inline const ScriptName x("x");
inline const ScriptName y("y");
inline const ScriptName width("width");
inline const ScriptName height("height");

}  // namespace names
