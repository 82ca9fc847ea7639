/*
 * Checks ovgTransformPath, ovgSimpleTransformPathZKI and ovgInterpolatePath on small paths. The
 * first test maps the same path twice, once as segments that are flattened afterwards and once as
 * an outline, and compares the boxes of the results. The second blends pairs of paths and reads
 * the stored segments and coordinates. Results are added to what the target already holds, so the
 * first test takes new empty targets for each pair of matrix and path.
 */
#include <gtest/gtest.h>

#include <array>
#include <cmath>

#include "support/vector_canvas.h"
#include "vg/context.h"
#include "vg/path/path.h"

namespace {

const ZVGPath& object(VGHandle path) { return *g_q5_context->handles.find<ZVGPath>(path); }

VGHandle make_path(std::initializer_list<uint8_t> segments,
                   std::initializer_list<float> coordinates)
{
    const VGHandle path = ovgCreatePath(0, VG_PATH_DATATYPE_F, 1, 0, 0, 0, VG_PATH_CAPABILITY_ALL);
    // Appending 0 segments is an illegal argument, and the tests expect no error at their end.
    if (segments.size() > 0)
        ovgAppendPathData(path, int32_t(segments.size()), segments.begin(), coordinates.begin());
    return path;
}

}  // namespace

// Both ways of mapping a path lead to the same outline.
TEST(PathTransform, MappedSegmentsLieOnTheMappedOutline)
{
    const VectorCanvas canvas;
    // Matrices are written column by column, so the last three numbers hold the translation. The
    // second one sends (10, 20) to (-15, 25). The third mirrors, which makes a clockwise arc run
    // counter-clockwise.
    const std::array<float, 9> matrices[] = {
        {1, 0, 0, 0, 1, 0, 30, 40, 1},
        {0, 2, 0, -1, 0, 0, 5, 5, 1},
        {-1, 0, 0, 0, 1, 0, 0, 0, 1},
        {0.5f, 0.5f, 0, -1, 2, 0, -7, 3, 1},
    };
    const struct {
        const char* what;
        VGHandle path;
    } paths[] = {
        {"lines", make_path({VG_MOVE_TO, VG_HLINE_TO, VG_VLINE_TO | VG_RELATIVE, VG_CLOSE_PATH},
                            {10, 10, 60, 50})},
        {"smooth curves", make_path({VG_MOVE_TO, VG_QUAD_TO, VG_SQUAD_TO, VG_SCUBIC_TO},
                                    {0, 0, 20, 40, 40, 0, 80, 0, 90, 50, 10, 60})},
        {"short arc", make_path({VG_MOVE_TO, VG_SCWARC_TO}, {10, 10, 50, 20, 25, 40, 10})},
        {"long arc", make_path({VG_MOVE_TO, VG_LCCWARC_TO}, {10, 10, 50, 20, 25, 40, 10})},
    };
    for (const auto& matrix : matrices) {
        // The mode selects which matrix ovgLoadMatrix replaces, so it has to be set first.
        ovgSeti(VG_MATRIX_MODE, VG_MATRIX_PATH_USER_TO_SURFACE);
        ovgLoadMatrix(matrix.data());
        for (const auto& [what, path] : paths) {
            const VGHandle mapped = make_path({}, {}), outline = make_path({}, {});
            ovgTransformPath(mapped, path);
            ovgSimpleTransformPathZKI(outline, path);
            const FixedBox &a = object(mapped).outline().box, &b = object(outline).outline().box;
            // Curves may be broken into lines elsewhere.
            EXPECT_NEAR(a.min_x, b.min_x, 1.5 * kFixedOne) << what << " by " << matrix[0];
            EXPECT_NEAR(a.min_y, b.min_y, 1.5 * kFixedOne) << what << " by " << matrix[0];
            EXPECT_NEAR(a.max_x, b.max_x, 1.5 * kFixedOne) << what << " by " << matrix[0];
            EXPECT_NEAR(a.max_y, b.max_y, 1.5 * kFixedOne) << what << " by " << matrix[0];
        }
    }
    EXPECT_EQ(ovgGetError(), VG_NO_ERROR);
}

TEST(PathTransform, InterpolationNeedsMatchingSegments)
{
    const VectorCanvas canvas;
    const VGHandle line = make_path({VG_MOVE_TO, VG_HLINE_TO}, {0, 0, 10});
    const VGHandle other = make_path({VG_MOVE_TO, VG_LINE_TO}, {10, 20, 30, 40});
    const VGHandle curve = make_path({VG_MOVE_TO, VG_QUAD_TO}, {0, 0, 1, 1, 2, 2});
    const VGHandle small = make_path({VG_MOVE_TO, VG_SCCWARC_TO}, {0, 0, 9, 9, 0, 2, 2});
    const VGHandle large = make_path({VG_MOVE_TO, VG_LCWARC_TO}, {0, 0, 9, 9, 0, 2, 2});

    const VGHandle path = make_path({VG_MOVE_TO}, {1, 1});
    // A line cannot pair with a curve, nor two segments with one. Both calls leave the path as it
    // was and raise no error.
    ovgInterpolatePath(path, line, curve, 0.5f);
    ovgInterpolatePath(path, line, path, 0.5f);
    EXPECT_EQ(object(path).segments.size(), 1u);
    ovgInterpolatePath(path, line, other, 0.5f);
    // The amount is not limited to 0 to 1: at -1 the end goes from (10, 0) away from (30, 40) to
    // (-10, -40).
    ovgInterpolatePath(path, line, other, -1);
    EXPECT_EQ(object(path).segments,
              (Vector<uint8_t>{VG_MOVE_TO, VG_MOVE_TO, VG_LINE_TO, VG_MOVE_TO, VG_LINE_TO}));
    const float expected[] = {1, 1, 5, 10, 20, 20, -10, -20, -10, -40};
    for (size_t i = 0; i < std::size(expected); ++i)
        EXPECT_EQ(object(path).coordinates[i], int32_t(expected[i] * kFixedOne)) << i;

    // Arc types cannot be blended: at 0.4 the result takes the type of the first path, at 0.5
    // already that of the second.
    ovgInterpolatePath(path, small, large, 0.4f);
    EXPECT_EQ(object(path).segments.back(), VG_SCCWARC_TO);
    ovgInterpolatePath(path, small, large, 0.5f);
    EXPECT_EQ(object(path).segments.back(), VG_LCWARC_TO);
    EXPECT_EQ(ovgGetError(), VG_NO_ERROR);
}
