/*
 * Resolves target paths to values and clips, and turns clips back into paths. get_value_by_name
 * settles whole paths with a fixed meaning first; for the others find_start picks a clip, the rest
 * of the path and its separators, and get_value_by_name_iterate uses up the rest name by name. For
 * a path with a colon, value_behind_colon finds the clip in front with the same search and walks
 * what follows the last colon from there. The functions that return actors for a path search with
 * PathNames::actors and then take the actor of the object found. Much of this depends on the
 * running code, whose current clip and `this` are read from the engine.
 */
#include "script/lookup/target_paths.h"

#include <algorithm>

#include "display/script_ops/clip_operations.h"
#include "display/tree/actor.h"
#include "script/clips/clip_properties.h"
#include "script/engine_record.h"
#include "script/lookup/member_access.h"
#include "script/objects/variables.h"
#include "script/values/number_text.h"
#include "script/values/value_conversion.h"

namespace {

// What separates the names of a path.
constexpr std::string_view kDots = ".";
// is_up compares with this by content, so ".." is a step up only in paths that are cut at slashes
// alone.
constexpr std::string_view kSlashes = "/";
constexpr std::string_view kBoth = "./";

// Where a path begins.
struct PathStart {
    // Null when the start leads nowhere; the walk then ends at once with nothing.
    Actor* clip;
    // A view into the caller's path, whose text must outlive the walk.
    std::string_view rest;
    std::string_view separators;
};

Actor* main_movie(ScriptEngine& engine) { return engine.vgi.actor_pool->level0; }

// The unnamed root counts as none.
Actor* parent_clip(const Actor* clip)
{
    // The root is known by having no parent itself, so a clip directly below it gets null too.
    Actor* const parent = clip ? clip->parent : nullptr;
    return parent && parent->parent ? parent : nullptr;
}

ScriptValue object_of(const Actor* actor) { return actor ? actor->script_object : nullptr; }

bool is_up(std::string_view name, std::string_view separators)
{
    return name == "_parent" || (name == ".." && separators == kSlashes);
}

ScriptValue variable_of(ScriptEngine& engine, Actor* clip, std::string_view name)
{
    // After this a missing variable and one that holds undefined look the same, which is enough
    // for callers that only ask for a clip.
    const ScriptVariable* const variable = find_variable_in_sprite(engine, clip, name);
    return variable ? variable->value : ScriptValue();
}

// A name that is not the last of its path.
Actor* next_clip(ScriptEngine& engine, Actor& clip, std::string_view name, PathNames names,
                 std::string_view separators)
{
    // Here the step up comes before any look-up, while last_value lets a child or variable of that
    // name win.
    if (is_up(name, separators)) return parent_clip(&clip);
    if (names == PathNames::variables) return clip_of(variable_of(engine, &clip, name));
    // Variables are not asked for inner names in this mode: in "a.b" the `a` must be a child on
    // the stage, and only `b` may be a variable.
    return clip_of(object_of(q5_vgFindActor(engine.vgi, clip, name)));
}

std::optional<ScriptValue> last_value(ScriptEngine& engine, Actor& clip, std::string_view name,
                                      PathNames names, std::string_view separators)
{
    if (names == PathNames::actors) {
        const Actor* const child = q5_vgFindActor(engine.vgi, clip, name);
        // A child without a script object does not end the search; a variable of the same name can
        // still answer.
        if (child && child->script_object) return child->script_object;
    }
    if (const ScriptVariable* const variable = find_variable_in_sprite(engine, &clip, name)) {
        return variable->value;
    }
    if (is_up(name, separators)) {
        const Actor* const parent = parent_clip(&clip);
        // Without a parent the answer is nothing rather than an empty value, so that callers can
        // tell a dead end from a result.
        return parent ? std::optional(object_of(parent)) : std::nullopt;
    }
    // Properties are values of a clip and not clips, so a search for actors ends before them.
    if (names == PathNames::actors) return std::nullopt;
    const PropertyType id = get_property_type_by_string(engine, name);
    return id == PropertyType::none ? std::nullopt : std::optional(get_property(engine, clip, id));
}

std::optional<ScriptValue> get_value_by_name_iterate(ScriptEngine& engine, PathStart start,
                                                     PathNames names)
{
    while (start.clip) {
        // Reached when the path ends in a separator: "_root." leaves an empty rest, and the value
        // is the root itself.
        if (start.rest.empty()) return object_of(start.clip);
        const size_t end = start.rest.find_first_of(start.separators);
        const std::string_view name = start.rest.substr(0, end);
        if (end == std::string_view::npos) {
            return last_value(engine, *start.clip, name, names, start.separators);
        }
        start.clip = next_clip(engine, *start.clip, name, names, start.separators);
        // Takes the name and one separator. `end` cannot be npos here, as the last name has
        // returned above, so end + 1 does not wrap around.
        start.rest.remove_prefix(end + 1);
    }
    return std::nullopt;
}

// What follows a name and one of the separators; nothing when the path does not begin so.
std::optional<std::string_view> rest_behind(std::string_view path, std::string_view name)
{
    // The test for equal sizes also guards the index in the next line. A path that is just the
    // name has been answered by get_value_by_name before.
    if (!path.starts_with(name) || path.size() == name.size()) return std::nullopt;
    if (kBoth.find(path[name.size()]) == std::string_view::npos) return std::nullopt;
    return path.substr(name.size() + 1);
}

PathStart find_start(ScriptEngine& engine, Actor* clip, std::string_view path)
{
    // The order does not matter, since a separator must follow: in "_level0.a" the name "_level"
    // is followed by "0" and does not match.
    for (const std::string_view name : {"_root", "_level0", "_level"}) {
        const auto rest = rest_behind(path, name);
        if (!rest) continue;
        // The separator behind the first name decides for the whole path. "_root.a/b" is cut at
        // both signs, but "_root/a.b" only at slashes, which leaves "a.b" as a single name.
        return {root_by_name(engine, name), *rest, path[name.size()] == '.' ? kBoth : kSlashes};
    }
    if (path.starts_with("/")) {
        // "/:a" and "/.a" both leave "a". The form with the colon arrives only from callers that
        // pass no `with_colon`, as the others are split at the colon beforehand.
        const bool skips_two = path.starts_with("/:") || path.starts_with("/.");
        const std::string_view rest = path.substr(skips_two ? 2 : 1);
        return {start_of_absolute_path(engine, rest), rest, path.starts_with("/:") ? kDots : kBoth};
    }
    if (path.starts_with("../"))
        return {parent_clip(current_clip(engine)), path.substr(3), kSlashes};
    // When `this` is no clip, the start is null and the path gives nothing.
    if (path.starts_with("this.")) {
        return {clip_of(engine.run.running->this_value), path.substr(5), kDots};
    }
    // A missing sign counts as npos, the largest number. So "a/b" is cut at slashes, "a.b/c" at
    // dots into "a" and "b/c", and a bare name counts as dotted.
    return {clip, path, path.find('/') < path.find('.') ? kSlashes : kDots};
}

// "a/b:c" names the clip a/b and its variable c; several such parts follow each other.
std::optional<ScriptValue> value_behind_colon(ScriptEngine& engine, std::string_view path,
                                              PathNames names)
{
    // Does not stay null: the caller has seen a colon, so the loop runs at least once and leaves
    // with a clip or returns.
    Actor* clip = nullptr;
    for (size_t colon = path.find(':'); colon != std::string_view::npos; colon = path.find(':')) {
        const auto target = get_value_by_name(engine, current_clip(engine), path.substr(0, colon),
                                              PathNames::actors, false);
        clip = target ? clip_of(*target) : nullptr;
        // A part in front that is empty or names no clip ends the search; there is no falling back
        // to the current clip.
        if (!clip) return std::nullopt;
        path.remove_prefix(colon + 1);
    }
    // With nothing behind the last colon, as in "a:", the rest is empty and the value is the clip
    // itself.
    return get_value_by_name_iterate(engine, {clip, path, kBoth}, names);
}

// Only by the names on the stage: variables along the way could hold removed clips themselves.
Actor* placed_actor(ScriptEngine& engine, std::string_view full_path)
{
    constexpr std::string_view kTop = "_level0";
    if (full_path == kTop) return main_movie(engine);
    const auto rest = rest_behind(full_path, kTop);
    // A path that does not begin at the main movie leaves the actor null, so the loop is skipped.
    Actor* actor = rest ? main_movie(engine) : nullptr;
    for (std::string_view path = rest.value_or(""); actor && !path.empty();) {
        const std::string_view name = path.substr(0, path.find('.'));
        actor = q5_vgFindActor(engine.vgi, *actor, name);
        // The last name has no dot behind it: for "b" the step would be 2 with only 1 character
        // left, hence the minimum.
        path.remove_prefix(std::min(name.size() + 1, path.size()));
    }
    return actor;
}

}  // namespace

Actor* root_by_name(ScriptEngine& engine, std::string_view name)
{
    if (name == "_root" || name == "/") return movie_at_work(engine).root.get();
    const bool is_main = name == "_level0" || name == "_level" || name == "_flash0";
    return is_main ? main_movie(engine) : nullptr;
}

Actor* start_of_absolute_path(ScriptEngine& engine, std::string_view rest)
{
    Actor* const own = movie_at_work(engine).root.get();
    Actor* const main = main_movie(engine);
    // Only the first name decides between the two movies: for "a/b" it is "a". The rest itself is
    // left for the caller to walk.
    const std::string_view name = rest.substr(0, rest.find_first_of(":./"));
    if (!own || own == main || name.empty()) return own;
    const bool is_own = find_variable_in_sprite(engine, own, name);
    // The movie at work wins whenever it knows the name, and also when neither does, so the main
    // movie is never more than a second choice.
    return is_own || !q5_vgFindActor(engine.vgi, *main, name) ? own : main;
}

std::optional<int32_t> is_level_by_name(std::string_view name)
{
    constexpr std::string_view kPrefix = "_level";
    if (!name.starts_with(kPrefix)) return std::nullopt;
    const auto number = convert_string_to_positive_integer(name.substr(kPrefix.size()));
    return number ? std::optional(int32_t(*number)) : std::nullopt;
}

Actor* get_sprite_by_name(ScriptEngine& engine, std::string_view path)
{
    return get_sprite_by_name_in_sprite(engine, path, current_clip(engine));
}

Actor* get_sprite_by_name_in_sprite(ScriptEngine& engine, std::string_view path, Actor* from)
{
    const auto value = get_value_by_name(engine, from, path, PathNames::actors, true);
    const ScriptObject* const object = value ? value->object() : nullptr;
    // The path may have ended at a variable that holds some other kind of object, so the type is
    // checked before asking for its actor.
    return object && is_display_object(object->type) ? actor_of(*object) : nullptr;
}

Actor* q5_getSpriteFromVariable(ScriptEngine& engine, const ScriptValue& value)
{
    if (value.is_number() || value.is_string()) {
        // Kept in a local, because the views passed below point into its text.
        const ScriptString path = convert_variable_to_string(engine, value);
        if (Actor* const actor = get_sprite_by_name(engine, path.view())) return actor;
        Actor* const clip = current_clip(engine);
        // Second try with the whole text as one name, which is not cut at separators. Only a
        // sprite is accepted here.
        Actor* const child = clip ? q5_vgFindActor(engine.vgi, *clip, path.view()) : nullptr;
        return child && child->type == ActorTypeCode::sprite ? child : nullptr;
    }
    ScriptObject* const object = value.object();
    if (!object) return nullptr;
    if (object->type == ObjectType::movie_clip || object->type == ObjectType::text_field) {
        return actor_of(*object);
    }
    // For all other types the class table decides which actor stands for the object; a class
    // without such a function has none.
    const ClassRow* const row = engine.classes.find(object->type);
    return row && row->display_object ? row->display_object(engine, *object) : nullptr;
}

Actor* q5_getActorFromVariable(ScriptEngine& engine, const ScriptValue& value)
{
    if (value.is_number() || value.is_string()) {
        // The temporary string lives to the end of the full expression, so its view holds for the
        // call.
        return get_sprite_by_name(engine, convert_variable_to_string(engine, value).view());
    }
    return value.is_object() && is_display_object(value.object()->type) ? actor_of(value) : nullptr;
}

ScriptString get_name_by_sprite(ScriptEngine& engine, const Actor* actor)
{
    if (!actor) return ScriptString("not valid");
    return ScriptString(q5_vgGetSpriteFullPath(engine.vgi, *actor));
}

std::optional<ScriptValue> get_value_by_name(ScriptEngine& engine, Actor* clip,
                                             std::string_view path, PathNames names,
                                             bool with_colon)
{
    // Must come before the fixed names, which are compared with the whole path.
    if (with_colon && path.find(':') != std::string_view::npos) {
        return value_behind_colon(engine, path, names);
    }
    if (path.empty()) return std::nullopt;
    if (const Actor* const root = root_by_name(engine, path)) return object_of(root);
    if (is_level_by_name(path)) {
        // Levels are looked up as variables of the main movie, whichever clip asks. "_level0" has
        // been answered above as a root.
        const ScriptValue level = variable_of(engine, main_movie(engine), path);
        return is_clip(level) ? std::optional(level) : std::nullopt;
    }
    if (path == "this") {
        const ScriptValue& object = engine.run.running->this_value;
        return is_clip(object) ? std::optional(object) : std::nullopt;
    }
    if (path == ".." || path == "_parent") {
        Actor* const here = current_clip(engine);
        // Nothing is returned only without a current clip. A clip that has no parent gives a
        // result that holds no object.
        return here ? std::optional(object_of(parent_clip(here))) : std::nullopt;
    }
    return get_value_by_name_iterate(engine, find_start(engine, clip, path), names);
}

void replace_removed_clip(ScriptEngine& engine, ScriptVariable& variable)
{
    // The value must hold an object, which q5_scriptUpdateDeletedActor has checked; it is not
    // checked again.
    const Actor* const successor = placed_actor(engine, variable.value.object()->path.view());
    // Without a successor the variable keeps the removed clip, so a later look-up can try again.
    if (successor && successor->script_object) {
        set_variable_value(variable, successor->script_object);
    }
}

String convert_name_to_target(std::string_view name)
{
    // Cuts five characters without comparing them, so the name has to begin with "_root":
    // "_root.a.b" leaves ".a.b", then "/a/b". The minimum keeps substr from throwing on shorter
    // names.
    String target(name.substr(std::min(name.size(), std::string_view("_root").size())));
    std::ranges::replace(target, '.', '/');
    return target;
}
