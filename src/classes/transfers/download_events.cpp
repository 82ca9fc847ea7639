#include "classes/transfers/download_events.h"

#include <algorithm>

#include "classes/transfers/data_loading.h"
#include "classes/transfers/loader_state.h"
#include "classes/transfers/movie_loading.h"
#include "classes/transfers/sound_objects.h"
#include "kernel/network/http_downloads.h"

namespace {

using EventHandler = void (*)(ScriptEngine&, HttpRequestRecord&, const HttpEvent&);

struct KindRow {
    HttpRequestKind kind;
    EventHandler on_progress;
    EventHandler on_end;
};

constexpr KindRow kKinds[] = {
    {HttpRequestKind::movie, tell_waiting_clips_of_data, end_movie_download},
    {HttpRequestKind::clip, report_clip_progress, end_clip_download},
    {HttpRequestKind::import, nullptr, end_import_download},
    {HttpRequestKind::variables, nullptr, end_variables_download},
    {HttpRequestKind::load_vars, nullptr, end_load_vars_download},
    {HttpRequestKind::send, nullptr, nullptr},
    {HttpRequestKind::send_and_load, nullptr, end_load_vars_download},
    {HttpRequestKind::xml, tell_waiting_clips_of_data, end_xml_download},
    {HttpRequestKind::xml_send_and_load, nullptr, end_xml_download},
    {HttpRequestKind::sound, nullptr, end_sound_download},
};

}  // namespace

void handle_download_event(ScriptEngine& engine, const HttpEvent& event)
{
    auto& downloading = loaders_of(engine).downloading;
    const auto found = downloading.find(event.request_id);
    if (found == downloading.end()) return;
    const auto request = Shared<HttpRequestRecord>::of(found->second);
    const KindRow& row = *std::ranges::find(kKinds, request->key.kind, &KindRow::kind);
    if (event.code == HttpEventCode::progress) {
        if (row.on_progress) row.on_progress(engine, *request, event);
        return;
    }

    downloading.erase(found);
    const ScriptValue held_until_reported = std::move(request->held_object);
    const bool has_file = event.status == DownloadStatus::success;
    request->state = has_file ? RequestState::file_ready : RequestState::to_be_sent;
    request->local_path = event.local_path;
    if (row.on_end) row.on_end(engine, *request, event);
}
