// The way of a picture through the effectors that play. All of it happens inside a ShaderScope.

#pragma once

#include "j3/engine/object_list.h"
#include "j3/render/effector.h"

// The effector into whose target the scene is drawn, or null when none takes part.
J3Effector* J3_EffectorBegin(const ObjectList<J3Effector>& effectors);

// Passes the picture on from each target to the next. Returns the effector that has it in the end;
// null when none takes part.
J3Effector* J3_EffectorEnd(const ObjectList<J3Effector>& effectors);

// Fills the viewport with what the effector makes of its target.
void J3_RenderEffector(J3Effector& effector);
