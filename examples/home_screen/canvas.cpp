/*
 * Forms are functions from a point to a signed distance, and the operators build new functions
 * around old ones, so nothing is computed until a canvas asks. Canvas::fill calls the form once
 * for each pixel, turns the distance into a share of cover and blends the paint over what is
 * there; the order of fills is therefore the order of layers. Colours stay premultiplied
 * throughout, and only the PNG output divides the alpha out again.
 */
#include "canvas.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "authoring/writers/pictures/png_writer.h"

namespace {

constexpr double kDegree = std::numbers::pi / 180;
constexpr double kFarAway = 1e9;

// Finds the nearest point of the edge as a share of its length, held between 0 and 1 so that the
// ends count too. For an edge from (0, 0) to (10, 0), the point (13, 4) gives 1.3, held to 1, and
// so the distance 5. The two ends must differ, since the squared length divides.
double distance_to_edge(Point p, Point from, Point to)
{
    const double dx = to.x - from.x, dy = to.y - from.y;
    const double along = ((p.x - from.x) * dx + (p.y - from.y) * dy) / (dx * dx + dy * dy);
    const double share = std::clamp(along, 0.0, 1.0);
    return std::hypot(p.x - from.x - share * dx, p.y - from.y - share * dy);
}

bool passes_on_the_right(Point p, Point from, Point to)
{
    // One end counts as above and the other not, so a corner shared by two edges is not counted
    // twice, and a level edge never reaches the division.
    return (from.y > p.y) != (to.y > p.y) &&
           p.x < from.x + (p.y - from.y) / (to.y - from.y) * (to.x - from.x);
}

Colour weighted_sum(Colour a, double weight_a, Colour b, double weight_b)
{
    return {a.red * weight_a + b.red * weight_b, a.green * weight_a + b.green * weight_b,
            a.blue * weight_a + b.blue * weight_b, a.alpha * weight_a + b.alpha * weight_b};
}

uint16_t byte_of(double channel) { return uint16_t(std::lround(channel * 255)); }

}  // namespace

// y grows downwards, hence the minus: 90 degrees and a distance of 10 give (10, 0).
Point towards(double angle, double distance)
{
    return {std::sin(angle * kDegree) * distance, -std::cos(angle * kDegree) * distance};
}

Form everywhere()
{
    return [](Point) { return -kFarAway; };
}

Form disc(Point centre, double radius)
{
    return [=](Point p) { return std::hypot(p.x - centre.x, p.y - centre.y) - radius; };
}

Form box(Point centre, double width, double height, double corner_radius)
{
    return [=](Point p) {
        // Measures from an inner box that is smaller by the corner radius on each side. For a box
        // of 40 by 20 with radius 5, the point (18, 9) gives x = 3 and y = 4, so 5 - 5 = 0: it
        // lies on the rounded corner.
        const double x = std::abs(p.x - centre.x) - width / 2 + corner_radius;
        const double y = std::abs(p.y - centre.y) - height / 2 + corner_radius;
        const double inside = std::min(std::max(x, y), 0.0);
        return std::hypot(std::max(x, 0.0), std::max(y, 0.0)) + inside - corner_radius;
    };
}

Form polygon(std::vector<Point> corners, double corner_radius)
{
    return [=](Point p) {
        double distance = kFarAway;
        bool is_inside = false;
        // Starting at the last corner closes the outline, so there must be at least one. Each edge
        // passed flips the side, and an odd number means inside. The radius then grows the form
        // outwards, which rounds its corners.
        Point from = corners.back();
        for (const Point to : corners) {
            distance = std::min(distance, distance_to_edge(p, from, to));
            is_inside ^= passes_on_the_right(p, from, to);
            from = to;
        }
        return (is_inside ? -distance : distance) - corner_radius;
    };
}

Form line(std::vector<Point> points, double width)
{
    return [=](Point p) {
        double distance = kFarAway;
        for (size_t i = 1; i < points.size(); ++i) {
            distance = std::min(distance, distance_to_edge(p, points[i - 1], points[i]));
        }
        return distance - width / 2;
    };
}

Form arc(Point centre, double radius, double from_angle, double to_angle, double width)
{
    // The curve is 24 straight pieces, laid around (0, 0) and then moved to the centre.
    constexpr int steps = 24;
    std::vector<Point> points;
    for (int i = 0; i <= steps; ++i) {
        points.push_back(towards(std::lerp(from_angle, to_angle, double(i) / steps), radius));
    }
    return moved(line(points, width), centre);
}

Form operator+(Form a, Form b)
{
    return [=](Point p) { return std::min(a(p), b(p)); };
}

Form operator-(Form a, Form b)
{
    // Negating a distance swaps inside and outside, so this keeps what is in the first form and
    // outside the second.
    return [=](Point p) { return std::max(a(p), -b(p)); };
}

Form operator&(Form a, Form b)
{
    return [=](Point p) { return std::max(a(p), b(p)); };
}

Form outline(Form form, double width)
{
    return [=](Point p) { return std::abs(form(p)) - width / 2; };
}

Form moved(Form form, Point by)
{
    return [=](Point p) { return form({p.x - by.x, p.y - by.y}); };
}

Form turned(Form form, double angle)
{
    const double sine = std::sin(angle * kDegree), cosine = std::cos(angle * kDegree);
    // The point is turned back instead of the form being turned. At 90 degrees, (10, 0) asks the
    // form about (0, -10), so what pointed up now points right.
    return [=](Point p) { return form({p.x * cosine + p.y * sine, p.y * cosine - p.x * sine}); };
}

Form repeated_around(const Form& form, int times)
{
    Form all = form;
    for (int i = 1; i < times; ++i) all = all + turned(form, 360.0 * i / times);
    return all;
}

Colour rgb(uint32_t colour, double alpha)
{
    const auto channel = [=](int shift) { return (colour >> shift & 0xFF) * alpha / 255; };
    return {channel(16), channel(8), channel(0), alpha};
}

Colour Paint::at(double y) const
{
    // The stops must be in order of y, with at least one. The stop found lies strictly below y and
    // its neighbour does not, so the division is never by zero. Beyond either end the nearest
    // stop's colour holds.
    const auto below = std::ranges::upper_bound(stops_, y, {}, &ColourStop::y);
    if (below == stops_.begin()) return below->colour;
    const auto above = below - 1;
    if (below == stops_.end()) return above->colour;
    const double share = (y - above->y) / (below->y - above->y);
    return weighted_sum(above->colour, 1 - share, below->colour, share);
}

Canvas::Canvas(int width, int height)
    : width_(width), height_(height), pixels_(size_t(width * height))
{
}

void Canvas::fill(const Form& form, const Paint& paint, double softness)
{
    auto pixel = pixels_.begin();
    for (int row = 0; row < height_; ++row) {
        const double y = row + 0.5 - height_ / 2.0;
        const Colour colour = paint.at(y);
        for (int column = 0; column < width_; ++column, ++pixel) {
            const double distance = form({column + 0.5 - width_ / 2.0, y});
            // At softness 1 an edge through the pixel's middle gives 0.5; half a pixel further in
            // gives 1, and further out 0.
            double cover = std::clamp(0.5 - distance / softness, 0.0, 1.0);
            if (softness > 1) cover *= cover * (3 - 2 * cover);  // a blur has no rim
            *pixel = weighted_sum(colour, cover, *pixel, 1 - cover * colour.alpha);
        }
    }
}

PictureSource Canvas::picture() const
{
    PictureSource picture = {width_, height_};
    for (const Colour& pixel : pixels_) {
        uint32_t packed = 0;
        for (const double channel : {pixel.alpha, pixel.red, pixel.green, pixel.blue}) {
            packed = packed << 8 | byte_of(channel);
        }
        picture.pixels.push_back(packed);
    }
    return picture;
}

std::vector<uint8_t> Canvas::png_file() const
{
    constexpr uint8_t with_alpha = 6;
    PngSource png = {uint32_t(width_), uint32_t(height_), with_alpha};
    for (const Colour& pixel : pixels_) {
        for (const double channel : {pixel.red, pixel.green, pixel.blue}) {
            // PNG wants colours that are not premultiplied. A fully transparent pixel has no
            // colour to recover, and dividing by its alpha must be avoided.
            png.samples.push_back(pixel.alpha > 0 ? byte_of(channel / pixel.alpha) : 0);
        }
        png.samples.push_back(byte_of(pixel.alpha));
    }
    return write_png(png);
}
