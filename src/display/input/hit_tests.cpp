#include "display/input/hit_tests.h"

#include "display/render/bounds_update.h"

void measure_pointer_reach(Actor& clip)
{
    // A hitArea can stand anywhere, and it and a 3D scene move without telling the clip.
    constexpr vsrect everywhere = {INT32_MIN, INT32_MIN, INT32_MAX, INT32_MAX};
    clip.hit_box = clip.hit_area.is_set() || clip.scene ? everywhere : kEmptyBounds;
    for (const Actor* child = clip.first_child; child; child = child->next) {
        grow_bounds(clip.hit_box, pointer_reach(*child));
    }
}
