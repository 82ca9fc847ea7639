// The methods that Camera3D and Light3D have in common. Both stand at an anchor: scripts set the
// offset from its frame, and read that or the place in the world.

#pragma once

#include "j3/scene/frame_anchor.h"
#include "j3script/objects/class_parts.h"

template <class Object, FrameAnchor Object::*anchor>
struct AnchorMethods {
    static void set_offset(Object& object, CallArguments& arguments)
    {
        change(object, (object.*anchor).offset, arguments.vector());
    }

    template <Axis axis>
    static void set_offset_along(Object& object, CallArguments& arguments)
    {
        const VFIXED value = arguments.fixed();
        if (!arguments.has_ended()) change(object, (object.*anchor).offset.*axis, value);
    }

    template <Axis axis>
    static double get_offset(Object& object, CallArguments&)
    {
        return convert_fixed_to_double((object.*anchor).offset.*axis);
    }

    template <Axis axis>
    static double get_position(Object& object, CallArguments&)
    {
        return convert_fixed_to_double((object.*anchor).position().*axis);
    }

    static constexpr ClassMethod kMethods[] = {
        method_3d<set_offset>("setLocalPos"),
        method_3d<set_offset_along<&VECTOR3::x>>("setLocalPosX"),
        method_3d<set_offset_along<&VECTOR3::y>>("setLocalPosY"),
        method_3d<set_offset_along<&VECTOR3::z>>("setLocalPosZ"),
        method_3d<get_offset<&VECTOR3::x>>("getLocalX"),
        method_3d<get_offset<&VECTOR3::y>>("getLocalY"),
        method_3d<get_offset<&VECTOR3::z>>("getLocalZ"),
        method_3d<get_position<&VECTOR3::x>>("getX"),
        method_3d<get_position<&VECTOR3::y>>("getY"),
        method_3d<get_position<&VECTOR3::z>>("getZ"),
    };
};
