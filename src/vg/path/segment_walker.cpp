/*
 * Steps through a path's commands and coordinates together and hands each segment to a callback as
 * absolute points. The walk carries the current point, the start of the subpath and the last
 * control point from one segment to the next, so segments can only be read in order, from the
 * first. Two flags add work on top: writing out smooth curves, and mending or dropping stray moves
 * and closings. The counting functions use the same type numbers, to tell how many coordinates a
 * run of commands needs.
 */
#include "vg/path/segment_walker.h"

#include <cstdlib>
#include <iterator>

namespace {

// Commands have more bits than these; nothing reads the rest.
constexpr uint8_t kTypeBits = 0x1E;

// By type / 2.
constexpr int8_t kCoordinateCounts[] = {0, 2, 2, 1, 1, 4, 6, 2, 4, 5, 5, 5, 5};
// Only the points that stand in the coordinates: a smooth cubic has 1, a smooth quadratic 0, since
// their first one is implied.
constexpr int8_t kControlPoints[] = {0, 0, 0, 0, 0, 1, 2, 0, 1, 0, 0, 0, 0};

// `point` seen from the other side of `middle`.
ZVGIntVector2 reflected(ZVGIntVector2 point, ZVGIntVector2 middle)
{
    // In 64 bits, as doubling a large coordinate would overflow 32. Point 10 about middle 30 gives
    // 50.
    return {saturate<int32_t>(2 * int64_t{middle.x} - point.x),
            saturate<int32_t>(2 * int64_t{middle.y} - point.y)};
}

class SegmentWalk {
public:
    SegmentWalk(const ZVGPath& path, uint32_t flags, ZVGSegmentCallback callback, void* data)
        : path_(path), flags_(flags), callback_(callback), data_(data)
    {
    }

    void run()
    {
        for (size_t i = 0; i < path_.segments.size(); ++i) {
            const PathSegment segment = read(path_.segments[i]);
            // Dropped segments have been read all the same, because their coordinates must be
            // consumed and the current point must move.
            if (!(flags_ & kTidySubpaths) || tidy(segment, i)) callback_(data_, segment);
        }
    }

private:
    // The next segment, made absolute. The walk goes on from its end.
    PathSegment read(uint8_t command)
    {
        const ZVGIntVector2 origin = command & VG_RELATIVE ? current_ : ZVGIntVector2{};
        PathSegment segment = {.type = segment_type(command), .from = current_};
        // The table is not range-checked here, so the path may hold only commands for which
        // coordinate_count is not -1.
        const int controls = kControlPoints[segment.type / 2];
        switch (segment.type) {
            case VG_CLOSE_PATH:
                segment.to = subpath_start_;
                break;
            case VG_HLINE_TO:
                segment.type = VG_LINE_TO;
                segment.to = {(origin + ZVGIntVector2{take(), 0}).x, current_.y};
                break;
            case VG_VLINE_TO:
                segment.type = VG_LINE_TO;
                segment.to = {current_.x, (origin + ZVGIntVector2{0, take()}).y};
                break;
            default:
                // Arcs have the highest types. Their radii and rotation come before the end point
                // and are never relative.
                if (segment.type >= VG_SCCWARC_TO) read_ellipse(segment);
                for (int i = 0; i < controls; ++i) segment.control[i] = origin + take_point();
                segment.to = origin + take_point();
        }

        // Needs the reflection point and the current point as the previous segment left them, so
        // it comes before both change.
        const ZVGIntVector2 implied = reflected(reflection_, current_);
        if (controls > 0) {
            reflection_ = segment.control[controls - 1];
        } else {
            // A smooth quadratic passes its implied point on, so that a chain keeps swinging:
            // control (10, 20) and end (20, 0) imply (30, -20), and after an end at (40, 0) comes
            // (50, 20).
            reflection_ = segment.type == VG_SQUAD_TO ? implied : segment.to;
        }
        if (flags_ & kWriteOutSmooth) write_out(segment, implied);
        if (segment.type == VG_MOVE_TO) subpath_start_ = segment.to;
        current_ = segment.to;
        return segment;
    }

    void read_ellipse(PathSegment& arc)
    {
        // Widened first, since the lowest 32-bit value has no positive counterpart.
        arc.radius_x = saturate<int32_t>(std::abs(int64_t{take()}));
        arc.radius_y = saturate<int32_t>(std::abs(int64_t{take()}));
        arc.rotation = take();
    }

    static void write_out(PathSegment& segment, ZVGIntVector2 implied)
    {
        if (segment.type != VG_SQUAD_TO && segment.type != VG_SCUBIC_TO) return;
        segment.type = segment.type == VG_SQUAD_TO ? VG_QUAD_TO : VG_CUBIC_TO;
        // The point that was read is the second one of a cubic, so it makes room for the implied
        // one.
        segment.control[1] = segment.control[0];
        segment.control[0] = implied;
    }

    // Whether the segment is to be handed on; starts a subpath for it when none is open.
    bool tidy(const PathSegment& segment, size_t index)
    {
        if (segment.type == VG_CLOSE_PATH) {
            const bool was_open = is_open_;
            is_open_ = false;
            return was_open;
        }
        if (segment.type == VG_MOVE_TO) {
            // Of several moves in a row only the last is kept, and none at the end of the path.
            const bool draws = index + 1 < path_.segments.size() &&
                               segment_type(path_.segments[index + 1]) != VG_MOVE_TO;
            is_open_ = draws;
            return draws;
        }
        if (!is_open_) {
            // After a closing segment this is the point where the closed subpath began.
            callback_(data_, {.type = VG_MOVE_TO, .from = segment.from, .to = segment.from});
            is_open_ = true;
        }
        return true;
    }

    int32_t take() { return path_.coordinates[next_coordinate_++]; }
    ZVGIntVector2 take_point()
    {
        const int32_t x = take();
        return {x, take()};
    }

    const ZVGPath& path_;
    const uint32_t flags_;
    const ZVGSegmentCallback callback_;
    void* const data_;

    size_t next_coordinate_ = 0;
    ZVGIntVector2 current_, subpath_start_;
    ZVGIntVector2 reflection_;  // the last control point, or where the last segment ended
    bool is_open_ = false;
};

}  // namespace

void zvgProcessPathData(const ZVGPath& path, uint32_t flags, ZVGSegmentCallback callback,
                        void* data)
{
    SegmentWalk(path, flags, callback, data).run();
}

VGPathSegment segment_type(uint8_t command) { return VGPathSegment(command & kTypeBits); }

int32_t coordinate_count(uint8_t command)
{
    const size_t index = segment_type(command) / 2;
    // Types 13 to 15 fit the mask but not the table.
    return index < std::size(kCoordinateCounts) ? kCoordinateCounts[index] : -1;
}

int64_t zvgCoordCountForData(int32_t segment_count, const uint8_t* segments)
{
    int64_t total = 0;
    for (int32_t i = 0; i < segment_count; ++i) {
        const int32_t count = coordinate_count(segments[i]);
        if (count < 0) return -1;
        total += count;
    }
    return total;
}
