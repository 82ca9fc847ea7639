/*
 * Ties a point to a frame, as the frame's origin plus an offset. The frame is either owned by the
 * anchor or followed in a model, and own and follow each drop the other kind.
 */
#include "j3/scene/frame_anchor.h"

FrameAnchor::FrameAnchor(const FrameAnchor& original)
    : offset(original.offset),
      frame_name(original.frame_name),
      model_(original.model_),
      frame_(original.frame_),
      last_origin_(original.origin())
{
    // Otherwise the copy would point at the frame that the original owns.
    if (original.own_frame_) own(J3_CopyFrame(*original.own_frame_, false));
}

void FrameAnchor::own(Owned<J3Frame> frame)
{
    frame_name = {};
    frame_ = frame.get();
    own_frame_ = std::move(frame);
    model_ = nullptr;
}

void FrameAnchor::follow(J3Frame& frame_of_model)
{
    frame_name = frame_of_model.name;
    frame_ = &frame_of_model;
    last_origin_ = J3_GetCombinedPos(frame_of_model);
    model_ = Shared<J3Model>::of(frame_of_model.model.get());
    own_frame_ = nullptr;
}

void FrameAnchor::find_in(const ObjectList<J3Model>& models)
{
    // An empty name stands for a frame of its own, not for the first frame without a name.
    J3Frame* const found = frame_name.empty() ? nullptr : J3_FindFrameInObjects(models, frame_name);
    if (found) {
        follow(*found);
    } else {
        own(J3_CreateFrame());
    }
}

void FrameAnchor::ensure_frame()
{
    if (!has_had_frame()) own(J3_CreateFrame());
}

// A missing frame is looked up again by name in its model. If none turns up, the last known origin
// still answers.
VECTOR3 FrameAnchor::origin() const
{
    if (!frame_ && model_) frame_ = find_frame(*model_, frame_name);
    if (frame_) last_origin_ = J3_GetCombinedPos(*frame_);
    return last_origin_;
}

VECTOR3 FrameAnchor::position() const
{
    VECTOR3 point;
    J3_VECTOR3_Add(point, origin(), offset);
    return point;
}
