// The numbers of the built-in classes. Each object has one; it selects what the class table says of
// it.

#pragma once

#include <cstdint>
#include <string_view>

#include "script/values/script_string.h"

enum class ObjectType : uint32_t {
    plain = 0,  // made by `new` of a function or of Object
    array = 1,
    boolean = 2,
    button = 3,
    color = 4,
    date = 5,
    error = 7,
    load_vars = 8,
    movie_clip = 9,
    movie_clip_loader = 10,
    number = 11,
    object = 12,  // made by the engine: prototypes, results, literals
    sound = 13,
    string = 14,
    text_field = 15,
    text_format = 16,
    text_snapshot = 17,
    xml = 18,
    xml_attributes = 19,
    xml_node = 20,
    xml_socket = 23,
    removed_clip = 24,
    color_transform = 54,
    external_interface = 55,
    ime = 58,
    matrix = 59,
    point = 60,
    rectangle = 61,
    transform = 63,
    text_extent = 74,
    flash_package = 75,
    display_package = 76,
    geom_package = 77,
    bitmap_data = 78,
    external_package = 79,
    perspective_filter = 102,

    // Class objects, most of them at the number of their instances + 110.
    array_class = 111,
    boolean_class = 112,
    button_class = 113,
    color_class = 114,
    date_class = 115,
    error_class = 117,
    load_vars_class = 118,
    movie_clip_class = 119,
    movie_clip_loader_class = 120,
    number_class = 121,
    object_class = 122,  // and `_global`
    sound_class = 123,
    string_class = 124,
    text_field_class = 125,
    text_format_class = 126,
    text_snapshot_class = 127,
    xml_class = 128,
    xml_node_class = 130,
    xml_socket_class = 133,
    key_class = 135,
    math_class = 136,
    mouse_class = 137,
    stage_class = 138,
    system_class = 139,
    selection_class = 140,
    extended_events = 149,
    extended_event_channel = 150,
    function_class = 151,
    bitmap_data_class = 188,

    // The functions of Math as values, by the alphabet.
    math_abs = 212,
    math_tan = 229,

    scene_3d = 513,
    camera_3d = 514,
    light_3d = 515,
    model_3d = 516,
    material_3d = 517,
    channel_3d = 519,
    particle_3d = 520,
    text_material_3d = 521,
    effector_3d = 522,
    color_effector_3d = 523,
    water_effector_3d = 524,
    blur_effector_3d = 525,
    cache_effector_3d = 526,
    ripple_effector_3d = 527,
    controller_3d = 529,
};

inline constexpr uint32_t kClassObjectOffset = 110;

// Those of math_abs to math_tan.
inline constexpr std::string_view kMathFunctions[] = {
    "abs", "acos", "asin", "atan", "atan2",  "ceil",  "cos", "exp",  "floor",
    "log", "max",  "min",  "pow",  "random", "round", "sin", "sqrt", "tan"};

// Clips, buttons and text fields.
constexpr bool is_display_object(ObjectType type)
{
    return type == ObjectType::movie_clip || type == ObjectType::button ||
           type == ObjectType::text_field;
}

constexpr bool is_math_function(ObjectType type)
{
    return type >= ObjectType::math_abs && type <= ObjectType::math_tan;
}

// The class that `new` makes for a name, which must be exact; `plain` for an unknown one.
ObjectType get_object_type_by_name(std::string_view name);

// Objects with a number of 111 to 140, and BitmapData.
constexpr bool is_class_object(ObjectType type)
{
    return (type >= ObjectType::array_class && type <= ObjectType::selection_class) ||
           type == ObjectType::bitmap_data_class;
}

// What a class object makes; other numbers stay as they are.
constexpr ObjectType instance_class_of(ObjectType type)
{
    return is_class_object(type) ? ObjectType(uint32_t(type) - kClassObjectOffset) : type;
}

// The member of `_global` that lends its members to new objects of the class; empty for none.
const ScriptName& prototype_name_of(ObjectType type);
