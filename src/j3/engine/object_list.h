// The lists in which a world keeps its objects: one for each kind, the newest member first.

#pragma once

#include <algorithm>
#include <cstdint>

#include "j3/engine/engine_object.h"

enum class J3ObjectKind : int32_t {
    model = 1,
    camera = 2,
    light = 3,
    channel = 4,
    particle_system = 5,
    effector = 6,
    skybox = 7,
    controller = 8,
};

template <class T>
using ObjectList = Vector<Shared<T>>;

template <class T>
void J3_AddObject(ObjectList<T>& list, Shared<T> object)
{
    list.insert(list.begin(), std::move(object));
}

// The first member with exactly this name, or null.
template <class T>
T* J3_FindObject(const ObjectList<T>& list, const J3Name& name)
{
    const auto found = std::ranges::find_if(list, [&](auto& each) { return each->name == name; });
    return found == list.end() ? nullptr : found->get();
}

template <class T>
bool J3_FindObjectPtr(const ObjectList<T>& list, const T& object)
{
    return std::ranges::find(list, &object, &Shared<T>::get) != list.end();
}

// False when the object is no member. If the list was its last owner, it ends after it has left.
template <class T>
bool J3_DeleteObject(ObjectList<T>& list, const T& object)
{
    const auto found = std::ranges::find(list, &object, &Shared<T>::get);
    if (found == list.end()) return false;
    const Shared<T> leaving = std::move(*found);
    list.erase(found);
    return true;
}

// ---- The player calls none of this

template <class T>
void J3_DeleteAllObject(ObjectList<T>& list)
{
    const ObjectList<T> leaving = std::exchange(list, {});
}
