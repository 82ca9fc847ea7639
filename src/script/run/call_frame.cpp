#include "script/run/call_frame.h"

#include "display/tree/actor.h"
#include "script/engine_record.h"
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

ScriptValue make_arguments_object(ScriptEngine& engine, const ScriptValue& function,
                                  std::span<const ScriptValue> arguments)
{
    ScriptValue object = make_new_script_object(engine, ObjectType::array);
    vhash& members = object.object()->members;
    for (size_t i = 0; i < arguments.size(); ++i) {
        vhash_put_first(members, ScriptName::of_index(uint32_t(i)), arguments[i]);
    }
    object.object()->number = double(arguments.size());
    vhash_put_first(members, names::callee, function);
    vhash_put_first(members, names::caller, function);
    return object;
}

// Undefined where no prototype is left above the method's own.
ScriptValue make_super_object(ScriptEngine& engine, ActionListInfo& list)
{
    ScriptObject* const acting = list.this_value.object();
    if (!acting) return {};
    if (list.super_home.is_undefined()) list.super_home = prototype_of(*acting);
    if (!list.super_home.is_object()) return {};
    ScriptObject* const above = prototype_of(*list.super_home.object());
    if (!above) return {};

    ScriptValue super = make_bare_object(engine.heap, above->type, list.swf_version);
    set_prototype(*super.object(), above);
    super.object()->real_this = acting;
    return super;
}

// Gives out the registers that a function has ordered, from 1 on, and defines the other names as
// local variables.
class FixedNames {
public:
    explicit FixedNames(ActionListInfo& list) : list_(list) {}

    void define(const ScriptName& name, bool preload, ScriptValue value)
    {
        if (!preload) {
            vhash_put_first(list_.locals, name, std::move(value));
        } else if (next_register_++ < list_.registers.size()) {
            list_.registers[next_register_ - 1] = std::move(value);
        }
    }

private:
    ActionListInfo& list_;
    size_t next_register_ = 1;
};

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

void define_frame_names(ScriptRun& run, ActionListInfo& list)
{
    const Actor* const clip = list.current_clip.get();
    vhash_put_first(list.locals, names::this_name, list.this_value);
    vhash_put_first(list.locals, names::root, q5_getScriptRootObject(clip));
    vhash_put_first(list.locals, names::parent, parent_object_of(clip));
    vhash_put_first(list.locals, names::global, run.engine.global);
}

void q5_insertFuncByteCodeInit_pqe(ScriptRun& run, ActionListInfo& list, const Actor* clip,
                                   std::span<const ScriptValue> arguments)
{
    const ScriptFunction& function = *list.function.function();
    const FunctionFlags& flags = function.flags;
    list.registers.resize(function.register_count);

    ScriptValue arguments_object;
    FixedNames fixed(list);
    if (!flags.suppress_this) fixed.define(names::this_name, flags.preload_this, list.this_value);
    if (!flags.suppress_arguments) {
        arguments_object = make_arguments_object(run.engine, list.function, arguments);
        fixed.define(names::arguments, flags.preload_arguments, arguments_object);
    }
    if (!flags.suppress_super) {
        fixed.define(names::super, flags.preload_super, make_super_object(run.engine, list));
    }
    const ScriptValue root = q5_getScriptRootObject(clip);
    const ScriptValue parent = parent_object_of(list.current_clip.get());
    fixed.define(names::root, flags.preload_root, root);
    fixed.define(names::parent, flags.preload_parent, parent.is_undefined() ? root : parent);
    fixed.define(names::global, flags.preload_global, run.engine.global);

    for (size_t i = 0; i < function.parameters.size(); ++i) {
        const FunctionParameter& parameter = function.parameters[i];
        ScriptValue value = i < arguments.size() ? arguments[i] : ScriptValue();
        if (parameter.register_number == 0) {
            vhash_set(list.locals, parameter.name, std::move(value));
        } else if (parameter.register_number < list.registers.size()) {
            list.registers[parameter.register_number] = std::move(value);
        }
    }
}

// ---- Registers

namespace {

std::span<ScriptValue> registers_of(ScriptRun& run)
{
    ActionListInfo& list = *run.running;
    if (list.kind == ActionListKind::frame || list.registers.empty()) return run.global_registers;
    return list.registers;
}

}  // namespace

ScriptValue q5_getRegistersValue(ScriptRun& run, uint8_t number)
{
    const std::span<ScriptValue> registers = registers_of(run);
    return number < registers.size() ? registers[number] : ScriptValue();
}

bool q5_setRegistersValue(ScriptRun& run, uint8_t number, ScriptValue value)
{
    const std::span<ScriptValue> registers = registers_of(run);
    if (number >= registers.size()) return false;
    registers[number] = std::move(value);
    return true;
}
