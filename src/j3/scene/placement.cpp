#include "j3/scene/placement.h"

#include "j3/math/rotation.h"

void J3_UpdateTransform(J3Transform& transform)
{
    MATRIX4& composed = transform.composed;
    j3_OP_SetScaleRotateZYX(composed, transform.scale, transform.rotation);
    j3_OP_PreMulTranslatev(composed, transform.position);
    if (!j3_MATRIX4_IsIdentity(transform.base))
        j3_MATRIX4_Multiply4x3(composed, composed, transform.base);
}

void set_position(J3Transform& transform, Axis axis, VFIXED value)
{
    // The position is added last, so the rest of the matrix stays as it is.
    VECTOR3 way;
    way.*axis = value - std::exchange(transform.position.*axis, value);
    j3_OP_PreMulTranslatev(transform.composed, way);
}

void set_rotation(J3Transform& transform, Axis axis, VFIXED degrees)
{
    transform.rotation.*axis = degrees;
    J3_UpdateTransform(transform);
}

void set_scale(J3Transform& transform, Axis axis, VFIXED factor)
{
    transform.scale.*axis = factor;
    J3_UpdateTransform(transform);
}

void set_local_position(J3Transform& transform, Axis axis, VFIXED value)
{
    VECTOR3 place = translation_of(transform.base);
    place.*axis = value;
    J3_SetLocalPos(transform, place.x, place.y, place.z);
}

void J3_SetLocalPos(J3Transform& transform, VFIXED x, VFIXED y, VFIXED z)
{
    transform.base[12] = x;
    transform.base[13] = y;
    transform.base[14] = z;
    J3_UpdateTransform(transform);
}

void J3_MulTranslate(J3Transform& transform, VFIXED x, VFIXED y, VFIXED z)
{
    j3_OP_MulTranslate(transform.base, x, y, z);
    J3_UpdateTransform(transform);
}

void J3_MulRotate(J3Transform& transform, const VECTOR3& axis, VFIXED degrees)
{
    if (degrees == 0) return;
    j3_OP_MulRotate(transform.base, axis, degrees);
    J3_UpdateTransform(transform);
}

void J3_MulRotateX(J3Transform& transform, VFIXED degrees)
{
    j3_OP_MulRotateX(transform.base, degrees);
    J3_UpdateTransform(transform);
}

void J3_MulRotateY(J3Transform& transform, VFIXED degrees)
{
    j3_OP_MulRotateY(transform.base, degrees);
    J3_UpdateTransform(transform);
}

void J3_MulRotateZ(J3Transform& transform, VFIXED degrees)
{
    j3_OP_MulRotateZ(transform.base, degrees);
    J3_UpdateTransform(transform);
}

void J3_MulScale(J3Transform& transform, VFIXED x, VFIXED y, VFIXED z)
{
    j3_OP_MulScale(transform.base, x, y, z);
    J3_UpdateTransform(transform);
}

void J3_SetIdentity(J3Transform& transform)
{
    transform.base = {};
    J3_UpdateTransform(transform);
}

VECTOR3 way_towards(VECTOR3 direction, VFIXED distance)
{
    J3_VECTOR3_Normalize(direction);
    J3_VECTOR3_ScalarProduct(direction, direction, distance);
    return direction;
}
