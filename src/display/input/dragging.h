// One clip at a time follows the pointer, in whole pixels, and learns what it is dropped on.

#pragma once

#include <optional>

#include "base/rectangles.h"

struct Actor;
struct VgI;

// With `lock_centre` the clip's origin jumps to the pointer; else the clip is held where the
// pointer is now. The origin stays within `constraint`, which is in the pixels of the clip's
// parent.
void q5_vgStartDrag(VgI& vgi, Actor& clip, bool lock_centre, std::optional<vrect> constraint);

// Moves the dragged clip, if there is one, to the pointer.
void q5_eventProcess_MouseEvent_Dragging(VgI& vgi);

// Gives the dragged clip its `_droptarget`: the clip of the topmost other shape under the pointer.
void q5_eventProcess_Util_SetDropTarget(VgI& vgi);

void q5_vgStopDrag(VgI& vgi);

// The rectangle between two opposite corners.
vrect rectangle_between(vpoint a, vpoint b);
