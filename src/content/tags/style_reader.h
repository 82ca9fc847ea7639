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
