#include "script/objects/global_objects.h"

#include <cmath>
#include <limits>
#include <string_view>
#include <variant>

#include "display/render/eye_position.h"
#include "display/tree/actor.h"
#include "display/tree/player_settings.h"
#include "script/engine_record.h"
#include "script/lookup/member_access.h"
#include "script/objects/variables.h"
#include "script/values/known_names.h"

namespace {

struct ClassObject {
    std::string_view name;
    ObjectType type;
    std::string_view package = {};  // a path below `_global`
};

// In the order in which scripts meet them.
constexpr ClassObject kClassObjects[] = {
    {"Object", ObjectType::object_class},
    {"Array", ObjectType::array_class},
    {"Boolean", ObjectType::boolean_class},
    {"Button", ObjectType::button_class},
    {"Color", ObjectType::color_class},
    {"Date", ObjectType::date_class},
    {"Error", ObjectType::error_class},
    {"Key", ObjectType::key_class},
    {"Math", ObjectType::math_class},
    {"Mouse", ObjectType::mouse_class},
    {"LoadVars", ObjectType::load_vars_class},
    {"MovieClip", ObjectType::movie_clip_class},
    {"Function", ObjectType::function_class},
    {"MovieClipLoader", ObjectType::movie_clip_loader_class},
    {"Number", ObjectType::number_class},
    {"Sound", ObjectType::sound_class},
    {"Stage", ObjectType::stage_class},
    {"String", ObjectType::string_class},
    {"System", ObjectType::system_class},
    {"IME", ObjectType::ime, "System"},
    {"View", ObjectType::object},
    {"TextField", ObjectType::text_field_class},
    {"TextFormat", ObjectType::text_format_class},
    {"TextSnapshot", ObjectType::text_snapshot_class},
    {"XML", ObjectType::xml_class},
    {"XMLNode", ObjectType::xml_node_class},
    {"XMLSocket", ObjectType::xml_socket_class},
    {"Selection", ObjectType::selection_class},
    {"ExtendedEvents", ObjectType::extended_events},
    {"PerspectiveFilter", ObjectType::perspective_filter},
    {"flash", ObjectType::flash_package},
    {"display", ObjectType::display_package, "flash"},
    {"BitmapData", ObjectType::bitmap_data_class, "flash.display"},
    {"geom", ObjectType::geom_package, "flash"},
    {"Point", ObjectType::point, "flash.geom"},
    {"Rectangle", ObjectType::rectangle, "flash.geom"},
    {"ColorTransform", ObjectType::color_transform, "flash.geom"},
    {"Transform", ObjectType::transform, "flash.geom"},
    {"Matrix", ObjectType::matrix, "flash.geom"},
    {"external", ObjectType::external_package, "flash"},
    {"ExternalInterface", ObjectType::external_interface, "flash.external"},
};

struct NumberConstant {
    std::string_view name;
    double value;
};

constexpr NumberConstant kKeyCodes[] = {
    {"BACKSPACE", 8}, {"CAPSLOCK", 20}, {"CONTROL", 17}, {"DELETEKEY", 46}, {"DOWN", 40},
    {"END", 35},      {"ENTER", 13},    {"ESCAPE", 27},  {"HOME", 36},      {"INSERT", 45},
    {"LEFT", 37},     {"PGDN", 34},     {"PGUP", 33},    {"RIGHT", 39},     {"SHIFT", 16},
    {"SPACE", 32},    {"TAB", 9},       {"UP", 38}};

// Six decimals, which content can see.
constexpr NumberConstant kMathConstants[] = {
    {"E", 2.71828},      {"LN10", 2.302585}, {"LN2", 0.693147},     {"LOG10E", 0.434294},
    {"LOG2E", 1.442695}, {"PI", 3.141592},   {"SQRT1_2", 0.707107}, {"SQRT2", 1.414214}};

constexpr NumberConstant kNumberConstants[] = {
    {"MAX_VALUE", 1.79769313486231e+308},
    {"MIN_VALUE", std::numeric_limits<double>::denorm_min()},
    {"NaN", std::numeric_limits<double>::quiet_NaN()},
    {"NEGATIVE_INFINITY", -std::numeric_limits<double>::infinity()},
    {"POSITIVE_INFINITY", std::numeric_limits<double>::infinity()}};

ScriptObject& object_at(ScriptEngine& engine, std::string_view path)
{
    ScriptObject* object = &global_object(engine);
    while (!path.empty()) {
        const std::string_view name = path.substr(0, path.find('.'));
        object = get_member(*object, name).object();
        path.remove_prefix(std::min(name.size() + 1, path.size()));
    }
    return *object;
}

void add_numbers(ScriptEngine& engine, std::string_view owner,
                 std::span<const NumberConstant> numbers)
{
    ScriptObject& object = object_at(engine, owner);
    for (const NumberConstant& number : numbers) {
        set_member(object, number.name, number.value);
    }
}

// A class object lends its members to the objects of its class.
void add_class_object(ScriptEngine& engine, const ClassObject& row)
{
    const ScriptValue object = make_new_script_object(engine, row.type);
    if (row.name != "View") set_member(*object.object(), names::prototype, object);
    set_member(object_at(engine, row.package), row.name, object);
}

void add_math_functions(ScriptEngine& engine)
{
    ScriptObject& math = object_at(engine, "Math");
    auto type = uint32_t(ObjectType::math_abs);
    for (const std::string_view name : kMathFunctions) {
        set_member(math, name, make_new_script_object(engine, ObjectType(type++)));
    }
}

// Scripts find the screen in System.capabilities, and in View the point from which they look at it.
void add_capabilities(ScriptEngine& engine)
{
    const ScriptValue capabilities = make_new_script_object(engine, ObjectType::object);
    for (const SystemCapability& row : q5_vgSystemCapabilitiesGetInfomation(engine.vgi)) {
        const ScriptValue value =
            std::visit([](const auto& content) { return ScriptValue(content); }, row.value);
        set_member(*capabilities.object(), row.name, value);
    }
    set_member(object_at(engine, "System"), "capabilities", capabilities);

    const auto screen = [&](std::string_view name) {
        const ScriptValue size = get_member(*capabilities.object(), name);
        return size.is_number() ? int32_t(size.number()) : 0;
    };
    const EyePosition eye = usual_eye(screen("screenResolutionX"), screen("screenResolutionY"));
    ScriptObject& view = object_at(engine, "View");
    set_member(view, "_x", eye.x);
    set_member(view, "_y", eye.y);
    set_member(view, "_z", eye.distance);
}

void add_perspective_corners(ScriptEngine& engine)
{
    ScriptObject& filter = object_at(engine, "PerspectiveFilter");
    for (const std::string_view corner : {"topLeft", "bottomLeft", "topRight", "bottomRight"}) {
        set_member(filter, corner, make_new_script_object(engine, ObjectType::point));
    }
}

}  // namespace

void make_global_objects(ScriptEngine& engine)
{
    engine.global = make_bare_object(engine.heap, ObjectType::object_class, engine.movie_version);
    set_member(global_object(engine), names::global, engine.global);
    if (engine.movie_version < 5) return;

    for (const ClassObject& row : kClassObjects) add_class_object(engine, row);
    add_numbers(engine, "Key", kKeyCodes);
    add_numbers(engine, "Math", kMathConstants);
    add_math_functions(engine);
    add_numbers(engine, "Number", kNumberConstants);
    add_capabilities(engine);
    add_perspective_corners(engine);
}

void add_main_movie(ScriptEngine& engine)
{
    ScriptObject& global = global_object(engine);
    ScriptObject& movie = *root_object(engine);
    for (const std::string_view name : {"/", "_root", "_level", "_level0", "_flash0"}) {
        set_member(global, name, &movie);
    }
    set_member(global, "Infinity", INFINITY);
    set_member(global, "NaN", NAN);
    add_movie_facts(movie);
}

void add_movie_facts(ScriptObject& main_timeline)
{
    set_member(main_timeline, "$version", "OEM 8,0,55,0");
}
