#include "display/offscreen/mask_targets.h"

#include <algorithm>

#include "content/library/resource_cache.h"
#include "content/shapes/vector_objects.h"
#include "display/render/bounds_update.h"
#include "display/render/draw_walk.h"
#include "display/tree/actor_pool.h"
#include "display/tree/tree_walk.h"

namespace {

// When masks and pictures take more, further masks are drawn anew for each frame. A movie can have
// thousands.
constexpr uint32_t kMemoryForKeptMasks = 64 << 20;

VectorPaint opaque_white()
{
    VectorPaint white(ovgCreatePaint());
    const float channels[] = {1, 1, 1, 1};
    ovgSetParameterfv(white.get(), VG_PAINT_COLOR, 4, channels);
    return white;
}

void draw_in_white(ActorPool& pool, Actor& mask)
{
    const VectorPaint white = opaque_white();
    const ActListScope list(pool, mask);
    const auto draw = [&](const Actor& actor) {
        const bool is_inner_mask = &actor != &mask && actor.clip_depth != 0;
        if (is_inner_mask || actor.invisible) return false;
        q5_actorPoolActListPush(pool, actor);
        const vsrect area = visible_part(pool, actor.screen_bounds);
        if (actor.render_object && !is_empty_bounds(area)) {
            set_scissor(pool.renderer, area);
            q5_actorPoolDrawVGResShape(pool.renderer, *actor.render_object, actor.world_matrix,
                                       white.get());
        }
        return true;
    };
    walk_tree(mask, draw, [&](const Actor& actor) { q5_actorPoolActListPop(pool, actor); });
}

}  // namespace

MaskSlab::MaskSlab(ActorPool& pool, const vsrect& bounds)
    : covered(touched_pixels(bounds)), width(pool.renderer.width), height(pool.renderer.height)
{
    if (is_empty_bounds(covered)) return;
    VMemoryShare share(pool.cache, uint32_t(std::max(width, 0)), uint32_t(std::max(height, 0)), 4);
    target = ovgCreateFboZKI(width, height);
    if (target != 0) memory = std::move(share);
}

MaskSlab::~MaskSlab()
{
    if (target != 0) ovgDestroyFboZKI(target);
}

Shared<MaskSlab> mask_slab_of(ActorPool& pool, Actor& mask)
{
    const Renderer& renderer = pool.renderer;
    if (mask.mask_slab && mask.mask_slab->width == renderer.width &&
        mask.mask_slab->height == renderer.height) {
        return mask.mask_slab;
    }
    auto slab = make_shared_value<MaskSlab>(pool, mask.screen_bounds);
    if (slab->target != 0) {
        const TargetScope back_to_where_we_draw;
        ovgActivateFboZKI(slab->target);
        draw_in_white(pool, mask);
    }
    mask.mask_slab = pool.cache.vmemory <= kMemoryForKeptMasks ? slab : nullptr;
    return slab;
}

Shared<MaskSlab> q5_ActorPoolMergeMaskSlab(ActorPool& pool, const MaskSlab& a, const MaskSlab& b)
{
    auto merged = make_shared_value<MaskSlab>(pool, common_part(a.covered, b.covered));
    if (merged->target != 0) {
        ovgSeti(VG_SCISSORING, 0);
        ovgFboDrawAlphMaskZKI(merged->target, b.target, 0, 0, a.target, 0, 0);
    }
    return merged;
}
