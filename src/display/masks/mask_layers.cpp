/*
 * Keeps the nested masks of a draw on two stacks. layers_ has an entry for each mask, with an area
 * already cut to those outside it; shaped_ has only the masks that are no plain rectangle.
 * Beginning and ending a mask just pushes and pops, while apply draws what is needed and sets the
 * mask for the drawing that follows.
 */
#include "display/masks/mask_layers.h"

#include "display/masks/mask_targets.h"
#include "display/offscreen/cached_bitmap.h"
#include "display/render/bounds_update.h"
#include "display/tree/actor.h"
#include "vg/vector_graphics.h"

// The mask handle is state of the vector library and would otherwise go on masking after this
// object is gone.
MaskLayers::~MaskLayers() { ovgSetMaskHandleZKI(0); }

void MaskLayers::begin(Actor& mask)
{
    q5_actorPoolAllocMaskLayerInfo(mask.parent, mask.clip_depth, mask,
                                   mask_slab_of(pool_, mask, false));
}

void MaskLayers::begin_script_mask(const Actor& clip, Actor& mask)
{
    // What is no clip lets nothing through.
    if (!has_placement_link(mask.type)) {
        // The empty area makes apply return false for everything in the clip. No depth exceeds
        // INT32_MAX, so only end_inside ends this layer.
        layers_.push_back({&clip, INT32_MAX, kEmptyBounds, shaped_.size()});
        return;
    }
    const bool are_both_cached =
        picture_use(clip) != PictureUse::none && picture_use(mask) != PictureUse::none;
    q5_actorPoolAllocMaskLayerInfo(&clip, INT32_MAX, mask,
                                   mask_slab_of(pool_, mask, are_both_cached));
}

void MaskLayers::end_below(const Actor& actor)
{
    // A clip depth of 5 still covers a sibling at depth 5 and ends at depth 6. Only the top is
    // looked at, so layers among an actor's children must be ended before its next sibling comes.
    while (!layers_.empty() && layers_.back().parent == actor.parent &&
           layers_.back().last_depth < actor.depth) {
        q5_actorDestroyMaskLayerInfo();
    }
}

void MaskLayers::end_inside(const Actor& parent)
{
    while (!layers_.empty() && layers_.back().parent == &parent) q5_actorDestroyMaskLayerInfo();
}

vsrect MaskLayers::part_of(const vsrect& area) const
{
    return layers_.empty() ? area : common_part(area, layers_.back().area);
}

bool MaskLayers::apply(vsrect& area)
{
    area = part_of(area);
    if (is_empty_bounds(area) || !draw_shaped_masks()) return false;
    // Only the outermost is noted, since redraw_changed_masks draws without an outer mask.
    if (!shaped_.empty()) shaped_.front().slab->used_for = shaped_.front().mask;
    ovgSetMaskHandleZKI(shaped_.empty() ? 0 : target_of(*shaped_.back().slab));
    return true;
}

void MaskLayers::q5_actorPoolAllocMaskLayerInfo(const Actor* parent, int32_t last_depth,
                                                Actor& mask, Shared<MaskSlab> slab)
{
    const vsrect area = part_of(slab->covered);
    if (!slab->is_rectangle) {
        // The mask's own slab outlives this draw, so others are not drawn into it.
        if (!shaped_.empty()) {
            slab = make_shared_value<MaskSlab>(
                MaskSlab{.covered = area, .is_picture = slab->is_picture});
        }
        shaped_.push_back({&mask, std::move(slab)});
    }
    layers_.push_back({parent, last_depth, area, shaped_.size()});
}

void MaskLayers::q5_actorDestroyMaskLayerInfo()
{
    layers_.pop_back();
    // Each layer recorded the size of shaped_ after its own push, so the new top tells how many
    // remain.
    shaped_.resize(layers_.empty() ? 0 : layers_.back().shaped_masks);
}

// Those that are in no sheet, from the innermost one that is. False when there is no sheet to have.
bool MaskLayers::draw_shaped_masks()
{
    // Each sheet already contains the masks outside it. If only the first of three has one, the
    // second is drawn through the first, then the third through the second.
    size_t next = shaped_.size();
    while (next > 0 && !shaped_[next - 1].slab->sheet) --next;
    for (; next < shaped_.size(); ++next) {
        const auto& [mask, slab] = shaped_[next];
        q5_actorPoolMakeVGResMaskSlab(pool_, *mask, slab,
                                      next > 0 ? shaped_[next - 1].slab.get() : nullptr);
        if (!slab->sheet) return false;
    }
    return true;
}
