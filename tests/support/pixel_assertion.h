// EXPECT_TRUE(shows(pixel, kRed)) tells both colours when it fails.

#pragma once

#include <gtest/gtest.h>

#include "support/pixel.h"

inline testing::AssertionResult shows(Pixel found, Pixel wanted)
{
    if (is_near(found, wanted)) return testing::AssertionSuccess();
    return testing::AssertionFailure() << found << " in place of " << wanted;
}
