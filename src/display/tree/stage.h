// The top of the tree, and how the movie lies on the screen.

#pragma once

#include <cstdint>

struct ActorPool;
struct TagParser;
struct VgI;

enum class StageAlign : uint32_t {
    top = 0,
    bottom = 1,
    left = 2,
    right = 3,
    top_left = 4,
    top_right = 5,
    bottom_left = 6,
    bottom_right = 7,
    centre = 8,
};

enum class StageScaleMode : uint32_t { exact_fit = 0, show_all = 1, no_border = 2, no_scale = 3 };

// ---- For the player's start

// Gives the pool its parser and brings up the renderer. 0, or kFailure when there is nothing to
// draw on.
int32_t q5_actorPoolSetParser(ActorPool& pool, TagParser& parser);

// Makes the root and `_level0`, still without script objects; kSuccess, or the first error.
int32_t q5_actorPoolComposeHierarchy(ActorPool& pool);

// Lays the movie onto the screen by scale mode and alignment. Also after the screen was resized.
void q5_actorPoolFitScreen(ActorPool& pool);

// ---- The script class Stage; sizes are in pixels

StageAlign q5_vgStageGetAlign(const VgI& vgi);
StageScaleMode q5_vgStageGetScaleMode(const VgI& vgi);
bool q5_vgStageGetShowMenu(const VgI& vgi);
int32_t q5_vgStageGetWidth(const VgI& vgi);
int32_t q5_vgStageGetHeight(const VgI& vgi);

// Refused (false) before the movie lies on the screen.
bool q5_vgStageSetAlign(VgI& vgi, StageAlign align);
bool q5_vgStageSetScaleMode(VgI& vgi, StageScaleMode mode);
void q5_vgStageSetShowMenu(VgI& vgi, bool show);

// ---- Repainting between two ticks; false when drawing or presenting failed

bool q5_vgUpdateFrameBuffer(VgI& vgi);
bool q5_vgUpdateFullFrameBuffer(VgI& vgi);
