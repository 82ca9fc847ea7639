/*
 * Translates class names into type numbers, and type numbers into the name of the class object
 * that lends its members. Both directions use one sorted table: get_object_type_by_name searches
 * it by halves, and `lenders` is filled from it once for direct access by number. Types beyond
 * that array are sorted out by the switch in prototype_name_of.
 */
#include "script/object_type.h"

#include <algorithm>
#include <array>

namespace {

struct TypeName {
    std::string_view name;
    ObjectType type;
};

// What `new` and the call of a class know.
constexpr TypeName kTypeNames[] = {
    {"Array", ObjectType::array},
    {"BitmapData", ObjectType::bitmap_data},
    {"BlurEffector3D", ObjectType::blur_effector_3d},
    {"Boolean", ObjectType::boolean},
    {"Button", ObjectType::button},
    {"Camera3D", ObjectType::camera_3d},
    {"Channel3D", ObjectType::channel_3d},
    {"Color", ObjectType::color},
    {"ColorEffector3D", ObjectType::color_effector_3d},
    {"ColorTransform", ObjectType::color_transform},
    {"Date", ObjectType::date},
    {"Effector3D", ObjectType::effector_3d},
    {"Error", ObjectType::error},
    {"ExternalInterface", ObjectType::external_interface},
    {"IME", ObjectType::ime},
    {"Light3D", ObjectType::light_3d},
    {"LoadVars", ObjectType::load_vars},
    {"Material3D", ObjectType::material_3d},
    {"Matrix", ObjectType::matrix},
    {"Model3D", ObjectType::model_3d},
    {"MovieClip", ObjectType::movie_clip},
    {"MovieClipLoader", ObjectType::movie_clip_loader},
    {"Number", ObjectType::number},
    {"Particle3D", ObjectType::particle_3d},
    {"PerspectiveFilter", ObjectType::perspective_filter},
    {"Point", ObjectType::point},
    {"Rectangle", ObjectType::rectangle},
    {"Scene3D", ObjectType::scene_3d},
    {"Sound", ObjectType::sound},
    {"String", ObjectType::string},
    {"TextField", ObjectType::text_field},
    {"TextFormat", ObjectType::text_format},
    {"TextMaterial3D", ObjectType::text_material_3d},
    {"TextSnapshot", ObjectType::text_snapshot},
    {"Transform", ObjectType::transform},
    {"WaterEffector3D", ObjectType::water_effector_3d},
    {"XML", ObjectType::xml},
    {"XMLNode", ObjectType::xml_node},
    {"XMLSocket", ObjectType::xml_socket},
    {"display", ObjectType::display_package},
    {"flash", ObjectType::flash_package},
    {"geom", ObjectType::geom_package},
};
// lower_bound needs this order. Capitals sort before small letters, so "display" stands behind
// "XMLSocket"; a row in the wrong place stops the build.
static_assert(std::ranges::is_sorted(kTypeNames, {}, &TypeName::name));

// By number: the first classes have class objects of their own names, all others share Object.
const std::array<ScriptName, 24> lenders = [] {
    std::array<ScriptName, 24> names;
    // Numbers without a row keep this name, among them `plain` (0), the unused 6 and
    // xml_attributes (19).
    names.fill(ScriptName::constant("Object"));
    for (const TypeName& row : kTypeNames) {
        // Array (1) lands at index 1 and XMLSocket (23) in the last place; Matrix (59) is left out
        // and gets "Object" from prototype_name_of.
        if (size_t(row.type) < names.size())
            names[size_t(row.type)] = ScriptName::constant(row.name);
    }
    return names;
}();
const ScriptName text_extent_lender = ScriptName::constant("getTextExtent");
const ScriptName perspective_filter_lender = ScriptName::constant("PerspectiveFilter");
// Empty, and an object of its own because prototype_name_of returns references.
const ScriptName no_lender;

}  // namespace

ObjectType get_object_type_by_name(std::string_view name)
{
    const TypeName* const found = std::ranges::lower_bound(kTypeNames, name, {}, &TypeName::name);
    // For an unknown name lower_bound gives the next greater row or the end, so the end must be
    // ruled out before the name is read.
    const bool is_known = found != std::end(kTypeNames) && found->name == name;
    return is_known ? found->type : ObjectType::plain;
}

const ScriptName& prototype_name_of(ObjectType type)
{
    if (size_t(type) < lenders.size()) return lenders[size_t(type)];
    switch (type) {
        case ObjectType::text_extent:
            return text_extent_lender;
        case ObjectType::perspective_filter:
            return perspective_filter_lender;
        case ObjectType::object_class:
            return no_lender;
        default:
            // Index 0 belongs to `plain`, which has no row in the table, so this is "Object".
            return lenders[0];
    }
}
