// Rotations as quaternions, in 16.16 numbers: what keyframe animation goes between.
//
// A quaternion stands for the rotation q p q* and need not have a length of 1 where nothing else is
// said. The target of an operation may be one of its operands.

#pragma once

#include "j3/math/rotation.h"

struct QUAT {
    VFIXED x = 0, y = 0, z = 0, w = kFixedOne;
    bool operator==(const QUAT&) const = default;
};

inline VFIXED j3_QUAT_Dot(const QUAT& a, const QUAT& b)
{
    return j3_multiply(a.x, b.x) + j3_multiply(a.y, b.y) + j3_multiply(a.z, b.z) +
           j3_multiply(a.w, b.w);
}
inline VFIXED j3_QUAT_Length(const QUAT& q) { return j3_MathSqrt(j3_QUAT_Dot(q, q)); }

// Brings q to a length of 1; one without length stays.
void j3_QUAT_Normalize(QUAT& q);

// The way from a (t = 0) to b (t = 1) at an even speed, not always the shorter one. The result is
// not normalized.
void j3_QUAT_Slerp(QUAT& dst, const QUAT& a, const QUAT& b, VFIXED t);

// m = the rotation; a scale, then the rotation, then a translation.
void j3_QUAT_ToMATRIX4(MATRIX4& m, const QUAT& q);
void j3_MATRIX4_SQT(MATRIX4& m, const VECTOR3& scale, const QUAT& rotation,
                    const VECTOR3& translation);

// ---- The player calls none of this

// dst = a b: the rotation b, then a.
void j3_QUAT_Multiply(QUAT& dst, const QUAT& a, const QUAT& b);

// The rotation back.
void j3_QUAT_Inverse(QUAT& q);

// The rotation back from that of a matrix. Half a turn has no answer here: it gives the identity.
void j3_QUAT_FromMATRIX4(QUAT& q, const MATRIX4& m);

// By an axis with a length of 1 and degrees.
void j3_QUAT_FromAxisAngle(QUAT& q, const VECTOR3& axis, VFIXED angle);
void j3_QUAT_ToAxisAngle(VECTOR3& axis, VFIXED& angle, const QUAT& q);

// By angles. The two do not undo each other: the first turns about x by `roll`, then about y by
// `pitch` and z by `yaw`; the second tells the angles of a turn about z by `roll`, then about x by
// `pitch` and y by `yaw`.
void j3_QUAT_FromYawPitchRoll(QUAT& q, VFIXED yaw, VFIXED pitch, VFIXED roll);
void j3_QUAT_ToPitchYawRoll(const QUAT& q, VFIXED& pitch, VFIXED& yaw, VFIXED& roll);

inline void j3_QUAT_Copy(QUAT& dst, const QUAT& src) { dst = src; }
inline void j3_QUAT_Set(QUAT& q, VFIXED x, VFIXED y, VFIXED z, VFIXED w) { q = {x, y, z, w}; }
inline void j3_QUAT_Identity(QUAT& q) { q = {}; }
inline void j3_QUAT_Add(QUAT& dst, const QUAT& a, const QUAT& b)
{
    dst = {a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w};
}
inline void j3_QUAT_Subtract(QUAT& dst, const QUAT& a, const QUAT& b)
{
    dst = {a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w};
}

// The cross product and the dot product of two axes, which is returned too.
VFIXED j3_QUAT_UnitAxisToUnitAxis2(QUAT& q, const VECTOR3& a, const VECTOR3& b);
