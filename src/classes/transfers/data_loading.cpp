#include "classes/transfers/data_loading.h"

#include "base/byte_strings.h"
#include "classes/transfers/fits_in_memory.h"
#include "classes/transfers/load_reports.h"
#include "classes/transfers/loaded_variables.h"
#include "classes/xml/xml_objects.h"
#include "display/input/clip_events.h"
#include "display/tree/actor_pool.h"
#include "kernel/network/http_downloads.h"
#include "kernel/network/urls.h"
#include "kernel/streams/file_stream.h"
#include "script/objects/script_object.h"
#include "script/script_engine.h"

namespace {

using EndReport = void (*)(ScriptEngine&, ScriptObject&, std::string_view bytes,
                           uint32_t http_status);

// Empty when the file does not open, or is too large for the memory.
String get_file_data(std::string_view path)
{
    const Owned<FileStream> file = q5a_fioOpen(path, FileMode::read);
    if (!file || file->size > int64_t{ScriptString::kMostBytes}) return {};
    String bytes;
    if (!fits_in_memory([&] { bytes.resize(size_t(file->size)); })) return {};
    bytes.resize(q5a_fioRead(*file, bytes.data(), bytes.size()));
    return bytes;
}

String downloaded_bytes(const HttpEvent& event)
{
    return event.status == DownloadStatus::success ? get_file_data(event.local_path) : String();
}

void load_into_object(ScriptEngine& engine, RequestKey key, const RequestContent& content,
                      EndReport report)
{
    const auto request = open_request(engine, std::move(key));
    if (request->state != RequestState::file_ready) {
        return q5_httpRequestWrapper(engine, *request, content);
    }
    const String bytes = get_file_data(request->local_path);
    report(engine, *request->key.object, bytes, bytes.empty() ? 0 : kHttpOk);
}

void give_variables(ScriptEngine& engine, Actor& clip, std::string_view bytes)
{
    q5_eventProcess_InternalEvent(bridge_of(engine), clip, ActorEventId::data);
    q5_scriptLoadVariablesEnded(engine, clip, bytes);
}

void give_variables_of_file(ScriptEngine& engine, Actor& clip, std::string_view path)
{
    const String bytes = get_file_data(path);
    if (!bytes.empty()) give_variables(engine, clip, bytes);
}

}  // namespace

std::optional<SendMethod> method_by_name(std::string_view name)
{
    if (begins_loosely(name, "GET")) return SendMethod::get;
    if (begins_loosely(name, "POST")) return SendMethod::post;
    return std::nullopt;
}

void q5_vgLoadVariables(ScriptEngine& engine, Actor& clip, std::string_view url,
                        std::string_view variables, SendMethod method)
{
    String address = resolve_address(engine, url);
    if (!is_http_url(address)) {
        return give_variables_of_file(engine, clip, q5_vgFileUrl2FilePath(address));
    }
    const auto request =
        open_request(engine, {HttpRequestKind::variables, std::move(address), nullptr, method});
    if (request->state == RequestState::file_ready) {
        return give_variables_of_file(engine, clip, request->local_path);
    }
    if (request->state == RequestState::pending) return;
    request->waiting_clips.push_back(address_of(engine, clip));
    q5_httpRequestWrapper(engine, *request, {.body = variables});
}

void q5_vgLoadVarsLoad(ScriptEngine& engine, ScriptObject& object, std::string_view url)
{
    load_into_object(engine, {HttpRequestKind::load_vars, resolve_address(engine, url), &object},
                     {}, q5_scriptLoadVarsLoadEnded);
}

// The host writes the answer to the request's file. That must be no file that a script has named.
bool q5_vgLoadVarsSend(ScriptEngine& engine, ScriptObject& source, std::string_view url,
                       SendMethod method, std::string_view content_type)
{
    String address = resolve_address(engine, url);
    if (!is_http_url(address)) return false;
    const String body = vis_make_load_variables_send_data(engine, source);
    const auto request =
        open_request(engine, {HttpRequestKind::send, std::move(address), &source, method});
    q5_httpRequestWrapper(engine, *request, {body, content_type});
    return true;
}

void q5_vgLoadVarsSendAndLoad(ScriptEngine& engine, ScriptObject& source, ScriptObject& target,
                              std::string_view url, SendMethod method,
                              std::string_view content_type)
{
    const String body = vis_make_load_variables_send_data(engine, source);
    load_into_object(
        engine, {HttpRequestKind::send_and_load, resolve_address(engine, url), &target, method},
        {body, content_type, &source}, q5_scriptLoadVarsLoadEnded);
}

void q5_vgXMLLoad(ScriptEngine& engine, ScriptObject& object, std::string_view url)
{
    const auto request =
        open_request(engine, {HttpRequestKind::xml, resolve_address(engine, url), &object});
    if (request->state == RequestState::to_be_sent) {
        // The main movie hears of the progress.
        request->waiting_clips = {address_of(engine, *bridge_of(engine).actor_pool->level0)};
    }
    load_into_object(engine, request->key, {}, q5_scriptXMLLoadEnded);
}

void q5_vgXMLSendAndLoad(ScriptEngine& engine, ScriptObject& source, ScriptObject& target,
                         std::string_view url)
{
    const ScriptString body = vis_xml_toString(engine, source);
    load_into_object(engine,
                     {HttpRequestKind::xml_send_and_load, resolve_address(engine, url), &target,
                      SendMethod::post},
                     {body.view(), "text/xml", &source}, q5_scriptXMLLoadEnded);
}

// ---- Events of downloads

void end_variables_download(ScriptEngine& engine, HttpRequestRecord& request,
                            const HttpEvent& event)
{
    const String bytes = downloaded_bytes(event);
    for (const ClipAddress& address : std::exchange(request.waiting_clips, {})) {
        if (Actor* const clip = find_clip(engine, address)) give_variables(engine, *clip, bytes);
    }
}

void end_load_vars_download(ScriptEngine& engine, HttpRequestRecord& request,
                            const HttpEvent& event)
{
    q5_scriptLoadVarsLoadEnded(engine, *request.key.object, downloaded_bytes(event),
                               event.http_status);
}

// XML is downloaded anew for each load.
void end_xml_download(ScriptEngine& engine, HttpRequestRecord& request, const HttpEvent& event)
{
    q5_actorPoolDeleteHTTPList(engine, request);
    q5_scriptXMLLoadEnded(engine, *request.key.object, downloaded_bytes(event), event.http_status);
}
