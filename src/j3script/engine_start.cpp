// Starts the 3D engine with the scripts of a movie. It ends with its context.

#include "display/tree/actor_pool.h"
#include "j3/engine/context.h"
#include "j3/engine/file_names.h"
#include "kernel/player_handle.h"
#include "script/upward_calls.h"

Owned<J3Context> q5_j3Initialize(VgI& vgi)
{
    Owned<J3Context> context = J3_CreateJ3();
    context->player = vgi.kernel;
    context->base_directory = j3_GetFilePath(vgi.kernel->player->location);
    return context;
}

// The 3D classes add their rows here.
void add_3d_classes(ClassTable&) {}
