#include "script/objects/class_registry.h"

#include <algorithm>

void q5_vgRegisterClass(ClassRegistry& registry, std::string_view name, Shared<StageMovie> movie,
                        ScriptValue class_function)
{
    Vector<RegisteredClass>& classes = registry.classes[String(name)];
    std::erase_if(classes, [&](const RegisteredClass& row) {
        return row.movie->is_over || row.movie->content == movie->content;
    });
    classes.push_back({std::move(movie), std::move(class_function)});
}

ScriptFunction* q5_actorPoolFindRegisterClass(const ClassRegistry& registry, std::string_view name,
                                              const StageMovie& movie)
{
    const auto entry = registry.classes.find(name);
    if (entry == registry.classes.end()) return nullptr;
    const Vector<RegisteredClass>& classes = entry->second;
    const auto own = std::ranges::find_if(
        classes, [&](const RegisteredClass& row) { return row.movie->content == movie.content; });
    return (own == classes.end() ? classes.back() : *own).function.function();
}
