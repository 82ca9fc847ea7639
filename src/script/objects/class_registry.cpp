#include "script/objects/class_registry.h"

void q5_vgRegisterClass(ClassRegistry& registry, std::string_view name,
                        ScriptFunction* class_function)
{
    if (class_function) {
        registry.classes.insert_or_assign(String(name), ScriptValue(class_function));
    } else {
        registry.classes.erase(String(name));
    }
}

ScriptFunction* q5_actorPoolFindRegisterClass(const ClassRegistry& registry, std::string_view name)
{
    const auto entry = registry.classes.find(name);
    return entry == registry.classes.end() ? nullptr : entry->second.function();
}
