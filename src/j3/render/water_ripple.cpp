/*
 * Lets waves run over a grid by working out each inner cell from its four neighbours and its own
 * last height. A splash goes into the current map, which the next step reads. The step writes into
 * the previous map, the image is taken from there, and only then may the maps be swapped.
 */
#include "j3/render/water_ripple.h"

#include <algorithm>
#include <utility>

#include "base/numbers.h"

void J3_CreateRippleEffectorBuffer(J3Ripple& ripple, int32_t width, int32_t height, float scale)
{
    const int32_t wanted = std::max(to_integer<int32_t>(float(width) * scale), 1);
    // Width 800 at scale 0.1 wants 80 cells and gets 64. The scale then becomes 64 * 0.1 / 80 =
    // 0.08, and a height of 480 gives 38 rows.
    const int32_t grid_width = wanted < 96 ? 64 : wanted < 128 ? 128 : std::max(wanted, 256);
    const float grid_scale = float(grid_width) * scale / float(wanted);
    const int32_t grid_height = std::max(to_integer<int32_t>(grid_scale * float(height)), 0);

    const size_t cells = size_t(grid_width) * size_t(grid_height);
    Vector<int32_t> current_heights(cells), previous_heights(cells);
    Vector<uint8_t> alpha_image(cells);
    ripple.current_heights = std::move(current_heights);
    ripple.previous_heights = std::move(previous_heights);
    ripple.alpha_image = std::move(alpha_image);
    ripple.grid_scale = grid_scale;
    ripple.grid_width = grid_width;
    ripple.grid_height = grid_height;
}

bool J3_ProcessRippleEffector(J3Ripple& ripple)
{
    if (ripple.level_maps == 2) return false;

    const ptrdiff_t width = ripple.grid_width;
    int32_t activity = 0, any_height = 0;
    for (int32_t row = 1; row < ripple.grid_height - 1; ++row) {
        const int32_t* const current = &ripple.current_heights[row * width];
        int32_t* const previous = &ripple.previous_heights[row * width];
        for (ptrdiff_t i = 1; i < width - 1; ++i) {
            const int32_t around =
                current[i - 1] + current[i + 1] + current[i - width] + current[i + width];
            // Beside a single neighbour of 255 on a level surface this gives 127, and a damping of
            // 0.98 leaves 124. The outermost cells are only read, so they stay at 0.
            const int32_t height = (around >> 1) - previous[i];
            previous[i] = to_integer<int32_t>(float(height) * ripple.damping);
            activity += previous[i];
            any_height |= previous[i];
        }
    }
    // The OR is 0 only if every new height is 0. Two such steps in a row level both maps, and
    // further steps return at once.
    ripple.level_maps = any_height == 0 ? ripple.level_maps + 1 : 0;

    // Once more after the surface has come to rest, so that its level picture is drawn.
    const int32_t last_activity = std::exchange(ripple.activity, activity);
    return activity != 0 || last_activity != 0;
}

void J3_ApplyRippleEffector(J3Ripple& ripple)
{
    std::ranges::transform(ripple.previous_heights, ripple.alpha_image.begin(),
                           [](int32_t height) { return uint8_t((height >> 1) + 127); });
}

void J3_SwapRippleEffectorBuffer(J3Ripple& ripple)
{
    std::swap(ripple.current_heights, ripple.previous_heights);
}

void J3_AddRippleEffectorPoint(J3Ripple& ripple, int32_t x, int32_t y)
{
    const auto column = to_integer<int32_t>(float(x) * ripple.grid_scale);
    const auto row = to_integer<int32_t>(float(y) * ripple.grid_scale);
    // In a grid 64 wide, columns 3 to 61 pass. The splash then covers 2 to 62 at most and leaves
    // the edge at 0.
    if (column <= 2 || column > ripple.grid_width - 3) return;
    if (row <= 2 || row > ripple.grid_height - 3) return;

    ripple.level_maps = 0;
    for (int32_t r = row - 1; r <= row + 1; ++r) {
        int32_t* const centre = &ripple.current_heights[size_t(r) * ripple.grid_width + column];
        std::fill(centre - 1, centre + 2, ripple.force);
    }
}
