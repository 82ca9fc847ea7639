#include <gtest/gtest.h>

#include <vector>

#include "display/offscreen/clip_rotation.h"
#include "display/raster/mask_spans.h"
#include "display/raster/perspective_rows.h"
#include "display/raster/pixel_blending.h"
#include "display/raster/point_rotation.h"
#include "display/raster/projective_matrix.h"
#include "display/raster/raster_images.h"
#include "display/raster/raster_lines.h"
#include "display/render/renderer.h"
#include "support/players/picture_stage.h"

using Pixels = std::vector<uint32_t>;

TEST(PixelBlending, FollowsEachRule)
{
    const vcolor_transform same, no_red = {.red_multiplier = 0}, faded = {.alpha_multiplier = 128};
    const struct {
        decltype(vis_apply_ct_alpha)* blend;
        const vcolor_transform& transform;
        uint32_t result;
    } cases[] = {
        {vis_apply_ct_alpha, same, 0x406080},        {vis_apply_ct_alpha, no_red, 0x006080},
        {vis_apply_ct_alpha_png1, faded, 0x407FBE},  {vis_apply_ct_alpha_png2, same, 0x7F7F7E},
        {vis_apply_ct_alpha_png2, no_red, 0x007F7E}, {vis_apply_ct_alpha_png3, same, 0x003F7E},
    };
    for (const auto& c : cases) {
        const uint32_t blended = c.blend(0x804000, 0xFF0080FF, c.transform, 128);
        EXPECT_EQ(blended >> 8, c.result >> 8) << std::hex << blended;
        EXPECT_NEAR(blended & 255, c.result & 255, 1) << std::hex << blended;
        EXPECT_EQ(c.blend(0x804000, 0xFF0080FF, c.transform, 0), 0xFF0080FF);
    }

    const uint8_t red_first[] = {200, 100, 0};
    uint8_t blue_first[] = {40, 0, 0};
    vis_apply_ct_alpha_24bit(red_first, blue_first, same, 128);
    EXPECT_EQ(std::vector(blue_first, blue_first + 3), (std::vector<uint8_t>{20, 50, 100}));
}

TEST(RasterLines, WalkTheSourceAndLeaveOutTheKey)
{
    const uint32_t image[] = {1, 0xFF000002, 3, 4, 5, 6};
    const auto painted = [&](RasterRun run, const RasterLooks& looks) {
        Pixels row(3, 9);
        run.destination = row.data();
        run.last = 2;
        vis_render_raster_image_line(run, looks);
        return row;
    };
    using enum RasterWalk;
    const RasterRun stretched = {
        .walk = scale, .source = image, .width = 3, .u = 0x8000, .du = 0x8000};
    EXPECT_EQ(painted({.source = image}, {.key = 2}), (Pixels{1, 9, 3}));
    EXPECT_EQ(painted({.walk = mirror, .source = image + 5}, {}), (Pixels{6, 5, 4}));
    EXPECT_EQ(painted(stretched, {.key = 2}), (Pixels{1, 0xFF000002, 0xFF000002}));
    EXPECT_EQ(painted({.walk = general,
                       .source = image,
                       .width = 3,
                       .height = 2,
                       .du = kFixedOne,
                       .dv = kFixedOne},
                      {}),
              (Pixels{1, 5, 9}));
    EXPECT_EQ(painted({.source = image + 3}, {.alpha = 128}), (Pixels{6, 7, 7}));
}

TEST(RasterImages, ArePlacedByTheirMatrixInsideTheClip)
{
    constexpr uint32_t a = 0xFF0000AA, b = 0xFF0000BB, none = 0;
    const uint32_t pixels[] = {a, b};
    const struct {
        const char* what;
        vmatrix matrix;
        Pixels rows;
    } cases[] = {
        {"moved", {.tx = 32, .ty = 32}, {none, none, none, none, none, a, b, none}},
        {"half a pixel to the left", {.tx = -16}, {b, none, none, none, none, none, none, none}},
        {"mirrored", {.a = -kFixedOne, .tx = 96}, {none, b, a, none, none, none, none, none}},
        {"doubled", {.a = 2 * kFixedOne}, {a, a, b, b, none, none, none, none}},
        {"turned",
         {0, kFixedOne, -kFixedOne, 0, 32, 0},
         {a, none, none, none, b, none, none, none}},
        {"outside", {.tx = 200}, Pixels(8)},
    };
    for (const auto& c : cases) {
        Pixels rows(8);
        std::vector<uint8_t> coverage(8);
        q5_rendererRenderRasterAlphaImage({rows.data(), coverage.data(), 4, {0, 0, 3, 1}},
                                          {.pixels = pixels, .width = 2, .height = 1}, c.matrix);
        EXPECT_EQ(rows, c.rows) << c.what;
        for (size_t i = 0; i < 8; ++i) EXPECT_EQ(coverage[i], c.rows[i] >> 24) << c.what;
    }
}

TEST(RasterImages, GoThroughTheVectorLibraryInsideScissors)
{
    const VectorCanvas canvas(20, 20);
    Renderer renderer;
    renderer.width = renderer.height = 20;
    const int32_t left_half[] = {0, 0, 10, 20};
    const vmatrix large = {.a = 20 * kFixedOne, .d = 10 * kFixedOne};
    const VGHandle red = canvas.image(1, 1, {0xFF0000FF});
    EXPECT_EQ(q5_rendererRenderRasterImage(renderer, red, large, {}, left_half),
              RasterResult::drawn);
    EXPECT_TRUE(is_near(canvas.at(5, 5), kRed));
    EXPECT_TRUE(is_near(canvas.at(15, 5), kWhite));
    EXPECT_TRUE(is_near(canvas.at(5, 15), kWhite));
    EXPECT_EQ(q5_rendererRenderRasterImage(renderer, 0, large, {}, left_half),
              RasterResult::refused);
}

TEST(PerspectiveRows, EdgesWeighThePixelsThatTheyCross)
{
    const auto weights = [](EdgeCrossing left, EdgeCrossing right, int32_t first, int32_t last) {
        const uint32_t white = 0xFF;
        Pixels row(8);
        q5a_image_perspective_antialiasing(
            {.destination = row.data(), .source = &white, .u = {}, .v = {}, .w = {}}, left, right,
            first, last);
        return row;
    };
    EXPECT_EQ(weights({64, 192}, {0x740, 0x7C0}, 0, 7), (Pixels{127, 0, 0, 0, 0, 0, 0, 127}));
    EXPECT_EQ(weights({0x400, 0}, {0x500, 0x700}, 0, 7), (Pixels{31, 95, 159, 223, 0, 191, 63, 0}));
    EXPECT_EQ(weights({0, 0x400}, {0x500, 0x700}, 2, 5), (Pixels{0, 0, 159, 223, 0, 191, 0, 0}));
    EXPECT_EQ(weights({0x80, 0x100}, {0x680, 0x700}, 0, 7), (Pixels{63, 0, 0, 0, 0, 0, 191, 0}));
}

TEST(ProjectiveMatrix, LeadsFromCornersToCorners)
{
    const Quadrilateral from = {{{1, 1}, {5, 2}, {0, 6}, {7, 9}}};
    const Quadrilateral to = {{{10, 0}, {20, 4}, {10, 20}, {20, 16}}};
    const ProjectiveMatrix m = q5_mat3QuadToQuad(from, to).value();
    for (size_t i = 0; i < from.size(); ++i) {
        const auto [x, y] = from[i];
        const float w = x * m[2] + y * m[5] + m[8];
        EXPECT_NEAR((x * m[0] + y * m[3] + m[6]) / w, to[i].x, 0.001);
        EXPECT_NEAR((x * m[1] + y * m[4] + m[7]) / w, to[i].y, 0.001);
    }
    EXPECT_FALSE(q5_mat3QuadToQuad(from, {{{0, 0}, {1, 1}, {2, 2}, {3, 3}}}));
}

TEST(PointRotation, TurnsAboutThePivot)
{
    EXPECT_EQ(q5_actorPoolYRotatePosition({1100, 7}, 60, 100), (SpacePoint{600, 7, -866}));
    EXPECT_EQ(q5_actorPoolXRotatePosition({7, 1100}, 60, 100), (SpacePoint{7, 600, 866}));
}

TEST(PointRotation, MakesThePlaceOfATurnedClipDirty)
{
    PictureStage stage;
    stage.show("box(this, 'c', RED, 10, 20, 40, 20);");
    Actor& clip = stage.clip("c");
    EXPECT_FALSE(q5_actorPoolAddDirtyRectByRotation(stage.pool(), clip));

    // The edge across from the axis comes nearer by half its distance, and so looks larger.
    const struct {
        ClipRotation rotation;
        vsrect area;  // whole pixels
    } cases[] = {
        {{.y_angle = 180, .y_axis = 40}, {50, 20, 90, 40}},
        {{.x_angle = 180, .x_axis = 20}, {10, 0, 50, 20}},
        {{.y_angle = 30}, {10, 20, 46, 41}},
        {{.x_angle = 30}, {10, 22, 51, 40}},
    };
    for (const auto& [rotation, area] : cases) {
        clip.rotation = make_shared_value<ClipRotation>(rotation);
        stage.pool().dirty.clear();
        EXPECT_TRUE(q5_actorPoolAddDirtyRectByRotation(stage.pool(), clip));
        const vsrect& dirty = stage.pool().dirty.area;
        EXPECT_EQ((vsrect{dirty.x1 / 32, dirty.y1 / 32, dirty.x2 / 32, dirty.y2 / 32}), area);
    }
}

TEST(MaskSpans, AreMergedFromOutlinesAndFields)
{
    const auto line = [](vspoint from, vspoint to, bool is_inner = false) {
        return MaskEdge{{true, from, {}, to}, true, is_inner};
    };
    const MaskEdge triangle[] = {line({0, 0}, {20, 20}), line({20, 20}, {0, 20}),
                                 line({0, 20}, {0, 0}), line({2, 0}, {2, 20}, true)};
    MaskSpans spans;
    q5_actorPoolGetShapeMaskSlab(triangle, 1, 5, spans);
    EXPECT_TRUE(q5_actorPoolGetEditTextMaskSlab({20, 0, 30, 9}, 5, spans));
    EXPECT_FALSE(q5_actorPoolGetEditTextMaskSlab({0, 6, 99, 9}, 5, spans));
    EXPECT_EQ(spans, (MaskSpans{{0, 5 * 256}, {20 * 256, 30 * 256}}));
    q5_actorPoolGetEditTextMaskSlab({4, 0, 25, 9}, 5, spans);
    EXPECT_EQ(spans, (MaskSpans{{0, 30 * 256}}));
}
