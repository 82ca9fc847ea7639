#include "display/masks/mask_targets.h"

#include <algorithm>

#include "base/numbers.h"
#include "content/shapes/shape_object.h"
#include "display/offscreen/cached_bitmap.h"
#include "display/offscreen/offscreen_target.h"
#include "display/render/bounds_update.h"
#include "display/render/draw_walk.h"
#include "display/tree/actor_pool.h"
#include "display/tree/tree_walk.h"

struct MaskSheet {
    explicit MaskSheet(Owned<OffscreenTarget> made) : target(std::move(made)) {}
    ~MaskSheet()
    {
        for (const Shared<MaskSlab>& slab : slabs) slab->sheet = nullptr;
    }
    MaskSheet(const MaskSheet&) = delete;
    MaskSheet& operator=(const MaskSheet&) = delete;

    Owned<OffscreenTarget> target;
    Vector<Shared<MaskSlab>> slabs;  // they do not overlap
};

namespace {

// Two are needed for masks inside masks.
constexpr size_t kMostSheets = 3;

// So that the search for room stays short.
constexpr size_t kMostSlabsInSheet = 256;

// ---- Rectangles

// The shape that is all there is of a mask, or null.
const Actor* only_shape_of(const Actor& mask)
{
    const Actor* actor = &mask;
    while (actor->first_child && actor->first_child == actor->last_child && !actor->scroll_rect) {
        actor = actor->first_child;
        if (actor->invisible || actor->clip_depth != 0) return nullptr;
    }
    return is_shape(actor->type) && actor->render_object ? actor : nullptr;
}

// The path that is all there is of a shape, if it is filled; else 0.
VGHandle only_fill_of(const ShapeObject& shape)
{
    if (shape.sub_shapes.size() != 1) return 0;
    const SubShape& whole = shape.sub_shapes.front();
    if (whole.fill_paths.entries.size() != 1 || !whole.stroke_paths.entries.empty()) return 0;
    return whole.fill_paths.entries.front().path->get();
}

// Where an edge lies on the screen, rounded down to 1/32 pixel. The last three describe the place
// of its shape.
int32_t edge_at(float pixels, VFIXED scale, int32_t place, int32_t remainder)
{
    const auto units = to_integer<int32_t>(pixels * kUnitsPerPixel);
    return place + int32_t((int64_t{units} * scale + remainder) >> 16);
}

// The first and the last pixel whose middle lies between two edges. Shapes are drawn a trace right
// and down, so a middle right on an edge belongs to the pixels before it.
std::pair<int32_t, int32_t> middles_between(int32_t from, int32_t to)
{
    constexpr int32_t whole = ~(kUnitsPerPixel - 1), half = kUnitsPerPixel / 2;
    if (from > to) std::swap(from, to);
    return {(from + half) & whole, (to - half) & whole};
}

// The pixels of a mask that is one upright rectangle: those whose middle it holds.
std::optional<vsrect> rectangle_of(const Actor& mask)
{
    const Actor* const shape = only_shape_of(mask);
    if (!shape || shape->world_matrix.b != 0 || shape->world_matrix.c != 0) return std::nullopt;
    const VGHandle path = only_fill_of(*shape->render_object);
    if (!path || !is_upright_rectangle(path)) return std::nullopt;

    float x = 0, y = 0, width = 0, height = 0;
    ovgPathBounds(path, &x, &y, &width, &height);
    const vmatrix& m = shape->world_matrix;
    const vspoint remainder = shape->world_remainder;
    const auto [left, right] = middles_between(edge_at(x, m.a, m.tx, remainder.x),
                                               edge_at(x + width, m.a, m.tx, remainder.x));
    const auto [top, bottom] = middles_between(edge_at(y, m.d, m.ty, remainder.y),
                                               edge_at(y + height, m.d, m.ty, remainder.y));
    return vsrect{left, top, right, bottom};
}

// ---- Room in a sheet

// GL finds the place of a thin line in the mask up to half a pixel beside the pixels that it
// colours, and there has to be nothing.
vsrect with_margin(const vsrect& covered) { return inflated(covered, kUnitsPerPixel); }

bool overlap(const MaskSlab& a, const MaskSlab& b)
{
    return !is_empty_bounds(common_part(with_margin(a.covered), b.covered));
}

void drop_unused_slabs(MaskSheet& sheet)
{
    std::erase_if(sheet.slabs, [](const auto& slab) { return slab.owner_count() == 1; });
}

bool has_room(MaskSheet& sheet, const MaskSlab& slab)
{
    drop_unused_slabs(sheet);
    return sheet.slabs.size() < kMostSlabsInSheet &&
           std::ranges::none_of(sheet.slabs,
                                [&](const auto& other) { return overlap(*other, slab); });
}

void make_room(MaskSheet& sheet, const MaskSlab& slab)
{
    const bool is_crowded = sheet.slabs.size() >= kMostSlabsInSheet;
    std::erase_if(sheet.slabs, [&](const Shared<MaskSlab>& other) {
        if (is_crowded || overlap(*other, slab)) other->sheet = nullptr;
        return !other->sheet;
    });
}

// A sheet with room for the slab, but not the one that it is masked with; null when there is none.
MaskSheet* sheet_for(ActorPool& pool, const MaskSlab& slab, const MaskSheet* in_use)
{
    std::erase_if(pool.mask_sheets, [&](const Shared<MaskSheet>& sheet) {
        return sheet->target->width != pool.renderer.width ||
               sheet->target->height != pool.renderer.height;
    });
    MaskSheet* last_choice = nullptr;
    for (const Shared<MaskSheet>& sheet : pool.mask_sheets) {
        if (sheet.get() == in_use) continue;
        if (has_room(*sheet, slab)) return sheet.get();
        last_choice = sheet.get();
    }
    if (pool.mask_sheets.size() < kMostSheets) {
        auto target = make_offscreen_target(pool.cache, pool.renderer.width, pool.renderer.height);
        if (target) {
            return pool.mask_sheets.emplace_back(make_shared_value<MaskSheet>(std::move(target)))
                .get();
        }
    }
    if (last_choice) make_room(*last_choice, slab);
    return last_choice;
}

// ---- Drawing

VectorPaint opaque_white()
{
    VectorPaint white(ovgCreatePaint());
    if (!white) throw std::bad_alloc();
    ovgSetColor(white.get(), 0xFFFFFFFF);
    return white;
}

// Whatever its colours. The text fields in a clip do not count.
void draw_in_white(ActorPool& pool, Actor& mask, const vsrect& covered)
{
    const VectorPaint white = opaque_white();
    const ActListScope list(pool, mask);
    const auto draw = [&](const Actor& actor) {
        const bool is_inside = &actor != &mask;
        if (is_inside && (actor.invisible || actor.clip_depth != 0)) return false;
        q5_actorPoolActListPush(pool, actor);
        const vsrect area = common_part(visible_part(pool, actor.drawn_bounds), covered);
        const bool counts = !is_inside || actor.type != ActorTypeCode::edit_text;
        if (actor.render_object && counts && !is_empty_bounds(area)) {
            set_scissor(pool.renderer, area);
            q5_actorPoolDrawVGResShape(pool.renderer, actor, white.get());
        }
        return true;
    };
    walk_tree(mask, draw, [&](const Actor& actor) { q5_actorPoolActListPop(pool, actor); });
}

}  // namespace

Shared<MaskSlab> mask_slab_of(ActorPool& pool, Actor& mask, bool as_picture)
{
    if (mask.mask_slab && mask.mask_slab->is_picture == as_picture) return mask.mask_slab;

    const ActListScope list(pool, mask);
    q5_actorPoolActListPush(pool, mask);
    MaskSlab slab = {.covered = visible_part(pool, mask.drawn_bounds), .is_picture = as_picture};
    if (const auto rectangle = as_picture ? std::nullopt : rectangle_of(mask)) {
        slab.covered = common_part(slab.covered, *rectangle);
        slab.is_rectangle = true;
    }
    return mask.mask_slab = make_shared_value<MaskSlab>(slab);
}

void q5_actorPoolMakeVGResMaskSlab(ActorPool& pool, Actor& mask, const Shared<MaskSlab>& slab,
                                   const MaskSlab* outer)
{
    const auto place = slab->is_picture ? q5_actorPoolCacheAsBitmapMake(pool, mask) : std::nullopt;
    MaskSheet* const sheet = sheet_for(pool, *slab, outer ? outer->sheet : nullptr);
    if (!sheet) return;

    const DrawingInto drawing(*sheet->target);
    q5_rendererClearRect(pool.renderer, with_margin(slab->covered), 0, 0);
    ovgSetMaskHandleZKI(outer ? target_of(*outer) : 0);
    if (place) {
        set_scissor(pool.renderer, slab->covered);
        draw_picture_flat(pool, mask, place->picture);
    } else {
        draw_in_white(pool, mask, slab->covered);
    }
    sheet->slabs.push_back(slab);
    slab->sheet = sheet;
}

void redraw_changed_masks(ActorPool& pool)
{
    for (const Shared<MaskSheet>& sheet : MaskSheets(pool.mask_sheets)) {
        Vector<Actor*> changed;
        for (const Shared<MaskSlab>& slab : sheet->slabs) {
            Actor* const mask = slab->used_for.get();
            if (mask && !mask->mask_slab && is_a_mask(*mask) && !slab->is_picture) {
                changed.push_back(mask);
            }
        }
        if (changed.empty()) continue;

        const DrawingInto all_of_them(*sheet->target);
        for (Actor* const mask : changed) {
            const Shared<MaskSlab> slab = mask_slab_of(pool, *mask, false);
            if (slab->is_rectangle || slab->sheet || is_empty_bounds(slab->covered)) continue;
            if (has_room(*sheet, *slab)) q5_actorPoolMakeVGResMaskSlab(pool, *mask, slab, nullptr);
        }
    }
}

uint32_t target_of(const MaskSlab& slab) { return slab.sheet ? slab.sheet->target->id : 0; }

void release_unused_sheets(ActorPool& pool)
{
    std::erase_if(pool.mask_sheets, [](const Shared<MaskSheet>& sheet) {
        drop_unused_slabs(*sheet);
        return sheet->slabs.empty();
    });
}
