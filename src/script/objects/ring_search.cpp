#include "script/objects/ring_search.h"

#include <algorithm>
#include <new>

#include "script/engine_record.h"
#include "script/objects/script_function.h"

namespace {

// In place of a rest, once it is known that somebody outside can get there.
constexpr uint32_t kReached = UINT32_MAX;

ClosureScope* scope_of(MemberOwner& owner)
{
    const bool is_function = owner.tag == ScriptValueTag::function;
    return is_function ? static_cast<ScriptFunction&>(owner).scope.get() : nullptr;
}

template <class Visit>
void visit_value(const ScriptValue& value, Visit& visit)
{
    if (MemberOwner* const owner = value.member_owner()) visit(*owner);
}

template <class Visit>
void visit_table(const vhash& table, Visit& visit)
{
    for (const ScriptVariable& variable : table.variables) visit_value(variable.value, visit);
}

// Each object and function that the owner holds, once for each reference.
template <class Visit>
void visit_held(const ScriptEngine& engine, const MemberOwner& owner, Visit& visit)
{
    visit_table(owner.members, visit);
    for (const AccessorProperty& accessor : owner.accessors) {
        visit_value(accessor.getter, visit);
        visit_value(accessor.setter, visit);
    }
    if (owner.tag == ScriptValueTag::function) {
        const auto& function = static_cast<const ScriptFunction&>(owner);
        for (const ScriptValue& object : function.with_objects) visit_value(object, visit);
        for (const ScriptValue& interface : function.interfaces) visit_value(interface, visit);
        return;
    }
    const auto& object = static_cast<const ScriptObject&>(owner);
    visit_value(object.constructor, visit);
    visit_value(object.real_this, visit);
    const ClassRow* const row = engine.classes.find(object.type);
    if (!row || !row->held_values) return;
    for (const ScriptValue& value : row->held_values(object)) visit_value(value, visit);
}

bool is_at_work(ScriptEngine& engine, const MemberOwner& owner)
{
    if (owner.tag != ScriptValueTag::object) return false;
    const auto& object = static_cast<const ScriptObject&>(owner);
    const ClassRow* const row = engine.classes.find(object.type);
    return row && row->is_at_work && row->is_at_work(engine, object);
}

class RingSearch {
public:
    explicit RingSearch(ScriptEngine& engine) : engine_(engine) {}

    // What nobody outside can reach.
    Vector<ScriptValue> find_lost()
    {
        begin_with_all_references();
        take_away_inner_references();
        reach_from_outside();
        Vector<ScriptValue> lost;
        for (MemberOwner* owner = engine_.heap.first; owner; owner = owner->next) {
            if (owner->outer_references != kReached) lost.push_back(value_of(*owner));
        }
        return lost;
    }

private:
    static ScriptValue value_of(MemberOwner& owner)
    {
        if (owner.tag == ScriptValueTag::object) return static_cast<ScriptObject*>(&owner);
        return static_cast<ScriptFunction*>(&owner);
    }

    // Scopes stand in no list. They are found through the functions that hold them.
    void begin_with_all_references()
    {
        const uint32_t search = ++engine_.heap.ring_searches;
        for (MemberOwner* owner = engine_.heap.first; owner; owner = owner->next) {
            owner->outer_references = owner->references;
            for (ClosureScope* scope = scope_of(*owner); scope && scope->last_search != search;
                 scope = scope->enclosing.get()) {
                scope->last_search = search;
                scope->outer_references = Shared<ClosureScope>::of(scope).owner_count() - 1;
                scopes_.push_back(scope);
            }
        }
    }

    void take_away_inner_references()
    {
        auto take_one = [](MemberOwner& held) { --held.outer_references; };
        for (MemberOwner* owner = engine_.heap.first; owner; owner = owner->next) {
            visit_held(engine_, *owner, take_one);
            if (ClosureScope* const scope = scope_of(*owner)) --scope->outer_references;
        }
        for (const ClosureScope* const scope : scopes_) {
            visit_table(scope->variables, take_one);
            if (scope->enclosing) --scope->enclosing->outer_references;
        }
    }

    void reach_from_outside()
    {
        auto reach = [this](MemberOwner& owner) {
            if (std::exchange(owner.outer_references, kReached) != kReached)
                open_.push_back(&owner);
        };
        const auto reach_scope = [&](ClosureScope* scope) {
            for (; scope && scope->outer_references != kReached; scope = scope->enclosing.get()) {
                scope->outer_references = kReached;
                visit_table(scope->variables, reach);
            }
        };
        for (ClosureScope* const scope : scopes_) {
            if (scope->outer_references > 0) reach_scope(scope);
        }
        for (MemberOwner* owner = engine_.heap.first; owner; owner = owner->next) {
            if (owner->outer_references > 0 || is_at_work(engine_, *owner)) reach(*owner);
        }
        while (!open_.empty()) {
            MemberOwner& owner = *open_.back();
            open_.pop_back();
            visit_held(engine_, owner, reach);
            reach_scope(scope_of(owner));
        }
    }

    ScriptEngine& engine_;
    Vector<ClosureScope*> scopes_;
    Vector<MemberOwner*> open_;  // reached, but not yet what they hold
};

// The heap has an end, and the search must come before it.
size_t memory_for_next_search()
{
    constexpr size_t kLeastGrowth = 1 << 20, kMostGrowth = 64 << 20;
    const size_t in_use = heap_memory_in_use();
    return in_use + std::clamp(in_use / 2, kLeastGrowth, kMostGrowth);
}

}  // namespace

// Each is held until all are empty, so that none ends under our hands.
void free_rings(ScriptEngine& engine)
{
    try {
        for (const ScriptValue& lost : RingSearch(engine).find_lost()) {
            let_go_of_all(*lost.member_owner());
        }
    } catch (const std::bad_alloc&) {
        // The next search may have more luck.
    }
    engine.heap.next_ring_search = memory_for_next_search();
}

void free_rings_if_due(ScriptEngine& engine)
{
    size_t& due_at = engine.heap.next_ring_search;
    if (heap_memory_in_use() >= due_at) return free_rings(engine);
    due_at = std::min(due_at, memory_for_next_search());
}
