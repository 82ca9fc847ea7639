// Drawing, the hit test and the area to draw anew each find the vertices of a mesh by themselves.
// While bones, morphs, moved vertices and vertex sets play, the three must agree.

#include "authoring/writers/scenes/scene_file_sample.h"
#include "j3/animation/channel_player.h"
#include "j3/mesh/gpu_skin.h"
#include "j3/scene/picking.h"
#include "support/players/world_viewer.h"
#include "support/scene_values.h"

namespace {

constexpr int32_t kSize = 100;

// Which pixels are drawn, from the bottom row on.
std::vector<bool> outline_on(const GLSurface& surface)
{
    const std::vector<uint8_t> pixels = surface.pixels();
    std::vector<bool> drawn;
    for (size_t alpha = 3; alpha < pixels.size(); alpha += 4) drawn.push_back(pixels[alpha] > 0);
    return drawn;
}

// A touch at the corner between four pixels that are alike must tell the same.
void expect_hits_and_bounds_to_fit(J3World& world, const std::vector<bool>& drawn)
{
    const WindowRect bounds = J3_GetBoundRect(world);
    int wrong_hits = 0, outside_bounds = 0;
    for (int32_t y = 1; y < kSize; ++y) {
        for (int32_t x = 1; x < kSize; ++x) {
            const auto at = [&](int dx, int dy) { return drawn[(y + dy) * kSize + x + dx]; };
            const int around = at(0, 0) + at(-1, 0) + at(0, -1) + at(-1, -1);
            const bool is_hit = J3_HitTestPoint2D(world, x, kSize - y).frame;
            wrong_hits += around == (is_hit ? 0 : 4);
            outside_bounds += at(0, 0) && (x < bounds.x || x >= bounds.x + bounds.width ||
                                           y < bounds.y || y >= bounds.y + bounds.height);
        }
    }
    EXPECT_LE(wrong_hits, 2);  // slivers between the middles of pixels
    EXPECT_EQ(outside_bounds, 0);
}

TEST(AnimatedPicture, IsHitAndDrawnAnewWhereItIsDrawn)
{
    WorldViewer viewer(kSize);
    for (const bool on_gpu : {false, true}) {
        for (const FileChannel& channel : sample_scene().channels) {
            SCOPED_TRACE(channel.name + (on_gpu ? " on the GPU" : ""));
            FileScene described = sample_scene();
            described.channels = {channel};
            const Shared<J3Scene> scene = viewer.make_scene();
            J3World& world = scene->world;
            ASSERT_EQ(J3f_DecodeScene(*scene, SceneFileWriter().scene_file(described)), 0);
            J3_SetFramesGPUSkin(*J3_FindObject(world.models, "figure")->root, on_gpu);
            J3_PlayChannel(*world.channels[0], false, 0, 1, nullptr);

            std::vector<bool> before;
            for (int step = 0; step < 3; ++step) {
                viewer.tick(world);
                const std::vector<bool> drawn = outline_on(viewer.surface());
                EXPECT_EQ(drawn == before, step == 2) << "step " << step;
                expect_hits_and_bounds_to_fit(world, drawn);
                before = drawn;
            }
        }
    }
}

}  // namespace
