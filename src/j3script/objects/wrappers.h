// A wrapper is the script object that stands for an object of the 3D engine.
//
// An engine object has one wrapper at most, so that scripts get the same object, with the members
// that they gave it, each time they ask. The wrapper is one of its owners; the way back owns
// nothing. What a world still holds lives on without a wrapper, and gets a new one when it is next
// asked for.

#pragma once

#include <optional>
#include <string_view>
#include <variant>

#include "j3/engine/engine_object.h"
#include "j3script/stage/scene_clip_link.h"
#include "script/objects/script_object.h"

struct J3Camera;
struct J3Channel;
struct J3Controller;
struct J3Effector;
struct J3Light;
struct J3Material;
struct J3Model;
struct J3ParticleSys;
struct J3Scene;

using EngineObject = std::variant<J3Scene*, J3Camera*, J3Light*, J3Model*, J3Material*, J3Channel*,
                                  J3ParticleSys*, J3Effector*, J3Controller*>;

// The native data of a wrapper.
struct J3NativeObject {
    explicit J3NativeObject(EngineObject object);
    ~J3NativeObject() { header->wrapper = nullptr; }

    const EngineObject object;
    const Shared<J3ObjectHeader> header;  // owns it
    Owned<SceneClipLink> clip_link;       // of a scene
};

// Makes a script object the wrapper of an engine object that has none.
J3NativeObject& pair_objects(ScriptObject& wrapper, EngineObject object);

// What the value is the wrapper of; null when that is no T.
template <class T>
T* engine_object_of(const ScriptValue& value)
{
    ScriptObject* const wrapper = value.object();
    const auto* const native = wrapper ? native_data<Shared<J3NativeObject>>(*wrapper) : nullptr;
    T* const* const object = native ? std::get_if<T*>(&(*native)->object) : nullptr;
    return object ? *object : nullptr;
}

// The wrapper of an object, which is made now if there is none; null for no object.
ScriptValue wrapper_of(ScriptEngine& engine, EngineObject object);

// Such as "model_0x1f". All classes share the number.
J3Name J3i_MakeDefaultName(J3Context& context, const char* word);
