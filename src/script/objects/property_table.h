// The members of an object or function, or the local variables of a call: values by name, in the
// order in which they came.
//
// No two variables of a table have the same name. A table made by content below SWF 7 takes names
// that differ only in case for the same; it keeps the spelling that came first.
//
// A look-up first tries the likely place of the name. A few variables are then searched one by one,
// which costs less than a hash. More of them get an index, but for those that stand where their
// number says: the element 5 of an Array, say, behind `__proto__` and the elements 0 to 4.

#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <utility>

#include "base/memory.h"
#include "display/tree/actor_ref.h"
#include "script/values/value.h"

struct ScriptEngine;

// The text fields that show a variable. They hear of its end; see objects/variables.h.
struct ShowingFields : Vector<ActorRef> {
    explicit ShowingFields(ScriptEngine& owner) : engine(owner) {}
    ~ShowingFields();

    ScriptEngine& engine;
};

struct ScriptVariable {
    explicit ScriptVariable(ScriptName own_name, ScriptValue own_value = {})
        : name(std::move(own_name)), value(std::move(own_value))
    {
    }

    ScriptName name;
    ScriptValue value;
    Owned<ShowingFields> text_fields;  // none for nearly all variables

    // A deleted variable that was not the last one leaves an empty place, until the table is next
    // put in order.
    bool is_deleted() const { return name == ScriptName::none(); }
};

struct vhash {
    explicit vhash(uint8_t version = 7) : swf_version(version) {}

    uint8_t swf_version;
    // ClipEventFlags: the events that members such as "onPress" handle.
    uint32_t clip_events = 0;

    // All below is kept by the functions of this file.
    Vector<ScriptVariable> variables;  // oldest first, deleted ones among them
    Vector<uint32_t> index;            // place + 1 in `variables`, 0 for none; empty for few
    size_t in_index = 0;
    size_t deleted = 0;
    uint64_t name_bits = 0;  // the filter_bit of all names that have come

    size_t size() const { return variables.size() - deleted; }
};

// How names compare for a look-up.
enum class NameRule : uint8_t { exact, any_case };
inline NameRule name_rule(uint8_t swf_version)
{
    return swf_version < 7 ? NameRule::any_case : NameRule::exact;
}

// The rule between a table and code that is not its own: the case counts only when it does for
// both.
inline NameRule common_rule(const vhash& table, uint8_t swf_version)
{
    return name_rule(std::min(table.swf_version, swf_version));
}

// Most names that a table does not have are told by a bit. Look-ups go through several tables, so
// this is what they meet most often. All indexes share one bit, or a long Array would have them
// all.
inline uint64_t filter_bit(const ScriptName& name)
{
    return name.is_index() ? 1 : uint64_t{1} << (name.hash() % 64);
}

ScriptVariable* search_table(vhash& table, const ScriptName& name, NameRule rule);

// The variable, or null. It stays where it is until another one is added or deleted.
inline ScriptVariable* vhash_get(vhash& table, const ScriptName& name, NameRule rule)
{
    const bool is_absent = !(table.name_bits & filter_bit(name));
    if (is_absent && (rule == NameRule::exact || !name.has_other_spellings())) return nullptr;
    const size_t place = name.likely_place();
    if (place < table.variables.size() && table.variables[place].name == name) {
        return &table.variables[place];
    }
    return search_table(table, name, rule);
}
inline ScriptVariable* vhash_get(vhash& table, const ScriptName& name)
{
    return vhash_get(table, name, name_rule(table.swf_version));
}
inline const ScriptVariable* vhash_get(const vhash& table, const ScriptName& name)
{
    return vhash_get(const_cast<vhash&>(table), name);
}

// Adds a variable that is known to be absent.
ScriptVariable& vhash_put_first(vhash& table, const ScriptName& name, ScriptValue value = {});

// Finds or adds the variable and gives it the value. Text fields that show the variable do not
// notice: members and variables of scripts are set with objects/variables.h.
void vhash_set(vhash& table, const ScriptName& name, ScriptValue value);

void vhash_delete(vhash& table, ScriptVariable& variable);

// The table can be used again, and keeps its memory for that.
void vhash_delete_all(vhash& table);
