// Actions with an address. By its form and its target the address is a command for the host, a
// movie or variables to load, a page to open, or, when it is empty, the wish to unload.

#include "display/tree/clip_content.h"
#include "display/tree/player_settings.h"
#include "script/actions/action_support.h"
#include "script/actions/action_table.h"
#include "script/engine_record.h"
#include "script/lookup/target_paths.h"
#include "script/upward_calls.h"
#include "text/code_page.h"

namespace {

constexpr std::string_view kCommandPrefix = "FSCommand:";

void send_fscommand(ScriptEngine& engine, std::string_view url, std::string_view argument)
{
    const String command(url.substr(kCommandPrefix.size()));
    q5_vgFscommand(engine.vgi, command.c_str(), String(argument).c_str());
}

void unload(ScriptEngine& engine, Actor* clip)
{
    if (clip) q5_vgUnloadMovie(engine, *clip);
}

// What stands in the action itself goes out as the bytes that it is.
void get_url(ScriptRun& run)
{
    ScriptEngine& engine = run.engine;
    const std::string_view url = vparser_get_string_no_malloc(run.reader);
    const std::string_view target = vparser_get_string_no_malloc(run.reader);
    if (url.starts_with(kCommandPrefix)) return send_fscommand(engine, url, target);

    const std::optional<int32_t> level = is_level_by_name(target);
    if (!level) return q5_vgGetUrl(engine, url, target, SendMethod::none);
    if (url.empty()) return q5_vgUnloadMovieLevel(engine, *level);
    q5_vgLoadMovieLevel(engine, url, *level, SendMethod::none);
}

// What goes to the host is in the local code page.
String local_text(ScriptEngine& engine, const ScriptString& text)
{
    return is_utf8(engine) ? q5_utf82ksc(text.view()) : String(text.view());
}

Actor* clip_to_unload(ScriptEngine& engine, const ScriptValue& target)
{
    if (!target.is_string()) return is_clip(target) ? actor_of(target) : nullptr;
    const std::optional<int32_t> level = is_level_by_name(target.string().view());
    if (level) return find_level_clip(*engine.vgi.actor_pool, *level);
    return get_sprite_by_name(engine, target.string().view());
}

void get_url_2(ScriptRun& run)
{
    constexpr uint8_t loads_variables = 0x80, loads_movie = 0x40, method_bits = 3;
    ScriptEngine& engine = run.engine;
    const uint8_t flags = vparser_get_byte(run.reader);
    const ScriptValue target = run.values.pop();
    const ScriptString url = pop_text(run);
    const auto method =
        (flags & method_bits) == method_bits ? SendMethod::none : SendMethod(flags & method_bits);
    const auto level = target.is_string() ? is_level_by_name(target.string().view()) : std::nullopt;

    if (url.view().starts_with(kCommandPrefix)) {
        send_fscommand(engine, local_text(engine, url),
                       local_text(engine, convert_variable_to_string(engine, target)));
    } else if (url.empty()) {
        unload(engine, clip_to_unload(engine, target));
    } else if (level && !(flags & loads_variables)) {
        q5_vgLoadMovieLevel(engine, url.view(), *level, method);
    } else if (flags & (loads_variables | loads_movie)) {
        const auto what = flags & loads_variables ? ExternalData::variables : ExternalData::movie;
        Actor* const clip = get_target_sprite_of_value(run, target);
        if (clip) vis_request_load_external_data(engine, url.view(), *clip, method, what);
    } else {
        q5_vgGetUrl(engine, local_text(engine, url),
                    target.is_string() ? target.string().view() : "_blank", method);
    }
}

constexpr ActionRow kActions[] = {
    {Opcode::GetURL, get_url},
    {Opcode::GetURL2, get_url_2},
};

}  // namespace

std::span<const ActionRow> url_actions() { return kActions; }
