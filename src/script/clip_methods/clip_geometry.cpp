#include "script/clip_methods/clip_geometry.h"

#include "base/numbers.h"
#include "display/render/bounds_update.h"
#include "display/script_ops/clip_properties.h"
#include "display/tree/scale_rotation.h"
#include "script/engine_record.h"
#include "script/lookup/member_access.h"
#include "script/lookup/target_paths.h"
#include "script/objects/variables.h"
#include "script/values/known_names.h"
#include "script/values/value_conversion.h"

namespace {

// In 1/32 pixel, from pixels that are rounded to a twentieth first.
int32_t units_of(double pixels, double rounding)
{
    constexpr double kTwipsPerPixel = 20;
    const auto twips = to_integer<int32_t>(pixels * kTwipsPerPixel + rounding);
    return to_integer<int32_t>(twips / kTwipsPerPixel * kUnitsPerPixel);
}

double coordinate(const ScriptObject& point, const ScriptName& name)
{
    return convert_variable_to_double(get_member(point, name));
}

ScriptValue make_bounds(ScriptEngine& engine, const vsrect& bounds)
{
    const ScriptValue object = make_new_script_object(engine, ObjectType::object);
    set_member(*object.object(), "xMin", pixels_for_scripts(bounds.x1));
    set_member(*object.object(), "xMax", pixels_for_scripts(bounds.x2));
    set_member(*object.object(), "yMin", pixels_for_scripts(bounds.y1));
    set_member(*object.object(), "yMax", pixels_for_scripts(bounds.y2));
    return object;
}

// The clip in whose coordinates the bounds are asked for; null when the value names none.
Actor* find_target(ScriptEngine& engine, Actor* clip, std::span<const ScriptValue> arguments)
{
    if (arguments.empty()) return clip;
    if (arguments[0].is_string()) return get_sprite_by_name(engine, arguments[0].string().view());
    return is_clip(arguments[0]) ? actor_of(arguments[0]) : nullptr;
}

}  // namespace

CallResult get_bounds(ScriptEngine& engine, const ScriptValue& object,
                      std::span<const ScriptValue> arguments, ScriptValue& result)
{
    Actor* const clip = actor_of(object);
    const Actor* const target = find_target(engine, clip, arguments);
    if (!clip || !target) return CallResult::done;
    vsrect bounds = q5_vgGetSpriteBounds(engine.vgi, *clip);
    if (is_empty_bounds(bounds)) {
        result = make_bounds(engine, {});
        return CallResult::done;
    }
    vmatrix from_screen;
    vmatrix_inverse2(from_screen, engine.vgi.actor_pool->root->world_matrix);
    vmatrix_get_vsrect_boundary(from_screen, bounds, bounds);

    vmatrix matrix = q5_actorPoolGetAccumTransMatrix(*target);
    bounds = {bounds.x1 - matrix.tx, bounds.y1 - matrix.ty, bounds.x2 - matrix.tx,
              bounds.y2 - matrix.ty};
    matrix.tx = matrix.ty = 0;
    vmatrix into_target;
    vmatrix_inverse(into_target, matrix);
    vmatrix_get_vsrect_boundary(into_target, bounds, bounds);
    result = make_bounds(engine, bounds);
    return CallResult::done;
}

CallResult local_to_global(ScriptEngine&, const ScriptValue& object,
                           std::span<const ScriptValue> arguments, ScriptValue&)
{
    const Actor* const clip = actor_of(object);
    ScriptObject* const point = arguments.empty() ? nullptr : arguments[0].object();
    if (!clip || !point) return CallResult::done;
    vspoint place = {units_of(coordinate(*point, names::x), 0.5),
                     units_of(coordinate(*point, names::y), 0.5)};
    vmatrix_map_vpoint_txnshift(q5_actorPoolGetAccumTransMatrix(*clip), place, place);
    set_member(*point, names::x, pixels_for_scripts(place.x));
    set_member(*point, names::y, pixels_for_scripts(place.y));
    return CallResult::done;
}

CallResult global_to_local(ScriptEngine& engine, const ScriptValue& object,
                           std::span<const ScriptValue> arguments, ScriptValue&)
{
    Actor* const clip = actor_of(object);
    ScriptObject* const point = arguments.empty() ? nullptr : arguments[0].object();
    if (!clip || !point) return CallResult::done;
    const auto units = [&](const ScriptName& name) {
        const double pixels = coordinate(*point, name);
        return units_of(pixels, pixels < 0 ? -0.5 : 0.5);
    };
    const ActorPool& pool = *engine.vgi.actor_pool;
    vmatrix movie_to_screen;
    vmatrix_multiply(movie_to_screen, pool.root->world_matrix, pool.level0->local_matrix);
    vmatrix from_screen;
    vmatrix_inverse2(from_screen, q5_vgGetSpriteTransformMatrix(engine.vgi, *clip));

    vspoint place = {units(names::x), units(names::y)};
    vmatrix_map_vpoint_txnshift(movie_to_screen, place, place);
    vmatrix_map_vpoint_txnshift(from_screen, place, place);
    set_member(*point, names::x, float(place.x) / kUnitsPerPixel);
    set_member(*point, names::y, float(place.y) / kUnitsPerPixel);
    return CallResult::done;
}
