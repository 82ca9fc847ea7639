// A point light, or a spot light with a cone. Whoever changes one calls mark_changed.

#pragma once

#include <cstdint>
#include <optional>

#include "j3/scene/frame_anchor.h"

struct J3ShadowMap;

struct J3Light : J3ObjectHeader {
    static constexpr VFIXED kAllRound = 360 * kFixedOne;
    static constexpr VECTOR3 kFirstDirection = {0, 0, -kFixedOne};

    using J3ObjectHeader::J3ObjectHeader;

    FrameAnchor place;
    FrameAnchor target;  // a spot follows it, if it has a frame; lights of scripts have none

    VECTOR4 ambient = kOpaqueWhite, diffuse = kOpaqueWhite, specular = kOpaqueWhite;
    VFIXED intensity = kFixedOne;
    bool is_activated = true;

    bool is_spot = false;
    VFIXED cutoff = kAllRound;  // the whole width of the cone, in degrees
    VFIXED exponent = 0;
    VECTOR3 direction = kFirstDirection;
    VECTOR3 way_to_target = kFirstDirection;  // when the direction was last taken from it

    Shared<J3ShadowMap> shadow_map;
};

// A white point light without a frame.
Shared<J3Light> J3_CreateLight(J3Context& context);

// The copy has no shadow map.
Shared<J3Light> J3_CopyLight(const J3Light& original, const std::optional<J3Name>& name = {});

inline void J3_SetLightName(J3Light& light, const J3Name& name) { light.name = name; }

// Gives the light a frame of its own.
inline void J3_SetLightFrame(J3Light& light, Owned<J3Frame> frame)
{
    light.place.own(std::move(frame));
}

// Adds to the offset from its frame.
inline void J3_SetLightTranslate(J3Light& light, const VECTOR3& way)
{
    J3_VECTOR3_Add2(light.place.offset, way);
}

// In the world.
inline VECTOR3 J3_GetLightPos(const J3Light& light) { return light.place.position(); }

// Colours go in as channels.
inline void J3_SetLightAmbient(J3Light& light, const VECTOR4& colour) { light.ambient = colour; }
inline void J3_SetLightDiffuse(J3Light& light, const VECTOR4& colour) { light.diffuse = colour; }
inline void J3_SetLightSpecular(J3Light& light, const VECTOR4& colour) { light.specular = colour; }

inline VFIXED J3_GetLightIntensity(const J3Light& light) { return light.intensity; }

void J3_SetLightToPoint(J3Light& light);

// Aims it at a point of the world. It keeps that direction when it moves.
void J3_SetLightToSpot(J3Light& light, const VECTOR3& aim, VFIXED exponent, VFIXED cutoff);

// Turns a light that has a target towards it.
void J3_UpdateLightTargetPos(J3Light& light);

// ---- The player calls none of this

inline const J3Name& J3_GetLightName(const J3Light& light) { return light.name; }

// Gives the target a frame of its own.
inline void J3_SetLightTargetFrame(J3Light& light, Owned<J3Frame> frame)
{
    light.target.own(std::move(frame));
}

// Sets the offset from its frame; a light that never had one stays where it is.
void J3_SetLightPos(J3Light& light, VFIXED x, VFIXED y, VFIXED z);

// Colours come out as 0xAARRGGBB.
inline uint32_t J3_GetLightAmbient(const J3Light& light) { return argb_of_colour(light.ambient); }
inline uint32_t J3_GetLightDiffuse(const J3Light& light) { return argb_of_colour(light.diffuse); }
inline uint32_t J3_GetLightSpecular(const J3Light& light) { return argb_of_colour(light.specular); }

inline void J3_SetLightIntensity(J3Light& light, VFIXED intensity) { light.intensity = intensity; }
