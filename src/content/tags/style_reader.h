// The style tables of shape tags.

#pragma once

#include "content/shapes/shape_object.h"
#include "content/tags/tag_handlers.h"

// What a shape tag is read with: the forms of the tag differ in their colours and lines.
struct ShapeSource {
    TagParser& parser;
    ContentInputStream& stream;
    const Tag& tag;
    ActorTypeCode type;

    bool has_alpha() const
    {
        return type == ActorTypeCode::shape3 || type == ActorTypeCode::shape4;
    }
};

// Read a table behind the styles that are there. False when the tag ends before it.
bool q5_parserReadFillStyles(const ShapeSource& source, SubShape& sub_shape);
bool q5_parserReadLineStyles(const ShapeSource& source, SubShape& sub_shape);

// ---- What the tables of morph shapes have too

enum class FillType { unknown, solid, linear, radial, focal, repeating_bitmap, clipped_bitmap };

uint16_t read_style_count(ContentInputStream& stream);
FillType read_fill_type(ContentInputStream& stream);

// As the paints need them.
vmatrix read_gradient_matrix(ContentInputStream& stream, bool is_radial);
vmatrix read_bitmap_matrix(ContentInputStream& stream);

// Passes over what a line of the newest form tells about ends, joins and scaling, which the engine
// does not use. True when a fill follows in place of a colour.
bool read_line_has_fill(ContentInputStream& stream);
