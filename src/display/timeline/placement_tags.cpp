// What a timeline puts onto the stage, changes there and takes away.
//
// Timelines often remove a clip only to place it again in the same frame. Such a clip stays, so
// that its scripts keep their state: the removal looks ahead for the placement and leaves it a
// note.

#include <algorithm>

#include "content/characters/sprite_payload.h"
#include "content/images/picture_movie.h"
#include "content/tags/clip_action_reader.h"
#include "content/tags/record_readers.h"
#include "display/timeline/timeline_tags.h"
#include "display/tree/actor_pool.h"
#include "display/tree/actor_removal.h"
#include "display/tree/placement.h"

// A tag further on in the frame that places something.
struct PlacementAhead {
    uint16_t depth = 0;
    int64_t position = 0;  // of its record header
    auto operator<=>(const PlacementAhead&) const = default;
};

struct FrameLookAhead {
    Vector<PlacementAhead> placements;     // sorted
    HashMap<int64_t, ActorRef> no_remove;  // by the position of the later tag's body
};

namespace {

enum PlacementFlags : uint8_t {
    kMove = 1,
    kHasCharacter = 2,
    kHasMatrix = 4,
    kHasColour = 8,
    kHasRatio = 16,
    kHasName = 32,
    kHasClipDepth = 64,
    kHasClipActions = 128,
};

// Of the second byte of PlaceObject3.
enum MorePlacementFlags : uint8_t { kHasFilters = 1, kHasBlendMode = 2, kHasCacheAsBitmap = 4 };

// Scales that are 1 but for their rounding become 1, so that pixels stay sharp.
void snap_to_one(VFIXED& scale)
{
    constexpr VFIXED tolerance = 63;
    if (scale >= kFixedOne - tolerance && scale <= kFixedOne + tolerance) scale = kFixedOne;
}

vmatrix read_placement_matrix(ContentInputStream& stream)
{
    vmatrix matrix;
    q5_parserReadMatrix(stream, matrix);
    snap_to_one(matrix.a);
    snap_to_one(matrix.d);
    return matrix;
}

// A placement that is not a move means the identity where it says nothing: a timeline that jumps
// back finds an actor that later frames have changed.
void fill_in_identity(PlacementRecord& record)
{
    if (record.move || !record.character_id) return;
    if (!record.matrix) record.matrix.emplace();
    if (!record.colour) record.colour.emplace();
}

// The fields that PlaceObject2 and PlaceObject3 share, from the depth to the clip depth.
PlacementRecord read_placement(ContentInputStream& stream, const Tag& tag, uint8_t flags)
{
    PlacementRecord record;
    record.move = flags & kMove;
    record.depth = q5a_cisReadWord(stream);
    if (flags & kHasCharacter) record.character_id = q5a_cisReadWord(stream);
    if (flags & kHasMatrix) record.matrix = read_placement_matrix(stream);
    if (flags & kHasColour) q5_parserReadCxFormAlpha(stream, record.colour.emplace());
    if (flags & kHasRatio) record.ratio = q5a_cisReadWord(stream);
    if (flags & kHasName) record.name = q5a_cisReadString(stream, tag.end);
    if (flags & kHasClipDepth) record.clip_depth = q5a_cisReadWord(stream);
    return record;
}

// A timeline that places the clip again finds its actions as they were. None when they are
// malformed.
Shared<ClipActionBlock> read_clip_actions(TagParser& parser, ContentInputStream& stream,
                                          const Tag& tag)
{
    const auto timeline = timeline_being_read(parser, stream);
    if (!timeline) return q5_parserReadClipActions(parser, stream, tag);
    Shared<ClipActionBlock>& actions = timeline->clip_actions[tag.position];
    if (!actions) actions = q5_parserReadClipActions(parser, stream, tag);
    return actions;
}

int32_t place(TagParser& parser, PlacementRecord record)
{
    record.pool_index = parser.pool_index;
    fill_in_identity(record);
    Actor* actor = nullptr;
    return q5_actorPoolSet(parser.actor_pool, std::move(record), PlacementMode::timeline, actor);
}

// The first child at the depth that has a name; else the first one there, or null.
Actor* find_child_to_remove(Actor& parent, int32_t depth)
{
    Actor* const first = find_child_at(parent, depth);
    for (Actor* child = first; child && child->depth == depth; child = child->next) {
        if (!child->name.empty()) return child;
    }
    return first;
}

// The placements from here to the end of the frame. They are gathered once, since a frame may
// remove thousands of actors. The stream ends up anywhere.
const Vector<PlacementAhead>& placements_ahead(ContentInputStream& stream)
{
    if (stream.look_ahead) return stream.look_ahead->placements;

    Vector<PlacementAhead> placements;
    for (Tag tag = read_tag_header(stream); tag.code > kShowFrameTag;
         tag = read_next_header(stream, tag)) {
        if (tag.code != kPlaceObject2Tag) continue;
        q5a_cisReadByte(stream);  // flags
        placements.push_back({q5a_cisReadWord(stream), tag.position});
    }
    std::ranges::sort(placements);
    stream.look_ahead = make_shared_value<FrameLookAhead>();
    return stream.look_ahead->placements = std::move(placements);
}

// Leaves an actor for the placement that a look ahead has found.
void q5a_cisAddNoRemove(ContentInputStream& stream, int64_t position, Actor* actor)
{
    stream.look_ahead->no_remove[position] = actor;
}

// Takes the note for that position out and returns its actor; null when there is none.
Actor* q5a_cisFindNoRemove(ContentInputStream& stream, int64_t position)
{
    if (!stream.look_ahead) return nullptr;
    const auto entry = stream.look_ahead->no_remove.extract(position);
    return entry ? entry.mapped().get() : nullptr;
}

// Where the fields of the tag begin that places this very instance again, behind the tag that
// removes it; -1 when the next placement at its depth is another one. The stream ends up anywhere.
int64_t find_next_placement(ContentInputStream& stream, const Tag& removal, const Actor& actor)
{
    q5a_cisSeek(stream, removal.end);
    const Vector<PlacementAhead>& ahead = placements_ahead(stream);
    const auto next =
        std::ranges::lower_bound(ahead, PlacementAhead{uint16_t(actor.depth), removal.end});
    if (next == ahead.end() || next->depth != actor.depth) return -1;

    q5a_cisSeek(stream, next->position);
    const Tag tag = read_tag_header(stream);
    const int64_t position = q5a_cisGetCurPos(stream);
    const uint8_t flags = q5a_cisReadByte(stream);
    const PlacementRecord record = read_placement(stream, tag, flags);
    const bool is_same =
        record.character_id == actor.character_id && record.ratio && record.name == actor.name;
    return is_same ? position : -1;
}

}  // namespace

int32_t q5_parserActorPlaceObject(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    PlacementRecord record;
    record.character_id = q5a_cisReadWord(stream);
    record.depth = q5a_cisReadWord(stream);
    record.matrix = read_placement_matrix(stream);
    if (bytes_left(stream, tag) > 0) q5_parserReadCxForm(stream, record.colour.emplace());
    return place(parser, std::move(record));
}

int32_t q5_parserActorPlaceObject2(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    Actor* const kept_actor = q5a_cisFindNoRemove(stream, q5a_cisGetCurPos(stream));

    const uint8_t flags = q5a_cisReadByte(stream);
    PlacementRecord record = read_placement(stream, tag, flags);
    if (flags & kHasClipActions) {
        record.clip_actions = read_clip_actions(parser, stream, tag);
        if (!record.clip_actions) return kMalformedData;
    }
    if (bytes_left(stream, tag) < 0) return kMalformedData;

    if (!kept_actor) return place(parser, std::move(record));
    place_kept_actor(parser.actor_pool, *kept_actor, std::move(record));
    return kSuccess;
}

int32_t q5_parserActorPlaceObject3(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    const uint8_t flags = q5a_cisReadByte(stream);
    const uint8_t more_flags = q5a_cisReadByte(stream);
    PlacementRecord record = read_placement(stream, tag, flags);
    if (more_flags & kHasFilters) q5_parserSkipFilterList(stream, q5a_cisReadByte(stream));
    if (more_flags & kHasBlendMode) q5a_cisReadByte(stream);
    if (bytes_left(stream, tag) > 0) {
        if (more_flags & kHasCacheAsBitmap) record.cache_as_bitmap = q5a_cisReadByte(stream) == 1;
        if (flags & kHasClipActions) {
            record.clip_actions = read_clip_actions(parser, stream, tag);
            if (!record.clip_actions) return kMalformedData;
        }
    }
    if (bytes_left(stream, tag) < 0) return kMalformedData;
    return place(parser, std::move(record));
}

int32_t remove_object(TagParser& parser, ContentInputStream& stream, const Tag&)
{
    q5a_cisReadWord(stream);  // the character, which the depth tells as well
    q5_actorPoolRemoveDepth(parser.actor_pool, q5a_cisReadWord(stream));
    return kSuccess;
}

int32_t remove_object2(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    const int32_t depth = q5a_cisReadWord(stream);
    Actor* const parent = parser.actor_pool.current_parent.get();
    Actor* const actor = parent ? find_child_to_remove(*parent, depth) : nullptr;
    if (!actor) return kSuccess;

    if (!actor->name.empty() && actor->ratio != 0) {
        const int64_t next_placement = find_next_placement(stream, tag, *actor);
        q5a_cisSeek(stream, tag.end);
        if (next_placement >= 0) {
            q5a_cisAddNoRemove(stream, next_placement, actor);
            return kSuccess;
        }
    }

    q5_actorPoolRemoveActorCompareDepth(parser.actor_pool, actor, depth);
    return kSuccess;
}

int32_t place_picture(TagParser& parser)
{
    if (parser.replay >= ReplayMode::call) return kSuccess;
    PlacementRecord record;
    record.character_id = kPictureShapeId;
    record.depth = 1;
    return place(parser, std::move(record));
}

void q5a_cisNoRemoveFinalize(ContentInputStream& stream) { stream.look_ahead = nullptr; }
