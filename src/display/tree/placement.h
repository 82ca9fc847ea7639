// Everything that comes onto the stage comes in here: what the tags of a timeline place, the looks
// of buttons, and the clips that scripts and loaders make.
//
// A placement holds only what it brings. On an actor that is there already everything else stays as
// it is.

#pragma once

#include <cstdint>
#include <optional>

#include "base/affine_matrix.h"
#include "base/color_transform.h"
#include "base/memory.h"
#include "display/tree/actor.h"

struct ActorPool;

enum class PlacementMode : uint32_t {
    timeline = 0,  // changes the actor at the depth; another character replaces it
    script = 1,    // replaces the actor at the depth
    insert = 2,    // always makes a new actor, below those of the same depth
};

struct PlacementRecord {
    int32_t depth = 0;
    uint8_t pool_index = 0;  // the movie that defines the character

    // The tag's move flag: it means the actor at the depth. Without it, a matrix or a colour
    // transform that the tag leaves out is the identity.
    bool move = false;

    std::optional<uint16_t> character_id;
    std::optional<vmatrix> matrix;
    std::optional<vcolor_transform> colour;
    std::optional<uint16_t> ratio;
    std::optional<String> name;
    std::optional<uint16_t> clip_depth;
    Shared<ClipActionBlock> clip_actions;  // none: the placement brings none
    bool cache_as_bitmap = false;

    // For buttons, scripts and loaders only.
    uint8_t button_state_mask = 0;
    ActorOrigin script_made = ActorOrigin::timeline;
    ActorTypeCode type = ActorTypeCode::none;  // of an actor without a character
    Shared<ShapeObject> drawn_shape;
    Shared<EditTextPayload> made_text;
    bool stopped = false;
};

// Places the record among the children of the pool's current parent. 1 with the actor, or with null
// when nothing is to be placed (a move where nothing is, or a character inside itself); else the
// error of the scripts or tags that ran.
int32_t q5_actorPoolSet(ActorPool& pool, PlacementRecord record, PlacementMode mode, Actor*& actor);

// A tag that places again, in the same frame, what an earlier one was about to remove: only place,
// colour and clip actions change, and the clip's load event comes once more.
void place_kept_actor(ActorPool& pool, Actor& actor, PlacementRecord record);

// ---- The player calls none of this

// Gives an actor a place and a colour as a timeline does, also when a script has taken them over.
void q5_actorPoolInitializeScriptProperty(Actor& actor, const vmatrix& matrix,
                                          const vcolor_transform& colour);
