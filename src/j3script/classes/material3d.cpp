// The class Material3D: the colours of a surface, how its textures lie, and what light and
// surroundings do to it. Colours are numbers of the form 0xAARRGGBB.

#include "j3script/classes/material3d.h"

#include <tuple>

#include "j3/engine/file_names.h"
#include "j3/files/texture_loader.h"
#include "j3/math/rotation.h"
#include "j3script/classes/class_rows.h"

namespace {

ScriptValue J3i_Material3D_Clone(J3Material& material, CallArguments& arguments)
{
    return wrapper_of(arguments.engine,
                      J3_CopyMaterial(material, arguments.new_name("material")).get());
}

// ---- Colours

void J3i_Material3D_TransformColor(J3Material& material, CallArguments& arguments)
{
    // The new factors replace the old ones and do not build up: halving twice still leaves a half.
    // A factor left out is 1, which keeps that channel as it is.
    change(material, material.multipliers,
           {arguments.fixed(kFixedOne), arguments.fixed(kFixedOne), arguments.fixed(kFixedOne),
            arguments.fixed(kFixedOne)});
}

uint32_t J3i_Material3D_GetAlpha(J3Material& material, CallArguments&)
{
    // Alpha is the top byte: 0x80FF0000 gives 0x80, that is 128.
    return argb_of_colour(material.colour) >> 24;
}

uint32_t J3i_Material3D_GetColor(J3Material& material, CallArguments&)
{
    // The mask cuts off alpha: 0x80FF0000 gives 0xFF0000. The factors of transformColor are not
    // worked in.
    return argb_of_colour(material.colour) & 0xFFFFFF;
}

void J3i_Material3D_SetOneSide(J3Material& material, CallArguments& arguments)
{
    change(material, material.is_one_sided, arguments.is_true());
}

// ---- How textures lie

// For the front and the back. Without a front texture nothing happens.
void lay_on(J3Material& material, const auto& set)
{
    // A back texture on its own is left alone too.
    if (!material.texture) return;
    // These are the fields by which a change is noticed. A setter passed to lay_on that alters
    // some other field of the texture would not mark the material, unless that field is added
    // here.
    const auto state_of = [](const J3Texture& texture) {
        return std::tuple(texture.matrix, texture.angle, texture.is_tiled, texture.is_smooth);
    };
    // Pointers to the optionals let the loop change the textures in place; a list of the optionals
    // themselves would hold copies.
    for (std::optional<J3Texture>* const side : {&material.texture, &material.backside_texture}) {
        if (!*side) continue;
        const auto before = state_of(**side);
        set(**side);
        if (state_of(**side) != before) mark_changed(material);
    }
}

template <void (*set)(J3Texture&, bool)>
void set_texture_flag(J3Material& material, CallArguments& arguments)
{
    // The argument is read outside the lambda, which runs once for each side. Read inside, the
    // back would take the next argument instead of the same one.
    const bool is_on = arguments.is_true();
    lay_on(material, [&](J3Texture& texture) { set(texture, is_on); });
}

template <bool (*get)(const J3Texture&)>
bool get_texture_flag(J3Material& material, CallArguments&)
{
    // Only the front is asked, and a material without a front texture answers true.
    return !material.texture || get(*material.texture);
}

template <void (*set)(J3Texture&, VFIXED, VFIXED), VFIXED otherwise>
void set_u_and_v(J3Material& material, CallArguments& arguments)
{
    // Both values are read in order before either side is touched. The fallback comes from the
    // table: 0 for an offset and 1 for a repeat, the values that leave a texture as it lies.
    const VFIXED u = arguments.fixed(otherwise);
    const VFIXED v = arguments.fixed(otherwise);
    lay_on(material, [&](J3Texture& texture) { set(texture, u, v); });
}

void J3i_Material3D_SetRotateUV(J3Material& material, CallArguments& arguments)
{
    const VFIXED angle = arguments.fixed();
    lay_on(material, [&](J3Texture& texture) { J3_SetTextureRotateUV(texture, angle); });
}

template <void (*flip)(J3Texture&)>
void flip_textures(J3Material& material, CallArguments&)
{
    // The flip takes no arguments, so it can be handed over directly as the setter.
    lay_on(material, flip);
}

// In space, for the picture of a sky.
void J3i_Material3D_SetRotation(J3Material& material, CallArguments& arguments)
{
    const VFIXED angle = arguments.fixed();
    const VECTOR3 axis = arguments.vector();
    // Nothing is marked for a missing argument, an angle of zero or a material without a front
    // texture. Unlike the setters that use lay_on, this one never touches the back.
    if (arguments.has_ended() || angle == 0 || !material.texture) return;
    // The turn is multiplied into the present matrix, so calls add up: 30 and then 60 about the
    // same axis make 90.
    j3_OP_MulRotate(material.texture->matrix, axis, angle);
    mark_changed(material);
}

// ---- The shade. Each of its fields is taken from an argument, and given back, in its own way.

struct ShadeMode {
    // Each of these structs has the same three parts, which set_shade and get_shade rely on: the
    // member it stands for, take to read it from an argument, and give to turn it into a script
    // value.
    static constexpr auto field = &J3Shade::mode;
    static J3ShadeMode take(CallArguments& arguments) { return J3ShadeMode(arguments.integer(2)); }
    static int32_t give(J3ShadeMode mode) { return int32_t(mode); }
};

// The second template argument is the colour used when the script passes none, both in the
// constructor and in the setter.
template <VECTOR4 J3Shade::*colour, uint32_t otherwise>
struct ShadeColour {
    static constexpr auto field = colour;
    static VECTOR4 take(CallArguments& arguments)
    {
        return colour_of_argb(arguments.natural(otherwise));
    }
    static uint32_t give(const VECTOR4& value) { return argb_of_colour(value); }
};
using Emission = ShadeColour<&J3Shade::emission, 0xFF000000>;
using Ambient = ShadeColour<&J3Shade::ambient, 0xFF333333>;
using Diffuse = ShadeColour<&J3Shade::diffuse, 0xFFCCCCCC>;
using Specular = ShadeColour<&J3Shade::specular, 0xFF000000>;

// In per cent.
struct SpecularLevel {
    static constexpr auto field = &J3Shade::specular_level;
    static VFIXED take(CallArguments& arguments)
    {
        // 50 becomes 50 * 65536 / 100 = 32768, which is one half. The product needs 64 bits,
        // because from 32768 per cent on it would no longer fit into 32, and the result is held
        // within the range of VFIXED.
        return saturate<VFIXED>(int64_t{arguments.natural(100)} * kFixedOne / 100);
    }
    // The added half rounds to the nearest number and makes up for what the division in take cut
    // off. 33 is stored as 21626, and 100 * 21626 / 65536 is just under 33; without the half, 32
    // would come back.
    static int64_t give(VFIXED level) { return (100 * int64_t{level} + kFixedOne / 2) >> 16; }
};

struct Glossiness {
    static constexpr auto field = &J3Shade::glossiness;
    static VFIXED take(CallArguments& arguments)
    {
        // Capped at 100 before the multiplication, so the product is at most 6553600 and cannot
        // overflow.
        return VFIXED(std::min(arguments.natural(10), 100u)) * kFixedOne;
    }
    static int32_t give(VFIXED glossiness) { return (glossiness + kFixedOne / 2) >> 16; }
};

template <bool J3Shade::*flag>
struct ShadowFlag {
    static constexpr auto field = flag;
    // The constructor does not read these flags; a new shade has whatever J3Shade sets by default
    // until a script calls the setter.
    static bool take(CallArguments& arguments) { return arguments.is_not_false(); }
    static bool give(bool is_on) { return is_on; }
};
using Occluder = ShadowFlag<&J3Shade::casts_shadows>;
using Receiver = ShadowFlag<&J3Shade::receives_shadows>;

template <class Field>
void set_shade(J3Material& material, CallArguments& arguments)
{
    // A material without a shade ignores the call; no shade is made for it here.
    if (material.shade) change(material, *material.shade.*Field::field, Field::take(arguments));
}

template <class Field>
ScriptValue get_shade(J3Material& material, CallArguments&)
{
    // Without a shade the zero value of the field goes through the same conversion. So
    // getGlossiness gives 0 then, not the default of 10, and the shadow flags give false.
    return material.shade ? Field::give(*material.shade.*Field::field) : Field::give({});
}

Shared<J3Material> create_with_shade(CallArguments& arguments)
{
    // This reads the name, and so has to run before the list below takes the remaining arguments.
    Shared<J3Material> material = J3i_Material3D_Create(arguments);
    // The fields are filled from top to bottom, so their order here is the order of the
    // constructor's arguments after the name.
    J3_CreateShade(*material) = {.mode = J3ShadeMode(arguments.natural(2)),
                                 .emission = Emission::take(arguments),
                                 .ambient = Ambient::take(arguments),
                                 .diffuse = Diffuse::take(arguments),
                                 .specular = Specular::take(arguments),
                                 .specular_level = SpecularLevel::take(arguments),
                                 .glossiness = Glossiness::take(arguments)};
    return material;
}

// ---- Mirrors, glass and bumps

struct EffectName {
    std::string_view name;  // in any case
    J3EffectKind kind;
};

// Both spellings of the combined effect lead to the same kind, so a script may name the two parts
// in either order.
constexpr EffectName kEffects[] = {
    {"bump", J3EffectKind::bump},
    {"reflect", J3EffectKind::reflect},
    {"refract", J3EffectKind::refract},
    {"refract-reflect", J3EffectKind::reflect_and_refract},
    {"reflect-refract", J3EffectKind::reflect_and_refract},
};

std::optional<J3SurfaceEffect> effect_of_kind(J3EffectKind kind, CallArguments& arguments)
{
    // Mirrors and glass need only numbers, so they cannot fail; a bump map needs a file and can.
    if (kind != J3EffectKind::bump) {
        // Held between 0 and 1: a strength of 1.5 counts as 1.
        const float strength = std::clamp(arguments.real(1), 0.0f, 1.0f);
        // A pure mirror has a fixed ratio of 1 and does not read the argument. For the kinds that
        // refract, a negative ratio becomes 0.
        const float ratio = kind == J3EffectKind::reflect ? 1 : std::max(arguments.real(1), 0.0f);
        return J3SurfaceEffect{.kind = kind, .strength = strength, .refraction_ratio = ratio};
    }
    const auto path = arguments.text();
    auto bumps = path ? J3_CreateTextureFromPath(arguments.context(), *path) : std::nullopt;
    // A missing path and a file that does not load end the same way, with no effect.
    if (!bumps) return std::nullopt;
    return J3SurfaceEffect{.kind = kind, .texture = std::move(bumps), .strength = 1};
}

bool apply_effect(J3Material& material, CallArguments& arguments)
{
    const std::string_view name = arguments.text().value_or("");
    const auto is_meant = [&](const EffectName& each) { return J3_fieldcmp(each.name, name) == 0; };
    const EffectName* const found = std::ranges::find_if(kEffects, is_meant);
    // An unknown name leaves the effect that the material already has.
    if (found == std::end(kEffects)) return false;

    // The new effect is complete before the old one is replaced, so a bump map that fails to load
    // also leaves the old effect in place.
    auto effect = effect_of_kind(found->kind, arguments);
    if (!effect) return false;
    material.effect = std::move(effect);
    mark_changed(material);
    return true;
}

void J3i_Material3D_ClearEffect(J3Material& material, CallArguments&)
{
    // Marked only if there is an effect to remove, and asked before the reset, which would hide
    // it.
    if (material.effect) mark_changed(material);
    material.effect.reset();
}

constexpr ClassMethod kOwnMethods[] = {
    method_3d<J3i_Material3D_SetOneSide>("setOneSide"),
    method_3d<field_of<J3Material, &J3Material::is_one_sided>>("getOneSide"),
    method_3d<set_texture_flag<J3_SetTiled>>("setTiled"),
    method_3d<get_texture_flag<J3_GetTiled>>("getTiled"),
    method_3d<J3i_Material3D_SetRotation>("rotation"),
    method_3d<apply_effect>("applyEffect"),
    method_3d<J3i_Material3D_ClearEffect>("clearEffect"),

    method_3d<set_shade<ShadeMode>>("setShadeMode"),
    method_3d<get_shade<ShadeMode>>("getShadeMode"),
    method_3d<set_shade<Emission>>("setEmission"),
    method_3d<get_shade<Emission>>("getEmission"),
    method_3d<set_shade<Ambient>>("setAmbient"),
    method_3d<get_shade<Ambient>>("getAmbient"),
    method_3d<set_shade<Diffuse>>("setDiffuse"),
    method_3d<get_shade<Diffuse>>("getDiffuse"),
    method_3d<set_shade<Specular>>("setSpecular"),
    method_3d<get_shade<Specular>>("getSpecular"),
    method_3d<set_shade<SpecularLevel>>("setSpecularLevel"),
    method_3d<get_shade<SpecularLevel>>("getSpecularLevel"),
    method_3d<set_shade<Glossiness>>("setGlossiness"),
    method_3d<get_shade<Glossiness>>("getGlossiness"),
    method_3d<set_shade<Occluder>>("setShadowOccluder"),
    method_3d<get_shade<Occluder>>("getShadowOccluder"),
    method_3d<set_shade<Receiver>>("setShadowReceiver"),
    method_3d<get_shade<Receiver>>("getShadowReceiver"),
};

// Not constexpr, because picture_methods is only declared to this file and its entries are not
// known while compiling. The tables are therefore joined at startup, and the row below can refer
// to the result but not read it at compile time.
const auto kMethods = joined(surface_methods, picture_methods, kOwnMethods);

}  // namespace

Shared<J3Material> J3i_Material3D_Create(CallArguments& arguments)
{
    Shared<J3Material> material = J3_CreateMaterial(arguments.context());
    material->name = arguments.new_name("material");
    return material;
}

// The header gives the number of entries, as other files need the size to join the table. Adding
// or removing a method means changing that number too, or the two declarations no longer agree.
constinit const ClassMethod surface_methods[] = {
    method_3d<J3i_Material3D_TransformColor>("transformColor"),
    method_3d<J3i_Material3D_GetAlpha>("getAlpha"),
    method_3d<J3i_Material3D_GetColor>("getColor"),
    method_3d<set_texture_flag<J3_SetSmooth>>("setSmooth"),
    method_3d<get_texture_flag<J3_GetSmooth>>("getSmooth"),
    method_3d<set_u_and_v<J3_SetTextureOffsetUV, 0>>("setOffsetUV"),
    method_3d<set_u_and_v<J3_SetTextureRepeatUV, kFixedOne>>("setRepeatUV"),
    method_3d<J3i_Material3D_SetRotateUV>("setRotateUV"),
    method_3d<flip_textures<J3_SetTextureFlipU>>("setFlipU"),
    method_3d<flip_textures<J3_SetTextureFlipV>>("setFlipV"),
    method_3d<J3i_Material3D_Clone>("clone"),
    method_3d<name_of<J3Material>>("getName"),
    method_3d<name_of<J3Material>>("toString"),
};

// Uses create_with_shade rather than J3i_Material3D_Create, so that the shade methods have
// something to work on from the start.
constinit const ClassRow material_3d_row =
    row_3d<create_with_shade>(ObjectType::material_3d, kMethods);
