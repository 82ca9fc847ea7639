// The switches of GL that the 3D engine works. Depth is written exactly while it is tested, unless
// a draw says otherwise for its own time.

#pragma once

#include <cstdint>

void switch_gl(uint32_t capability, bool on);

void J3_EnableDepthTest();
void J3_DisableDepthTest();

// Turns the depth test on or off while it lives.
class [[nodiscard]] DepthTestScope {
public:
    explicit DepthTestScope(bool on);
    ~DepthTestScope();
    DepthTestScope(const DepthTestScope&) = delete;
    DepthTestScope& operator=(const DepthTestScope&) = delete;

private:
    bool was_on_;
};

// Turns the scissor on. Any numbers will do: without a width or a height nothing is drawn.
void set_scissor(int64_t x, int64_t y, int64_t width, int64_t height);

// glClear, whatever the masks for colour and depth; the scissor counts.
void clear_buffers(uint32_t buffers);

// How the colours that are drawn go over those that are there.
void blend_straight_alpha();
void blend_premultiplied_alpha();

// Sets all that drawing relies on and that others may have left otherwise: no buffers and arrays,
// no tests, no culling, all channels, unit 0, counter-clockwise faces, the usual depth function.
void reset_gl_state();

// ---- The player calls none of this

// Each is the call of GL, for who does not include its header.
void J3_glEnable(uint32_t capability);
void J3_glDisable(uint32_t capability);
void J3_glBindTexture(uint32_t target, uint32_t texture);
void J3_glTexParameter(uint32_t target, uint32_t name, int32_t value);
void J3_glDrawArrays(uint32_t mode, int32_t first, int32_t count);
void J3_glDrawElements(uint32_t mode, int32_t count, uint32_t type, const void* indices);
