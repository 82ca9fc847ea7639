// A text field on the stage, and where its text comes from: a variable of the scripts, or the field
// itself.
//
// A variable tells the fields that show it when it changes or ends. Where that is not enough (there
// is no such variable yet, or a path or a prototype leads to it) the field is watched: it looks at
// its variable once in every tick.
//
// All functions but the first take an edit text that has its state.

#pragma once

#include <cstdint>
#include <string_view>

#include "base/memory.h"

struct Actor;
struct ActorPool;

// Gives a newly placed edit text its state, its variable a first value, and the field its script
// object. One without a definition stays without a state, and shows nothing.
void start_text_field(ActorPool& pool, Actor& field);

// After a change that may move a character.
void mark_for_layout(Actor& field);

// ---- Its text

// As it was set: HTML in an HTML field.
String q5a_TextField_Native_get_Text(ActorPool& pool, Actor& field);
void q5a_TextField_Native_set_Text(ActorPool& pool, Actor& field, std::string_view text);

// Without markup, and the number of its characters.
String shown_text(ActorPool& pool, Actor& field);
int32_t shown_length(ActorPool& pool, Actor& field);

// The next text begins with the default format.
void return_to_default_format(Actor& field);

// What edits a text, as a user would, marks the field. The next announcement raises onChanged, once
// for each.
void mark_as_edited(ActorPool& pool, Actor& field);
void announce_text_changes(ActorPool& pool);

// ---- Its variable

// From now on the field shows this variable. With an empty name it keeps the text that it has.
void bind_text_variable(ActorPool& pool, Actor& field, std::string_view name);

// The variable has another text now.
void show_new_value(Actor& field);

// Before each update.
void look_at_watched_variables(ActorPool& pool);
