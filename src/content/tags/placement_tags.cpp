// What a timeline puts onto the stage, changes there and takes away.
//
// Timelines often remove a clip only to place it again in the same frame. Such a clip stays, so
// that its scripts keep their state: the removal looks ahead for the placement and leaves it a
// note.

#include "content/tags/clip_action_reader.h"
#include "content/tags/record_readers.h"
#include "content/tags/tag_handlers.h"
#include "display/tree/actor_pool.h"
#include "display/tree/actor_removal.h"
#include "display/tree/placement.h"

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

int32_t place(TagParser& parser, PlacementRecord record)
{
    record.pool_index = parser.pool_index;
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

// Looks through the rest of the frame for the tag that places this very instance again. Returns
// where its fields begin, or -1. The stream ends up anywhere.
int64_t find_next_placement(ContentInputStream& stream, const Actor& actor)
{
    constexpr uint16_t show_frame = 1, place_object2 = 26;
    for (;;) {
        const Tag tag = read_tag_header(stream);
        if (tag.code <= show_frame) return -1;
        if (tag.code == place_object2) {
            const int64_t position = q5a_cisGetCurPos(stream);
            const uint8_t flags = q5a_cisReadByte(stream);
            if (q5a_cisReadWord(stream) == actor.depth) {
                q5a_cisSeek(stream, position + 1);
                const PlacementRecord record = read_placement(stream, tag, flags);
                const bool is_same = record.character_id == actor.character_id && record.ratio &&
                                     record.name == actor.name;
                return is_same ? position : -1;
            }
        }
        q5a_cisSeek(stream, tag.end);
    }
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
        record.clip_actions = q5_parserReadClipActions(parser, stream, tag);
        if (!record.clip_actions) return kMalformedData;
    }
    if (bytes_left(stream, tag) < 0) return kMalformedData;

    if (!kept_actor) return place(parser, std::move(record));
    place_kept_actor(parser.actor_pool, *kept_actor, std::move(record));
    return 1;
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
            record.clip_actions = q5_parserReadClipActions(parser, stream, tag);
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
    return 1;
}

int32_t remove_object2(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    const int32_t depth = q5a_cisReadWord(stream);
    Actor* const parent = parser.actor_pool.current_parent.get();
    Actor* const actor = parent ? find_child_to_remove(*parent, depth) : nullptr;
    if (!actor) return 1;

    if (!actor->name.empty() && actor->ratio != 0) {
        q5a_cisSeek(stream, tag.end);
        const int64_t next_placement = find_next_placement(stream, *actor);
        q5a_cisSeek(stream, tag.end);
        if (next_placement >= 0) {
            q5a_cisAddNoRemove(stream, next_placement, actor);
            return 1;
        }
    }

    q5_actorPoolRemoveActorCompareDepth(parser.actor_pool, actor, depth);
    return 1;
}
