// A shape as paths and styles: a character of the movie, or what an actor shows of one. Texts and
// drawings of scripts become shapes too.

#pragma once

#include "base/rectangles.h"
#include "content/characters/character.h"
#include "content/shapes/shape_manager.h"
#include "content/shapes/style_record.h"

// One table of styles with the paths that use it. Fills are drawn before lines.
struct SubShape {
    Vector<StyleRecord> styles;
    ShapeManager fill_paths;
    ShapeManager stroke_paths;
};

struct ShapeObject : Character {
    static constexpr bool is_kind(ActorTypeCode type) { return is_shape(type); }

    vsrect bounds;  // 1/32 pixel
    Vector<SubShape> sub_shapes;
    bool has_paints = false;  // a character gets them when an actor first shows it
};

// Adds a style and returns its place, which paths refer to.
uint32_t add_style(SubShape& sub_shape, StyleLook look);

// False for an empty path, which is left out.
bool add_fill_path(SubShape& sub_shape, Shared<VectorPath> path, uint32_t style);
bool add_stroke_path(SubShape& sub_shape, Shared<VectorPath> path, uint32_t style);

// The same shape with paints of its own, which are still to be made.
ShapeObject copy_shape(const ShapeObject& shape);
