// What the engine knows of its built-in classes: one row for each class number.
//
// Rows are constant tables in the files of their classes; the engine collects them when it starts.
// A class without a row has no methods and no members but those that scripts give its objects.

#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "base/memory.h"
#include "script/calls/method_handler.h"
#include "script/object_type.h"
#include "script/objects/method_names.h"
#include "script/objects/property_table.h"
#include "script/values/value.h"

struct Actor;
struct ScriptEngine;
struct ScriptObject;

inline constexpr uint8_t kNotReadable = 255;

struct ClassMethod {
    const char* name;
    Method call = nullptr;  // none: the method exists only as a value
    // From which SWF version of the movie on scripts can read the method as a value.
    uint8_t readable_from = 0;
};

enum class MemberStore : int32_t {
    declined =
        0,  // the next object of the prototype chain is asked, in the end it is a plain member
    handled = 1,     // nothing else happens
    plain_here = 2,  // a plain member, and nobody else is asked
};

// A member that is computed. Without a getter or setter it is a plain member in that direction.
struct ComputedMember {
    const char* name;
    ScriptValue (*get)(ScriptEngine& engine, ScriptObject& object) = nullptr;
    MemberStore (*set)(ScriptEngine& engine, ScriptObject& object,
                       const ScriptValue& value) = nullptr;
};

// The setter of a member that takes any value and keeps none.
inline MemberStore drop_assignment(ScriptEngine&, ScriptObject&, const ScriptValue&)
{
    return MemberStore::handled;
}

enum class ConstructResult : int32_t { refused = -1, no_constructor = 0, done = 1 };

// What a class does not have is left out.
struct ClassRow {
    ObjectType type;

    // The built-in constructor: fills a new object.
    ConstructResult (*construct)(ScriptEngine& engine, ScriptObject& object,
                                 std::span<const ScriptValue> arguments) = nullptr;

    std::span<const ClassMethod> methods = {};
    bool methods_in_any_case = false;     // for code below SWF 7
    MethodHandler call_method = nullptr;  // asked for names that `methods` does not have

    std::span<const ComputedMember> members = {};
    // Asked for names that `members` does not have; nothing means declined.
    std::optional<ScriptValue> (*get_member)(ScriptEngine& engine, ScriptObject& object,
                                             const ScriptName& name) = nullptr;
    MemberStore (*set_member)(ScriptEngine& engine, ScriptObject& object, const ScriptName& name,
                              const ScriptValue& value) = nullptr;

    // The text of an object, "[object Object]" without it.
    ScriptString (*to_string)(ScriptEngine& engine, ScriptObject& object) = nullptr;

    // The names that for..in goes through, in place of stored members.
    void (*enumerate)(ScriptEngine& engine, ScriptObject& object,
                      Vector<ScriptValue>& names) = nullptr;

    // The actor that stands for the object where a clip is asked for.
    Actor* (*display_object)(ScriptEngine& engine, ScriptObject& object) = nullptr;

    // For the search for rings. An object that is at work (it loads, plays or is shown) stays
    // though only a ring holds it, and so do the objects that scripts can find through one that
    // stays, although it does not hold them.
    bool (*is_at_work)(ScriptEngine& engine, const ScriptObject& object) = nullptr;
    Vector<ScriptObject*> (*found_through)(const ScriptObject& object) = nullptr;

    // Runs before the object ends, for native data that needs more than its destructor. Must not
    // throw. When the engine itself ends, only the display list and the 3D engine are still there.
    void (*release)(ScriptEngine& engine, ScriptObject& object) = nullptr;
};

class ClassTable {
public:
    // The row must outlive the table. A later row for the same class replaces the earlier one.
    void add(const ClassRow& row);

    const ClassRow* find(ObjectType type) const
    {
        const Class* const found = find_class(type);
        return found ? found->row : nullptr;
    }
    // In any case only where the class allows it.
    const ClassMethod* find_method(ObjectType type, const ScriptName& name, NameRule rule) const;
    const ComputedMember* find_member(ObjectType type, const ScriptName& name, NameRule rule) const;

private:
    struct Class {
        const ClassRow* row = nullptr;
        zvm3_vhash methods;  // place + 1 in the row
        zvm3_vhash members;
    };

    const Class* find_class(ObjectType type) const
    {
        return size_t(type) < classes_.size() ? classes_[size_t(type)].get() : nullptr;
    }

    Vector<Owned<Class>> classes_;  // by number
};

const ClassTable& class_table_of(const ScriptEngine& engine);

// Runs the built-in constructor of a new object's class.
ConstructResult q5_initializeNewObject(ScriptEngine& engine, ScriptObject& object,
                                       std::span<const ScriptValue> arguments);

// A new object on which that constructor has run; undefined when it refuses.
ScriptValue construct_object(ScriptEngine& engine, ObjectType type,
                             std::span<const ScriptValue> arguments = {});
