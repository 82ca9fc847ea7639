#include "classes/transfers/loaded_variables.h"

#include "base/byte_strings.h"
#include "display/tree/actor_pool.h"
#include "kernel/network/urls.h"
#include "kernel/porting_layer.h"
#include "script/objects/variables.h"
#include "script/script_engine.h"
#include "script/values/text_encoding.h"
#include "script/values/value_conversion.h"

Vector<UrlVariable> variables_of(ScriptEngine& engine, const ScriptObject& object)
{
    Vector<UrlVariable> variables;
    for (const ScriptVariable& member : object.members.variables) {
        if (member.is_deleted() || member.value.is_undefined()) continue;
        const ScriptString value = convert_variable_to_string(engine, member.value);
        variables.push_back({bytes_of_text(engine, member.name.string().view()),
                             bytes_of_text(engine, value.view())});
    }
    return variables;
}

String vis_make_load_variables_send_data(ScriptEngine& engine, const ScriptObject& object)
{
    return write_url_variables(variables_of(engine, object));
}

String send_data_of_current_clip(ScriptEngine& engine, SendMethod method)
{
    const Actor* const clip = current_clip(engine);
    if (method == SendMethod::none || !clip || !clip->script_object) return {};
    return vis_make_load_variables_send_data(engine, *clip->script_object);
}

void q5_vgGetUrl(ScriptEngine& engine, std::string_view url, std::string_view window,
                 SendMethod method)
{
    q5wa_getUrl(q5_stringLRTrim(url), window.empty() ? "_self" : window,
                send_data_of_current_clip(engine, method));
}

std::optional<String> text_of_loaded_bytes(ScriptEngine& engine, std::string_view bytes)
{
    auto text = apply_useCodepage_to_loaded_data(bytes, movie_at_work(engine).swf_version,
                                                 services_of(engine).use_codepage);
    if (text) text->resize(up_to_nul(std::string_view(*text)).size());
    return text;
}

bool q5_parseLoadedString(ScriptEngine& engine, ScriptObject& object, std::string_view bytes)
{
    const std::optional<String> text = text_of_loaded_bytes(engine, bytes);
    if (!text) return false;
    for (const UrlVariable& variable : read_url_variables(*text)) {
        set_member(object, std::string_view(variable.name),
                   std::string_view(text_of_bytes(engine, variable.value)));
    }
    return true;
}

void q5_scriptLoadVariablesEnded(ScriptEngine& engine, Actor& clip, std::string_view bytes)
{
    if (clip.script_object) q5_parseLoadedString(engine, *clip.script_object, bytes);
}
