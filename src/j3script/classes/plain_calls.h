// What can be done to 3D objects besides the methods of their classes.
//
// The player calls none of this.

#pragma once

#include "j3/files/scene_reader.h"
#include "j3/render/effector.h"
#include "j3/render/particle_system.h"
#include "j3script/objects/class_parts.h"

// Of an object of any class.
inline void J3i_SetName(J3ObjectHeader& object, const J3Name& name) { object.name = name; }

inline bool J3i_Light3D_IsActivate(const J3Light& light) { return light.is_activated; }

inline bool J3i_Channel3D_LoadFile(J3Channel& channel, std::string_view path)
{
    return J3_LoadChannelFromFile(channel, path);
}

inline void J3i_Particle3D_SetRotation(J3ParticleSys& system, Axis axis, VFIXED degrees)
{
    system.rotation.*axis = degrees;
}

inline void J3i_Material3D_TextProperty_SetIndent(J3Material& material, int32_t indent)
{
    if (material.text) change(material, material.text->settings.indent, indent);
}

inline int32_t J3i_Material3D_TextProperty_GetIndent(const J3Material& material)
{
    return material.text ? material.text->settings.indent : 0;
}

inline J3EffectorType J3i_Effector3D_GetType(const J3Effector& effector) { return effector.type; }

inline Shared<J3Effector> J3i_DepthEffector3D_Create(J3Context& context,
                                                     const std::optional<J3Name>& name)
{
    Shared<J3Effector> effector = J3_CreateEffector(context, J3EffectorType::depth);
    effector->name = name ? *name : J3i_MakeDefaultName(context, "effector");
    return effector;
}

// Places for aids to debugging, of which there are none.
inline void J3i_Scene3D_Debug_DrawAxis(J3Scene&) {}
inline void J3i_Scene3D_Debug_DrawHitPoint(J3Scene&) {}
inline void J3i_Scene3D_Debug_ClearDirtyRect(J3Scene&) {}
inline void J3i_Scene3D_Debug_DrawBoundModel(J3Scene&) {}
inline void J3i_Scene3D_Debug_DrawNormal(J3Scene&) {}
inline void J3i_Scene3D_Debug_DrawFrame(J3Scene&) {}
