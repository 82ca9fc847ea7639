/*
 * Drives paths through the ovg calls and checks both what the calls report and what the ZVGPath
 * behind a handle holds. The helpers build and measure paths through the API, while object() looks
 * past it at segments, coordinates and the outline. That lookup needs g_q5_context, and each test
 * creates its VectorCanvas before using it. Two kinds of limits are compared: the bounds that the
 * API reports and the box of the outline that is drawn, which may differ after copying or
 * transforming.
 */
#include "vg/path/path.h"

#include <gtest/gtest.h>

#include <array>
#include <functional>

#include "support/vector_canvas.h"
#include "vg/context.h"

namespace {

// The handle must be that of a live path, since the pointer found is dereferenced at once.
const ZVGPath& object(VGHandle path) { return *g_q5_context->handles.find<ZVGPath>(path); }

VGHandle make_path(int32_t datatype = VG_PATH_DATATYPE_F,
                   uint32_t capabilities = VG_PATH_CAPABILITY_ALL)
{
    return ovgCreatePath(VG_PATH_FORMAT_STANDARD, datatype, 1, 0, 0, 0, capabilities);
}

// The call is told only the number of segments, so the coordinates must match what those segments
// take, and the path must be one of floats.
void append(VGHandle path, std::initializer_list<uint8_t> segments,
            std::initializer_list<float> coordinates)
{
    ovgAppendPathData(path, int32_t(segments.size()), segments.begin(), coordinates.begin());
}

// Uses five coordinates: the start takes two and each horizontal or vertical line one. The outline
// has 5 vertices, as closing repeats the first corner.
VGHandle make_square(float from, float to)
{
    const VGHandle path = make_path();
    append(path, {VG_MOVE_TO, VG_HLINE_TO, VG_VLINE_TO, VG_HLINE_TO, VG_CLOSE_PATH},
           {from, from, to, to, from});
    return path;
}

using Bounds = std::array<float, 4>;  // minimum x and y, width, height

Bounds bounds(VGHandle path)
{
    // Starting from -1 shows that the zeros expected of an empty path were written by the call.
    Bounds b = {-1, -1, -1, -1};
    ovgPathBounds(path, &b[0], &b[1], &b[2], &b[3]);
    return b;
}

Bounds transformed_bounds(VGHandle path)
{
    Bounds b = {-1, -1, -1, -1};
    ovgPathTransformedBounds(path, &b[0], &b[1], &b[2], &b[3]);
    return b;
}

}  // namespace

TEST(Path, CoordinatesComeInTheUnitOfTheirType)
{
    const VectorCanvas canvas;
    const uint8_t move = VG_MOVE_TO;
    const int8_t bytes[] = {127, -128};
    const int16_t words[] = {16, -32};
    const int32_t integers[] = {32, INT32_MAX};
    const float floats[] = {1.5f, -1e30f};
    // A stored unit is kFixedOne, which is 16 in 16-bit input and 32 in 32-bit input, while bytes
    // are stored unscaled. 32-bit and float values out of range stop at the int32_t limits.
    const struct {
        int32_t datatype;
        const void* coordinates;
        int32_t x, y;
    } cases[] = {
        {VG_PATH_DATATYPE_S_8, bytes, 127, -128},
        {VG_PATH_DATATYPE_S_16, words, kFixedOne, -2 * kFixedOne},
        {VG_PATH_DATATYPE_S_32, integers, kFixedOne, INT32_MAX},
        {VG_PATH_DATATYPE_F, floats, 3 * kFixedOne / 2, INT32_MIN},
    };
    for (const auto& c : cases) {
        const VGHandle path = make_path(c.datatype);
        ovgAppendPathData(path, 1, &move, c.coordinates);
        const auto& stored = object(path).coordinates;
        ASSERT_EQ(stored.size(), 2u);
        EXPECT_EQ(stored[0], c.x) << c.datatype;
        EXPECT_EQ(stored[1], c.y) << c.datatype;
    }
}

TEST(Path, WrongCallsNameTheirErrorAndChangeNothing)
{
    const VectorCanvas canvas;
    const VGHandle path = make_square(1, 3), paint = ovgCreatePaint();
    const VGHandle closed = make_path(VG_PATH_DATATYPE_F, 0);
    const uint8_t line = VG_LINE_TO, unknown = 26;
    const float point[] = {9, 9};
    float unused = 0;

    // The format case also passes a bad datatype and scale, so it shows that the format is checked
    // first. The square has 5 segments: 4 + 2 runs past the end, and INT32_MAX + 1 would overflow
    // if the sum were taken in 32 bits.
    const struct {
        const char* what;
        void (*call)(VGHandle path, VGHandle closed, const uint8_t* line, const float* point);
        VGErrorCode error;
    } cases[] = {
        {"format", [](auto...) { ovgCreatePath(1, 9, 0, 0, 0, 0, 0); },
         VG_UNSUPPORTED_PATH_FORMAT_ERROR},
        {"datatype", [](auto...) { ovgCreatePath(0, 4, 1, 0, 0, 0, 0); },
         VG_ILLEGAL_ARGUMENT_ERROR},
        {"scale", [](auto...) { ovgCreatePath(0, 3, 0, 0, 0, 0, 0); }, VG_ILLEGAL_ARGUMENT_ERROR},
        {"no segments",
         [](VGHandle p, VGHandle, auto* s, auto* c) { ovgAppendPathData(p, 0, s, c); },
         VG_ILLEGAL_ARGUMENT_ERROR},
        {"no coordinates",
         [](VGHandle p, VGHandle, auto* s, auto*) { ovgAppendPathData(p, 1, s, nullptr); },
         VG_ILLEGAL_ARGUMENT_ERROR},
        {"may not append",
         [](VGHandle, VGHandle p, auto* s, auto* c) { ovgAppendPathData(p, 1, s, c); },
         VG_PATH_CAPABILITY_ERROR},
        {"may not modify",
         [](VGHandle, VGHandle p, auto*, auto* c) { ovgModifyPathCoords(p, 0, 1, c); },
         VG_PATH_CAPABILITY_ERROR},
        {"modified beyond the end",
         [](VGHandle p, VGHandle, auto*, auto* c) { ovgModifyPathCoords(p, 4, 2, c); },
         VG_ILLEGAL_ARGUMENT_ERROR},
        {"modified far beyond the end",
         [](VGHandle p, VGHandle, auto*, auto* c) { ovgModifyPathCoords(p, INT32_MAX, 1, c); },
         VG_ILLEGAL_ARGUMENT_ERROR},
        {"may not be measured", [](VGHandle, VGHandle p, auto...) { bounds(p); },
         VG_PATH_CAPABILITY_ERROR},
    };
    for (const auto& c : cases) {
        c.call(path, closed, &line, point);
        // Reading the error also resets it, so the next case starts without one.
        EXPECT_EQ(ovgGetError(), c.error) << c.what;
    }
    ovgAppendPathData(path, 1, &unknown, point);
    EXPECT_EQ(ovgGetError(), VG_ILLEGAL_ARGUMENT_ERROR);
    ovgPathBounds(path, &unused, &unused, nullptr, &unused);
    EXPECT_EQ(ovgGetError(), VG_ILLEGAL_ARGUMENT_ERROR);
    // The paint is a live handle of another type, which must be refused just like 0 and 999.
    for (const VGHandle handle : {VGHandle{0}, paint, VGHandle{999}}) {
        append(handle, {VG_LINE_TO}, {1, 1});
        EXPECT_EQ(ovgGetError(), VG_BAD_HANDLE_ERROR);
        ovgSimpleTransformPathZKI(path, handle);
        EXPECT_EQ(ovgGetError(), VG_BAD_HANDLE_ERROR);
    }
    EXPECT_EQ(object(path).segments.size(), 5u);
    EXPECT_EQ(bounds(path), (Bounds{1, 1, 2, 2}));
}

TEST(Path, BoundsFollowEachChange)
{
    const VectorCanvas canvas;
    const VGHandle path = make_path();
    EXPECT_EQ(bounds(path), Bounds());
    append(path, {VG_MOVE_TO}, {3, 4});
    // A start alone draws nothing, so there are no bounds yet.
    EXPECT_EQ(bounds(path), Bounds());
    append(path, {VG_LINE_TO | VG_RELATIVE}, {2, 5});
    EXPECT_EQ(bounds(path), (Bounds{3, 4, 2, 5}));

    const float moved[] = {1, 1};
    ovgModifyPathCoords(path, 0, 1, moved);
    // The relative line follows the moved start, so the size stays 2 by 5.
    EXPECT_EQ(bounds(path), (Bounds{1, 1, 2, 5}));
    ovgAppendPath(path, path);
    EXPECT_EQ(object(path).segments.size(), 4u);
    // Offsets are in sixteenths of a unit: 16 and -16 move the start from (1, 1) to (2, 0).
    vgUpdateTranslateZKI(path, 16, -16);
    EXPECT_EQ(bounds(path), (Bounds{2, 0, 2, 5}));

    ovgLoadIdentity();
    ovgScale(-2, 3);
    // x from 2 to 4 becomes -4 to -8, so the minimum comes from the former right side; y from 0 to
    // 5 becomes 0 to 15.
    EXPECT_EQ(transformed_bounds(path), (Bounds{-8, 0, 4, 15}));

    // A cleared path draws nothing but still reports its old bounds.
    ovgClearPath(path, VG_PATH_CAPABILITY_PATH_BOUNDS);
    EXPECT_TRUE(object(path).outline().vertices.empty());
    EXPECT_EQ(bounds(path), (Bounds{2, 0, 2, 5}));
    EXPECT_EQ(ovgGetPathCapabilities(path), uint32_t{VG_PATH_CAPABILITY_PATH_BOUNDS});
}

TEST(Path, CopiesShareTheirOutlineUntilOneChanges)
{
    const VectorCanvas canvas;
    const VGHandle square = make_square(10, 20), copy = make_path(), other = make_square(50, 60);
    ovgCopyPathZKI(copy, square);
    // The addresses are equal, not just the contents: copying into an empty path shares the
    // outline.
    EXPECT_EQ(&object(copy).outline(), &object(square).outline());
    EXPECT_EQ(bounds(copy), bounds(square));

    // The bounds are those of the path copied last, the outline holds both.
    ovgCopyPathZKI(copy, other);
    // Adding to the copy must not reach the square through the outline they shared.
    EXPECT_EQ(object(square).outline().vertices.size(), 5u);
    EXPECT_EQ(object(copy).outline().vertices.size(), 10u);
    EXPECT_EQ(bounds(copy), (Bounds{50, 50, 10, 10}));
    EXPECT_EQ(object(copy).outline().box.min_x, 10 * kFixedOne);
    EXPECT_FALSE(object(copy).outline().is_convex);

    // With itself as the source the path doubles, from 10 vertices to 20.
    ovgCopyPathZKI(copy, copy);
    EXPECT_EQ(object(copy).outline().vertices.size(), 20u);
}

TEST(Path, TransformedOutlinesAreAddedUp)
{
    const VectorCanvas canvas;
    const VGHandle square = make_square(0, 2), text = make_path();
    ovgLoadIdentity();
    ovgTranslate(10, 20);
    ovgSimpleTransformPathZKI(text, square);
    ovgTranslate(10, 0);
    ovgSimpleTransformPathZKI(text, square);
    // An empty source adds no vertices.
    ovgSimpleTransformPathZKI(text, make_path());

    const auto& vertices = object(text).outline().vertices;
    ASSERT_EQ(vertices.size(), 10u);
    EXPECT_EQ(vertices[0], (ZVGIntVertex{10 * kFixedOne, 20 * kFixedOne, 5}));
    // Vertex 7 is the third of the second square: (2, 2) moved by the summed translation (20, 20).
    EXPECT_EQ(vertices[7], (ZVGIntVertex{22 * kFixedOne, 22 * kFixedOne, kSegmentEnd}));
    // The reported bounds always hold the origin, what is drawn has its own.
    EXPECT_EQ(bounds(text), (Bounds{0, 0, 22, 22}));
    EXPECT_EQ(object(text).outline().box.min_y, 20 * kFixedOne);
}

TEST(Path, IsAsBeforeWhenMemoryEnds)
{
#ifdef KETU_FAILING_ALLOCATIONS
    const VectorCanvas canvas;
    const VGHandle path = make_square(1, 3), shared = make_path(), other = make_square(5, 9);
    ovgCopyPathZKI(shared, path);
    const float coordinates[] = {4, 4, 100, 300, 200, 7};
    const uint8_t curve[] = {VG_MOVE_TO, VG_QUAD_TO};

    const struct {
        const char* what;
        std::function<void()> call;
    } cases[] = {
        {"append data", [&] { ovgAppendPathData(path, 2, curve, coordinates); }},
        {"modify", [&] { ovgModifyPathCoords(path, 0, 2, coordinates); }},
        {"append", [&] { ovgAppendPath(path, other); }},
        {"copy", [&] { ovgCopyPathZKI(shared, other); }},
        {"transform", [&] { ovgSimpleTransformPathZKI(shared, other); }},
        {"create", [&] { ovgDestroyPath(make_path()); }},
    };
    for (const auto& c : cases) {
        // Counted anew for each case, as the reset below creates another square.
        const size_t blocks = live_block_count();
        // Lets one more allocation succeed on each turn until the call gets through, so that each
        // allocation it makes is the first to fail once. After each failure nothing may have
        // leaked or changed.
        for (int64_t allocations = 0;; ++allocations) {
            fail_allocations_after(allocations);
            c.call();
            // Failing is switched off before the checks, since they may allocate themselves.
            fail_allocations_after(-1);
            const VGErrorCode error = ovgGetError();
            if (error == VG_NO_ERROR) break;
            EXPECT_EQ(error, VG_OUT_OF_MEMORY_ERROR) << c.what;
            EXPECT_EQ(live_block_count(), blocks) << c.what;
            EXPECT_EQ(object(path).outline().vertices.size(), 5u) << c.what;
            EXPECT_EQ(object(shared).outline().vertices.size(), 5u) << c.what;
            EXPECT_EQ(bounds(path), (Bounds{1, 1, 2, 2})) << c.what;
        }
        // Back to the square.
        ovgClearPath(path, VG_PATH_CAPABILITY_ALL);
        ovgClearPath(shared, VG_PATH_CAPABILITY_ALL);
        ovgAppendPath(path, make_square(1, 3));
        ovgCopyPathZKI(shared, path);
    }
#endif
}
