// The only owner of a GL object.

#pragma once

#include <cstdint>
#include <utility>

class GLName {
public:
    enum class Kind : uint8_t { buffer, texture, framebuffer, program };

    GLName() = default;
    GLName(Kind kind, uint32_t name) : name_(name), kind_(kind) {}
    GLName(GLName&& other) noexcept : name_(std::exchange(other.name_, 0)), kind_(other.kind_) {}
    GLName& operator=(GLName other) noexcept
    {
        std::swap(name_, other.name_);
        std::swap(kind_, other.kind_);
        return *this;
    }
    ~GLName();

    static GLName new_buffer();
    static GLName new_texture();
    static GLName new_framebuffer();

    uint32_t get() const { return name_; }  // 0 for none
    explicit operator bool() const { return name_ != 0; }

private:
    uint32_t name_ = 0;
    Kind kind_ = Kind::buffer;
};
