#include "script/class_table.h"

#include "script/engine_record.h"

void ClassTable::add(const ClassRow& row)
{
    const auto number = size_t(row.type);
    if (number >= classes_.size()) classes_.resize(number + 1);
    Owned<Class>& added = classes_[number];
    added = make_owned<Class>();
    added->row = &row;
    for (size_t i = 0; i < row.methods.size(); ++i) {
        added->methods.put(row.methods[i].name, uint32_t(i + 1));
    }
    for (size_t i = 0; i < row.members.size(); ++i) {
        added->members.put(row.members[i].name, uint32_t(i + 1));
    }
}

const ClassMethod* ClassTable::find_method(ObjectType type, const ScriptName& name,
                                           NameRule rule) const
{
    const Class* const found = find_class(type);
    if (!found) return nullptr;
    const uint32_t place =
        found->methods.get(name, found->row->methods_in_any_case ? rule : NameRule::exact);
    return place ? &found->row->methods[place - 1] : nullptr;
}

const ComputedMember* ClassTable::find_member(ObjectType type, const ScriptName& name,
                                              NameRule rule) const
{
    const Class* const found = find_class(type);
    const uint32_t place = found ? found->members.get(name, rule) : 0;
    return place ? &found->row->members[place - 1] : nullptr;
}

const ClassTable& class_table_of(const ScriptEngine& engine) { return engine.classes; }

ConstructResult q5_initializeNewObject(ScriptEngine& engine, ScriptObject& object,
                                       std::span<const ScriptValue> arguments)
{
    const ClassRow* const row = engine.classes.find(object.type);
    return row && row->construct ? row->construct(engine, object, arguments)
                                 : ConstructResult::no_constructor;
}

ScriptValue construct_object(ScriptEngine& engine, ObjectType type,
                             std::span<const ScriptValue> arguments)
{
    ScriptValue object = make_new_script_object(engine, type);
    const ConstructResult made = q5_initializeNewObject(engine, *object.object(), arguments);
    return made == ConstructResult::refused ? ScriptValue() : object;
}
