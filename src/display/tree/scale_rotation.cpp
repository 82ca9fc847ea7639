#include "display/tree/scale_rotation.h"

#include <cmath>
#include <limits>

#include "base/affine_matrix.h"
#include "base/fixed_point.h"

namespace {

constexpr double kPi = 3.141592;

double radians(double degrees) { return degrees * kPi / 180; }
double degrees(double radians) { return radians * 180 / kPi; }

struct TurnedAxis {
    double scale = 0;
    double rotation = 0;
};

// An axis from its part along itself and its part across, where a positive rotation points.
TurnedAxis measure_axis(double along, double across)
{
    if (along == 0) {
        if (across == 0) return {};
        return across > 0 ? TurnedAxis{across, 90} : TurnedAxis{-across, 270};
    }
    const double rotation = degrees(std::atan(across / along));
    const double scale = along / std::cos(radians(rotation));
    return along < 0 ? TurnedAxis{-scale, rotation + 180} : TurnedAxis{scale, rotation};
}

}  // namespace

void set_matrix_by_property(vmatrix& matrix, const ScaleRotation& properties)
{
    const double x = radians(properties.x_rotation);
    const double y = radians(properties.y_rotation);
    matrix.a = convert_double_to_fixed(properties.x_scale * std::cos(x));
    matrix.b = convert_double_to_fixed(properties.x_scale * std::sin(x));
    matrix.c = convert_double_to_fixed(-properties.y_scale * std::sin(y));
    matrix.d = convert_double_to_fixed(properties.y_scale * std::cos(y));
}

ScaleRotation get_property_by_matrix(const vmatrix& matrix)
{
    const TurnedAxis x =
        measure_axis(convert_fixed_to_double(matrix.a), convert_fixed_to_double(matrix.b));
    const TurnedAxis y =
        measure_axis(convert_fixed_to_double(matrix.d), -convert_fixed_to_double(matrix.c));
    return {
        .x_scale = x.scale, .y_scale = y.scale, .y_rotation = y.rotation, .x_rotation = x.rotation};
}

double get_property_rotation_from_double(double degrees)
{
    if (!std::isfinite(degrees)) return 0;
    // Steps of 360 would never end for the largest numbers.
    degrees = std::fmod(degrees, 360);
    if (degrees > 180) return degrees - 360;
    return degrees < -180 ? degrees + 360 : degrees;
}

double pixels_for_scripts(int32_t value)
{
    constexpr double kTwipsPerUnit = 0.625;
    return to_integer<int32_t>(value * kTwipsPerUnit + (value > 0 ? 0.6 : -0.6)) / 20.0;
}
