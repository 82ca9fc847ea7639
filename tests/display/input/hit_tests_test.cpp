#include "display/input/hit_tests.h"

#include <gtest/gtest.h>

namespace {

TEST(HitTests, FollowTheOutline)
{
    // Clockwise: a top, a right side that curves out to x = 150, and a diagonal back. An edge
    // between two fills runs down through it.
    const CurveRecord curves[] = {
        {true, {0, 0}, {}, {100, 0}},
        {false, {100, 0}, {200, 50}, {100, 100}},
        {true, {100, 100}, {}, {0, 0}},
        {true, {100, 0}, {}, {100, 100}},
    };
    const StyleRun runs[] = {{.end = 3, .fill1 = 0}, {.end = 4, .fill0 = 1, .fill1 = 0}};
    const struct {
        vspoint point;
        bool is_hit;
    } cases[] = {
        {{49, 50}, false},  {{50, 50}, true},  {{90, 50}, true},  {{140, 50}, true},
        {{160, 50}, false}, {{140, 5}, false}, {{50, -1}, false},
    };
    for (const auto& c : cases) {
        for (const bool coarse : {false, true}) {
            EXPECT_EQ(q5_actorPoolShapeHitTestWithPointCoreFine({curves, runs}, c.point, coarse),
                      c.is_hit)
                << c.point.x << ", " << c.point.y;
        }
    }
}

}  // namespace
