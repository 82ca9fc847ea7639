// What textures and offscreen targets take of GL's memory. GL does not tell, so each has a share
// beside it that says how many bytes it is.

#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>

class VideoMemoryShare {
public:
    VideoMemoryShare() = default;
    explicit VideoMemoryShare(int64_t bytes) : bytes_(size_t(bytes)) { in_use += bytes_; }
    VideoMemoryShare(VideoMemoryShare&& other) noexcept : bytes_(std::exchange(other.bytes_, 0)) {}
    VideoMemoryShare& operator=(VideoMemoryShare other) noexcept
    {
        std::swap(bytes_, other.bytes_);
        return *this;
    }
    ~VideoMemoryShare() { in_use -= bytes_; }

    static size_t all_in_use() { return in_use; }

private:
    static inline size_t in_use = 0;

    size_t bytes_ = 0;
};
