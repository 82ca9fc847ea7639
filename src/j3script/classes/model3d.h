// What the two files of Model3D share.

#pragma once

#include "j3/scene/model.h"
#include "j3script/objects/class_parts.h"

// Most methods end with the name of a frame. Without one they mean the whole model.
struct ModelPart {
    bool is_whole = true;
    J3Frame* frame = nullptr;  // the root for the whole; null when there is no such frame
};

inline ModelPart chosen_part(J3Model& model, CallArguments& arguments)
{
    const auto name = arguments.text();
    if (!name) return {.is_whole = true, .frame = model.root.get()};
    return {.is_whole = false, .frame = find_frame(model, *name)};
}

// The methods that place a model or a frame and read its place.
extern const ClassMethod placement_methods[36];
