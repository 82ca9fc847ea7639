// Rotations in the matrices of the 3D engine.
//
// Angles are degrees; a positive one turns counter-clockwise for somebody whom the axis points at.
// Axes are brought to a length of 1 first. An axis of length 0 gives a matrix that shrinks by the
// cosine, where no exception is named.

#pragma once

#include "j3/math/matrix4.h"

struct AxisAngle {
    VECTOR3 axis;
    VFIXED angle = 0;

    bool turns() const { return angle != 0 && axis != VECTOR3{}; }
};

// m = a rotation alone: about z; about x, then y, then z; about any axis.
void j3_OP_SetRotateZ(MATRIX4& m, VFIXED angle);
void j3_OP_SetRotateZYX(MATRIX4& m, VFIXED x_angle, VFIXED y_angle, VFIXED z_angle);
void j3_MATRIX4_Rotate(MATRIX4& m, const VECTOR3& axis, VFIXED angle);

// m = rotation x m: what m has mapped is turned, its translation too.
void j3_OP_PreMulRotateZ(MATRIX4& m, VFIXED angle);

// m = m x rotation: a point is turned before m maps it.
void j3_OP_MulRotateX(MATRIX4& m, VFIXED angle);
void j3_OP_MulRotateY(MATRIX4& m, VFIXED angle);
void j3_OP_MulRotateZ(MATRIX4& m, VFIXED angle);

// The same about any axis, but the translation of m stays where it is.
void j3_OP_MulRotate(MATRIX4& m, const VECTOR3& axis, VFIXED angle);

// m = a scale, then a rotation about x, y and z.
void j3_OP_SetScaleRotateZYX(MATRIX4& m, const VECTOR3& scale, const VECTOR3& angles);

// ---- The player calls none of this

// m = a rotation alone, about one axis of space.
void j3_OP_SetRotateX(MATRIX4& m, VFIXED angle);
void j3_OP_SetRotateY(MATRIX4& m, VFIXED angle);

// m = rotation x m: what m has mapped is turned, its translation too.
void j3_OP_PreMulRotateX(MATRIX4& m, VFIXED angle);
void j3_OP_PreMulRotateY(MATRIX4& m, VFIXED angle);

// The same about any axis, but the translation of m stays where it is.
void j3_OP_PreMulRotate(MATRIX4& m, const VECTOR3& axis, VFIXED angle);

// m = a scale, then a rotation, then a translation. An axis of length 0 does not turn.
void j3_MATRIX4_SRT(MATRIX4& m, const VECTOR3& scale, const AxisAngle& rotation,
                    const VECTOR3& translation);

// Whether these three leave every point where it is.
bool j3_OP_isNeutral(const VECTOR3& scale, const AxisAngle& rotation, const VECTOR3& translation);

inline void j3_OP_SetRotate(MATRIX4& m, const VECTOR3& axis, VFIXED angle)
{
    j3_MATRIX4_Rotate(m, axis, angle);
}
