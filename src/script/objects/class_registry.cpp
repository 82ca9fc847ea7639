#include "script/objects/class_registry.h"

#include <algorithm>

#include "display/tree/actor_pool.h"
#include "script/values/value.h"

struct RegisteredClass {
    String name;
    ScriptValue class_function;
};

namespace {

auto find_entry(const ActorPool& pool, std::string_view name)
{
    return std::ranges::find_if(pool.registered_classes,
                                [&](const auto& entry) { return entry->name == name; });
}

}  // namespace

void q5_vgRegisterClass(VgI& vgi, std::string_view name, ScriptFunction* class_function)
{
    ActorPool& pool = *vgi.actor_pool;
    const auto earlier = find_entry(pool, name);
    if (earlier != pool.registered_classes.end()) pool.registered_classes.erase(earlier);
    if (!class_function) return;
    pool.registered_classes.push_back(
        make_shared_value<RegisteredClass>(String(name), ScriptValue(class_function)));
}

ScriptFunction* q5_actorPoolFindRegisterClass(const ActorPool& pool, std::string_view name)
{
    const auto entry = find_entry(pool, name);
    return entry == pool.registered_classes.end() ? nullptr : (*entry)->class_function.function();
}

void q5_actorPoolRemoveRegisterClass(ActorPool& pool) { pool.registered_classes.clear(); }
