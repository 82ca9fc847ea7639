// A path is a shape's outline as callers give it: segments with their coordinates.
//
// After every change the segments are flattened at once, so that a draw only reads vertices.
// Vertices can also be copied from other paths; they last until the path's own segments change.
//
// The public functions for paths are in path.cpp, path_extensions.cpp and path_transform.cpp.

#pragma once

#include <cstdint>
#include <span>

#include "base/memory.h"
#include "vg/path/outline.h"

struct VGContext;

struct ZVGPath {
    VGPathDatatype datatype = VG_PATH_DATATYPE_F;
    float scale = 1;  // scale and bias are reported but never applied
    float bias = 0;
    uint32_t capabilities = VG_PATH_CAPABILITY_ALL;

    Vector<uint8_t> segments;     // a command each, as it was given
    Vector<int32_t> coordinates;  // 16.16, as many as the commands take
    Shared<Outline> own_outline;  // none while there are no vertices; may be shared with copies

    // What ovgPathBounds reports and gradients are fitted to. It may be wider than the outline's
    // own box: that of a path made of transformed ones always holds the origin.
    FixedBox bounds;

    // What to draw; an empty outline for a path without vertices.
    Outline& outline() const;
};

// The path behind a handle if it allows all of `capabilities`; else null, after recording why not.
ZVGPath* find_path(VGContext& context, VGHandle handle, uint32_t capabilities);

// Adds segments that are normalised or stored already, and flattens the path. All or nothing: when
// memory ends the path is as before.
void append_segments(ZVGPath& path, std::span<const uint8_t> segments,
                     std::span<const int32_t> coordinates);
