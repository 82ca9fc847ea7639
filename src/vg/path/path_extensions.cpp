// Paths made of the flattened outlines of others, as shapes and texts are put together.

#include "vg/context.h"
#include "vg/path/path.h"
#include "vg/path/segment_walker.h"

namespace {

// The path's outline, with room for more vertices. It has no other owner, so it may change.
Outline& outline_to_extend(ZVGPath& path, size_t additional)
{
    if (path.own_outline.owner_count() != 1) {
        const Outline& old = path.outline();
        auto own = make_shared_value<Outline>();
        own->vertices.reserve(old.vertices.size() + additional);
        own->vertices = old.vertices;
        own->box = old.box;
        path.own_outline = std::move(own);
    }
    make_room(path.own_outline->vertices, additional);
    return *path.own_outline;
}

// The outlines of two paths. They may be the same.
template <class Map>
void append_vertices(ZVGPath& destination, const ZVGPath& source, Map map)
{
    const Shared<Outline> from = source.own_outline;
    Outline& to = outline_to_extend(destination, from->vertices.size());
    const size_t old_count = to.vertices.size();
    for (const ZVGIntVertex& vertex : from->vertices) {
        const ZVGIntVector2 point = map(vertex.point());
        to.vertices.push_back({point.x, point.y, vertex.word});
    }
    update_outline(to, old_count);
}

}  // namespace

void ovgCopyPathZKI(VGHandle destination, VGHandle source)
{
    in_context([&](VGContext& context) {
        const ZVGPath* const from = find_object<ZVGPath>(context, source);
        ZVGPath* const to = from ? find_object<ZVGPath>(context, destination) : nullptr;
        if (!to) return;
        if (!to->own_outline) {
            to->own_outline = from->own_outline;
        } else if (from->own_outline) {
            append_vertices(*to, *from, [](ZVGIntVector2 point) { return point; });
        }
        to->bounds = from->bounds;
    });
}

void ovgSimpleTransformPathZKI(VGHandle destination, VGHandle source)
{
    in_context([&](VGContext& context) {
        const ZVGPath* const from = find_object<ZVGPath>(context, source);
        ZVGPath* const to = from ? find_object<ZVGPath>(context, destination) : nullptr;
        if (!to || !from->own_outline) return;
        const FixedMatrix matrix = zvgMatrixToFixed(context.path_user_to_surface);
        append_vertices(*to, *from,
                        [&matrix](ZVGIntVector2 point) { return transform_point(matrix, point); });
        to->bounds = united(to->bounds, to->own_outline->box);
    });
}

bool is_upright_rectangle(VGHandle handle)
{
    return in_context([&](VGContext& context) {
        const ZVGPath* const path = find_object<ZVGPath>(context, handle);
        if (!path || !path->outline().is_convex) return false;

        // What turns one way with none but upright sides can only be its own box.
        const Vector<ZVGIntVertex>& vertices = path->outline().vertices;
        const ZVGIntVertex* before = &vertices.back();
        for (const ZVGIntVertex& vertex : vertices) {
            if (vertex.x != before->x && vertex.y != before->y) return false;
            before = &vertex;
        }
        return true;
    });
}

namespace {

FixedBox moved(const FixedBox& box, ZVGIntVector2 distance)
{
    const ZVGIntVector2 first = ZVGIntVector2{box.min_x, box.min_y} + distance;
    const ZVGIntVector2 last = ZVGIntVector2{box.max_x, box.max_y} + distance;
    return {first.x, first.y, last.x, last.y};
}

// Moves the coordinates of one absolute segment.
void move_segment(VGPathSegment type, std::span<int32_t> coordinates, ZVGIntVector2 distance)
{
    if (type == VG_HLINE_TO) {
        coordinates[0] = saturate<int32_t>(int64_t{coordinates[0]} + distance.x);
    } else if (type == VG_VLINE_TO) {
        coordinates[0] = saturate<int32_t>(int64_t{coordinates[0]} + distance.y);
    } else {
        // Of an arc only the end is a place.
        for (size_t i = type >= VG_SCCWARC_TO ? 3 : 0; i < coordinates.size(); i += 2) {
            const auto point = ZVGIntVector2{coordinates[i], coordinates[i + 1]} + distance;
            coordinates[i] = point.x;
            coordinates[i + 1] = point.y;
        }
    }
}

}  // namespace

void vgUpdateTranslateZKI(VGHandle handle, int32_t dx, int32_t dy)
{
    in_context([&](VGContext& context) {
        ZVGPath* const path = find_object<ZVGPath>(context, handle);
        if (!path) return;
        const ZVGIntVector2 distance = {saturate<int32_t>(int64_t{dx} * 4096),
                                        saturate<int32_t>(int64_t{dy} * 4096)};
        if (path->own_outline) {
            Outline& outline = outline_to_extend(*path, 0);
            for (ZVGIntVertex& vertex : outline.vertices) {
                const ZVGIntVector2 point = vertex.point() + distance;
                vertex = {point.x, point.y, vertex.word};
            }
            update_outline(outline, 0);
        }
        path->bounds = moved(path->bounds, distance);

        size_t next = 0;
        for (const uint8_t command : path->segments) {
            const auto count = size_t(coordinate_count(command));
            const std::span coordinates = std::span(path->coordinates).subspan(next, count);
            if (!(command & VG_RELATIVE))
                move_segment(segment_type(command), coordinates, distance);
            next += count;
        }
    });
}
