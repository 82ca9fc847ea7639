// Any calls in any order, with any arguments: the library neither crashes nor goes wrong for good.

#include <GLES2/gl2.h>
#include <gtest/gtest.h>

#include <limits>
#include <optional>
#include <random>
#include <span>
#include <vector>

#include "support/vector_canvas.h"
#include "vg/context.h"
#include "vg/path/path.h"

namespace {

// Draws each call and its arguments from one generator, so a seed repeats the same calls. This
// holds within one build only, since the order in which the arguments of a call are drawn is up to
// the compiler. make_one picks the kind of call and leaves the larger groups to a method each;
// what the calls change in the library stays for the ones that follow.
class Caller {
public:
    explicit Caller(uint32_t seed) : random_(seed), bytes_(256 * 256 * 4) {}

    void make_one();

private:
    // From 0 to count - 1; count must not be zero.
    uint32_t below(size_t count) { return uint32_t(random_() % count); }
    bool chance(int percent) { return below(100) < uint32_t(percent); }

    // The size comes from the array, so a braced list works as well, as in one_of({1, 4}).
    template <class Value, size_t count>
    Value one_of(const Value (&values)[count])
    {
        return values[below(count)];
    }

    // Mostly plain numbers, sometimes those at the ends.
    int32_t integer()
    {
        constexpr int32_t odd[] = {0, -1, 1, INT32_MAX, INT32_MIN, 65536, -100000, 3073};
        // The plain range is -20 to 119, on and around the 100 by 100 area that the tests look at.
        return chance(15) ? one_of(odd) : int32_t(below(140)) - 20;
    }

    float number()
    {
        using Limits = std::numeric_limits<float>;
        constexpr float odd[] = {0,
                                 -0.0f,
                                 1e-30f,
                                 32768,
                                 -1e9f,
                                 Limits::max(),
                                 Limits::infinity(),
                                 -Limits::infinity(),
                                 Limits::quiet_NaN()};
        // The plain range is -30 to 119.95 in steps of 0.05.
        return chance(8) ? one_of(odd) : float(below(3000)) / 20 - 30;
    }

    // Mostly 0 to 1 in steps of 0.01, but one in ten comes from number() and may be far outside,
    // infinite or not a number.
    float fraction() { return chance(10) ? number() : float(below(101)) / 100; }

    // One that exists, has existed, or is of another kind.
    uint32_t handle() { return below(30); }
    // One of the last five ids up to the newest target, which may be destroyed by now. Before the
    // first target, 0 - 3 wraps around to 4294967293, an id that names nothing.
    uint32_t target() { return chance(5) ? uint32_t(-1) : last_target_ - below(5); }

    // The pointer holds until the next call of numbers() or matrix(), which overwrites the values
    // and may move them, so one library call can take only one such array.
    const float* numbers(size_t count)
    {
        numbers_.resize(count);
        for (float& value : numbers_) value = number();
        return numbers_.data();
    }

    const float* matrix()
    {
        numbers(9);
        // Shrinks the part that scales and turns: plain values of -30 to 119.95 become -0.75 to 3,
        // so that many shapes keep a size that can be seen. The odd values stay odd, as infinity /
        // 40 is still infinity.
        for (const size_t i : {0, 1, 3, 4}) numbers_[i] /= 40;
        return numbers_.data();
    }

    void parameter();
    void object_parameter();
    void path_call();
    void image_call();
    void target_call();
    void text_call();

    std::mt19937 random_;
    // Both the source of pixels written and the place for pixels read, so what one call reads back
    // may become the content of a later image.
    std::vector<uint8_t> bytes_;
    std::vector<float> numbers_;
    // The newest id that ovgCreateFboZKI gave out, kept even after that target is destroyed.
    uint32_t last_target_ = 0;
};

void Caller::parameter()
{
    const int32_t code = one_of({0x1100, 0x1110, 0x1120, 0x1130, 0x1150}) + int32_t(below(10));
    switch (below(5)) {
        case 0:
            ovgSeti(code, integer());
            break;
        case 1:
            ovgSetf(code, number());
            break;
        case 2:
            // The count goes up to 8 and nine values are there, so a read of count values stays
            // inside the array.
            ovgSetfv(code, int32_t(below(9)), numbers(9));
            break;
        case 3:
            // A random code seldom meets a value that suits it, so blend mode and matrix mode get
            // cases of their own, with values that run on past the first valid one.
            ovgSeti(VG_BLEND_MODE, VG_BLEND_SRC + int32_t(below(10)));
            break;
        default:
            ovgSeti(VG_MATRIX_MODE, VG_MATRIX_PATH_USER_TO_SURFACE + int32_t(below(4)));
    }
    // Room for four, the most that below(5) asks for. The values are not looked at; the query just
    // has to cope with any code.
    int32_t values[4];
    ovgGetiv(code, int32_t(below(5)), values);
}

void Caller::object_parameter()
{
    const uint32_t object = handle();
    const int32_t code = VG_PAINT_TYPE + int32_t(below(8));
    switch (below(5)) {
        case 0:
            ovgSetParameteri(object, code, integer());
            break;
        case 1:
            ovgSetParameteri(object, VG_PAINT_TYPE, VG_PAINT_TYPE_COLOR + int32_t(below(4)));
            break;
        case 2:
            // The counts suit a colour or linear gradient (4), a radial gradient (5) and two or
            // three colour stops of five values. All 15 are made each time, to cover the largest
            // count.
            ovgSetParameterfv(object, code, one_of({4, 5, 10, 15}), numbers(15));
            break;
        case 3:
            ovgPaintPattern(object, handle());
            break;
        default:
            ovgSetColorMatrixZKI(object, int32_t(below(2)), numbers(20));
    }
}

void Caller::path_call()
{
    constexpr size_t most_vertices = 3000;  // calls that double a path soon fill the memory
    const uint32_t path = handle(), other = handle();
    // The handle may name nothing or another kind of object, hence the test for null. Only path is
    // checked, as the calls below write to it and just read other; a path can pass the limit in
    // one call and is emptied when it is next picked.
    const ZVGPath* const object = g_q5_context->handles.find<ZVGPath>(path);
    if (object && object->outline().vertices.size() > most_vertices)
        ovgClearPath(path, VG_PATH_CAPABILITY_ALL);

    switch (below(9)) {
        case 0:
            // The path data types run from 0 to 3, so 4 is an invalid one, and the scale may be
            // zero or not a number.
            ovgCreatePath(0, int32_t(below(5)), number(), 0, 0, 0, VG_PATH_CAPABILITY_ALL);
            break;
        case 1:
            ovgDestroyPath(path);
            break;
        case 2:
            // The remainder lies between -7 and 7. Seven segments of at most six coordinates need
            // 42 numbers, within the 60 given.
            ovgModifyPathCoords(path, integer(), integer() % 8, numbers(60));
            break;
        case 3:
            ovgAppendPath(path, other);
            break;
        case 4:
            ovgCopyPathZKI(path, other);
            break;
        case 5:
            ovgSimpleTransformPathZKI(path, other);
            break;
        case 6:
            ovgTransformPath(path, other);
            break;
        case 7:
            ovgInterpolatePath(path, other, handle(), fraction());
            break;
        default: {
            uint8_t segments[8];
            // 0 to 25 spans the path commands in both their absolute and relative forms. Up to
            // eight of them with six coordinates each take 48 numbers, just what is passed.
            for (uint8_t& segment : segments) segment = uint8_t(below(26));
            ovgAppendPathData(path, int32_t(below(9)), segments, numbers(48));
        }
    }
}

void Caller::image_call()
{
    constexpr int32_t formats[] = {1, 2, 3, 11, 15, 66, 7};
    const int32_t format = one_of(formats), width = int32_t(below(70)) - 2;
    const int32_t height = int32_t(below(70)) - 2;
    // Includes strides that are no multiple of four, and some shorter than the 268 bytes that 67
    // pixels of four bytes take. At most 67 rows of 275 bytes are asked for this way, far less
    // than bytes_ holds.
    const int32_t stride = chance(50) ? -1 : int32_t(256 + below(20));
    switch (below(7)) {
        case 0:
            ovgCreateImage(format, width, height, 1);
            break;
        case 1:
            ovgDestroyImage(handle());
            break;
        case 2:
            ovgImageSubData(handle(), bytes_.data(), stride, format, integer(), integer(), width,
                            height);
            break;
        case 3:
            ovgReadPixels(bytes_.data(), stride, format, integer(), integer(), width, height);
            break;
        case 4:
            ovgWritePixels(bytes_.data(), stride, format, integer(), integer(), width, height);
            break;
        case 5:
            ovgGetPixels(handle(), integer(), integer(), integer(), integer(), width, height);
            break;
        default:
            ovgDrawImage(handle());
    }
}

void Caller::target_call()
{
    switch (below(12)) {
        case 0:
            // A failed call gives 0, and then last_target_ stays with the newest target that was
            // made.
            if (const uint32_t id = ovgCreateFboZKI(integer(), int32_t(below(100))))
                last_target_ = id;
            break;
        case 1:
            ovgDestroyFboZKI(target());
            break;
        case 2:
            // Later draws go to this target until another call changes it, which is why
            // set_plain_state has to switch back to the screen.
            ovgActivateFboZKI(target());
            break;
        case 3:
            ovgDeactivateFboZKI(0);
            break;
        case 4:
            ovgSetMaskHandleZKI(chance(50) ? 0 : target());
            break;
        case 5:
            // Both ids come from the same five, so source and destination are often one target.
            ovgFbo2FboZKI(target(), target(), integer(), integer());
            break;
        case 6:
            ovgFboDrawAlphMaskZKI(target(), target(), integer(), integer(), target(), integer(),
                                  integer());
            break;
        case 7:
            ovgDrawFrameBufferImageZKI(target(), integer(), integer(), integer(), integer(),
                                       integer(), integer(), integer(), integer(), integer(),
                                       integer());
            break;
        case 8:
            ovgDrawFrameBufferPerspectiveDrawZKI(target(), integer(), integer(), integer(),
                                                 integer(), integer(), integer(), integer(),
                                                 integer(), integer(), integer());
            break;
        case 9:
            vgSurface2FboZKI(target(), integer(), integer());
            break;
        case 10:
            vgDisplacementMapDrawZKI(target(), target());
            break;
        default:
            vgTransitionDrawZKI({target(), chance(50), number(), fraction(), chance(50)},
                                {target(), chance(50), number(), fraction(), chance(50)},
                                chance(50));
    }
}

void Caller::text_call()
{
    const int32_t clip[] = {integer(), integer(), integer(), integer()};
    float colors[20];
    for (float& color : colors) color = fraction();
    // The span has a fixed size of nine, which matrix() always fills. As matrix() uses numbers_,
    // the clip and the colours need arrays of their own.
    ovgDrawEditTextZKI(handle(), {integer(), integer(), integer(), integer(), integer(), integer()},
                       clip, std::span<const float, 9>(matrix(), 9), colors, chance(50),
                       one_of({1, 4}));
}

void Caller::make_one()
{
    // Values 13 to 15 fall through to the default, so 3 of 16 calls draw a path and 2 of 16 change
    // one; the other kinds get 1 each.
    switch (below(16)) {
        case 0:
            parameter();
            break;
        case 1:
            ovgCreatePaint();
            break;
        case 2:
            object_parameter();
            break;
        case 3:
            ovgSetPaint(handle(), below(5));
            break;
        case 4:
            ovgLoadMatrix(matrix());
            break;
        case 5:
            ovgMultMatrix(matrix());
            break;
        case 6:
            ovgClear(integer(), integer(), integer(), integer());
            break;
        case 7:
            text_call();
            break;
        case 8:
            image_call();
            break;
        case 9:
            target_call();
            break;
        case 10:
        case 11:
            path_call();
            break;
        case 12:
            // Recolours nine times out of ten, so only about 1 call in 160 destroys a paint this
            // way while 1 in 16 creates one.
            chance(10) ? ovgDestroyPaint(handle()) : ovgSetColor(handle(), random_());
            break;
        default:
            ovgDrawPath(handle(), below(4));
    }
}

// What a caller sets before a plain draw on the screen.
void set_plain_state(const VectorCanvas& canvas)
{
    ovgDeactivateFboZKI(0);
    ovgSetMaskHandleZKI(0);
    ovgSeti(VG_SCISSORING, 0);
    ovgSeti(VG_BLEND_MODE, VG_BLEND_SRC_OVER);
    const float white[] = {1, 1, 1, 1};
    ovgSetfv(VG_CLEAR_COLOR, 4, white);
    canvas.place(0, 0);
    // ovgLoadIdentity acts on the matrix the mode names, so the mode comes first. Otherwise a
    // random paint matrix would still move gradients and patterns.
    ovgSeti(VG_MATRIX_MODE, VG_MATRIX_FILL_PAINT_TO_USER);
    ovgLoadIdentity();
}

}  // namespace

TEST(RandomCalls, LeaveNoTraceInAPlainShape)
{
    for (uint32_t seed = 1; seed <= 12; ++seed) {
        const VectorCanvas canvas;
        // Lives through all 12 rounds, so the state left by up to 1440 calls builds up before the
        // last plain shape.
        Caller caller(seed);
        for (int round = 0; round < 12; ++round) {
            for (int call = 0; call < 120; ++call) {
                caller.make_one();
                // Asked after each single call, so the message names the one that caused the
                // error.
                ASSERT_EQ(glGetError(), GLenum{GL_NO_ERROR})
                    << "seed " << seed << ", round " << round << ", call " << call;
            }
            set_plain_state(canvas);
            // Bad arguments are expected to leave an error behind. Reading it resets it, so the
            // check at the end of the round sees only what the plain calls did.
            ovgGetError();
            const VGHandle red = canvas.color(0xFF0000FF);
            const VGHandle shape =
                canvas.path("M 10 10 L 90 10 L 90 90 L 10 90 Z M 30 30 L 70 30 L 70 70 L 30 70 Z");
            // Without a clear of the marks that earlier draws may have left.
            canvas.fill(shape, red);
            // Row 20 crosses the upper bar of the ring and column 80 the right one. The range
            // leaves out the outermost pixels, 10 and 89.
            for (int32_t i = 11; i < 89; ++i) {
                ASSERT_TRUE(is_near(canvas.at(i, 20), kRed)) << "seed " << seed << " at " << i;
                ASSERT_TRUE(is_near(canvas.at(80, i), kRed)) << "seed " << seed << " at " << i;
            }
            ovgClear(0, 0, 100, 100);
            canvas.fill(shape, red);
            // The middle lies in the hole of the ring. It is checked only after the clear, since
            // before that it may show what the random calls drew.
            ASSERT_TRUE(is_near(canvas.at(50, 50), kWhite)) << "seed " << seed;
            ASSERT_EQ(ovgGetError(), VG_NO_ERROR);
            ovgDestroyPath(shape);
            ovgDestroyPaint(red);
        }
    }
}

// A run leaves out calls of GL, and only those that change nothing.
TEST(RandomCalls, DrawTheSameInARun)
{
    // Plays the same seed from a fresh canvas, with or without a RunOfDraws around all of it, and
    // returns the pixels after each round.
    const auto pictures = [](uint32_t seed, bool in_a_run) {
        const VectorCanvas canvas;
        const VGHandle paints[] = {
            canvas.color(0xFF0000FF), canvas.color(0x00FF0080),
            canvas.pattern(canvas.image(2, 1, {0x0000FFFF, 0xFFFF0080})),
            canvas.gradient(VG_PAINT_TYPE_RADIAL_GRADIENT, {50, 50, 50, 50, 40}, {})};
        const VGHandle paths[] = {canvas.path("M 10 10 L 60 10 L 60 60 Z"),
                                  canvas.path("M 5 90 L 90 5 L 90 90 L 40 20 Z")};
        // Declared after the canvas, so the run ends before the canvas goes away.
        std::optional<RunOfDraws> run;
        if (in_a_run) run.emplace();

        Caller caller(seed);
        // Separate from the generator in the caller, so choosing a path and a paint does not shift
        // the random calls.
        std::mt19937 random(seed);
        std::vector<std::vector<uint8_t>> seen;
        for (int round = 0; round < 40; ++round) {
            for (int call = 0; call < 5; ++call) caller.make_one();
            set_plain_state(canvas);
            const VGHandle path = paths[random() % 2], paint = paints[random() % 4];
            if (random() % 2) {
                canvas.fill(path, paint);
            } else {
                canvas.stroke(path, paint, float(1 + random() % 3));
            }
            // Kept for every round, so a difference that later draws paint over is still found.
            seen.push_back(canvas.surface().pixels());
        }
        return seen;
    };
    for (uint32_t seed = 1; seed <= 4; ++seed) {
        // The bytes must match exactly, with no tolerance as in is_near.
        EXPECT_TRUE(pictures(seed, true) == pictures(seed, false)) << "seed " << seed;
    }
}
