// A controller is a small ready-made scene under one name: a camera, a model, and a channel that
// moves it. One controller of a world is active, and only its model is seen.
//
// The player calls none of this.

#pragma once

#include "j3/animation/channel.h"
#include "j3/scene/camera.h"

struct J3Controller : J3ObjectHeader {
    using J3ObjectHeader::J3ObjectHeader;

    // All null until a preset is built.
    Shared<J3Camera> camera;
    Shared<J3Model> model;
    Shared<J3Channel> channel;
};

Shared<J3Controller> J3_CreateController(J3Context& context);

// Makes the members that are missing. The camera has z as its up.
void j3_CreateControllerMembers(J3Controller& controller);

// The one preset: a box of size 1 that turns by a quarter about z and back in two seconds, and
// steps back twice meanwhile. Meshes 0 to 3 are its sides, 4 is its top and 5 its bottom.
void J3_MakeBoxRotation(J3Controller& controller);

inline const J3Name& J3_GetControllerName(const J3Controller& of) { return of.name; }
inline void J3_SetControllerName(J3Controller& of, const J3Name& name) { of.name = name; }
inline J3Camera* J3_GetControllerCamera(const J3Controller& of) { return of.camera.get(); }
inline J3Model* J3_GetControllerModel(const J3Controller& of) { return of.model.get(); }
inline J3Channel* J3_GetControllerChannel(const J3Controller& of) { return of.channel.get(); }

// The meshes of the model count from 0, in the order of for_each_frame. Both answer the material of
// the mesh, and null when there is no such mesh. `material` may be null.
J3Material* J3_SetControllerMaterial(J3Controller& controller, J3Material* material, int32_t index);
J3Material* J3_GetControllerMaterial(const J3Controller& controller, int32_t index);
