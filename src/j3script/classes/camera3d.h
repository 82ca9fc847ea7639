// Two ways to steer a camera for which Camera3D has no method.
//
// The player calls none of this.

#pragma once

#include "j3/scene/camera.h"

// As zoom, but it is the target that moves.
void J3i_Camera3D_TargetZoom(J3Camera& camera, VFIXED zoom);

// Sideways and down, by shares of what the camera sees at its target.
void J3i_Camera3D_Truck(J3Camera& camera, VFIXED dx, VFIXED dy);
