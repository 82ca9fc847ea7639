// The class Light3D. Colours are numbers of the form 0xAARRGGBB.

#include <tuple>

#include "j3/render/shadow_map.h"
#include "j3script/classes/anchor_methods.h"
#include "j3script/classes/class_rows.h"

namespace {

Shared<J3Light> J3i_Light3D_Create(CallArguments& arguments)
{
    // Has to come before the first read, so that it holds for all the arguments below.
    arguments.let_each_stand_alone();
    Shared<J3Light> light = J3_CreateLight(arguments.context());
    J3_SetLightName(*light, arguments.new_name("light"));
    J3_SetLightFrame(*light, J3_CreateFrame());
    // Left out, the position is 1000 units from the origin on the negative z side. Positions are
    // fixed-point numbers, which is why the figure is multiplied by kFixedOne.
    light->place.offset = arguments.vector({0, 0, -1000 * kFixedOne});
    // The three colours are read in the order ambient, diffuse, specular. By default the light
    // adds no ambient part, being black there, and is full white in the other two.
    J3_SetLightAmbient(*light, colour_of_argb(arguments.natural(0xFF000000)));
    J3_SetLightDiffuse(*light, colour_of_argb(arguments.natural(0xFFFFFFFF)));
    J3_SetLightSpecular(*light, colour_of_argb(arguments.natural(0xFFFFFFFF)));
    return light;
}

ScriptValue J3i_Light3D_Clone(J3Light& light, CallArguments& arguments)
{
    return wrapper_of(arguments.engine, J3_CopyLight(light, arguments.new_name("light")).get());
}

// ---- What it gives

template <VECTOR4 J3Light::*colour>
void set_colour(J3Light& light, CallArguments& arguments)
{
    // Read first and checked afterwards, so that a call without an argument keeps the old colour
    // instead of setting a fallback.
    const uint32_t argb = arguments.natural();
    if (!arguments.has_ended()) change(light, light.*colour, colour_of_argb(argb));
}

template <VECTOR4 J3Light::*colour>
uint32_t get_colour(J3Light& light, CallArguments&)
{
    return argb_of_colour(light.*colour);
}

void J3i_Light3D_SetIntensity(J3Light& light, CallArguments& arguments)
{
    // The fallback is the present value, so a call without an argument changes nothing.
    change(light, light.intensity, arguments.fixed(light.intensity));
}

double J3i_Light3D_GetIntensity(J3Light& light, CallArguments&)
{
    return convert_fixed_to_double(J3_GetLightIntensity(light));
}

template <bool is_on>
void switch_light(J3Light& light, CallArguments&)
{
    change(light, light.is_activated, is_on);
}

// ---- Where it stands

void J3i_Light3D_SetIdentity(J3Light& light, CallArguments&)
{
    // Only the offset goes back to zero; the cone, the colours and the shadow map stay as they
    // are.
    change(light, light.place.offset, {});
}

// One body serves translate and translateXYZ; they differ only in how take_way reads the
// arguments.
template <std::optional<VECTOR3> (*take_way)(CallArguments&)>
void J3i_Light3D_Translate(J3Light& light, CallArguments& arguments)
{
    const auto way = take_way(arguments);
    // Arguments that make no way, and a way of length zero, end here, so the light is not marked
    // for a move that did not happen.
    if (!way || *way == VECTOR3{}) return;
    J3_SetLightTranslate(light, *way);
    mark_changed(light);
}

// ---- Cone and shadow

auto cone_of(const J3Light& light)
{
    // The tuple holds copies, not references. With std::tie the state taken before a change would
    // follow the light, and the comparison in setSpot would find no difference.
    return std::tuple(light.is_spot, light.direction, light.exponent, light.cutoff);
}

void J3i_Light3D_SetSpot(J3Light& light, CallArguments& arguments)
{
    const auto before = cone_of(light);
    const VECTOR3 aim = arguments.vector();
    const VFIXED exponent = arguments.fixed();
    // The cone is compared after this call rather than by its arguments, so what counts is what
    // the engine really stored. The cutoff may be read inside the call because the other arguments
    // are already in variables.
    J3_SetLightToSpot(light, aim, exponent, arguments.fixed(45 * kFixedOne));
    if (cone_of(light) != before) mark_changed(light);
}

void J3i_Light3D_ClearSpot(J3Light& light, CallArguments&)
{
    // Asked before the light becomes a point light, since the flag is cleared after that.
    if (light.is_spot) mark_changed(light);
    J3_SetLightToPoint(light);
}

bool J3i_Light3D_SetShadowMap(J3Light& light, CallArguments& arguments)
{
    // Braced initialisers run from top to bottom, so the order of these fields is the order of the
    // script's arguments. Moving a field would change what scripts have to pass. A size below 128
    // is raised to 128, and the default bias is a twentieth of one.
    J3ShadowSettings settings = {.is_exponential = arguments.boolean(true),
                                 .colour = arguments.natural(0x40000000),
                                 .near = arguments.fixed(100 * kFixedOne),
                                 .far = arguments.fixed(500 * kFixedOne),
                                 .size = std::max(arguments.integer(512), 128),
                                 .bias = arguments.fixed(kFixedOne / 20),
                                 .darkening = arguments.fixed(11 * kFixedOne)};
    // A near plane closer than 1 is replaced by the default, not raised to 1. It must be settled
    // before far is compared with it: near 0 and far 50 become 100 and then 1000.
    if (settings.near < kFixedOne) settings.near = 100 * kFixedOne;
    if (settings.far <= settings.near) settings.far = 1000 * kFixedOne;

    // Only a spot light takes a shadow map, so a script has to call setSpot first.
    if (!light.is_spot) return false;
    if (!light.shadow_map) mark_changed(light);
    return J3_SetShadowMap(light, settings);
}

bool J3i_Light3D_RemoveShadowMap(J3Light& light, CallArguments&)
{
    // Looked at before the removal, as there is no map left to see afterwards.
    if (light.shadow_map) mark_changed(light);
    return J3_RemoveShadowMap(light);
}

constexpr ClassMethod kOwnMethods[] = {
    method_3d<J3i_Light3D_Clone>("clone"),
    method_3d<set_colour<&J3Light::ambient>>("setAmbient"),
    method_3d<get_colour<&J3Light::ambient>>("getAmbient"),
    method_3d<set_colour<&J3Light::diffuse>>("setDiffuse"),
    method_3d<get_colour<&J3Light::diffuse>>("getDiffuse"),
    method_3d<set_colour<&J3Light::specular>>("setSpecular"),
    method_3d<get_colour<&J3Light::specular>>("getSpecular"),
    method_3d<J3i_Light3D_SetIntensity>("setIntensity"),
    method_3d<J3i_Light3D_GetIntensity>("getIntensity"),
    method_3d<switch_light<true>>("activateLight"),
    method_3d<switch_light<false>>("deactivateLight"),
    method_3d<J3i_Light3D_SetIdentity>("identity"),
    method_3d<J3i_Light3D_Translate<way_by_distance>>("translate"),
    method_3d<J3i_Light3D_Translate<way_by_components>>("translateXYZ"),
    method_3d<J3i_Light3D_SetSpot>("setSpot"),
    method_3d<J3i_Light3D_ClearSpot>("clearSpot"),
    method_3d<J3i_Light3D_SetShadowMap>("setShadowMap"),
    method_3d<J3i_Light3D_RemoveShadowMap>("removeShadowMap"),
    method_3d<name_of<J3Light>>("getName"),
    method_3d<name_of<J3Light>>("toString"),
};

// The methods shared by anchored objects work on the light's place; joining them with the light's
// own gives the row a single table, built at compile time.
constexpr auto kMethods = joined(AnchorMethods<J3Light, &J3Light::place>::kMethods, kOwnMethods);

}  // namespace

constinit const ClassRow light_3d_row = row_3d<J3i_Light3D_Create>(ObjectType::light_3d, kMethods);
