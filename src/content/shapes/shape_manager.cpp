#include "content/shapes/shape_manager.h"

#include "kernel/log.h"

void PathBuilder::move_to(vspoint point) { add(VG_MOVE_TO, {point}); }
void PathBuilder::line_to(vspoint point) { add(VG_LINE_TO, {point}); }
void PathBuilder::quad_to(vspoint control, vspoint end) { add(VG_QUAD_TO, {control, end}); }
void PathBuilder::close() { add(VG_CLOSE_PATH, {}); }

void PathBuilder::add_curves(std::span<const CurveRecord> curves)
{
    const CurveRecord* before = nullptr;
    for (const CurveRecord& curve : curves) {
        if (!before || before->end != curve.start) move_to(curve.start);
        if (curve.is_straight) {
            line_to(curve.end);
        } else {
            quad_to(curve.control, curve.end);
        }
        before = &curve;
    }
}

void PathBuilder::add(uint8_t segment, std::initializer_list<vspoint> points)
{
    // Drawings of scripts go on after a failed allocation, so no segment may lack its points.
    const size_t needed = coordinates_.size() + 2 * points.size();
    if (needed > coordinates_.capacity()) coordinates_.reserve(2 * needed);
    segments_.push_back(segment);
    for (const vspoint point : points) {
        coordinates_.push_back(point.x);
        coordinates_.push_back(point.y);
    }
}

Shared<VectorPath> PathBuilder::build()
{
    VectorPath path = make_vector_path();
    if (path) {
        ovgAppendPathData(path.get(), int32_t(segments_.size()), segments_.data(),
                          coordinates_.data());
    }
    segments_.clear();
    coordinates_.clear();
    if (!vector_library_agreed() || !path) return nullptr;
    return make_shared_value<VectorPath>(std::move(path));
}

VectorPath make_vector_path()
{
    constexpr float scale = 0.0625f;
    ovgGetError();  // whoever left one
    return VectorPath(ovgCreatePath(VG_PATH_FORMAT_STANDARD, VG_PATH_DATATYPE_S_32, scale, 0, 0, 0,
                                    VG_PATH_CAPABILITY_ALL));
}

bool vector_library_agreed()
{
    const VGErrorCode error = ovgGetError();
    if (error == VG_NO_ERROR) return true;
    if (error == VG_OUT_OF_MEMORY_ERROR) throw std::bad_alloc();
    log_line(LogLevel::warning, kLogTag,
             "A shape or picture is left out: vector graphics error 0x%x", unsigned(error));
    return false;
}
