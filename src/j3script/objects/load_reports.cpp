/*
 * Queues the load handlers that scripts have put on the wrappers of scenes and materials. The
 * reporting functions find the wrapper and hand it to one shared function, which looks up the
 * member and queues its byte code. The frame function feeds them with the events of materials,
 * once some waiting pictures have had their chance to load.
 */
#include "j3script/objects/load_reports.h"

#include "j3/engine/load_events.h"
#include "j3/engine/resource_registry.h"
#include "j3script/objects/wrappers.h"
#include "script/lookup/member_access.h"
#include "script/objects/script_function.h"
#include "script/run/scheduler.h"
#include "script/script_engine.h"

namespace {

const ScriptName kOnLoadInit = ScriptName::constant("onLoadInit");

// The wrapper serves twice, as the object that is searched for the handler and as its single
// argument.
bool report(ScriptEngine& engine, EngineObject object, const ScriptName& handler)
{
    const ScriptValue wrapper = wrapper_of(engine, object);
    return J3s_insertFunc(engine, wrapper, handler, {&wrapper, 1});
}

}  // namespace

// A missing member, a value that is no function and a function not written in script all give
// false, and nothing is queued. True means queued, not that the handler has run.
bool J3s_insertFunc(ScriptEngine& engine, const ScriptValue& object, const ScriptName& name,
                    std::span<const ScriptValue> arguments)
{
    const ScriptVariable* const member = find_variable_in_object(engine, object.object(), name);
    ScriptFunction* const function = member ? member->value.function() : nullptr;
    if (!function || function->kind != FunctionKind::script) return false;
    q5_insertFuncByteCode(engine, RunWhen::in_turn, ActionListKind::function, function, {}, {},
                          arguments);
    return true;
}

bool J3a_Scene3D_OnLoadInit(ScriptEngine& engine, J3Scene& scene)
{
    return report(engine, &scene, kOnLoadInit);
}

namespace {

const ScriptName kOnLoadError = ScriptName::constant("onLoadError");

}  // namespace

bool J3a_Material3D_OnLoadInit(ScriptEngine& engine, J3Material& material)
{
    return report(engine, &material, kOnLoadInit);
}

bool J3a_Material3D_OnLoadError(ScriptEngine& engine, J3Material& material)
{
    return report(engine, &material, kOnLoadError);
}

// Loading comes before the events are fetched, so a picture finished in this call can be reported
// in the same call. The material event is set just when at least one was loaded.
void q5_j3CountFrame(ScriptEngine& engine, int32_t elapsed)
{
    J3Context& context = j3_context_of(engine);
    if (J3_TextureLazyLoading(*context.resources, elapsed) > 0)
        J3_SetMaterialEvent(*context.events);
    for (const J3LoadEvent& event : J3_NotifyEvent(*context.events)) {
        const auto tell = event.has_failed ? J3a_Material3D_OnLoadError : J3a_Material3D_OnLoadInit;
        tell(engine, *event.material);
    }
}
