// Owners of the vector library's objects. The library forgets all objects when its context ends, so
// whoever ends the context drops these first.

#pragma once

#include <utility>

#include "vg/vector_graphics.h"

template <void (*destroy)(VGHandle)>
class VectorObject {
public:
    VectorObject() = default;
    explicit VectorObject(VGHandle handle) : handle_(handle) {}
    VectorObject(VectorObject&& other) noexcept : handle_(std::exchange(other.handle_, 0)) {}
    VectorObject& operator=(VectorObject&& other) noexcept
    {
        std::swap(handle_, other.handle_);
        return *this;
    }
    ~VectorObject()
    {
        if (handle_) destroy(handle_);
    }

    VGHandle get() const { return handle_; }
    explicit operator bool() const { return handle_ != 0; }

private:
    VGHandle handle_ = 0;
};

using VectorPath = VectorObject<ovgDestroyPath>;
using VectorPaint = VectorObject<ovgDestroyPaint>;
using VectorImage = VectorObject<ovgDestroyImage>;
