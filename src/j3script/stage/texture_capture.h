// Draws a clip or a scene into the texture of a material. Unless that is a target of the right size
// already, a transparent one takes its place. Both are false when there is none of that size.

#pragma once

#include <optional>

#include "display/offscreen/borrowed_stage.h"
#include "j3/math/float_matrix.h"
#include "j3/scene/world.h"
#include "script/values/value_conversion.h"

// Over what the texture holds, and with an area only there. The matrix and the area count from the
// top left corner of the picture.
bool J3s_Actor_Draw(ActorPool& pool, J3Material& material, Actor& source, StageLoan loan,
                    const std::optional<PixelRectangle>& area);

// At the size of its viewport, over a colour or else over what the texture holds. The scene moves
// one step on.
bool J3i_Material3D_DrawScene(const ActorPool& pool, J3Material& material, J3Scene& scene,
                              const std::optional<VECTOR4f>& ground);
