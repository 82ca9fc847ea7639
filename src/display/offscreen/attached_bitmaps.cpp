#include "display/offscreen/attached_bitmaps.h"

#include "content/shapes/curve_shapes.h"
#include "display/offscreen/bitmap_record.h"
#include "display/script_ops/drawing_layers.h"
#include "display/tree/actor_pool.h"
#include "display/tree/actor_removal.h"
#include "display/tree/placement.h"

namespace {

Shared<ShapeObject> rectangle_of(const BitmapDataRecord& bitmap)
{
    BitmapFill fill;
    fill.given_image = bitmap.image.get();
    fill.is_clipped = true;
    return q5_vgPatchObjectShape(describe_rectangle(fill, bitmap.width, bitmap.height));
}

Actor* place_bitmap(ActorPool& pool, Actor& target, BitmapDataRecord& bitmap, int32_t stored_depth,
                    PlacementMode mode)
{
    if (bitmap.disposed) return nullptr;
    const auto kept = Shared<BitmapDataRecord>::of(&bitmap);
    PlacementRecord record;
    record.type = ActorTypeCode::shape1;
    record.pool_index = target.pool_index;
    record.depth = stored_depth;
    record.script_made = ActorOrigin::attached;
    record.drawn_shape = rectangle_of(bitmap);

    const CurrentParentScope into_target(pool, &target);
    Actor* actor = nullptr;
    q5_actorPoolSet(pool, std::move(record), mode, actor);
    if (!actor) return nullptr;
    actor->attached_bitmap = kept;
    add_showing_actor(bitmap, *actor);
    return actor;
}

}  // namespace

Actor* q5_vgMovieClipAttachBitmap(VgI& vgi, Actor& target, BitmapDataRecord& bitmap, int32_t depth)
{
    return place_bitmap(*vgi.actor_pool, target, bitmap, depth + kScriptDepth,
                        PlacementMode::script);
}

Actor* actor_of_bitmap(const BitmapDataRecord& bitmap)
{
    for (auto newest = bitmap.shown_by.rbegin(); newest != bitmap.shown_by.rend(); ++newest) {
        const ActorRef& reference = *newest;
        Actor* const actor = reference.get();
        if (actor && actor->attached_bitmap) return actor;
    }
    return nullptr;
}

BitmapStandIn::BitmapStandIn(ActorPool& pool, BitmapDataRecord* bitmap) : pool_(pool)
{
    if (!bitmap || actor_of_bitmap(*bitmap)) return;
    Actor* const actor = place_bitmap(pool, *pool.level0, *bitmap, 0, PlacementMode::insert);
    if (!actor) return;
    actor->invisible = true;
    actor_ = actor;
}

BitmapStandIn::~BitmapStandIn()
{
    if (Actor* const actor = actor_.get()) q5_actorPoolRemoveActorAndLink(pool_, *actor);
}

void attach_bitmap_below_all(VgI& vgi, Actor& target, BitmapDataRecord& bitmap)
{
    Actor* const actor =
        place_bitmap(*vgi.actor_pool, target, bitmap, kDrawingDepth, PlacementMode::insert);
    if (actor) keep_on_timeline(*actor);
}
