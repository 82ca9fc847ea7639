#include "script/objects/script_object.h"

#include <utility>

#include "base/xml/xml_tree.h"
#include "display/tree/actor.h"
#include "script/class_table.h"
#include "script/engine_record.h"
#include "script/lookup/member_access.h"
#include "script/objects/class_registry.h"
#include "script/objects/script_function.h"
#include "script/upward_calls.h"
#include "script/values/known_names.h"

namespace {

// Objects and functions that have lost their last owner, linked by `next`. What hangs on them joins
// the queue in its turn, so that a chain of any length ends without recursion.
MemberOwner* ending = nullptr;
bool is_ending = false;

// While an object ends, its class may still hold and drop references to it.
constexpr uint32_t kEndingReferences = 1u << 30;

void leave_heap(MemberOwner& owner)
{
    if (owner.next) owner.next->previous = owner.previous;
    if (owner.previous) {
        owner.previous->next = owner.next;
    } else if (owner.heap && owner.heap->first == &owner) {
        owner.heap->first = owner.next;
    }
    owner.next = nullptr;
    owner.previous = nullptr;
}

template <class Record>
void destroy(Record& record)
{
    record.references = kEndingReferences;
    record.~Record();
    q5a_knlFree(&record);
}

// Lets go of the native data, with what the class has to do for it.
void release_native_data(ScriptObject& object)
{
    if (object.heap && object.heap->engine) {
        const ClassRow* const row = class_table_of(*object.heap->engine).find(object.type);
        if (row && row->release) row->release(*object.heap->engine, object);
        if (object.is_named_by_loaders) forget_script_object(*object.heap->engine, object);
    }
    object.native = {};
}

}  // namespace

void end(MemberOwner& owner) noexcept
{
    leave_heap(owner);
    owner.next = std::exchange(ending, &owner);
    if (is_ending) return;

    is_ending = true;
    while (MemberOwner* const next = ending) {
        ending = next->next;
        next->next = nullptr;
        if (next->tag == ScriptValueTag::object) {
            destroy(static_cast<ScriptObject&>(*next));
        } else {
            destroy(static_cast<ScriptFunction&>(*next));
        }
    }
    is_ending = false;
}

void let_go_of_all(MemberOwner& owner)
{
    owner.accessors.clear();
    if (owner.tag == ScriptValueTag::object) {
        auto& object = static_cast<ScriptObject&>(owner);
        release_native_data(object);
        object.constructor = {};
        object.real_this = {};
    } else {
        auto& function = static_cast<ScriptFunction&>(owner);
        function.scope = {};
        function.with_objects.clear();
        function.interfaces.clear();
    }
    vhash_delete_all(owner.members);
}

// While the members go, each owner is held once more, so that none leaves the list early. Whoever
// is still held from outside after that lives on without a heap.
ScriptHeap::~ScriptHeap()
{
    kept = {};
    for (MemberOwner* owner = first; owner; owner = owner->next) ++owner->references;
    for (MemberOwner* owner = first; owner; owner = owner->next) let_go_of_all(*owner);
    while (MemberOwner* const owner = first) {
        leave_heap(*owner);
        owner->heap = nullptr;
        if (--owner->references == 0) end(*owner);
    }
}

MemberOwner::MemberOwner(ScriptHeap& owner, ScriptValueTag own_tag, uint8_t swf_version)
    : members(swf_version), heap(&owner), next(owner.first), tag(own_tag)
{
    if (next) next->previous = this;
    owner.first = this;
}

MemberOwner::~MemberOwner() = default;

ScriptObject::ScriptObject(ScriptHeap& owner, ObjectType class_id, uint8_t swf_version)
    : MemberOwner(owner, ScriptValueTag::object, swf_version), type(class_id)
{
}

ScriptObject::~ScriptObject() { release_native_data(*this); }

Actor* actor_of(const ScriptObject& object)
{
    const ActorRef* const actor = std::get_if<ActorRef>(&object.native);
    return actor ? actor->get() : nullptr;
}

Actor* actor_of(const ScriptValue& value)
{
    const ScriptObject* const object = value.object();
    return object ? actor_of(*object) : nullptr;
}

bool is_removed_clip(const ScriptObject& object)
{
    const Actor* const actor = actor_of(object);
    return object.type == ObjectType::removed_clip || (actor && actor->removed);
}

bool is_removed_clip(const ScriptValue& value)
{
    return value.is_object() && is_removed_clip(*value.object());
}

XmlNode* node_of(const ScriptObject& object)
{
    const auto* const hold = std::get_if<Shared<XmlNodeHold>>(&object.native);
    return hold ? (*hold)->node : nullptr;
}

XmlNode* node_of(const ScriptValue& value)
{
    const ScriptObject* const object = value.object();
    return object && object->type != ObjectType::xml_attributes ? node_of(*object) : nullptr;
}

ScriptValue make_bare_object(ScriptHeap& heap, ObjectType type, uint8_t swf_version)
{
    return make_owned<ScriptObject>(heap, type, swf_version).release();
}

ScriptValue make_new_script_object(ScriptEngine& engine, ObjectType type)
{
    ScriptValue object = make_bare_object(engine.heap, type, running_swf_version(engine));
    if (!is_of_class(engine.run.running->body)) object.object()->made_by = MadeBy::movie;
    set_prototype(*object.object(), get_member(global_object(engine), prototype_name_of(type)));
    return object;
}

void clear_members(ScriptObject& object)
{
    ScriptValue prototype = get_member(object, names::proto);
    vhash_delete_all(object.members);
    set_prototype(object, std::move(prototype));
}

void set_prototype(MemberOwner& owner, ScriptValue prototype)
{
    vhash_set(owner.members, names::proto, std::move(prototype));
}
