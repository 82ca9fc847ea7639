// One piece of script work: a frame's actions, an event, or the call of a function, from the moment
// it is queued until the run is through with its level.
//
// While an action list waits for a call that it made, everything it needs to go on is in here.

#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>

#include "base/memory.h"
#include "display/input/clip_events.h"
#include "display/tree/stage_movie.h"
#include "script/code/code_block.h"
#include "script/objects/property_table.h"
#include "script/objects/script_function.h"
#include "script/values/value.h"

enum class ActionListKind : uint8_t {
    frame = 0,        // actions of a frame or of a clip event, init actions
    clip_event = 1,   // no code: raises an event of the clip when its turn has come
    function = 2,     // a plain call; `this` is the clip
    callback = 3,     // a call with a given `this`: methods, listeners, reports
    accessor = 4,     // the same on a clip, and the class constructor of a placed clip
    constructor = 5,  // the new object is `this` and the result
    on_function = 6,  // a call whose `this` is a function
};

// A list that takes more is taken for one without end.
constexpr uint32_t kMostActions = 10'000'000;

struct ActionListInfo;
struct Work;

// An object whose members are in scope while the action list is within the block.
struct WithBlock {
    ScriptValue object;
    uint32_t begin = 0;
    uint32_t end = 0;
};

// The blocks of a try statement follow each other without a gap.
struct TryBlock {
    enum class State { in_try, in_catch, in_finally };

    State state = State::in_try;
    bool has_catch_block = false;  // it may be empty
    uint32_t try_begin = 0;
    uint32_t catch_begin = 0;
    uint32_t finally_begin = 0;
    uint32_t end = 0;
    std::optional<uint8_t> catch_register;
    ScriptName catch_name;
    size_t stack_height = 0;             // when the statement began
    std::optional<ScriptValue> pending;  // leaves the statement after its finally block
};

// What SetTarget has changed.
struct TargetState {
    ActorRef saved_clip;  // current before
    bool is_set = false;
    bool is_missing = false;  // it named a clip that does not exist
};

// The plain data with which each action list begins.
struct ActionListState {
    ActionListKind kind = ActionListKind::frame;
    uint8_t swf_version = 0;
    bool has_with_objects = false;  // of open blocks, or captured by its function
    bool has_outer_scopes = false;  // its function was defined during a call
    bool is_cut_short = false;      // it ends after the running action

    CodeBody* body = nullptr;  // none: there is nothing to run
    const ConstantPool* constant_pool = nullptr;
    Instruction* waits_at = nullptr;  // the last one that has made calls
    uint32_t position = 0;            // within the block; kept only for the sake of open blocks
    uint32_t action_count = 0;        // of the straight runs that are through
    uint32_t look_at = kMostActions;  // from this count on a jump is looked at; 0 in open blocks
    uint32_t timer = 0;               // the id of the one that makes the call; 0 for none

    TargetState target;

    // Whoever queues the list may set these.
    bool owes_value = false;  // leaves exactly one value for the action that made the call
    bool calls_returned_function = false;  // with `saved_arguments`, and leaves that call's value
    bool update_allowed = false;           // updateAfterEvent draws
    bool run_when_removed = false;         // and when its movie is over
    bool is_answer = false;                // tells what has become of a request
    bool constructs_clip = false;          // by its registered class
    ClipEventId event_id = ClipEventId::none;
    ListenerMode listeners = ListenerMode::both;  // to the event of a list without code

    // Kept by the scheduler.
    bool is_call = false;         // an action waits for it; exceptions go there
    bool clip_was_alive = false;  // when it was queued
    bool has_started = false;
    bool shares_stack = false;         // with the frame actions before and after it
    size_t stack_height = 0;           // when it started
    ActionListInfo* caller = nullptr;  // if that has entered the call past the scheduler
};

// With its clips, and what it owns. All of that is let go of in q5_finalizeActionListInfo.
struct ActionListInfo : ActionListState {
    ActorRef clip;             // the one it was queued for; none when its names mean nothing
    ActorRef current_clip;     // where names and paths begin; SetTarget changes it
    ActorRef works_for;        // a clip, whose movie is `_root`; see call_frame.cpp
    Shared<StageMovie> movie;  // of a list that waits for its turn, which ends with it

    Shared<CodeBlock> code;  // of frame actions
    ScriptValue function;    // undefined for kinds 0 and 1
    ScriptValue this_value;  // undefined for none
    ScriptValue super_home;  // see super_home_of

    vhash locals;                        // see local_variables
    Shared<ClosureScope> closure_scope;  // where they are once a function was defined among them
    Vector<ScriptValue> slots;      // temporaries and registers, and spare ones that are undefined
    Vector<ScriptValue> arguments;  // for the variable of that name
    Vector<ScriptValue> saved_arguments;

    Vector<WithBlock> with_blocks;      // innermost last, 8 at most
    Vector<TryBlock> try_blocks;        // innermost last
    std::optional<ScriptValue> thrown;  // by itself or a call that it made, and not yet caught
    Shared<Work> work;                  // that makes the call, if one does
};

// For a list that leaves a straight run in its middle.
void clear_temporaries(ActionListInfo& list);

// After a with-block or a try statement was entered or left.
void note_open_blocks(ActionListInfo& list);

// Makes the record as new, but keeps memory that the next list can use.
void q5_finalizeActionListInfo(ActionListInfo& list);

// The variables of the call itself. Functions that are defined during it share them.
inline vhash& local_variables(ActionListInfo& list)
{
    return list.closure_scope ? list.closure_scope->variables : list.locals;
}

// What lies below it on the value stack belongs to others.
inline size_t stack_floor_of(const ActionListInfo& list)
{
    return list.shares_stack ? 0 : list.stack_height;
}

// None for frame actions.
inline std::span<ScriptValue> own_registers(ActionListInfo& list)
{
    if (!list.body) return {};
    return {list.slots.data() + kTemporaries, list.body->register_count};
}
