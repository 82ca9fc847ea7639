#include "content/shapes/style_paints.h"

#include <algorithm>
#include <array>

#include "base/pixel_colour.h"
#include "content/shapes/shape_object.h"

namespace {

// Red, green, blue and alpha, from 0 to 1.
using Channels = std::array<float, 4>;

Channels channels_of(uint32_t colour, uint8_t alpha, const vcolor_transform& transform)
{
    colour = vis_apply_ct(colour, transform);
    const int32_t opacity = transform.alpha_addition + ((alpha * transform.alpha_multiplier) >> 8);
    return {float(colour >> 16 & 255) / 255, float(colour >> 8 & 255) / 255,
            float(colour & 255) / 255, float(std::clamp(opacity, 0, 255)) / 255};
}

// Where the ramp lies in the space of the paint, which the matrix of the fill leads out of.
void set_gradient_geometry(VGHandle paint, const GradientFill& fill)
{
    constexpr float length = 255;
    if (fill.is_radial) {
        const float circle[] = {0, 0, 0, 0, length};
        ovgSetParameteri(paint, VG_PAINT_TYPE, VG_PAINT_TYPE_RADIAL_GRADIENT);
        ovgSetParameterfv(paint, VG_PAINT_RADIAL_GRADIENT, 5, circle);
        return;
    }
    const auto x = float((fill.matrix.a << 7) >> 16), y = float((fill.matrix.b << 7) >> 16);
    const float ends[] = {-x, y, length - x, y};
    ovgSetParameteri(paint, VG_PAINT_TYPE, VG_PAINT_TYPE_LINEAR_GRADIENT);
    ovgSetParameterfv(paint, VG_PAINT_LINEAR_GRADIENT, 4, ends);
}

void set_gradient_stops(VGHandle paint, const GradientFill& fill, const vcolor_transform& transform)
{
    Vector<float> ramp;
    ramp.reserve(fill.stops.size() * 5);
    for (const GradientStop& stop : fill.stops) {
        const Channels channels = channels_of(stop.colour, stop.alpha, transform);
        ramp.push_back(float(stop.ratio) / 255);
        ramp.insert(ramp.end(), channels.begin(), channels.end());
    }
    ovgSetParameterfv(paint, VG_PAINT_COLOR_RAMP_STOPS, int32_t(ramp.size()), ramp.data());
}

class BuildPaint {
public:
    BuildPaint(VectorPaint& paint, const vcolor_transform& transform)
        : paint_(paint), transform_(transform)
    {
    }

    void operator()(std::monostate) const {}

    void operator()(const SolidFill& fill) const
    {
        paint_with(channels_of(fill.colour, fill.alpha, transform_));
    }

    void operator()(const StrokeLook& line) const
    {
        paint_with(channels_of(line.colour, line.alpha,
                               line.is_colour_final ? vcolor_transform{} : transform_));
    }

    void operator()(const GradientFill& fill) const
    {
        const VGHandle paint = begin();
        set_gradient_geometry(paint, fill);
        set_gradient_stops(paint, fill, transform_);
        finish();
    }

    void operator()(const BitmapFill& fill) const
    {
        const VGHandle own_image = fill.picture ? fill.picture->image.get() : 0;
        const VGHandle image = fill.given_image ? fill.given_image : own_image;
        if (!image) return;
        const VGHandle paint = begin();
        ovgSetParameteri(paint, VG_PAINT_TYPE, VG_PAINT_TYPE_PATTERN);
        ovgSetParameteri(paint, VG_PAINT_PATTERN_TILING_MODE,
                         fill.is_clipped ? VG_TILE_PAD : VG_TILE_REPEAT);
        ovgSetColorMatrixZKI(paint, !vcolor_transform_is_identity(transform_),
                             colour_matrix_of(transform_).data());
        ovgPaintPattern(paint, image);
        finish();
    }

private:
    // A colour that cannot be seen needs no paint.
    void paint_with(const Channels& channels) const
    {
        if (channels.back() == 0) {
            paint_ = {};
            return;
        }
        ovgSetParameterfv(begin(), VG_PAINT_COLOR, 4, channels.data());
        finish();
    }

    VGHandle begin() const
    {
        ovgGetError();  // whoever left one
        if (!paint_) paint_ = VectorPaint(ovgCreatePaint());
        return paint_.get();
    }

    void finish() const
    {
        if (!vector_library_agreed()) paint_ = {};
    }

    VectorPaint& paint_;
    const vcolor_transform& transform_;
};

}  // namespace

void q5_actorPoolBuildStyles(SubShape& sub_shape, const vcolor_transform& transform)
{
    for (StyleRecord& style : sub_shape.styles) {
        std::visit(BuildPaint(style.paint, transform), style.look);
    }
}

std::array<float, 20> colour_matrix_of(const vcolor_transform& transform)
{
    std::array<float, 20> matrix = {};
    matrix[0] = float(transform.red_multiplier) / 256;
    matrix[5] = float(transform.green_multiplier) / 256;
    matrix[10] = float(transform.blue_multiplier) / 256;
    matrix[15] = float(transform.alpha_multiplier) / 256;
    matrix[16] = float(transform.red_addition) / 255;
    matrix[17] = float(transform.green_addition) / 255;
    matrix[18] = float(transform.blue_addition) / 255;
    matrix[19] = float(transform.alpha_addition) / 255;
    return matrix;
}
