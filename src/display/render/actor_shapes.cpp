/*
 * Prepares what an actor draws and marks the areas to repaint. A plain shape is drawn from the
 * shared object until the actor's colours change it; then the actor gets a copy with its own
 * paints. A morph is blended into an object the actor holds, again whenever its ratio changes.
 * Both ways end in move_bounds.
 */
#include "display/render/actor_shapes.h"

#include "content/library/resource_cache.h"
#include "content/shapes/morph_blend.h"
#include "content/shapes/style_paints.h"
#include "display/render/dirty_region.h"
#include "display/tree/actor_pool.h"

namespace {

void build_paints(ShapeObject& shape, const vcolor_transform& transform)
{
    for (SubShape& sub_shape : shape.sub_shapes) q5_actorPoolBuildStyles(sub_shape, transform);
    shape.has_paints = true;
}

// Chooses what the actor draws: the shape itself as long as its colours are not changed.
void update_render_object(Actor& actor, ShapeObject& shape)
{
    const auto character = Shared<ShapeObject>::of(&shape);
    if (vcolor_transform_is_identity(actor.world_colour)) {
        // Replaces any coloured copy the actor had. The shared paints are built once, for the
        // first actor that needs them.
        actor.render_object = character;
        if (!shape.has_paints) build_paints(shape, {});
        return;
    }
    const bool has_copy = actor.render_object && actor.render_object != character;
    if (!has_copy) actor.render_object = make_shared_value<ShapeObject>(copy_shape(shape));
    if (!has_copy || (actor.flags & ActorFlag::colour_changed)) {
        // Goes into the copy, so other actors that draw the shared shape keep their colours.
        build_paints(*actor.render_object, actor.world_colour);
    }
}

void fetch_pictures(ActorPool& pool, const Actor& actor, SubShape& sub_shape)
{
    for (StyleRecord& style : sub_shape.styles) {
        BitmapFill* const fill = std::get_if<BitmapFill>(&style.look);
        if (!fill) continue;
        fill->picture =
            q5_cacheGetResource<ImagePayload>(pool.cache, fill->picture_id, actor.pool_index);
    }
}

void move_bounds(ActorPool& pool, Actor& actor, const vsrect& bounds)
{
    // The old area is marked as well as the new one, or the place the actor has left would not be
    // repainted.
    add_dirty_bounds(pool, actor.drawn_bounds);
    // The exchange stores the new bounds and returns the old, so the actor is marked only if they
    // differ.
    if (std::exchange(actor.own_bounds, bounds) != bounds) mark_changed(actor, 0);
    vmatrix_get_vsrect_boundary(actor.world_matrix, bounds, actor.screen_bounds);
    add_dirty_bounds(pool, actor.screen_bounds);
}

}  // namespace

void q5_actorPoolMakeShapeObject(ActorPool& pool, Actor& actor, ShapeObject& shape)
{
    update_render_object(actor, shape);
    move_bounds(pool, actor, shape.bounds);
}

void q5_actorPoolMakeMorphObject(ActorPool& pool, Actor& actor)
{
    if (!actor.render_object || actor.flags & ActorFlag::ratio_changed) {
        const auto morph =
            q5_cacheGetResource<MorphPayload>(pool.cache, actor.character_id, actor.pool_index);
        // Without the morph, the actor keeps its object and bounds, and nothing is marked dirty.
        if (!morph) return;
        auto blended =
            actor.render_object ? std::move(actor.render_object) : make_shared_value<ShapeObject>();
        q5_vgBuildIntermediateShape(*morph, actor.ratio, *blended);
        // Only the first sub-shape gets its pictures, so blending must leave at least one.
        fetch_pictures(pool, actor, blended->sub_shapes.front());
        actor.render_object = std::move(blended);
    }
    ShapeObject& shape = *actor.render_object;
    if (!shape.has_paints || actor.flags & ActorFlag::colour_changed) {
        // This object was made for the actor, so its colours go straight in, without a copy.
        build_paints(shape, actor.world_colour);
    }
    move_bounds(pool, actor, shape.bounds);
}
