// Which class the clips of an exported symbol belong to (Object.registerClass).

#pragma once

#include <string_view>

struct ActorPool;
struct ScriptFunction;
struct VgI;

// Replaces the class of the name; null takes it away.
void q5_vgRegisterClass(VgI& vgi, std::string_view name, ScriptFunction* class_function);

// The class, or null.
ScriptFunction* q5_actorPoolFindRegisterClass(const ActorPool& pool, std::string_view name);

// Before the script engine ends, since the registry holds its functions.
void q5_actorPoolRemoveRegisterClass(ActorPool& pool);
