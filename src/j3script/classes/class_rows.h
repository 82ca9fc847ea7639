// The 3D classes. Each defines its row in its own file.

#pragma once

#include "script/class_table.h"

extern const ClassRow scene_3d_row;
extern const ClassRow camera_3d_row;
extern const ClassRow light_3d_row;
extern const ClassRow model_3d_row;
extern const ClassRow material_3d_row;
extern const ClassRow text_material_3d_row;
extern const ClassRow channel_3d_row;
extern const ClassRow particle_3d_row;
extern const ClassRow effector_3d_row;
extern const ClassRow color_effector_3d_row;
extern const ClassRow water_effector_3d_row;
extern const ClassRow blur_effector_3d_row;

// These are in no class table, so no script reaches them. A preset scene has no number of its own,
// and would take the place of Scene3D.
extern const ClassRow cache_effector_3d_row;
extern const ClassRow ripple_effector_3d_row;
extern const ClassRow controller_3d_row;
extern const ClassRow preset_scene_3d_row;
