// What a draw tells GL besides its program: blending, scissor rectangles, stencil marks, arrays and
// the mask.
//
// Each draw sets all that it needs. Between draws the depth, stencil and scissor tests, face
// culling and the arrays are off, and texture unit 0 is active; but see known_state.h.

#pragma once

#include <cstdint>

#include "vg/context.h"
#include "vg/path/outline.h"

// ---- Blending

// How the colours that a program gives relate to their alpha.
enum class SourceColor { straight, premultiplied, opaque };

// Source over, whatever the context's blend mode.
void blend_source_over(SourceColor source);

// The context's blend mode.
void updateBlendingStateGL(const VGContext& context, SourceColor source);

// ---- Scissor rectangles

// Switches off what others may have left on.
void reset_tests();

// Limits the draw whose place was uploaded last to the rectangle, without its fractions; false when
// nothing is left of it.
bool begin_scissor(const VGContext& context, const ZVGRect& rectangle);
void end_scissor(const VGContext& context);

// Draws once in each scissor rectangle: never without any, and once everywhere with scissoring off.
template <class Draw>
void in_each_scissor_rect(const VGContext& context, Draw draw)
{
    reset_tests();
    if (!context.scissoring) {
        draw();
        return;
    }
    for (const ZVGRect& rectangle : context.scissor_rects) {
        if (begin_scissor(context, rectangle)) draw();
    }
    end_scissor(context);
}

// ---- Marks
//
// Shapes that one draw of GL cannot fill are first marked in the stencil buffer and then covered.
// The cover paints where a mark is and takes the mark away. Marks that it does not reach would be
// holes in the next shape.

enum class Marks {
    even_odd,  // a pixel is marked when an odd number of triangles covers it
    any,       // ... when at least one does
};

void begin_marks(Marks marks);
void begin_cover();
void end_cover();

// Takes away all marks, within the scissor rectangle if one is set.
void clear_marks();

// ---- Arrays

struct FloatPoint {
    float x = 0, y = 0;
};

// Points that lie in memory, as GL reads them in place.
struct PointArray : ArrayPlace {
    PointArray(const ZVGIntVector2* points);
    PointArray(const ZVGIntVertex* vertices);
    PointArray(const FloatPoint* points);
};

// Gives a program its positions, and texture coordinates when it takes any. The points have to
// outlive this object.
class VertexArrays {
public:
    explicit VertexArrays(const PointArray& positions);
    VertexArrays(const PointArray& positions, const PointArray& texture_coordinates);
    ~VertexArrays();
    VertexArrays(const VertexArrays&) = delete;
    VertexArrays& operator=(const VertexArrays&) = delete;

private:
    bool has_texture_coordinates_;
};

// ---- Textures and the mask

// Binds a texture and leaves unit 0 active.
void bind_texture(int32_t unit, uint32_t texture);

// The target whose alpha all draws are multiplied by.
struct Mask {
    const VGFbo* target = nullptr;  // null when there is no mask
    // The mask that is set does not exist, or is being drawn into itself: nothing may be drawn.
    bool is_missing = false;
};

Mask current_mask(const VGContext& context);

// ---- The player calls none of this

// The next draw multiplies what it covers by the alpha that is there. There is no way back.
void zvgPremultiplyFramebuffer();
inline void zvgUnpremultiplyFramebuffer() {}
