// Walks over a path's segments and hands on simpler ones: absolute, and without horizontal and
// vertical lines.

#pragma once

#include <cstdint>

#include "vg/path/path.h"

struct PathSegment {
    VGPathSegment type;  // never VG_HLINE_TO, VG_VLINE_TO or a relative one
    ZVGIntVector2 from = {};
    ZVGIntVector2 control[2] = {};       // as many as the type takes
    ZVGIntVector2 to = {};               // of a closing segment, where the subpath began
    int32_t radius_x = 0, radius_y = 0;  // arcs only; never negative
    int32_t rotation = 0;                // degrees, 16.16
};

enum SegmentWalkFlags : uint32_t {
    // Smooth curves get the control point that they leave out, and become plain ones.
    kWriteOutSmooth = 1,

    // Each subpath begins with one VG_MOVE_TO, also where the path left it out, and draws
    // something; what closes no subpath is dropped.
    kTidySubpaths = 2,
};

using ZVGSegmentCallback = void (*)(void* data, const PathSegment& segment);

void zvgProcessPathData(const ZVGPath& path, uint32_t flags, ZVGSegmentCallback callback,
                        void* data);

// A command's type without the bits that tell more.
VGPathSegment segment_type(uint8_t command);

// How many coordinates its type takes; -1 for a command that is no segment.
int32_t coordinate_count(uint8_t command);

// The same for a run of commands.
int64_t zvgCoordCountForData(int32_t segment_count, const uint8_t* segments);
