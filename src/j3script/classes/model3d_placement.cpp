// The methods of Model3D that place it or one of its frames, and those that read such a place. A
// disabled model stays as it is.

#include "j3script/classes/model3d.h"

namespace {

// Takes the name of the part, and lets `move` work on its placement. A move that leaves it where it
// is marks nothing.
void place(J3Model& model, CallArguments& arguments, const auto& move)
{
    // The name is read after the values, so a caller must have taken all its other arguments
    // before it comes here.
    const ModelPart part = chosen_part(model, arguments);
    // A model without a shape is let through, as its own placement needs no root. Only a name that
    // was not found is turned away.
    if (model.is_disabled || (!part.is_whole && !part.frame)) return;
    J3Transform& placement =
        part.is_whole ? J3_SetModelTransform(model) : J3_SetFrameTransform(*part.frame);
    // A copy and not a reference, since the move changes the matrix in place and there would be
    // nothing left to compare.
    const MATRIX4 before = placement.composed;
    move(placement);
    // The whole composed matrix is compared, so a move must have brought it up to date when it
    // returns. Setting the X scale to 2 when it is 2 already gives an equal matrix, and the model
    // is not marked.
    if (placement.composed != before) mark_moved(model);
}

// ---- Steps, which add up

void J3i_Model3D_SetIdentity(J3Model& model, CallArguments& arguments)
{
    place(model, arguments, J3_SetIdentity);
}

void J3i_Model3D_SetScale(J3Model& model, CallArguments& arguments)
{
    const VFIXED x = arguments.fixed();
    // Asked after the first read only. Later it would also refuse a call with one number, which is
    // allowed.
    if (arguments.has_ended()) return;
    // The other axes follow x when they are missing: 2 alone scales by 2, 2, 2, and 2 with 3
    // scales by 2, 3, 2. A frame can be named only after all three.
    const VFIXED y = arguments.fixed(x);
    const VFIXED z = arguments.fixed(x);
    place(model, arguments, [&](J3Transform& placement) { J3_MulScale(placement, x, y, z); });
}

void J3i_Model3D_SetRotation(J3Model& model, CallArguments& arguments)
{
    const VFIXED angle = arguments.fixed();
    const VECTOR3 axis = arguments.vector();
    // The angle and the whole axis are needed, as there is no default axis to turn about. An angle
    // of 0 would move nothing, so the part is not even looked up.
    if (arguments.has_ended() || angle == 0) return;
    place(model, arguments, [&](J3Transform& placement) { J3_MulRotate(placement, axis, angle); });
}

template <std::optional<VECTOR3> (*take_way)(CallArguments&)>
void J3i_Model3D_Translate(J3Model& model, CallArguments& arguments)
{
    // The template argument decides how the numbers are read, and both forms share the rest. An
    // empty way means that the arguments gave none, and the placement stays.
    const auto way = take_way(arguments);
    if (!way) return;
    place(model, arguments,
          [&](J3Transform& placement) { J3_MulTranslate(placement, way->x, way->y, way->z); });
}

// ---- Values

void J3i_Model3D_SetLocalPos(J3Model& model, CallArguments& arguments)
{
    // Unlike the steps above, this does not ask whether the arguments ran out, so a short call
    // still sets a position.
    const VECTOR3 at = arguments.vector();
    place(model, arguments,
          [&](J3Transform& placement) { J3_SetLocalPos(placement, at.x, at.y, at.z); });
}

// What a missing value means to a method that takes one number: it is used as read, or the call is
// dropped.
enum class Missing { is_zero, does_nothing };

template <void (*set)(J3Transform&, VFIXED), Missing missing = Missing::is_zero>
void value_and_frame(J3Model& model, CallArguments& arguments)
{
    const VFIXED value = arguments.fixed();
    if (arguments.has_ended() && missing == Missing::does_nothing) return;
    // The name of the frame comes second, after the value. The setter is known at compile time, so
    // each method in the table gets a function of its own.
    place(model, arguments, [&](J3Transform& placement) { set(placement, value); });
}

// ---- Reading

template <VFIXED (*get)(const J3Transform*)>
double of_placement(J3Model& model, CallArguments& arguments)
{
    const ModelPart part = chosen_part(model, arguments);
    // Reading goes to the stored placement and not through J3_SetModelTransform, which the moves
    // use. The getters take a pointer, so each has to cope with there being no placement.
    if (part.is_whole) return convert_fixed_to_double(get(model.placement.get()));
    return part.frame ? convert_fixed_to_double(get(part.frame->placement.get())) : 0;
}

template <Axis axis>
double position_in_world(J3Model& model, CallArguments& arguments)
{
    const ModelPart part = chosen_part(model, arguments);
    // The combined matrix of a frame is worked out from those above it, so it is brought up to
    // date before it is read. Otherwise a move made just before could be missed.
    if (!part.is_whole) J3_TransformModel(model);
    const MATRIX4* const matrix = part.is_whole ? J3_GetModelTransform(model)
                                  : part.frame  ? &part.frame->combined
                                                : nullptr;
    // No matrix, whether for the model or for a name that is not there, reads as 0. The axis picks
    // one component of the translation.
    return matrix ? convert_fixed_to_double(translation_of(*matrix).*axis) : 0;
}

}  // namespace

// The header declares this array with 36 entries, so the number there has to change along with the
// rows. Of the methods that set a value, setLocalPosZ alone does nothing when the value is
// missing. The rotationX group multiplies into the present placement, while setRotateX and its
// like put a value in place.
constinit const ClassMethod placement_methods[] = {
    method_3d<J3i_Model3D_SetIdentity>("identity"),
    method_3d<J3i_Model3D_SetScale>("scale"),
    method_3d<value_and_frame<J3_MulRotateX, Missing::does_nothing>>("rotationX"),
    method_3d<value_and_frame<J3_MulRotateY, Missing::does_nothing>>("rotationY"),
    method_3d<value_and_frame<J3_MulRotateZ, Missing::does_nothing>>("rotationZ"),
    method_3d<J3i_Model3D_SetRotation>("rotation"),
    method_3d<J3i_Model3D_Translate<way_by_distance>>("translate"),
    method_3d<J3i_Model3D_Translate<way_by_components>>("translateXYZ"),

    method_3d<J3i_Model3D_SetLocalPos>("setLocalPos"),
    method_3d<value_and_frame<J3_SetLocalPosX>>("setLocalPosX"),
    method_3d<value_and_frame<J3_SetLocalPosY>>("setLocalPosY"),
    method_3d<value_and_frame<J3_SetLocalPosZ, Missing::does_nothing>>("setLocalPosZ"),
    method_3d<value_and_frame<J3_SetScaleX>>("setScaleX"),
    method_3d<value_and_frame<J3_SetScaleY>>("setScaleY"),
    method_3d<value_and_frame<J3_SetScaleZ>>("setScaleZ"),
    method_3d<value_and_frame<J3_SetRotateX>>("setRotateX"),
    method_3d<value_and_frame<J3_SetRotateY>>("setRotateY"),
    method_3d<value_and_frame<J3_SetRotateZ>>("setRotateZ"),
    method_3d<value_and_frame<J3_SetPosX>>("setPosX"),
    method_3d<value_and_frame<J3_SetPosY>>("setPosY"),
    method_3d<value_and_frame<J3_SetPosZ>>("setPosZ"),

    method_3d<of_placement<J3_GetLocalPosX>>("getLocalX"),
    method_3d<of_placement<J3_GetLocalPosY>>("getLocalY"),
    method_3d<of_placement<J3_GetLocalPosZ>>("getLocalZ"),
    method_3d<of_placement<J3_GetScaleX>>("getScaleX"),
    method_3d<of_placement<J3_GetScaleY>>("getScaleY"),
    method_3d<of_placement<J3_GetScaleZ>>("getScaleZ"),
    method_3d<of_placement<J3_GetRotateX>>("getRotateX"),
    method_3d<of_placement<J3_GetRotateY>>("getRotateY"),
    method_3d<of_placement<J3_GetRotateZ>>("getRotateZ"),
    method_3d<of_placement<J3_GetPosX>>("getPosX"),
    method_3d<of_placement<J3_GetPosY>>("getPosY"),
    method_3d<of_placement<J3_GetPosZ>>("getPosZ"),
    method_3d<position_in_world<&VECTOR3::x>>("getX"),
    method_3d<position_in_world<&VECTOR3::y>>("getY"),
    method_3d<position_in_world<&VECTOR3::z>>("getZ"),
};
