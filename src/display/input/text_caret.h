// Caret and selection of a text field. The selection runs from its anchor to the caret, and both
// count characters.
//
// Only fields in the host's fonts can be measured: in one with embedded fonts every point is the
// start of the text, and it does not scroll to its caret. Actors that are no text fields are left
// alone.

#pragma once

#include <cstdint>

#include "base/rectangles.h"
#include "text/device/caret_position.h"

struct Actor;
struct ActorPool;

// ---- Measuring

// The position nearest to a pixel of the screen; negative for none.
int32_t q5_actorPoolFontGetCaretIndex(ActorPool& pool, Actor& field, vpoint point);

struct Caret {
    CaretPlace place;
    vsrect on_screen = kEmptyBounds;  // empty while it is scrolled out of sight
};

Caret q5_actorPoolFontGetCaretPosition(ActorPool& pool, Actor& field, int32_t position);

// ---- Selecting

enum class SelectionMode : uint8_t {
    unchanged = 0,
    range = 1,  // from `begin` to `end`, as far as the text goes
    all = 2,
    at_start = 3,
    at_end = 4,
};

// Then scrolls to the caret.
void q5_actorPoolSelectCaret(ActorPool& pool, Actor& field, SelectionMode mode, int32_t begin = 0,
                             int32_t end = 0);

void clear_selection(Actor& field);

// Scrolls as little as brings the position into sight.
void q5_actorPoolFontAdjustScrollByCaret(ActorPool& pool, Actor& field, int32_t position);

// ---- By the pointer

// False when there is no position under it.
bool put_caret_at_pointer(ActorPool& pool, Actor& field);
void extend_selection_to_pointer(ActorPool& pool, Actor& field);

// ---- The player calls none of this

// The field selects as it did last, or else puts its caret at the pointer.
void q5_actorPoolSetCaretOnSetFocus(ActorPool& pool, Actor& field);
