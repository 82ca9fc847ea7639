/*
 * Keeps what is derived from a path's vertices in step with them. After vertices are added, the
 * box grows first, because the convexity test relies on it to rule out overflow; then the
 * triangles and the kept line are dropped, as they describe the old vertices. Triangles are made
 * again only on demand, subpath by subpath, so the update has to come before triangulate.
 */
#include "vg/path/outline.h"

#include <utility>

namespace {

// Tells whether the vertices go once around, turning one way only. `vertices` is one subpath.
class ConvexityTest {
public:
    explicit ConvexityTest(const Vector<ZVGIntVertex>& vertices) : vertices_(vertices) {}

    bool holds()
    {
        const size_t count = vertices_.size();
        for (size_t i = 1; i <= count; ++i) {
            if (!add_side(vertices_[i - 1], vertices_[i % count])) return false;
        }
        // The corners between the last side and the first.
        return first_.exists() && turn(last_, first_) && reversals_x_ <= 2 && reversals_y_ <= 2;
    }

private:
    struct Side {
        int64_t x = 0, y = 0;
        bool exists() const { return x != 0 || y != 0; }
    };

    bool add_side(const ZVGIntVertex& from, const ZVGIntVertex& to)
    {
        const Side side = {int64_t{to.x} - from.x, int64_t{to.y} - from.y};
        // Repeated points have no direction and are skipped, so they cannot break a turn.
        if (!side.exists()) return true;
        if (last_.exists() && !turn(last_, side)) return false;
        if (!first_.exists()) first_ = side;
        last_ = side;
        return true;
    }

    bool turn(const Side& before, const Side& after)
    {
        const int64_t cross = before.x * after.y - before.y * after.x;
        const int way = (cross > 0) - (cross < 0);
        if (way == 0) return before.x * after.x + before.y * after.y > 0;  // not straight back
        if (way_ == 0) way_ = way;
        // One turn around changes the sign of each direction at most twice. A five-pointed star
        // also turns one way only, but goes around twice and is caught by its four changes.
        reversals_x_ += (before.x < 0) != (after.x < 0);
        reversals_y_ += (before.y < 0) != (after.y < 0);
        return way == way_;
    }

    const Vector<ZVGIntVertex>& vertices_;
    Side first_, last_;
    int way_ = 0;
    int reversals_x_ = 0, reversals_y_ = 0;
};

bool is_convex(const Outline& outline)
{
    const auto& vertices = outline.vertices;
    if (vertices.size() < 3 || vertices[0].word != vertices.size()) return false;

    // Products of longer sides would not fit 64 bits.
    const FixedBox& box = outline.box;
    // With sides below 2^31 each product stays below 2^62, and a sum or difference of two fits.
    if (int64_t{box.max_x} - box.min_x > INT32_MAX || int64_t{box.max_y} - box.min_y > INT32_MAX)
        return false;
    return ConvexityTest(vertices).holds();
}

// A triangle cuts the vertices into two halves, which are cut in the same way. GL draws these much
// faster than the long, thin triangles of a fan.
void add_triangles(Vector<uint16_t>& triangles, size_t first, size_t last)
{
    // Five vertices, 0 to 4, give (0, 2, 4), (0, 1, 2) and (2, 3, 4): two fewer than the vertices.
    if (last - first < 2) return;
    const size_t middle = (first + last) / 2;
    triangles.insert(triangles.end(), {uint16_t(first), uint16_t(middle), uint16_t(last)});
    add_triangles(triangles, first, middle);
    add_triangles(triangles, middle, last);
}

}  // namespace

FixedBox united(const FixedBox& a, const FixedBox& b)
{
    return {std::min(a.min_x, b.min_x), std::min(a.min_y, b.min_y), std::max(a.max_x, b.max_x),
            std::max(a.max_y, b.max_y)};
}

void update_outline(Outline& outline, size_t old_count)
{
    const auto& vertices = outline.vertices;
    // Starting from the box of zeros would wrongly take in the origin.
    if (old_count == 0 && !vertices.empty()) {
        const auto& first = vertices[0];
        outline.box = {first.x, first.y, first.x, first.y};
    }
    for (size_t i = old_count; i < vertices.size(); ++i) {
        const auto& vertex = vertices[i];
        outline.box = united(outline.box, {vertex.x, vertex.y, vertex.x, vertex.y});
    }
    outline.is_convex = is_convex(outline);
    outline.triangles.clear();
    outline.has_line = false;
}

void triangulate(Outline& outline)
{
    constexpr size_t fewest = 16, most = size_t{UINT16_MAX} + 1;
    const auto& vertices = outline.vertices;
    if (!outline.triangles.empty() || vertices.size() < fewest || vertices.size() > most) return;
    Vector<uint16_t> triangles;
    triangles.reserve(vertices.size() * 3);
    // Each count must be at least 1, or the loop would not advance.
    for (size_t first = 0; first < vertices.size(); first += vertices[first].word)
        add_triangles(triangles, first, first + vertices[first].word - 1);
    outline.triangles = std::move(triangles);
}
