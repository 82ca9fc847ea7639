// Lists of paths that are ready to draw, and the way to make such paths.
//
// Coordinates are in 1/32 pixel of the space in which the shape lies.

#pragma once

#include <array>
#include <span>

#include "base/memory.h"
#include "content/shapes/curve_record.h"
#include "content/shapes/vector_objects.h"

// A path as it lies on a surface, but for its place there.
struct StretchedPath {
    std::array<float, 9> stretch;  // from the path itself; column by column
    VectorPath path;
};

struct VGShape {
    Shared<VectorPath> path;  // copies of a shape share it: a path does not change any more
    uint32_t style = 0;       // place of its style in the SubShape

    // What the last draw made of the path, if it needed it (see draw_line).
    Shared<StretchedPath> stretched = nullptr;
};

// In the order in which they are drawn.
struct ShapeManager {
    Vector<VGShape> entries;
};

// Gathers the segments of one path.
class PathBuilder {
public:
    void move_to(vspoint point);
    void line_to(vspoint point);
    void quad_to(vspoint control, vspoint end);
    void close();

    // Moves to the first curve, and to each that does not begin where the one before ended.
    void add_curves(std::span<const CurveRecord> curves);

    // The path, or none when the vector library cannot make it. The builder is empty afterwards.
    // Lack of memory is thrown.
    Shared<VectorPath> build();

private:
    void add(uint8_t segment, std::initializer_list<vspoint> points);

    Vector<uint8_t> segments_;
    Vector<int32_t> coordinates_;
};

// An empty path for coordinates in 1/32 pixel; none when the vector library cannot make it.
VectorPath make_vector_path();

// Asks whether the calls since the last ovgGetError went well, and tells the developer if not. Lack
// of memory is thrown.
bool vector_library_agreed();
