// What textures and offscreen targets take of GL's memory, whoever made them. GL does not tell, so
// each has one of these beside it that says how many bytes it is.

#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>

class TextureMemory {
public:
    TextureMemory() = default;
    explicit TextureMemory(int64_t bytes) : bytes_(size_t(bytes)) { in_use += bytes_; }
    TextureMemory(TextureMemory&& other) noexcept : bytes_(std::exchange(other.bytes_, 0)) {}
    TextureMemory& operator=(TextureMemory other) noexcept
    {
        std::swap(bytes_, other.bytes_);
        return *this;
    }
    ~TextureMemory() { in_use -= bytes_; }

    static size_t all_in_use() { return in_use; }

private:
    static inline size_t in_use = 0;

    size_t bytes_ = 0;
};
