/*
 * Builds shapes from descriptions in memory. Each CurveSet becomes one SubShape: its styles are
 * entered first, because the edges are then sorted into one unit for each style, from which
 * q5_generateVGPaths makes the paths. The finished shape is returned, or entered into a pool as a
 * character.
 */
#include "content/shapes/curve_shapes.h"

#include "content/library/resource_cache.h"
#include "content/shapes/edge_chains.h"

namespace {

void q5_vgConvertStyles(const CurveSet& set, SubShape& sub_shape)
{
    for (const StyleLook& fill : set.fills) add_style(sub_shape, fill);
    for (const StrokeLook& line : set.lines) add_style(sub_shape, line);
}

void q5_vgVGPathFromCurves(const CurveSet& set, SubShape& sub_shape)
{
    Vector<StyleUnit> units(sub_shape.styles.size());
    add_runs_to_units(units, set.fills.size(), set.curves, set.runs);
    q5_generateVGPaths(sub_shape, units);
}

CurveRecord straight(vspoint from, vspoint to)
{
    return {true, from, {(from.x + to.x) / 2, (from.y + to.y) / 2}, to};
}

}  // namespace

ShapeDescription describe_rectangle(StyleLook fill, uint16_t width, uint16_t height)
{
    const int32_t right = width * kUnitsPerPixel, bottom = height * kUnitsPerPixel;
    ShapeDescription description;
    description.bounds = {0, 0, right, bottom};
    CurveSet& set = description.sets.emplace_back();
    set.fills.push_back(std::move(fill));
    set.curves = {straight({0, 0}, {right, 0}), straight({right, 0}, {right, bottom}),
                  straight({right, bottom}, {0, bottom}), straight({0, bottom}, {0, 0})};
    // One run up to 4 covers the whole outline, with the fill on one side and no style on the
    // other.
    set.runs = {{.end = 4, .fill1 = 0}};
    return description;
}

Shared<ShapeObject> q5_vgPatchObjectShape(const ShapeDescription& description)
{
    const auto shape = make_character<ShapeObject>(description.type);
    shape->bounds = description.bounds;
    for (const CurveSet& set : description.sets) {
        SubShape& sub_shape = shape->sub_shapes.emplace_back();
        q5_vgConvertStyles(set, sub_shape);
        q5_vgVGPathFromCurves(set, sub_shape);
    }
    return shape;
}

void q5_vgPatchResourceShape(ResourceCache& cache, const ShapeDescription& description, uint16_t id,
                             uint8_t pool)
{
    if (enter_character(cache, id, pool, as_character(q5_vgPatchObjectShape(description)), 0)) {
        // The entry is looked up only after entering, which may move it, and only on success.
        q5_cacheGetResourceIndex(cache, id, pool)->bounds = description.bounds;
    }
}
