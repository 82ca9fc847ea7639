// The one quad with which fog, effects and lone materials fill the viewport.

#pragma once

struct J3Context;

// Draws it with the current program, inside a ShaderScope. Its corners are clip coordinates, and
// its texture coordinates begin at the lower left. It neither tests nor writes depth.
void draw_full_screen_quad(J3Context& context);
