// Starts the 3D engine with the scripts of a movie, and gives them its classes. It ends with its
// context.

#include "display/tree/actor_pool.h"
#include "j3/engine/context.h"
#include "j3/engine/file_names.h"
#include "j3script/classes/class_rows.h"
#include "kernel/player_handle.h"
#include "script/upward_calls.h"

namespace {

constexpr const ClassRow* kRows[] = {
    &scene_3d_row,    &camera_3d_row,         &light_3d_row,          &model_3d_row,
    &material_3d_row, &text_material_3d_row,  &channel_3d_row,        &particle_3d_row,
    &effector_3d_row, &color_effector_3d_row, &water_effector_3d_row, &blur_effector_3d_row,
};

}  // namespace

Owned<J3Context> q5_j3Initialize(VgI& vgi)
{
    Owned<J3Context> context = J3_CreateJ3();
    context->player = vgi.kernel;
    context->base_directory = j3_GetFilePath(vgi.kernel->player->location);
    return context;
}

void add_3d_classes(ClassTable& classes)
{
    for (const ClassRow* const row : kRows) classes.add(*row);
}
