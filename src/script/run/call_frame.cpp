#include "script/run/call_frame.h"

#include "display/tree/actor.h"
#include "script/engine_record.h"
#include "script/objects/array_access.h"
#include "script/objects/variables.h"
#include "script/run/script_run.h"
#include "script/values/known_names.h"

namespace {

bool is_movie_root(const Actor& clip)
{
    const bool is_level0 = clip.parent && !clip.parent->parent;
    return is_level0 || clip.script_made == ActorOrigin::level ||
           (clip.parent && clip.pool_index != clip.parent->pool_index);
}

// ---- The values of the fixed names

ScriptValue make_this(ScriptEngine&, const ActionListInfo& list) { return list.this_value; }

ScriptValue make_arguments(ScriptEngine& engine, const ActionListInfo& list)
{
    ScriptValue object = make_array(engine);
    for (const ScriptValue& argument : list.arguments) append_element(*object.object(), argument);
    set_member(*object.object(), names::callee, list.function);
    set_member(*object.object(), names::caller, list.function);
    return object;
}

// Undefined for plain functions, and where no prototype is left above the method's own.
ScriptValue make_super(ScriptEngine& engine, const ActionListInfo& list)
{
    const ScriptObject* const home = super_home_of(list);
    ScriptObject* const above = home ? prototype_of(*home) : nullptr;
    if (!above) return {};
    ScriptValue super = make_bare_object(engine.heap, above->type, list.swf_version);
    set_prototype(*super.object(), above);
    super.object()->real_this = list.this_value;
    return super;
}

ScriptValue make_root(ScriptEngine&, const ActionListInfo& list)
{
    return q5_getScriptRootObject(list.calling_clip.get());
}

// Functions of the main movie find the movie itself.
ScriptValue make_parent(ScriptEngine& engine, const ActionListInfo& list)
{
    ScriptValue parent = parent_object_of(list.clip.get());
    const bool is_function = list.kind != ActionListKind::frame;
    return parent.is_undefined() && is_function ? make_root(engine, list) : parent;
}

ScriptValue make_global(ScriptEngine& engine, const ActionListInfo&) { return engine.global; }

struct FixedName {
    const ScriptName& name;
    uint16_t preload;
    uint16_t suppress;
    bool is_for_frames;
    ScriptValue (*make)(ScriptEngine& engine, const ActionListInfo& list);
};

// In the order of their registers.
const FixedName kFixedNames[] = {
    {names::this_name, FunctionFlag::preload_this, FunctionFlag::suppress_this, true, make_this},
    {names::arguments, FunctionFlag::preload_arguments, FunctionFlag::suppress_arguments, false,
     make_arguments},
    {names::super, FunctionFlag::preload_super, FunctionFlag::suppress_super, false, make_super},
    {names::root, FunctionFlag::preload_root, 0, true, make_root},
    {names::parent, FunctionFlag::preload_parent, 0, true, make_parent},
    {names::global, FunctionFlag::preload_global, 0, true, make_global},
};

// The first register is 1.
void preload_registers(ScriptEngine& engine, ActionListInfo& list, uint16_t flags)
{
    constexpr uint16_t kPreload = FunctionFlag::preload_this | FunctionFlag::preload_arguments |
                                  FunctionFlag::preload_super | FunctionFlag::preload_root |
                                  FunctionFlag::preload_parent | FunctionFlag::preload_global;
    if (!(flags & kPreload)) return;
    size_t next = 1;
    for (const FixedName& fixed : kFixedNames) {
        if (!(flags & fixed.preload) || flags & fixed.suppress) continue;
        if (next < list.registers.size()) list.registers[next] = fixed.make(engine, list);
        ++next;
    }
}

}  // namespace

ScriptValue q5_getScriptRootObject(const Actor* clip)
{
    while (clip && !is_movie_root(*clip)) clip = clip->parent;
    return clip ? clip->script_object : nullptr;
}

ScriptValue parent_object_of(const Actor* clip)
{
    const Actor* const parent = clip ? clip->parent : nullptr;
    return parent && parent->parent ? parent->script_object : nullptr;
}

ScriptObject* super_home_of(const ActionListInfo& list)
{
    if (list.kind == ActionListKind::function) return nullptr;
    const ScriptObject* const acting = list.this_value.object();
    if (list.super_home.is_object() || !acting) return list.super_home.object();
    return prototype_of(*acting);
}

void q5_insertFuncByteCodeInit_pqe(ScriptRun& run, ActionListInfo& list,
                                   std::span<const ScriptValue> arguments)
{
    const ScriptFunction& function = *list.function.function();
    list.registers.resize(function.register_count);
    if (!(function.flags & FunctionFlag::suppress_arguments)) {
        list.arguments.assign(arguments.begin(), arguments.end());
    }
    preload_registers(run.engine, list, function.flags);

    for (size_t i = 0; i < function.parameters.size(); ++i) {
        const FunctionParameter& parameter = function.parameters[i];
        const ScriptValue& value = i < arguments.size() ? arguments[i] : undefined_value;
        if (parameter.register_number == 0) {
            vhash_set(list.locals, parameter.name, value);
        } else if (parameter.register_number < list.registers.size()) {
            const bool is_all = parameter.name == names::arguments && i < list.arguments.size();
            list.registers[parameter.register_number] =
                is_all ? make_arguments(run.engine, list) : value;
        }
    }
}

ScriptVariable* define_fixed_name(ScriptEngine& engine, ActionListInfo& list,
                                  const ScriptName& name)
{
    if (!list.has_started) return nullptr;  // between runs
    const ScriptFunction* const function = list.function.function();
    const bool any_case = name_rule(list.swf_version) == NameRule::any_case;
    for (const FixedName& fixed : kFixedNames) {
        const bool is_meant =
            fixed.name == name || (any_case && is_same_in_any_case(fixed.name, name));
        if (!is_meant) continue;
        const bool is_missing =
            function ? function->flags & (fixed.preload | fixed.suppress) : !fixed.is_for_frames;
        if (is_missing) return nullptr;
        return &vhash_put_first(local_variables(list), fixed.name, fixed.make(engine, list));
    }
    return nullptr;
}

std::span<ScriptValue> registers_of(ScriptRun& run, ActionListInfo& list)
{
    if (list.kind == ActionListKind::frame || list.registers.empty()) return run.global_registers;
    return list.registers;
}
