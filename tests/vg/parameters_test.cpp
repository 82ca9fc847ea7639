#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <vector>

#include "support/vector_canvas.h"

namespace {

constexpr float kLargestFloat = std::numeric_limits<float>::max();

TEST(ContextParameters, NumbersAreTakenAsTheParameterNeedsThem)
{
    const VectorCanvas canvas;
    const struct {
        int32_t parameter;
        float given, kept;
    } cases[] = {
        {VG_STROKE_MITER_LIMIT, 0.5f, 1},
        {VG_STROKE_MITER_LIMIT, NAN, 1},
        {VG_STROKE_MITER_LIMIT, 1.5f, 1.5f},
        {VG_MATRIX_MODE, 5121.9f, VG_MATRIX_IMAGE_USER_TO_SURFACE},
        {VG_STROKE_LINE_WIDTH, INFINITY, kLargestFloat},
        {VG_STROKE_DASH_PHASE, -2.5f, -2.5f},
        {VG_SCISSORING, 7, 1},
        {VG_FILTER_CHANNEL_MASK, 99, 99},
        {VG_MAX_IMAGE_WIDTH, 5, 3072},
    };
    for (const auto& c : cases) {
        ovgSetf(c.parameter, c.given);
        EXPECT_EQ(ovgGetf(c.parameter), c.kept) << std::hex << c.parameter;
        EXPECT_EQ(ovgGetError(), VG_NO_ERROR) << std::hex << c.parameter;
    }
    EXPECT_EQ(ovgGeti(VG_MAX_FLOAT), INT32_MAX);
    EXPECT_EQ(ovgGetf(VG_MAX_FLOAT), kLargestFloat);
}

TEST(ContextParameters, RefusedValuesChangeNothing)
{
    const VectorCanvas canvas;
    const float rectangle[] = {10.7f, 20.2f, 30.9f, 40.5f, 1, 2};
    ovgSetfv(VG_SCISSOR_RECTS, 4, rectangle);

    ovgSetfv(VG_SCISSOR_RECTS, 6, rectangle);
    EXPECT_EQ(ovgGetError(), VG_ILLEGAL_ARGUMENT_ERROR);
    EXPECT_EQ(ovgGetVectorSize(VG_SCISSOR_RECTS), 4);
    int32_t read[4] = {};
    ovgGetiv(VG_SCISSOR_RECTS, 4, read);
    EXPECT_EQ(std::vector<int32_t>(read, read + 4), (std::vector<int32_t>{10, 20, 30, 40}));

    const struct {
        int32_t parameter, count;
        const float* values;
    } refused[] = {
        {VG_MATRIX_MODE, 1, &rectangle[0]},  // 10 is no mode
        {VG_IMAGE_QUALITY, 2, rectangle},    // one value too many
        {VG_CLEAR_COLOR, 3, rectangle},      // one too few
        {VG_STROKE_DASH_PATTERN, -1, rectangle},
        {VG_STROKE_DASH_PATTERN, 2, nullptr},
        {0x1141, 1, rectangle},
        {0x7FFFFFFF, 1, rectangle},
    };
    for (const auto& c : refused) {
        ovgSetfv(c.parameter, c.count, c.values);
        EXPECT_EQ(ovgGetError(), VG_ILLEGAL_ARGUMENT_ERROR) << std::hex << c.parameter;
    }
    // Lists are neither set nor read by functions for one value.
    EXPECT_EQ(ovgGeti(VG_SCISSOR_RECTS), 0);
    EXPECT_EQ(ovgGetError(), VG_ILLEGAL_ARGUMENT_ERROR);
    ovgSetf(VG_STROKE_DASH_PATTERN, 4);
    EXPECT_EQ(ovgGetError(), VG_ILLEGAL_ARGUMENT_ERROR);
    EXPECT_EQ(ovgGetVectorSize(VG_STROKE_DASH_PATTERN), 0);
}

TEST(ContextParameters, ListsMayPassTheReportedLimit)
{
    const VectorCanvas canvas;
    const std::vector<int32_t> rectangles(40 * 4, 5);
    ovgSetiv(VG_SCISSOR_RECTS, int32_t(rectangles.size()), rectangles.data());
    EXPECT_EQ(ovgGetVectorSize(VG_SCISSOR_RECTS), 160);
    ovgSetiv(VG_SCISSOR_RECTS, 0, nullptr);
    EXPECT_EQ(ovgGetVectorSize(VG_SCISSOR_RECTS), 0);
    EXPECT_EQ(ovgGetError(), VG_NO_ERROR);
}

TEST(ObjectParameters, EachKindHasItsOwn)
{
    const VectorCanvas canvas;
    const VGHandle path = canvas.path("M 1 1 L 5 5 L 9 1 Z");
    const VGHandle paint = ovgCreatePaint();
    const VGHandle image = ovgCreateImage(VG_A_8, 30, 20, 1);
    const struct {
        VGHandle object;
        int32_t parameter, value;
        VGErrorCode error;
    } cases[] = {
        {path, VG_PATH_DATATYPE, VG_PATH_DATATYPE_F, VG_NO_ERROR},
        {path, VG_PATH_NUM_SEGMENTS, 4, VG_NO_ERROR},
        {path, VG_PATH_NUM_COORDS, 6, VG_NO_ERROR},
        {image, VG_IMAGE_FORMAT, VG_A_8, VG_NO_ERROR},
        {image, VG_IMAGE_HEIGHT, 20, VG_NO_ERROR},
        {paint, VG_PAINT_TYPE, VG_PAINT_TYPE_COLOR, VG_NO_ERROR},
        {paint, VG_IMAGE_HEIGHT, 0, VG_ILLEGAL_ARGUMENT_ERROR},
        {path, VG_PAINT_COLOR, 0, VG_ILLEGAL_ARGUMENT_ERROR},
        {0, VG_PAINT_TYPE, 0, VG_BAD_HANDLE_ERROR},
        {99, VG_PAINT_TYPE, 0, VG_BAD_HANDLE_ERROR},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(ovgGetParameteri(c.object, c.parameter), c.value) << std::hex << c.parameter;
        EXPECT_EQ(ovgGetError(), c.error) << std::hex << c.parameter;
    }
    ovgSetParameteri(path, VG_PATH_NUM_SEGMENTS, 1);
    EXPECT_EQ(ovgGetError(), VG_NO_ERROR);
    EXPECT_EQ(ovgGetParameteri(path, VG_PATH_NUM_SEGMENTS), 4);
}

TEST(ObjectParameters, RampStopsAreReadAsTheLastGradientUsedThem)
{
    const VectorCanvas canvas;
    const VGHandle paint =
        canvas.gradient(VG_PAINT_TYPE_LINEAR_GRADIENT, {0, 0, 100, 0}, {0.5f, 1, 0, 0, 1});
    EXPECT_EQ(ovgGetParameterVectorSize(paint, VG_PAINT_COLOR_RAMP_STOPS), 0);
    canvas.fill(canvas.path("M 0 0 L 9 0 L 9 9 Z"), paint);
    EXPECT_EQ(ovgGetParameterVectorSize(paint, VG_PAINT_COLOR_RAMP_STOPS), 15);
    float stop[5] = {};
    ovgGetParameterfv(paint, VG_PAINT_COLOR_RAMP_STOPS, 5, stop);
    EXPECT_EQ(stop[0], 0);
    EXPECT_FLOAT_EQ(stop[1], 1);

    const std::vector<float> values(170, 0.5f);
    ovgSetParameterfv(paint, VG_PAINT_COLOR_RAMP_STOPS, 170, values.data());
    EXPECT_EQ(ovgGetParameterVectorSize(paint, VG_PAINT_COLOR_RAMP_STOPS), 15);
    canvas.fill(canvas.path("M 0 0 L 9 0 L 9 9 Z"), paint);
    // 32 of the 34, and one added at each end.
    EXPECT_EQ(ovgGetParameterVectorSize(paint, VG_PAINT_COLOR_RAMP_STOPS), 34 * 5);

    ovgSetParameterfv(paint, VG_PAINT_COLOR_RAMP_STOPS, 7, values.data());
    EXPECT_EQ(ovgGetError(), VG_ILLEGAL_ARGUMENT_ERROR);
}

}  // namespace
