#include "vg/path/path.h"

#include <algorithm>
#include <cstring>

#include "vg/context.h"
#include "vg/image/image.h"
#include "vg/path/flattener.h"
#include "vg/path/segment_walker.h"

namespace {

// `data` may lie at any address.
template <class Coordinate>
Coordinate value_at(const void* data, size_t index)
{
    Coordinate value;
    std::memcpy(&value, static_cast<const uint8_t*>(data) + index * sizeof(value), sizeof(value));
    return value;
}

// 16.16 from whole numbers of a smaller unit.
template <class Coordinate, int shift>
int32_t integer_coordinate(const void* data, size_t index)
{
    return saturate<int32_t>(int64_t{value_at<Coordinate>(data, index)} << shift);
}

int32_t float_coordinate(const void* data, size_t index)
{
    return float_to_fixed(value_at<float>(data, index));
}

using CoordinateReader = int32_t (*)(const void* data, size_t index);

// By datatype.
constexpr CoordinateReader kCoordinateReaders[] = {
    integer_coordinate<int8_t, 0>, integer_coordinate<int16_t, 12>, integer_coordinate<int32_t, 11>,
    float_coordinate};

Vector<int32_t> read_coordinates(VGPathDatatype datatype, const void* data, size_t count)
{
    Vector<int32_t> coordinates(count);
    const CoordinateReader read = kCoordinateReaders[datatype];
    for (size_t i = 0; i < count; ++i) coordinates[i] = read(data, i);
    return coordinates;
}

// Makes the outline anew from the segments.
void flatten(ZVGPath& path)
{
    Vector<ZVGIntVertex> vertices = zvgFlattenPath(path);
    if (vertices.empty()) {
        path.own_outline = nullptr;
        path.bounds = {};
        return;
    }
    if (path.own_outline.owner_count() != 1) path.own_outline = make_shared_value<Outline>();
    path.own_outline->vertices = std::move(vertices);
    update_outline(*path.own_outline, 0);
    path.bounds = path.own_outline->box;
}

}  // namespace

Outline& ZVGPath::outline() const
{
    static Outline nothing;
    return own_outline ? *own_outline : nothing;
}

ZVGPath* find_path(VGContext& context, VGHandle handle, uint32_t capabilities)
{
    ZVGPath* const path = find_object<ZVGPath>(context, handle);
    if (!path || (path->capabilities & capabilities) == capabilities) return path;
    zvgSetError(context, VG_PATH_CAPABILITY_ERROR);
    return nullptr;
}

void append_segments(ZVGPath& path, std::span<const uint8_t> segments,
                     std::span<const int32_t> coordinates)
{
    const size_t old_segments = path.segments.size(), old_coordinates = path.coordinates.size();
    make_room(path.segments, segments.size());
    make_room(path.coordinates, coordinates.size());
    path.segments.insert(path.segments.end(), segments.begin(), segments.end());
    path.coordinates.insert(path.coordinates.end(), coordinates.begin(), coordinates.end());
    try {
        flatten(path);
    } catch (const std::bad_alloc&) {
        path.segments.resize(old_segments);
        path.coordinates.resize(old_coordinates);
        throw;
    }
}

VGHandle ovgCreatePath(int32_t format, int32_t datatype, float scale, float bias, int32_t, int32_t,
                       uint32_t capabilities)
{
    return in_context([&](VGContext& context) -> VGHandle {
        if (format != VG_PATH_FORMAT_STANDARD) {
            zvgSetError(context, VG_UNSUPPORTED_PATH_FORMAT_ERROR);
            return 0;
        }
        if (datatype < VG_PATH_DATATYPE_S_8 || datatype > VG_PATH_DATATYPE_F || scale == 0) {
            zvgSetError(context, VG_ILLEGAL_ARGUMENT_ERROR);
            return 0;
        }
        auto path = make_owned<ZVGPath>();
        path->datatype = VGPathDatatype(datatype);
        path->scale = scale;
        path->bias = bias;
        path->capabilities = capabilities & VG_PATH_CAPABILITY_ALL;
        return context.handles.add(std::move(path));
    });
}

void ovgDestroyPath(VGHandle path)
{
    in_context([&](VGContext& context) {
        if (find_object<ZVGPath>(context, path)) context.handles.remove(path);
    });
}

void ovgAppendPathData(VGHandle handle, int32_t segment_count, const uint8_t* segments,
                       const void* coordinates)
{
    in_context([&](VGContext& context) {
        ZVGPath* const path = find_path(context, handle, VG_PATH_CAPABILITY_APPEND_TO);
        if (!path) return;
        const bool has_data = segments && coordinates && segment_count > 0;
        const int64_t count = has_data ? zvgCoordCountForData(segment_count, segments) : -1;
        if (count < 0) {
            zvgSetError(context, VG_ILLEGAL_ARGUMENT_ERROR);
            return;
        }
        append_segments(*path, {segments, size_t(segment_count)},
                        read_coordinates(path->datatype, coordinates, size_t(count)));
    });
}

namespace {

// Where ovgPathBounds and its like write.
struct BoundsOutput {
    float *min_x, *min_y, *width, *height;

    bool is_complete() const { return min_x && min_y && width && height; }
    void write(double left, double bottom, double right, double top) const
    {
        *min_x = float(left);
        *min_y = float(bottom);
        *width = float(right - left);
        *height = float(top - bottom);
    }
};

// The path to measure, or null after recording why not.
const ZVGPath* find_measured(VGContext& context, VGHandle handle, uint32_t capability,
                             const BoundsOutput& output)
{
    const ZVGPath* const path = find_path(context, handle, capability);
    if (!path || output.is_complete()) return path;
    zvgSetError(context, VG_ILLEGAL_ARGUMENT_ERROR);
    return nullptr;
}

double units(int32_t fixed) { return double(fixed) / kFixedOne; }

}  // namespace

void ovgPathBounds(VGHandle handle, float* min_x, float* min_y, float* width, float* height)
{
    in_context([&](VGContext& context) {
        const BoundsOutput output = {min_x, min_y, width, height};
        const ZVGPath* const path =
            find_measured(context, handle, VG_PATH_CAPABILITY_PATH_BOUNDS, output);
        if (!path) return;
        const FixedBox& box = path->bounds;
        output.write(units(box.min_x), units(box.min_y), units(box.max_x), units(box.max_y));
    });
}

void ovgClearPath(VGHandle handle, uint32_t capabilities)
{
    in_context([&](VGContext& context) {
        ZVGPath* const path = find_object<ZVGPath>(context, handle);
        if (!path) return;
        path->segments = {};
        path->coordinates = {};
        path->own_outline = nullptr;
        path->capabilities = capabilities & VG_PATH_CAPABILITY_ALL;
    });
}

uint32_t ovgGetPathCapabilities(VGHandle handle)
{
    return in_context([&](VGContext& context) {
        const ZVGPath* const path = find_object<ZVGPath>(context, handle);
        return path ? path->capabilities : 0;
    });
}

void ovgRemovePathCapabilities(VGHandle handle, uint32_t capabilities)
{
    in_context([&](VGContext& context) {
        if (ZVGPath* const path = find_object<ZVGPath>(context, handle))
            path->capabilities &= ~capabilities;
    });
}

void ovgModifyPathCoords(VGHandle handle, int32_t start_segment, int32_t segment_count,
                         const void* coordinates)
{
    in_context([&](VGContext& context) {
        ZVGPath* const path = find_path(context, handle, VG_PATH_CAPABILITY_MODIFY);
        if (!path) return;
        if (!coordinates || start_segment < 0 || segment_count < 1 ||
            int64_t{start_segment} + segment_count > int64_t(path->segments.size())) {
            zvgSetError(context, VG_ILLEGAL_ARGUMENT_ERROR);
            return;
        }
        const uint8_t* const segments = path->segments.data();
        const auto first = zvgCoordCountForData(start_segment, segments);
        const auto count = zvgCoordCountForData(segment_count, segments + start_segment);

        // The values change places, so that they can go back when memory ends.
        Vector<int32_t> others = read_coordinates(path->datatype, coordinates, size_t(count));
        const auto exchange = [&] {
            std::ranges::swap_ranges(others, std::span(path->coordinates).subspan(size_t(first)));
        };
        exchange();
        try {
            flatten(*path);
        } catch (const std::bad_alloc&) {
            exchange();
            throw;
        }
    });
}

void ovgAppendPath(VGHandle destination, VGHandle source)
{
    in_context([&](VGContext& context) {
        const ZVGPath* const from = find_path(context, source, VG_PATH_CAPABILITY_APPEND_FROM);
        ZVGPath* const to =
            from ? find_path(context, destination, VG_PATH_CAPABILITY_APPEND_TO) : nullptr;
        if (!to) return;
        // Copies, because a path may be appended to itself.
        const auto segments = from->segments;
        const auto coordinates = from->coordinates;
        append_segments(*to, segments, coordinates);
    });
}

void ovgPathTransformedBounds(VGHandle handle, float* min_x, float* min_y, float* width,
                              float* height)
{
    in_context([&](VGContext& context) {
        const BoundsOutput output = {min_x, min_y, width, height};
        const ZVGPath* const path =
            find_measured(context, handle, VG_PATH_CAPABILITY_PATH_TRANSFORMED_BOUNDS, output);
        if (!path) return;

        const ZVGMatrix3x3& m = context.path_user_to_surface;
        const FixedBox& box = path->bounds;
        // The ends of a x + b y + c over the box.
        const auto span = [&box](double a, double b, double c) {
            const auto x = std::minmax({a * units(box.min_x), a * units(box.max_x)});
            const auto y = std::minmax({b * units(box.min_y), b * units(box.max_y)});
            return std::pair(x.first + y.first + c, x.second + y.second + c);
        };
        const auto [left, right] = span(m[0], m[1], m[2]);
        const auto [bottom, top] = span(m[3], m[4], m[5]);
        output.write(left, bottom, right, top);
    });
}

float ovgPathLength(VGHandle, int32_t, int32_t) { return 0; }

void ovgPointAlongPath(VGHandle, int32_t, int32_t, float, float*, float*, float*, float*) {}
