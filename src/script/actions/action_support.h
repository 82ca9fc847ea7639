// What actions of several kinds need.

#pragma once

#include <array>
#include <span>

#include "base/memory.h"
#include "script/objects/script_function.h"
#include "script/run/script_run.h"
#include "script/values/value.h"
#include "script/values/value_conversion.h"

// Takes the name of a variable or member.
inline ScriptName pop_name(ScriptRun& run)
{
    ScriptValue name = run.values.pop();
    return name.is_string() ? ScriptName(name.take_string())
                            : convert_variable_to_name(run.engine, name);
}

inline ScriptString pop_text(ScriptRun& run)
{
    return convert_variable_to_string(run.engine, run.values.pop());
}

// The next text that stands in the running action itself.
inline String read_text(ScriptRun& run) { return read_text(*run.running->body->block, run.reader); }

// Takes a count from the value stack, and then as many arguments, the first one uppermost. A few of
// them need no memory of their own.
class PoppedArguments {
public:
    explicit PoppedArguments(ScriptRun& run);
    PoppedArguments(const PoppedArguments&) = delete;
    PoppedArguments& operator=(const PoppedArguments&) = delete;

    std::span<ScriptValue> all() { return all_; }
    operator std::span<const ScriptValue>() const { return all_; }

private:
    std::array<ScriptValue, 4> few_;
    Vector<ScriptValue> many_;
    std::span<ScriptValue> all_;
};

// The object of the current clip; undefined without one.
ScriptValue current_clip_object(const ScriptRun& run);

// Members of objects are in scope: those of open with-blocks, and of the blocks that were open
// where the running function was defined. The first that the test takes, the innermost first; else
// null.
template <class Test>
const ScriptValue* find_with_object(const ScriptRun& run, Test test)
{
    const Vector<WithBlock>& blocks = run.running->with_blocks;
    for (auto block = blocks.rbegin(); block != blocks.rend(); ++block) {
        if (test(block->object)) return &block->object;
    }
    const ScriptFunction* const function = run.running->function.function();
    if (!function) return nullptr;
    const Vector<ScriptValue>& captured = function->with_objects;
    for (auto object = captured.rbegin(); object != captured.rend(); ++object) {
        if (test(*object)) return &*object;
    }
    return nullptr;
}

// The clip that the target of an action designates, or null. Undefined and "" are the current clip,
// unless SetTarget has named one that does not exist.
Actor* get_target_sprite_of_value(ScriptRun& run, const ScriptValue& value);
