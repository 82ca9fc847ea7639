#include "content/shapes/style_paints.h"

#include <algorithm>

#include "base/pixel_colour.h"
#include "content/shapes/shape_object.h"

namespace {

// Puts a colour into the paint, which is made if need be. One that cannot be seen needs no paint.
void paint_with_colour(VectorPaint& paint, uint32_t colour, int32_t alpha)
{
    if (alpha < 1) {
        paint = {};
        return;
    }
    ovgGetError();  // whoever left one
    if (!paint) paint = VectorPaint(ovgCreatePaint());
    const float channels[] = {
        float(colour >> 16 & 255) / 255,
        float(colour >> 8 & 255) / 255,
        float(colour & 255) / 255,
        float(std::min(alpha, 255)) / 255,
    };
    ovgSetParameterfv(paint.get(), VG_PAINT_COLOR, 4, channels);
    if (!vector_library_agreed()) paint = {};
}

int32_t transformed_alpha(uint8_t alpha, const vcolor_transform& transform)
{
    return transform.alpha_addition + ((alpha * transform.alpha_multiplier) >> 8);
}

struct BuildPaint {
    VectorPaint& paint;
    const vcolor_transform& transform;

    void operator()(const SolidFill& fill) const
    {
        paint_with_colour(paint, vis_apply_ct(fill.colour, transform),
                          transformed_alpha(fill.alpha, transform));
    }
    void operator()(const StrokeLook& line) const
    {
        if (line.is_colour_final) {
            paint_with_colour(paint, line.colour, line.alpha);
        } else {
            paint_with_colour(paint, vis_apply_ct(line.colour, transform),
                              transformed_alpha(line.alpha, transform));
        }
    }

    // Without a paint they are not drawn.
    void operator()(const GradientFill&) const {}
    void operator()(const BitmapFill&) const {}
    void operator()(std::monostate) const {}
};

}  // namespace

void q5_actorPoolBuildStyles(SubShape& sub_shape, const vcolor_transform& transform)
{
    for (StyleRecord& style : sub_shape.styles) {
        std::visit(BuildPaint{style.paint, transform}, style.look);
    }
}
