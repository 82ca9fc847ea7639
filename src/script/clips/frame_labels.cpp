#include "script/clips/frame_labels.h"

#include "display/timeline/timeline.h"
#include "display/tree/actor_pool.h"
#include "script/lookup/variable_lookup.h"
#include "script/objects/property_table.h"

int32_t q5_vgGotoLabel(VgI& vgi, Actor& clip, std::string_view label)
{
    const int32_t result = go_to_label(vgi, clip, label);
    ScriptEngine* const engine = script_engine_of(*vgi.actor_pool);
    if (result != 0 || !engine) return result;

    const ScriptVariable* const variable = find_variable(*engine, label);
    if (!variable || !variable->value.is_string()) return 0;
    const ScriptString named = variable->value.string();
    return named.empty() ? 0 : go_to_label(vgi, clip, named.view());
}
