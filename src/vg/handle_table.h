// Paths, paints and images behind the handles that callers know them by.
//
// The table owns the objects. A handle is the number of a slot, counted from 1; the slot freed last
// is the first to be used again, so a handle may come back for another object of any kind.

#pragma once

#include <cstdint>
#include <variant>

#include "base/memory.h"

struct ZVGImage;
struct ZVGPaint;
struct ZVGPath;

using VGHandle = uint32_t;

using HandleObject = std::variant<std::monostate, Owned<ZVGPath>, Owned<ZVGPaint>, Owned<ZVGImage>>;

class HandleTable {
public:
    HandleTable();
    ~HandleTable();
    HandleTable(const HandleTable&) = delete;
    HandleTable& operator=(const HandleTable&) = delete;

    // Throws std::bad_alloc; the object is gone then.
    VGHandle add(Owned<ZVGPath> path);
    VGHandle add(Owned<ZVGPaint> paint);
    VGHandle add(Owned<ZVGImage> image);

    // Destroys the object of a live handle.
    void remove(VGHandle handle);

    // Null when the handle has no object, or one of another kind.
    template <class Object>
    Object* find(VGHandle handle) const
    {
        const auto* object = std::get_if<Owned<Object>>(&find_any(handle));
        return object ? object->get() : nullptr;
    }

    // std::monostate when the handle has no object.
    const HandleObject& find_any(VGHandle handle) const;

private:
    struct Slot;
    VGHandle add_object(HandleObject object);

    Vector<Slot> slots_;
    VGHandle first_free_ = 0;
};
