// For a while the stage is another surface, and holds nothing but one actor with all below it:
// that is how clips are drawn into caches, bitmaps and textures.
//
// No link of the tree changes. The actor gets the matrix and the colours that are asked for, and an
// update carries them down; when the scope ends, a second update brings the earlier ones back.
// Neither reaches the dirty area of the screen. Scopes nest. No script may run inside one.
//
//     const TargetScope back_to_the_screen;
//     ovgActivateFboZKI(target);
//     BorrowedStage stage(pool, clip, {.width = 64, .height = 64, .matrix = matrix});
//     stage.draw();

#pragma once

#include <cstdint>

#include "base/affine_matrix.h"
#include "base/color_transform.h"
#include "base/scoped_value.h"
#include "display/masks/mask_targets.h"
#include "display/render/dirty_region.h"

struct Actor;
struct ActorPool;

struct StageLoan {
    int32_t width = 0, height = 0;  // of the target, in pixels

    // From the actor to the target, whose y points downwards as that of the screen does. For a
    // texture that keeps its top row first, mirror it.
    vmatrix matrix = {};
    vcolor_transform colour = {};
};

// What is placed on the screen and not in a clip, as the eye and the corners of filters are, goes
// along with the actor that is drawn elsewhere.
struct RealScreen {
    int32_t width = 0, height = 0;  // pixels
    vmatrix stage;                  // from the movie to the screen
    vmatrix to_target;              // from the screen to where drawing goes now

    bool is_upside_down() const { return to_target.d < 0; }
};

// Whether the stage is borrowed or not.
RealScreen real_screen(const ActorPool& pool);

class BorrowedStage {
public:
    // The actor stands on the stage, and may be the root. Lack of memory is thrown.
    BorrowedStage(ActorPool& pool, Actor& source, const StageLoan& loan);

    // Draws into the target that is active, over what it holds: everywhere, or only in the pixels
    // of an area (1/32 pixel). The source is drawn even when it is hidden or a mask. Masks that
    // stand outside it do not apply.
    void draw() { draw(everything()); }
    void draw(const vsrect& area);

    Actor& source() const { return earlier_place_.actor; }

    const RealScreen& screen() const { return screen_; }
    int32_t nesting() const { return nesting_; }  // 1 when it is borrowed from the screen

private:
    vsrect everything() const;

    // Gives the actor its place back, on the surface that it had before.
    struct EarlierPlace {
        EarlierPlace(ActorPool& pool, Actor& actor);
        ~EarlierPlace();

        ActorPool& pool;
        Actor& actor;
        vmatrix matrix;
        vspoint remainder;
        vcolor_transform colour;
    };

    ActorPool& pool_;
    EarlierPlace earlier_place_;  // ends after all that follows
    const RealScreen screen_;
    const int32_t nesting_;
    const vsrect2 target_rect_;

    ScopedValue<const BorrowedStage*> borrowed_;
    ScopedValue<const vsrect2*> screen_rect_;
    ScopedValue<vsrect> stage_clip_;
    ScopedValue<int32_t> width_, height_;
    ScopedValue<DirtyRectList> dirty_;
    ScopedValue<MaskSheets> mask_sheets_;
};
