#include "script/objects/ring_search.h"

#include <algorithm>
#include <new>

#include "base/texture_memory.h"
#include "script/engine_record.h"
#include "script/objects/script_function.h"

namespace {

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
void visit_held(const MemberOwner& owner, Visit& visit)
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
    const auto* const listeners = std::get_if<Shared<ListenerList>>(&object.native);
    if (!listeners) return;
    for (const Listener& listener : (*listeners)->all()) visit_value(listener.object, visit);
}

bool is_at_work(ScriptEngine& engine, const MemberOwner& owner)
{
    if (owner.tag != ScriptValueTag::object) return false;
    const auto& object = static_cast<const ScriptObject&>(owner);
    const ClassRow* const row = engine.classes.find(object.type);
    return row && row->is_at_work && row->is_at_work(engine, object);
}

// What scripts can find through an object that does not hold it.
template <class Visit>
void visit_found_through(const ScriptEngine& engine, const MemberOwner& owner, Visit& visit)
{
    if (owner.tag != ScriptValueTag::object) return;
    const auto& object = static_cast<const ScriptObject&>(owner);
    const ClassRow* const row = engine.classes.find(object.type);
    if (!row || !row->found_through) return;
    for (ScriptObject* const found : row->found_through(object)) visit(*found);
}

class RingSearch {
public:
    explicit RingSearch(ScriptEngine& engine) : engine_(engine) {}

    struct Result {
        Vector<ScriptValue> lost;  // nobody outside can reach them
        KeptByRings kept;          // what they held of the others
    };

    Result run()
    {
        begin_with_all_references();
        take_away_inner_references();
        reach_from_outside();
        Result result;
        for (MemberOwner* owner = engine_.heap.first; owner; owner = owner->next) {
            if (is_lost(*owner)) result.lost.push_back(value_of(*owner));
        }
        keep_what_is_held_by(result.lost, result.kept);
        return result;
    }

private:
    // The marks of a search.
    static constexpr uint32_t kReached = UINT32_MAX;   // in place of a rest: from outside
    static constexpr uint32_t kKept = UINT32_MAX - 1;  // the same, and noted for the result

    template <class Owner>
    static bool is_lost(const Owner& owner)
    {
        return owner.outer_references < kKept;
    }

    static ScriptValue value_of(MemberOwner& owner)
    {
        if (owner.tag == ScriptValueTag::object) return static_cast<ScriptObject*>(&owner);
        return static_cast<ScriptFunction*>(&owner);
    }

    // Scopes stand in no list. They are found through those that hold them.
    void begin_with_all_references()
    {
        const uint32_t search = ++engine_.heap.ring_searches;
        const auto begin_with_scopes = [&](ClosureScope* scope) {
            for (; scope && scope->last_search != search; scope = scope->enclosing.get()) {
                scope->last_search = search;
                scope->outer_references = Shared<ClosureScope>::of(scope).owner_count() - 1;
                scopes_.push_back(scope);
            }
        };
        for (MemberOwner* owner = engine_.heap.first; owner; owner = owner->next) {
            owner->outer_references = owner->references;
            begin_with_scopes(scope_of(*owner));
        }
        for (const Shared<ClosureScope>& scope : engine_.heap.kept.scopes) {
            begin_with_scopes(scope.get());
        }
    }

    void take_away_inner_references()
    {
        auto take_one = [](MemberOwner& held) { --held.outer_references; };
        for (MemberOwner* owner = engine_.heap.first; owner; owner = owner->next) {
            visit_held(*owner, take_one);
            if (ClosureScope* const scope = scope_of(*owner)) --scope->outer_references;
        }
        for (const ClosureScope* const scope : scopes_) {
            visit_table(scope->variables, take_one);
            if (scope->enclosing) --scope->enclosing->outer_references;
        }
        for (const ScriptValue& value : engine_.heap.kept.values) visit_value(value, take_one);
        for (const Shared<ClosureScope>& scope : engine_.heap.kept.scopes) {
            --scope->outer_references;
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
            visit_held(owner, reach);
            visit_found_through(engine_, owner, reach);
            reach_scope(scope_of(owner));
        }
    }

    // An earlier search has left such holds, too. They are no better than those of the lost.
    void keep_what_is_held_by(const Vector<ScriptValue>& lost, KeptByRings& kept)
    {
        const auto keep = [&](MemberOwner& held) {
            if (held.outer_references != kReached) return;
            held.outer_references = kKept;
            kept.values.push_back(value_of(held));
        };
        const auto keep_scope = [&](ClosureScope* scope) {
            if (!scope || scope->outer_references != kReached) return;
            scope->outer_references = kKept;
            kept.scopes.push_back(Shared<ClosureScope>::of(scope));
        };
        for (const ScriptValue& value : lost) {
            visit_held(*value.member_owner(), keep);
            keep_scope(scope_of(*value.member_owner()));
        }
        for (const ClosureScope* const scope : scopes_) {
            if (!is_lost(*scope)) continue;
            visit_table(scope->variables, keep);
            keep_scope(scope->enclosing.get());
        }
        for (const ScriptValue& value : engine_.heap.kept.values) visit_value(value, keep);
        for (const Shared<ClosureScope>& scope : engine_.heap.kept.scopes) keep_scope(scope.get());
    }

    ScriptEngine& engine_;
    Vector<ClosureScope*> scopes_;
    Vector<MemberOwner*> open_;  // reached, but not yet what they hold
};

// Of wrappers, the greater part of what they keep is textures.
size_t memory_in_use() { return heap_memory_in_use() + TextureMemory::all_in_use(); }

// The heap has an end, and the search must come before it.
size_t memory_for_next_search()
{
    constexpr size_t kLeastGrowth = 1 << 20, kMostGrowth = 64 << 20;
    const size_t in_use = memory_in_use();
    return in_use + std::clamp(in_use / 2, kLeastGrowth, kMostGrowth);
}

}  // namespace

// Each is held until all are empty, so that none ends under our hands.
void free_rings(ScriptEngine& engine)
{
    try {
        RingSearch::Result found = RingSearch(engine).run();
        std::swap(engine.heap.kept, found.kept);
        for (const ScriptValue& lost : found.lost) let_go_of_all(*lost.member_owner());
    } catch (const std::bad_alloc&) {
        // The next search may have more luck.
    }
    engine.heap.next_ring_search = memory_for_next_search();
}

void free_rings_if_due(ScriptEngine& engine)
{
    size_t& due_at = engine.heap.next_ring_search;
    if (memory_in_use() >= due_at) return free_rings(engine);
    due_at = std::min(due_at, memory_for_next_search());
}
