#include "script/clip_methods/clip_loading_methods.h"

#include "script/objects/script_object.h"
#include "script/upward_calls.h"
#include "script/values/value_conversion.h"

namespace {

using Arguments = std::span<const ScriptValue>;

// Empty for an argument that is missing or no text.
std::string_view text_at(Arguments arguments, size_t place)
{
    const bool is_text = place < arguments.size() && arguments[place].is_string();
    return is_text ? arguments[place].string().view() : std::string_view();
}

SendMethod method_named(std::string_view name)
{
    return name == "GET" ? SendMethod::get : name == "POST" ? SendMethod::post : SendMethod::none;
}

}  // namespace

void open_url(ScriptEngine& engine, Actor&, Arguments arguments)
{
    if (arguments.empty() || !arguments[0].is_string()) return;
    q5_vgGetUrl(engine, text_at(arguments, 0), text_at(arguments, 1),
                method_named(text_at(arguments, 2)));
}

// Unlike the others, it takes any value for its text.
void load_movie(ScriptEngine& engine, Actor& clip, Arguments arguments)
{
    if (arguments.empty()) return;
    const ScriptString url = convert_variable_to_string(engine, arguments[0]);
    const SendMethod method =
        arguments.size() > 1 ? method_named(convert_variable_to_string(engine, arguments[1]).view())
                             : SendMethod::none;
    vis_request_load_external_data(engine, url.view(), clip, method, ExternalData::movie);
}

void load_variables(ScriptEngine& engine, Actor& clip, Arguments arguments)
{
    if (arguments.empty() || !arguments[0].is_string()) return;
    vis_request_load_external_data(engine, text_at(arguments, 0), clip,
                                   method_named(text_at(arguments, 1)), ExternalData::variables);
}

void unload_movie(ScriptEngine& engine, Actor& clip, Arguments) { q5_vgUnloadMovie(engine, clip); }

CallResult get_clip_bytes_loaded(ScriptEngine& engine, const ScriptValue& object, Arguments,
                                 ScriptValue& result)
{
    const Actor* const clip = actor_of(object);
    result = clip ? q5_vgGetSpriteBytesLoaded(engine, *clip) : 0;
    return CallResult::done;
}

CallResult get_clip_bytes_total(ScriptEngine& engine, const ScriptValue& object, Arguments,
                                ScriptValue& result)
{
    const Actor* const clip = actor_of(object);
    result = clip ? q5_vgGetSpriteBytesTotal(engine, *clip) : 0;
    return CallResult::done;
}
