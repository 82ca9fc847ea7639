// The properties that text fields have beyond those of clips. What is read is true at that moment.
//
// The functions take an edit text that has its state.

#pragma once

#include "display/script_ops/clip_properties.h"

constexpr bool is_text_field_property(PropertyType id)
{
    return id >= PropertyType::auto_size && id <= PropertyType::condense_white;
}

void get_field_property(ActorPool& pool, Actor& field, PropertyValue& value, PropertyType id);

// A value of the wrong kind changes nothing.
void set_field_property(ActorPool& pool, Actor& field, const PropertyValue& value, PropertyType id);

// A field is where the corner of its box is: this far from its origin, in its parent's space.
vspoint field_corner(ActorPool& pool, Actor& field);

// A field is not scaled to a size: its box grows, in 1/32 pixel, and never turns inside out.
void grow_field(Actor& field, int64_t wider, int64_t higher);
