// Plain numbers for tests of the 3D engine, and its objects from what scene_file_writer.h
// describes.

#pragma once

#include <gtest/gtest.h>

#include <cmath>
#include <ostream>

#include "j3/files/scene_reader.h"
#include "support/players/stage_3d.h"

inline VECTOR3 vector3(double x, double y, double z) { return {fixed(x), fixed(y), fixed(z)}; }

// Shows fixed-point numbers as decimals in failure messages: a raw 98304 is printed as 1.5.
inline std::ostream& operator<<(std::ostream& out, const VECTOR3& v)
{
    return out << '(' << v.x / 65536.0 << ", " << v.y / 65536.0 << ", " << v.z / 65536.0 << ')';
}

inline testing::AssertionResult is_near(const VECTOR3& actual, const FilePoint& expected,
                                        double tolerance = 0.01)
{
    const VECTOR3 wanted = fixed(expected);
    for (const auto axis : {&VECTOR3::x, &VECTOR3::y, &VECTOR3::z}) {
        // The difference is taken in double, where it cannot overflow as integers could. The
        // tolerance is scaled to raw units: 0.01 is 655.36 of 65536, so a raw difference of 655
        // passes and 656 fails.
        if (std::abs(double(actual.*axis) - wanted.*axis) > tolerance * kFixedOne)
            return testing::AssertionFailure() << actual << " is not " << wanted;
    }
    return testing::AssertionSuccess();
}

inline Shared<J3Model> model_of(J3Context& context, const FileModel& described)
{
    Shared<J3Model> model = J3_CreateModel(context);
    // Writes the description as file bytes and reads them back. A decoding error is recorded but
    // does not stop the test, so the caller still gets a model, perhaps an incomplete one.
    EXPECT_EQ(J3f_DecodeModel(*model, SceneFileWriter().model_file(described)), 0);
    return model;
}

inline Shared<J3Channel> channel_of(J3Context& context, const FileChannel& described)
{
    Shared<J3Channel> channel = J3_CreateChannel(context);
    EXPECT_EQ(J3f_DecodeAnimation(*channel, SceneFileWriter().animation_file(described)), 0);
    return channel;
}

// One triangle that faces +z.
inline FileMesh triangle()
{
    // The corners run counterclockwise when seen from +z, which agrees with the normals.
    return {.name = "triangle",
            .positions = {{0, 0, 0}, {4, 0, 0}, {0, 4, 0}},
            .normals = {{0, 0, 1}, {0, 0, 1}, {0, 0, 1}},
            .texture_coordinates = {{0, 0}, {1, 0}, {0, 1}},
            .triangles = {{0, 1, 2}}};
}
