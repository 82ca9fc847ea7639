// How objects enter and leave a world, and which of them are the active ones.
//
// The world is one owner of each. These functions set all flags and marks that follow from what
// they do, so that callers set none. A model is in one world at most; all else may be in several.

#pragma once

#include "j3/scene/world.h"

// ---- Adding, whatever the name

// The model leaves the world that it is in.
void J3_AttachObject(J3World& world, J3Model& model);

// The camera becomes the active one. It keeps its aspect until the viewport is set.
void J3_AttachObject(J3World& world, J3Camera& camera);

void J3_AttachObject(J3World& world, J3Light& light);

// The channel gets its model by J3_AttachChnanel.
void J3_AttachObject(J3World& world, J3Channel& channel);

void J3_AttachObject(J3World& world, J3ParticleSys& particles);
void J3_AttachObject(J3World& world, J3Effector& effector);

// The controller becomes the active one. Its members are added by themselves.
void J3_AttachObject(J3World& world, J3Controller& controller);

// The sky takes the place of the one that is there. Null leaves none.
void set_skybox(J3World& world, Shared<J3Skybox> skybox);

// ---- The same, but false when the name is taken

bool J3_AddModel(J3World& world, J3Model& model);
bool J3_AddCamera(J3World& world, J3Camera& camera);  // it gets the frames that it lacks
bool J3_AddLight(J3World& world, J3Light& light);     // it gets a frame if it has none
bool J3_AddChannel(J3World& world, J3Channel& channel);
bool J3_AddParticle(J3World& world, J3ParticleSys& particles);
bool J3_AddEffector(J3World& world, J3Effector& effector);

// ---- Tying objects to the models of the world

// Both anchors look for the frames that they name.
void J3_AttachCamera(J3World& world, J3Camera& camera);
void J3_AttachLight(J3World& world, J3Light& light);

// The channel takes the first model that has the frame of its first animation; without such a model
// it keeps the one it has. If that animation has vertex sets, the first model whose mesh they fit
// comes before all others and gets them. True in that case.
bool J3_AttachChnanel(J3World& world, J3Channel& channel);

// The channels of the world let go of this model.
void J3_DetachChnanel(J3World& world, const J3Model& model);

// ---- Activating

// Only the model of the active controller is visible, and its camera shows it. Null hides that too.
void J3_ActivateController(J3World& world, J3Controller* controller);

// For cameras, lights and controllers; false when there is none of this name. The empty name leaves
// no camera or controller active.
bool J3_ActivateObject(J3World& world, J3ObjectKind kind, const J3Name& name);

// ---- Removing
//
// The object ends here unless it has another owner. Another camera or controller takes the place of
// the active one.

// False when it is not in this world.
bool J3_DeleteWorldObject(J3World& world, J3Model& model);
bool J3_DeleteWorldObject(J3World& world, J3Camera& camera);
bool J3_DeleteWorldObject(J3World& world, J3Light& light);
bool J3_DeleteWorldObject(J3World& world, J3Channel& channel);
bool J3_DeleteWorldObject(J3World& world, J3ParticleSys& particles);
bool J3_DeleteWorldObject(J3World& world, J3Effector& effector);
bool J3_DeleteWorldObject(J3World& world, J3Controller& controller);

bool J3_DeleteWorldObjectByName(J3World& world, J3ObjectKind kind, const J3Name& name);

// All models, cameras, lights or channels. Controllers stay, but none is active any more.
void J3_DeleteAllWorldObjects(J3World& world, J3ObjectKind kind);

// ---- The player calls none of this

bool J3_AddController(J3World& world, J3Controller& controller);
