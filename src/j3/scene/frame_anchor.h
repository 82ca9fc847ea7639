// A point that a frame carries about: the place of the frame, plus an offset. Cameras and lights
// have one where they stand and one that they aim at.
//
// The frame is the anchor's own, or it is in a model, which the anchor then keeps alive. If the
// model loses that frame, the point stays where it was seen last, until there is one of that name
// again.

#pragma once

#include "j3/scene/model.h"

class FrameAnchor {
public:
    FrameAnchor() = default;

    // The copy follows the same frame of a model, or a copy of an own one.
    FrameAnchor(const FrameAnchor& original);

    void own(Owned<J3Frame> frame);
    void follow(J3Frame& frame_of_model);

    // Follows the frame called `frame_name`. When no model has one, the anchor loses that name and
    // gets a frame of its own.
    void find_in(const ObjectList<J3Model>& models);

    // Gives it a frame of its own unless it has had one.
    void ensure_frame();

    J3Frame* frame() const { return frame_.get(); }
    bool has_had_frame() const { return own_frame_ || model_; }

    // The place of the frame, (0, 0, 0) before it has one; the point itself.
    VECTOR3 origin() const;
    VECTOR3 position() const;

    void move_to(const VECTOR3& point) { J3_VECTOR3_Subtract(offset, point, origin()); }

    VECTOR3 offset;
    J3Name frame_name;  // as files have it; empty for a frame of its own

private:
    Owned<J3Frame> own_frame_;
    Shared<J3Model> model_;
    mutable Link<J3Frame> frame_;
    mutable VECTOR3 last_origin_;
};
