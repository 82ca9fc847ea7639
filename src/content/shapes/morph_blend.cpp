#include "content/shapes/morph_blend.h"

#include "base/pixel_colour.h"

namespace {

class Blend {
public:
    explicit Blend(uint16_t ratio) : ratio_(ratio) {}

    int32_t number(int32_t start, int32_t end) const
    {
        return int32_t(start + ((int64_t{end} - start) * ratio_ >> 16));
    }

    vspoint point(vspoint start, vspoint end) const
    {
        return {number(start.x, end.x), number(start.y, end.y)};
    }

    // The look is that of the start, and becomes the blended one.
    void toward(std::monostate, std::monostate) const {}

    void toward(SolidFill& fill, const SolidFill& end) const { colour(fill, end); }

    void toward(GradientFill& fill, const GradientFill& end) const
    {
        vmatrix_intermediate(fill.matrix, fill.matrix, end.matrix, ratio_);
        for (size_t i = 0; i < fill.stops.size(); ++i) {
            fill.stops[i].ratio = uint8_t(number(fill.stops[i].ratio, end.stops[i].ratio));
            colour(fill.stops[i], end.stops[i]);
        }
    }

    void toward(BitmapFill& fill, const BitmapFill& end) const
    {
        vmatrix_intermediate(fill.matrix, fill.matrix, end.matrix, ratio_);
    }

    void toward(StrokeLook& line, const StrokeLook& end) const
    {
        const int32_t units =
            number(int32_t(line.width * kUnitsPerPixel), int32_t(end.width * kUnitsPerPixel));
        line.width = float(units) / kUnitsPerPixel;
        colour(line, end);
    }

private:
    template <class Coloured>
    void colour(Coloured& look, const Coloured& end) const
    {
        look.colour = vis_color_intermediate(look.colour, end.colour, ratio_);
        look.alpha = uint8_t(number(look.alpha, end.alpha));
    }

    uint16_t ratio_;
};

void q5_actorPoolBuildMorphStyles(const MorphPayload& morph, uint16_t ratio, SubShape& sub_shape)
{
    sub_shape.styles.resize(morph.start_styles.size());
    for (size_t i = 0; i < sub_shape.styles.size(); ++i) {
        const auto blend = [&]<class Look>(Look& look) {
            Blend(ratio).toward(look, std::get<Look>(morph.end_styles[i]));
        };
        std::visit(blend, sub_shape.styles[i].look = morph.start_styles[i]);
    }
}

}  // namespace

vsrect q5_actorPoolBuildMorphBound(const MorphPayload& morph, uint16_t ratio)
{
    const Blend blend(ratio);
    const vsrect &start = morph.start_bounds, &end = morph.end_bounds;
    return {blend.number(start.x1, end.x1), blend.number(start.y1, end.y1),
            blend.number(start.x2, end.x2), blend.number(start.y2, end.y2)};
}

void q5_vgIntermediateCurves(const MorphPayload& morph, uint16_t ratio, Vector<CurveRecord>& curves)
{
    const Blend blend(ratio);
    curves.resize(morph.start_curves.size());
    for (size_t i = 0; i < curves.size(); ++i) {
        const CurveRecord &start = morph.start_curves[i], &end = morph.end_curves[i];
        curves[i] = {start.is_straight && end.is_straight, blend.point(start.start, end.start),
                     blend.point(start.control, end.control), blend.point(start.end, end.end)};
    }
}

void q5_vgBuildIntermediateShape(MorphPayload& morph, uint16_t ratio, ShapeObject& shape)
{
    shape.bounds = q5_actorPoolBuildMorphBound(morph, ratio);
    shape.has_paints = false;
    shape.sub_shapes.resize(1);
    SubShape& sub_shape = shape.sub_shapes.front();
    sub_shape.fill_paths.entries.clear();
    sub_shape.stroke_paths.entries.clear();
    q5_actorPoolBuildMorphStyles(morph, ratio, sub_shape);

    auto& [curves, units] = morph.workbench;
    units.resize(sub_shape.styles.size());
    for (StyleUnit& unit : units) {
        unit.edges.clear();
        unit.chains.clear();
    }
    q5_vgIntermediateCurves(morph, ratio, curves);
    add_runs_to_units(units, morph.fill_count, curves, morph.runs);
    q5_generateVGPaths(sub_shape, units);
}
