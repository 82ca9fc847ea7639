// What Scene3D has in common with PresetScene3D, and the methods that stand in scene_settings.cpp.

#pragma once

#include "j3/scene/world_objects.h"
#include "j3script/objects/class_parts.h"

void q5_initializeNewJ3Scene3D(ScriptObject& wrapper, CallArguments& arguments);

// ---- The view

void set_movie_clip(J3Scene& scene, CallArguments& arguments);
void set_view(J3Scene& scene, CallArguments& arguments);
ScriptValue hit_test_point(J3Scene& scene, CallArguments& arguments);
void get_scene_bitmap(J3Scene& scene, CallArguments& arguments);

// ---- Settings, fog and sky

bool J3i_Scene3D_SetState(J3Scene& scene, CallArguments& arguments);

bool J3i_Scene3D_ActivateFog(J3Scene& scene, CallArguments& arguments);
void J3i_Scene3D_DeactivateFog(J3Scene& scene, CallArguments& arguments);

bool J3i_Scene3D_ActivateSkybox(J3Scene& scene, CallArguments& arguments);
void J3i_Scene3D_DeactivateSkybox(J3Scene& scene, CallArguments& arguments);
J3Material* J3i_Scene3D_SetSkyboxMaterial(J3Scene& scene, CallArguments& arguments);
J3Material* J3i_Scene3D_GetSkyboxMaterial(J3Scene& scene, CallArguments& arguments);
bool J3i_Scene3D_RemoveSkyboxMaterial(J3Scene& scene, CallArguments& arguments);
void J3i_Scene3D_SetSkyboxVisible(J3Scene& scene, CallArguments& arguments);

// ---- For each list of a world

template <auto list>
auto* find_by_name(J3Scene& scene, CallArguments& arguments)
{
    const auto name = arguments.text();
    return name ? J3_FindObject(scene.world.*list, *name) : nullptr;
}

template <auto list>
ScriptValue names_in(J3Scene& scene, CallArguments& arguments)
{
    return array_of_names(arguments.engine, scene.world.*list, &J3ObjectHeader::name);
}

template <J3ObjectKind kind>
bool activate_by_name(J3Scene& scene, CallArguments& arguments)
{
    const auto name = arguments.text();
    return name && J3_ActivateObject(scene.world, kind, *name);
}

inline constexpr ClassMethod kSharedSceneMethods[] = {
    method_3d<set_movie_clip>("setMovieClip"),    method_3d<set_view>("setView"),
    method_3d<J3i_Scene3D_SetState>("setState"),  method_3d<hit_test_point>("hitTestPoint2D"),
    method_3d<get_scene_bitmap>("getBitmapData"),
};
