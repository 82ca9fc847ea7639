// The class Effector3D and its subclasses: effects on the whole picture of a scene. What does not
// fit the type of an effector gives false, or does nothing.

#include "j3/files/texture_loader.h"
#include "j3/render/effector.h"
#include "j3script/classes/class_rows.h"
#include "j3script/objects/class_parts.h"

namespace {

// The type is a template argument, so each row gets a creating function of its own with the
// signature that row_3d expects. The type also decides later whether the effector takes a sprite
// sheet.
template <J3EffectorType type>
Shared<J3Effector> J3i_Effector3D_Create(CallArguments& arguments)
{
    Shared<J3Effector> effector = J3_CreateEffector(arguments.context(), type);
    effector->name = arguments.new_name("effector");
    return effector;
}

ScriptValue J3i_Effector3D_Clone(J3Effector& effector, CallArguments& arguments)
{
    return wrapper_of(arguments.engine,
                      J3_CopyEffector(effector, arguments.new_name("effector")).get());
}

// Gives its condition back, so that a caller can mark the effector and go on with the same answer.
// The condition is worked out before the call: a step passed in it has already been taken when the
// effector is marked.
bool marked_if(J3Effector& effector, bool has_changed)
{
    if (has_changed) mark_changed(effector);
    return has_changed;
}

// ---- Playing

void start(J3Effector& effector, bool loops, int32_t interval)
{
    // Asking again for what is already running changes nothing. A script that calls play(true,
    // 100) on every frame therefore neither restarts the animation nor marks the effector each
    // time; another interval or loop flag does both.
    if (effector.is_playing && effector.loops == loops && effector.interval == interval) return;
    J3_PlayEffector(effector, loops, interval);
    mark_changed(effector);
}

bool J3i_Effector3D_Play(J3Effector& effector, CallArguments& arguments)
{
    // Read into a variable first, because C++ does not fix the order in which the arguments of one
    // call are evaluated. Read inside the call below, the flag and the interval could change
    // places.
    const bool loops = arguments.is_true();
    start(effector, loops, arguments.integer());
    return true;
}

bool J3i_Effector3D_Stop(J3Effector& effector, CallArguments&)
{
    // The flag is read before J3_StopEffector runs. The result is true even if nothing was
    // playing.
    if (marked_if(effector, effector.is_playing)) J3_StopEffector(effector);
    return true;
}

// ---- Sprite sheets

void lay_out_sheet(J3Effector& effector, const J3SpriteSheet& sheet)
{
    effector.frame_count = sheet.frame_count;
    // A frame that the new sheet lacks falls back to the first: with 4 frames, frame 5 becomes 0
    // while frame 3 stays. This comes before the offset is set, so that the offset is never set
    // with a frame out of range.
    if (effector.current_frame >= sheet.frame_count) effector.current_frame = 0;
    J3_SetEffectorOffset(effector, sheet.columns, sheet.rows);
    mark_changed(effector);
}

ScriptValue J3i_Effector3D_SetMaterial(J3Effector& effector, CallArguments& arguments)
{
    const auto material = arguments.material_or_null();
    // There are three different answers: an empty value for an unfit argument, null for an
    // effector that takes no sprite sheet, and otherwise the wrapper of the material.
    if (!material) return {};
    if (!takes_sprite_sheet(effector)) return nullptr;
    // Compared by identity, not by content. Setting the same material again keeps the current
    // frame and layout.
    if (effector.material.get() != *material) {
        // The old resource goes before the new material is stored; in the other order the release
        // could take the new one with it.
        J3_ReleaseEffectorResource(effector);
        effector.material = Shared<J3Material>::of(*material);
        // A default sheet replaces the layout that an earlier file may have left.
        lay_out_sheet(effector, {});
    }
    return wrapper_of(arguments.engine, *material);
}

bool J3i_Effector3D_LoadFile(J3Effector& effector, CallArguments& arguments)
{
    const auto path = arguments.text();
    if (!path || !takes_sprite_sheet(effector)) return false;
    // The old picture is given up before the new one is loaded, so a failed load leaves the
    // effector without a sheet. That is a visible change too, and so the effector is marked here
    // whatever the load brings.
    J3_ReleaseEffectorResource(effector);
    mark_changed(effector);
    effector.sheet = J3_CreateTextureFromPath(effector.context, *path);
    // Only a loaded texture brings a new layout. After a failure the frame count is not touched
    // here.
    if (effector.sheet) lay_out_sheet(effector, effector.sheet->base->sheet);
    return effector.sheet.has_value();
}

bool J3i_Effector3D_SwapUV(J3Effector& effector, CallArguments& arguments)
{
    // There must be a loaded picture; the flag cannot be set in advance.
    if (!takes_sprite_sheet(effector) || !J3_IsEffectorResourceLoaded(effector)) return false;
    change(effector, effector.swaps_uv, arguments.integer() != 0);
    return true;
}

bool J3i_Effector3D_SetCurrentFrame(J3Effector& effector, CallArguments& arguments)
{
    // The frame is read first because has_ended tells whether a read went past the last argument.
    // Without an argument the result is false and the frame stays, instead of jumping to a
    // fallback value.
    const int32_t frame = arguments.integer();
    return !arguments.has_ended() &&
           marked_if(effector, J3_SetEffectorCurrentFrame(effector, frame));
}

// Taking the step as a template argument makes two plain functions for the table out of one body.
// The result is false when the step did not move the frame.
template <bool (*step)(J3Effector&)>
bool step_frame(J3Effector& effector, CallArguments&)
{
    return marked_if(effector, step(effector));
}

// Every effector row in this file uses this table, so an entry added here appears in the
// subclasses as well.
constexpr ClassMethod kMethods[] = {
    method_3d<J3i_Effector3D_Clone>("clone"),
    method_3d<J3i_Effector3D_Play>("play"),
    method_3d<J3i_Effector3D_Stop>("stop"),
    method_3d<field_of<J3Effector, &J3Effector::is_playing>>("isPlay"),
    method_3d<J3i_Effector3D_SetMaterial>("setMaterial"),
    method_3d<J3i_Effector3D_LoadFile>("loadFile"),
    method_3d<J3i_Effector3D_SwapUV>("swapUV"),
    method_3d<field_of<J3Effector, &J3Effector::frame_count>>("getFrameCount"),
    method_3d<J3i_Effector3D_SetCurrentFrame>("setCurrentFrame"),
    method_3d<field_of<J3Effector, &J3Effector::current_frame>>("getCurrentFrame"),
    method_3d<step_frame<J3_SetEffectorNextFrame>>("nextFrame"),
    method_3d<step_frame<J3_SetEffectorPrevFrame>>("prevFrame"),
    method_3d<name_of<J3Effector>>("getName"),
    method_3d<name_of<J3Effector>>("toString"),
};

// ---- ColorEffector3D

// The rest is the scene's own colour.
void set_share_of_tint(J3Effector& effector, float share)
{
    // The two shares add up to 1: a share of 0.875 leaves 0.125 for the scene.
    change(effector, effector.offset_x, share);
    change(effector, effector.offset_y, 1 - share);
}

void J3i_ColorEffector3D_SetColor(J3Effector& effector, CallArguments& arguments)
{
    // The items of a braced list are evaluated from left to right, so red, green and blue are read
    // in the order the script gives them.
    const float rgb[] = {arguments.real(), arguments.real(), arguments.real()};
    // Checked before the fourth value is read, so alpha may be left out and is then 1, while a
    // call with fewer than three numbers changes nothing.
    if (arguments.has_ended()) return;
    change(effector, effector.colour, {rgb[0], rgb[1], rgb[2], arguments.real(1)});
}

void J3i_ColorEffector3D_SetSepia(J3Effector& effector, CallArguments&)
{
    // Red is raised and blue lowered against green, which gives the brownish tone.
    change(effector, effector.colour, {1.2f, 1, 0.8f, 1});
    set_share_of_tint(effector, 0.875f);
}

void J3i_ColorEffector3D_SetGrayscale(J3Effector& effector, CallArguments&)
{
    // Equal parts of red, green and blue give a tint without hue, and the full share below leaves
    // nothing of the scene's own colour.
    change(effector, effector.colour, {1, 1, 1, 1});
    set_share_of_tint(effector, 1);
}

void J3i_ColorEffector3D_SetOffset(J3Effector& effector, CallArguments& arguments)
{
    // Left out, the share is 1. Larger values are cut to 1, as the scene's share would otherwise
    // fall below 0.
    set_share_of_tint(effector, std::min(arguments.real(1), 1.0f));
}

constexpr ClassMethod kColourMethods[] = {
    method_3d<J3i_ColorEffector3D_SetColor>("setColor"),
    method_3d<J3i_ColorEffector3D_SetSepia>("setSepia"),
    method_3d<J3i_ColorEffector3D_SetGrayscale>("setGrayscale"),
    method_3d<J3i_ColorEffector3D_SetOffset>("setOffset"),
};

// ---- BlurEffector3D

void J3i_BlurEffector3D_SetDirection(J3Effector& effector, CallArguments& arguments)
{
    const float x = arguments.real();
    if (arguments.has_ended()) return;
    // One number serves both axes: setDirection(3) gives {3, 3}, and setDirection(3, 0) gives {3,
    // 0}. The check above comes before the second read, so a missing y does not stop the call.
    const J3BlurDirection direction = {x, arguments.real(x)};
    if (marked_if(effector, effector.direction != direction))
        set_blur_direction(effector, direction);
}

constexpr ClassMethod kBlurMethods[] = {method_3d<J3i_BlurEffector3D_SetDirection>("setDirection")};

// ---- RippleEffector3D

void J3i_RippleEffector3D_HitPoint(J3Effector& effector, CallArguments& arguments)
{
    // Taken out first, as the order of evaluation within the next call is not fixed.
    const int32_t x = arguments.integer();
    J3_AddRippleEffectorPoint(effector.ripple, x, arguments.integer());
    // If the ripple already plays this way, start returns at once, so a further hit joins the
    // running ripple instead of restarting it.
    start(effector, false, 0);
}

void J3i_RippleEffector3D_SetDamping(J3Effector& effector, CallArguments& arguments)
{
    // Called without an argument, this puts the damping to 0.98; setForce likewise goes to 255.
    J3_SetRippleEffectorDamping(effector.ripple, arguments.real(0.98f));
}

double J3i_RippleEffector3D_GetDamping(J3Effector& effector, CallArguments&)
{
    return J3_GetRippleEffectorDamping(effector.ripple);
}

void J3i_RippleEffector3D_SetForce(J3Effector& effector, CallArguments& arguments)
{
    J3_SetRippleEffectorForce(effector.ripple, arguments.integer(255));
}

int32_t J3i_RippleEffector3D_GetForce(J3Effector& effector, CallArguments&)
{
    return J3_GetRippleEffectorForce(effector.ripple);
}

constexpr ClassMethod kRippleMethods[] = {
    method_3d<J3i_RippleEffector3D_HitPoint>("hitPoint"),
    method_3d<J3i_RippleEffector3D_SetDamping>("setDamping"),
    method_3d<J3i_RippleEffector3D_GetDamping>("getDamping"),
    method_3d<J3i_RippleEffector3D_SetForce>("setForce"),
    method_3d<J3i_RippleEffector3D_GetForce>("getForce"),
};

// Subclasses know their own methods only in the exact spelling, at every SWF version.
template <const auto& methods>
CallResult call_own_method(ScriptEngine& engine, const ScriptValue& self, const ScriptName& name,
                           std::span<const ScriptValue> arguments, ScriptValue& result)
{
    // The table is a template argument, so each subclass gets a handler with its own methods built
    // in. The names are compared as whole strings, with no folding of case.
    for (const ClassMethod& method : methods) {
        if (name.string() == method.name) return method.call(engine, self, arguments, result);
    }
    return q5_j3debug_invalidfunc(engine, self, name, arguments, result);
}

// Ties a type to its class number and the common methods. The last parameter handles names outside
// that table; a subclass with methods of its own must pass call_own_method there, or its table is
// never searched.
template <J3EffectorType type>
constexpr ClassRow effector_row(ObjectType number,
                                MethodHandler other_names = q5_j3debug_invalidfunc)
{
    return row_3d<J3i_Effector3D_Create<type>>(number, kMethods, other_names);
}

}  // namespace

// Of all 3D classes only this one leaves the names that it does not know to Object.
constinit const ClassRow effector_3d_row =
    effector_row<J3EffectorType::none>(ObjectType::effector_3d, nullptr);

constinit const ClassRow color_effector_3d_row = effector_row<J3EffectorType::colour>(
    ObjectType::color_effector_3d, call_own_method<kColourMethods>);

// No methods of its own, so the default handler answers every name that the common table lacks.
constinit const ClassRow water_effector_3d_row =
    effector_row<J3EffectorType::water>(ObjectType::water_effector_3d);

constinit const ClassRow blur_effector_3d_row =
    effector_row<J3EffectorType::blur>(ObjectType::blur_effector_3d, call_own_method<kBlurMethods>);

constinit const ClassRow cache_effector_3d_row =
    effector_row<J3EffectorType::cache>(ObjectType::cache_effector_3d);

constinit const ClassRow ripple_effector_3d_row = effector_row<J3EffectorType::ripple>(
    ObjectType::ripple_effector_3d, call_own_method<kRippleMethods>);
