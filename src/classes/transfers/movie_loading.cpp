#include "classes/transfers/movie_loading.h"

#include <algorithm>

#include "base/numbers.h"
#include "base/results.h"
#include "classes/transfers/fits_in_memory.h"
#include "classes/transfers/lazy_loads.h"
#include "classes/transfers/load_reports.h"
#include "classes/transfers/loaded_variables.h"
#include "classes/transfers/loader_state.h"
#include "content/library/movie_opener.h"
#include "content/library/resource_cache.h"
#include "content/tags/tag_parser.h"
#include "content/upward_calls.h"
#include "display/input/clip_events.h"
#include "display/render/scene_clips.h"
#include "display/tree/actor_pool.h"
#include "display/tree/clip_content.h"
#include "kernel/log.h"
#include "kernel/network/http_downloads.h"
#include "kernel/network/urls.h"
#include "kernel/player_handle.h"
#include "script/clips/clip_objects.h"
#include "script/objects/script_object.h"
#include "script/script_engine.h"

namespace {

// ---- The loader of a clip

void set_loader(Actor& clip, ScriptObject& loader)
{
    if (!clip.script_data) clip.script_data = make_shared_value<ActorScriptData>();
    clip.script_data->loader_object = &loader;
}

void drop_loader(Actor& clip)
{
    clip.load_init_pending = false;
    if (clip.script_data) clip.script_data->loader_object = {};
}

// ---- From a file into a clip

// Nothing of the old movie's variables and handlers stays, and names count as the new one has it.
void renew_script_object(ScriptObject& object, uint8_t swf_version)
{
    object.accessors.clear();
    clear_members(object);
    object.members.swf_version = swf_version;
}

void leave_clip_empty(ScriptEngine& engine, Actor& clip)
{
    empty_clip(pool_of(engine), clip);
    clip.invisible = clip.stopped = true;
    clip.frame = 0;
    drop_loader(clip);
    q5_eventProcess_InternalEvent(bridge_of(engine), clip, ActorEventId::data);
}

// The pool that the file has become, or the negative result of opening it.
int32_t q5_vgLoadMovieMain(ScriptEngine& engine, Actor& clip, std::string_view path,
                           std::string_view url)
{
    ActorPool& pool = pool_of(engine);
    const int32_t opened =
        q5_cacheCreateExternalResIdxTable(pool.cache, *pool.kernel.kernel.device, path, url);
    if (opened < 0) {
        log_line(LogLevel::warning, kLogTag, "Unable to load %s (%d)", String(url).c_str(), opened);
        leave_clip_empty(engine, clip);
        return opened;
    }
    show_loaded_movie(pool, clip, uint8_t(opened));
    clip.load_init_pending = has_loader(clip);
    renew_script_object(*clip.script_object, q5_cacheGetSWFVersion(pool.cache, clip.pool_index));
    return opened;
}

// A download that is no content goes with its record, or it would be served for ever.
bool load_from_request(ScriptEngine& engine, Actor& clip, HttpRequestRecord& request)
{
    const int32_t result = q5_vgLoadMovieMain(engine, clip, request.local_path, request.key.url);
    if (result < 0 && result != kOutOfMemory && is_http_url(request.key.url)) {
        q5a_fioDelete(request.local_path);
        q5_actorPoolDeleteHTTPList(engine, request);
    }
    return result >= 0;
}

bool load_and_report(ScriptEngine& engine, Actor& clip, HttpRequestRecord& request)
{
    ScriptObject& loader = *request.key.object;
    set_loader(clip, loader);
    const bool is_loaded = load_from_request(engine, clip, request);
    if (is_loaded) {
        q5_scriptMovieClipLoaderLoadComplete(engine, loader, clip);
    } else {
        q5_scriptMovieClipLoaderLoadError(engine, loader, clip, LoadError::never_completed);
    }
    return is_loaded;
}

void load_clip(ScriptEngine& engine, ScriptObject& loader, Actor& clip, std::string_view url)
{
    const auto request =
        open_request(engine, {HttpRequestKind::clip, resolve_address(engine, url), &loader});
    if (request->state == RequestState::file_ready) {
        if (!is_http_url(request->key.url)) q5_scriptMovieClipLoaderLoadStart(engine, loader, clip);
        load_and_report(engine, clip, *request);
        return;
    }
    request->waiting_clips.push_back(address_of(engine, clip));
    set_loader(clip, loader);
    q5_httpRequestWrapper(engine, *request);
}

void give_query_variables(ScriptEngine& engine, Actor& clip, std::string_view url)
{
    const size_t query = url.find('?');
    if (query == url.npos || url.find(".swf") == url.npos) return;
    q5_scriptLoadVariablesEnded(engine, clip, url.substr(query + 1));
}

// Only clips can show a movie; a path may lead to a button or a text as well.
Actor* find_sprite(ScriptEngine& engine, const ClipAddress& address)
{
    Actor* const clip = find_clip(engine, address);
    return clip && clip->type == ActorTypeCode::sprite ? clip : nullptr;
}

// After a failure the next import asks for the file anew.
void serve_imports(ScriptEngine& engine, HttpRequestRecord& request)
{
    for (const ImportRecord& record : std::exchange(request.imports, {})) {
        if (!q5_LoadImportAssetsEnd(*bridge_of(engine).parser, request.local_path, record)) {
            log_line(LogLevel::warning, kLogTag, "Unable to import %s", request.key.url.c_str());
            q5_actorPoolDeleteHTTPList(engine, request);
        }
    }
}

}  // namespace

// ---- Loading

void q5_vgLoadMovie(ScriptEngine& engine, Actor& clip, std::string_view url,
                    std::string_view variables, SendMethod method)
{
    String address = resolve_address(engine, url);
    if (!is_http_url(address)) {
        q5_vgLoadMovieMain(engine, clip, q5_vgFileUrl2FilePath(address), address);
        return;
    }
    const auto request =
        open_request(engine, {HttpRequestKind::movie, std::move(address), nullptr, method});
    if (request->state == RequestState::file_ready) {
        load_from_request(engine, clip, *request);
        return;
    }
    request->waiting_clips.push_back(address_of(engine, clip));
    q5_httpRequestWrapper(engine, *request, {.body = variables});
}

void q5_vgMovieClipLoaderLoadClip(ScriptEngine& engine, ScriptObject& loader, Actor& clip,
                                  std::string_view url)
{
    if (fits_in_memory([&] { load_clip(engine, loader, clip, url); })) return;
    drop_loader(clip);
    q5_scriptMovieClipLoaderLoadError(engine, loader, clip, LoadError::never_completed);
}

bool q5_vgMovieClipLoaderLoadClipLevel(ScriptEngine& engine, ScriptObject& loader, int32_t level,
                                       const ScriptString& url)
{
    Actor* const clip = make_level_clip(pool_of(engine), level);
    if (clip) q5_insertLazyLoadClip(engine, *clip, loader, url);
    return clip != nullptr;
}

ByteCounts q5_vgMovieClipLoaderGetProgress(ScriptEngine& engine, const ScriptObject& loader)
{
    const HttpRequestRecord* const request = q5_actorPoolFindHTTPListByObj(engine, loader);
    return request ? byte_counts_of(engine, request) : ByteCounts{0, 0};
}

bool has_loader(const Actor& clip)
{
    return clip.script_data && clip.script_data->loader_object.is_object();
}

void q5_vgImportAssetTargetLoad(ActorPool& pool, ImportRecord record)
{
    ScriptEngine* const engine = script_engine_of(pool);
    if (!engine) return;
    const auto request =
        open_request(*engine, {HttpRequestKind::import, resolve_address(*engine, record.url)});
    request->imports.push_back(std::move(record));
    if (request->state == RequestState::file_ready) return serve_imports(*engine, *request);
    q5_httpRequestWrapper(*engine, *request);
}

void q5_vgLoadMovieLevel(ScriptEngine& engine, std::string_view url, int32_t level,
                         SendMethod method)
{
    Actor* const clip = make_level_clip(pool_of(engine), level);
    if (clip) vis_request_load_external_data(engine, url, *clip, method, ExternalData::movie);
}

// ---- Unloading

void q5_vgUnloadMovie(ScriptEngine& engine, Actor& clip)
{
    if (clip.removed || clip.type != ActorTypeCode::sprite) return;
    q5_scriptDeleteLazyLoadListByActor(engine, clip);
    for (const auto& [id, request] : loaders_of(engine).downloading) {
        const HttpRequestKind kind = request->key.kind;
        if (kind != HttpRequestKind::movie && kind != HttpRequestKind::clip) continue;
        std::erase_if(request->waiting_clips, [&](const ClipAddress& address) {
            return find_clip(engine, address) == &clip;
        });
    }
    drop_loader(clip);
    empty_clip(pool_of(engine), clip);
    if (clip.scene) set_scene(pool_of(engine), clip, nullptr);
}

void q5_vgUnloadMovieLevel(ScriptEngine& engine, int32_t level)
{
    if (Actor* const clip = find_level_clip(pool_of(engine), level))
        q5_vgUnloadMovie(engine, *clip);
}

// ---- Byte counts

int32_t q5_vgGetSpriteBytesTotal(ScriptEngine& engine, const Actor& clip)
{
    if (clip.character_id != 0) return saturate<int32_t>(content_size(pool_of(engine), clip));
    const ByteCounts bytes = byte_counts_of(engine, q5_actorPoolFindHTTPListByActor(engine, clip));
    if (bytes.total != 0) return bytes.total;
    return bytes.loaded != 0 ? bytes.loaded : -1;
}

int32_t q5_vgGetSpriteBytesLoaded(ScriptEngine& engine, const Actor& clip)
{
    if (clip.character_id != 0) return std::max(q5_vgGetSpriteBytesTotal(engine, clip), 0);
    const ByteCounts bytes = byte_counts_of(engine, q5_actorPoolFindHTTPListByActor(engine, clip));
    return std::max(bytes.loaded, 0);
}

// ---- Events of downloads

void tell_waiting_clips_of_data(ScriptEngine& engine, HttpRequestRecord& request, const HttpEvent&)
{
    for (const ClipAddress& address : request.waiting_clips) {
        Actor* const clip = find_clip(engine, address);
        if (clip) q5_eventProcess_InternalEvent(bridge_of(engine), *clip, ActorEventId::data);
    }
}

void report_clip_progress(ScriptEngine& engine, HttpRequestRecord& request, const HttpEvent& event)
{
    ScriptObject& loader = *request.key.object;
    for (const ClipAddress& address : request.waiting_clips) {
        Actor* const clip = find_sprite(engine, address);
        if (!clip) continue;
        if (request.started) {
            q5_scriptMovieClipLoaderLoadProgress(engine, loader, *clip, event.bytes_loaded,
                                                 event.bytes_total);
        } else {
            q5_scriptMovieClipLoaderLoadStart(engine, loader, *clip);
        }
    }
    request.started = true;
}

void end_movie_download(ScriptEngine& engine, HttpRequestRecord& request, const HttpEvent& event)
{
    const bool has_file = event.status == DownloadStatus::success;
    for (const ClipAddress& address : std::exchange(request.waiting_clips, {})) {
        Actor* const clip = find_sprite(engine, address);
        if (!clip) continue;
        if (!has_file) {
            leave_clip_empty(engine, *clip);
        } else if (load_from_request(engine, *clip, request)) {
            give_query_variables(engine, *clip, request.key.url);
        }
    }
    if (!has_file) q5_actorPoolDeleteHTTPList(engine, request);
}

void end_clip_download(ScriptEngine& engine, HttpRequestRecord& request, const HttpEvent& event)
{
    for (const ClipAddress& address : std::exchange(request.waiting_clips, {})) {
        Actor* const clip = find_sprite(engine, address);
        if (!clip) continue;
        if (event.status != DownloadStatus::success) {
            drop_loader(*clip);
            const auto error = event.status == DownloadStatus::refused ? LoadError::url_not_found
                                                                       : LoadError::never_completed;
            q5_scriptMovieClipLoaderLoadError(engine, *request.key.object, *clip, error);
        } else if (load_and_report(engine, *clip, request)) {
            give_query_variables(engine, *clip, request.key.url);
        }
    }
}

void end_import_download(ScriptEngine& engine, HttpRequestRecord& request, const HttpEvent& event)
{
    if (event.status != DownloadStatus::success) return request.imports.clear();
    serve_imports(engine, request);
}
