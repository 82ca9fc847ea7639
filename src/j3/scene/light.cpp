#include "j3/scene/light.h"

Shared<J3Light> J3_CreateLight(J3Context& context) { return make_shared_value<J3Light>(context); }

Shared<J3Light> J3_CopyLight(const J3Light& original, const std::optional<J3Name>& name)
{
    auto copy = make_shared_value<J3Light>(original);
    if (name) copy->name = *name;
    copy->shadow_map = nullptr;
    return copy;
}

void J3_SetLightToPoint(J3Light& light)
{
    light.is_spot = false;
    light.cutoff = J3Light::kAllRound;
    light.exponent = 0;
    light.direction = J3Light::kFirstDirection;
}

void J3_SetLightToSpot(J3Light& light, const VECTOR3& aim, VFIXED exponent, VFIXED cutoff)
{
    light.is_spot = true;
    light.cutoff = cutoff;
    light.exponent = exponent;
    J3_VECTOR3_Subtract(light.direction, aim, J3_GetLightPos(light));
    J3_VECTOR3_Normalize(light.direction);
}

void J3_UpdateLightTargetPos(J3Light& light)
{
    if (!light.target.has_had_frame()) return;
    VECTOR3 way;
    J3_VECTOR3_Subtract(way, light.target.origin(), J3_GetLightPos(light));
    if (way == light.way_to_target) return;
    light.way_to_target = way;
    J3_VECTOR3_Normalize2(light.direction, way);
}

void J3_SetLightPos(J3Light& light, VFIXED x, VFIXED y, VFIXED z)
{
    if (light.place.has_had_frame()) light.place.offset = {x, y, z};
}
