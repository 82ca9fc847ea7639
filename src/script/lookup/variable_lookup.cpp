/*
 * Finds the variables that names in running code mean. find_variable sends plain names to
 * find_own_variable and then to the current clip; names with path characters go through
 * resolve_path and resolve_variable, which walk to an object and leave the last name open.
 * variable_at then looks that name up. Keeping the two apart lets a caller of resolve_variable or
 * resolve_path learn the place of a variable that does not exist yet.
 */
#include "script/lookup/variable_lookup.h"

#include "display/tree/actor.h"
#include "script/engine_record.h"
#include "script/lookup/member_access.h"
#include "script/lookup/target_paths.h"
#include "script/objects/script_function.h"
#include "script/run/call_frame.h"
#include "script/values/known_names.h"

namespace {

ScriptValue parent_of(const ScriptValue& clip_object)
{
    const Actor* const clip = actor_of(clip_object);
    const Actor* const parent = clip ? clip->parent : nullptr;
    // Without a parent the value holds no object, which ends the walk in resolve_variable.
    return parent ? parent->script_object : nullptr;
}

// What a step of a path means on an object; undefined when it leads nowhere.
ScriptValue take_step(ScriptEngine& engine, const ScriptValue& object, std::string_view step)
{
    // Fixed names come before the members, so a variable called `_root` cannot hide the root
    // within a path.
    if (const Actor* const root = root_by_name(engine, step)) return root->script_object;
    if (step == "_global") return engine.global;
    if (step == ".." || step == "_parent") return parent_of(object);
    // A level name such as "_level5" leaves the object reached so far and is looked up on the root
    // object.
    const ScriptValue scope = is_level_by_name(step) ? root_object(engine) : object;
    const ScriptVariable* const variable = find_variable_in_object(engine, scope.object(), step);
    return variable ? variable->value : ScriptValue();
}

// What the first name of "item.x" means in the running code; undefined when it is none of its own.
ScriptValue start_of_path(ScriptEngine& engine, const ScriptName& first)
{
    if (first == names::this_name) return engine.run.running->this_value;
    if (first.meaning().is_fixed) return {};  // `_parent` and the like are steps of any path
    const ScriptVariable* const variable = find_own_variable(engine, first);
    return variable ? variable->value : ScriptValue();
}

ScriptVariable* variable_at(ScriptEngine& engine, const std::optional<PathTarget>& target)
{
    return target ? find_variable_in_object(engine, target->object.object(), target->name)
                  : nullptr;
}

}  // namespace

std::optional<PathTarget> resolve_variable(ScriptEngine& engine, std::string_view path,
                                           ScriptValue start)
{
    PathTarget target{std::move(start), {}};
    // An absolute path drops the given start and chooses its own movie by its first name.
    if (path.starts_with('/')) {
        path.remove_prefix(1);
        const Actor* const start_clip = start_of_absolute_path(engine, path);
        target.object = start_clip ? start_clip->script_object : nullptr;
    }
    while (true) {
        // "a/:b" is the same as "a:b".
        if (path.starts_with(':')) path.remove_prefix(1);
        // The dots of ".." belong to the name, so the search for a separator begins behind them.
        // For "../a:b" the steps are ".." and "a", and "b" is left.
        const bool is_up = path.starts_with("..");
        const size_t end = path.find_first_of(":./", is_up ? 2 : 0);
        // The last name is not looked up, so a target can be returned for a name that has no
        // variable.
        if (end == std::string_view::npos) break;
        target.object = take_step(engine, target.object, path.substr(0, end));
        // Each step must give an object to go on from; a number or undefined on the way ends the
        // path.
        if (!target.object.is_object()) return std::nullopt;
        path.remove_prefix(end + 1);
    }
    target.name = path;
    return target;
}

std::optional<PathTarget> resolve_path(ScriptEngine& engine, std::string_view path)
{
    const std::string_view first = path.substr(0, path.find_first_of(":./"));
    // Only a dot lets the variables of the call take part: "a/b" and "a:b" go straight to the
    // clip.
    if (!first.empty() && path.substr(first.size()).starts_with('.')) {
        ScriptValue start = start_of_path(engine, first);
        // If the first name holds no object, the whole path is tried again from the current clip,
        // with that name as an ordinary step.
        if (start.is_object()) {
            return resolve_variable(engine, path.substr(first.size() + 1), std::move(start));
        }
    }
    const Actor* const clip = current_clip(engine);
    return resolve_variable(engine, path, clip ? clip->script_object : nullptr);
}

ScriptVariable* find_own_variable(ScriptEngine& engine, const ScriptName& name)
{
    ActionListInfo& running = *engine.run.running;
    // The order is the rule of precedence: locals, fixed names, enclosing scopes, then the clip's
    // own members. An earlier hit hides all later ones.
    ScriptVariable* variable = vhash_get(local_variables(running), name);
    // Fixed names are defined only when code first asks for them and the locals do not have them.
    if (!variable && name.meaning().is_fixed) variable = define_fixed_name(engine, running, name);
    if (const ScriptFunction* const function = running.function.function(); function && !variable) {
        ClosureScope* scope = function->scope.get();
        // Goes from the innermost scope outwards, so the nearest definition wins.
        for (; scope && !variable; scope = scope->enclosing.get()) {
            variable = vhash_get(scope->variables, name);
        }
    }
    if (!variable) {
        const Actor* const clip = running.current_clip.get();
        if (clip && clip->script_object) {
            vhash& members = clip->script_object->members;
            // Only this look-up passes a rule for comparing names; it depends on the SWF version
            // of the running code.
            variable = vhash_get(members, name, common_rule(members, running.swf_version));
        }
    }
    if (variable) q5_scriptUpdateDeletedActor(engine, *variable);
    return variable;
}

ScriptVariable* find_variable(ScriptEngine& engine, const ScriptName& name)
{
    if (name.has_path_characters()) {
        return variable_at(engine, resolve_path(engine, name.string().view()));
    }
    ScriptVariable* const variable = find_own_variable(engine, name);
    // find_own_variable has seen only the members of the clip itself; this adds what else can be
    // found from the clip.
    return variable ? variable : find_variable_in_sprite(engine, current_clip(engine), name);
}

ScriptVariable* find_variable_in_sprite_restrict(ScriptEngine& engine, Actor* clip,
                                                 const ScriptName& name)
{
    if (!clip) clip = engine.vgi.actor_pool->level0;
    if (!name.has_path_characters()) return find_variable_in_sprite(engine, clip, name);
    // Calls resolve_variable and not resolve_path, since the latter would let locals and `this` of
    // the running code answer the first name.
    return variable_at(engine, resolve_variable(engine, name.string().view(), clip->script_object));
}

ScriptFunction* findUserDefinedClassByFullName(ScriptEngine& engine, std::string_view name)
{
    // Walks down from `_global`: for "com.shop.Cart" it reads `com` there, `shop` in that, and
    // `Cart` in that.
    ScriptValue value = engine.global;
    while (!name.empty()) {
        MemberOwner* const package = value.member_owner();
        if (!package) return nullptr;
        const std::string_view part = name.substr(0, name.find('.'));
        // The last part has no dot behind it, so the step is limited to what is left.
        name.remove_prefix(std::min(part.size() + 1, name.size()));
        // Plain objects are searched with what they inherit, other owners of members through
        // get_member.
        value = value.is_object() ? get_member_inherit(engine, *value.object(), part)
                                  : get_member(*package, part);
    }
    return value.function();
}
