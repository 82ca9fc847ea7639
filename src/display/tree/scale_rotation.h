// Scale, rotation and place of a matrix, as scripts see them.
//
// The two axes are turned separately: when both rotations agree, nothing is skewed. Pi is 3.141592
// here, which content can see in the last digits.

#pragma once

#include <cstdint>

struct vmatrix;

struct ScaleRotation {
    double x_scale = 1;  // 1 is 100 %
    double y_scale = 1;
    double y_rotation = 0;  // of the y axis, in degrees
    double x_rotation = 0;  // of the x axis, which scripts call _rotation
};

// Sets a, b, c and d; the translation stays.
void set_matrix_by_property(vmatrix& matrix, const ScaleRotation& properties);
ScaleRotation get_property_by_matrix(const vmatrix& matrix);

// The same angle between -180 and 180; both ends stay as they are.
double get_property_rotation_from_double(double degrees);

// Pixels for scripts from 1/32 pixel, to the nearest twentieth.
double pixels_for_scripts(int32_t value);
