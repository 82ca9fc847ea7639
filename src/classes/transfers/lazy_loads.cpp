#include "classes/transfers/lazy_loads.h"

#include <algorithm>

#include "classes/transfers/data_loading.h"
#include "classes/transfers/fits_in_memory.h"
#include "classes/transfers/load_reports.h"
#include "classes/transfers/loaded_variables.h"
#include "classes/transfers/loader_state.h"
#include "classes/transfers/movie_loading.h"
#include "classes/transfers/sound_objects.h"
#include "content/library/movie_opener.h"
#include "display/tree/actor_pool.h"
#include "kernel/log.h"
#include "script/objects/variables.h"
#include "script/script_engine.h"

struct LazyLoadList {
    Vector<LazyLoadEntry> entries;
};

namespace {

std::span<LazyLoadEntry> queued_loads(ScriptEngine& engine)
{
    const Shared<LazyLoadList>& list = services_of(engine).deferred_loads;
    return list ? list->entries : std::span<LazyLoadEntry>();
}

bool loads_movie(const LazyLoadEntry& entry)
{
    return entry.kind == HttpRequestKind::movie || entry.kind == HttpRequestKind::clip;
}

void vis_xml_load(ScriptEngine& engine, ScriptObject& xml, std::string_view url)
{
    set_member(xml, load_names::loaded, false);
    q5_vgXMLLoad(engine, xml, url);
}

void vis_xml_send_and_load(ScriptEngine& engine, ScriptObject& source, ScriptObject& target,
                           std::string_view url)
{
    set_member(target, load_names::loaded, false);
    q5_vgXMLSendAndLoad(engine, source, target, url);
}

void start_load_into_object(ScriptEngine& engine, const LazyLoadEntry& entry)
{
    ScriptObject& loader = *entry.loader.object();
    ScriptObject* const sender = entry.sender.object();
    const std::string_view url = entry.url.view();
    if (entry.kind == HttpRequestKind::load_vars) {
        q5_vgLoadVarsLoad(engine, loader, url);
    } else if (entry.kind == HttpRequestKind::send_and_load) {
        q5_vgLoadVarsSendAndLoad(engine, *sender, loader, url, entry.method,
                                 entry.content_type.view());
    } else if (entry.kind == HttpRequestKind::sound) {
        q5_vgSoundLoad(engine, loader, url, entry.streaming);
    } else if (entry.kind == HttpRequestKind::xml) {
        vis_xml_load(engine, loader, url);
    } else {
        vis_xml_send_and_load(engine, *sender, loader, url);
    }
}

// False when the load has to wait.
bool start_load_into_clip(ScriptEngine& engine, const LazyLoadEntry& entry)
{
    Actor* const clip = find_clip(engine, *entry.clip);
    if (!clip) return true;
    const std::string_view url = entry.url.view();
    if (entry.kind == HttpRequestKind::variables) {
        q5_vgLoadVariables(engine, *clip, url, entry.variables, entry.method);
    } else if (clip->type != ActorTypeCode::sprite) {
        return true;
    } else if (entry.kind == HttpRequestKind::movie) {
        q5_vgLoadMovie(engine, *clip, url, entry.variables, entry.method);
    } else {
        if (has_loader(*clip)) return false;
        q5_vgMovieClipLoaderLoadClip(engine, *entry.loader.object(), *clip, url);
    }
    return true;
}

}  // namespace

void insert_lazy_load(ScriptEngine& engine, LazyLoadEntry entry)
{
    Shared<LazyLoadList>& list = services_of(engine).deferred_loads;
    if (!list) list = make_shared_value<LazyLoadList>();
    list->entries.push_back(std::move(entry));
}

void q5_insertLazyLoadClip(ScriptEngine& engine, Actor& clip, ScriptObject& loader,
                           const ScriptString& url)
{
    insert_lazy_load(engine, {.kind = HttpRequestKind::clip,
                              .url = url,
                              .loader = &loader,
                              .clip = address_of(engine, clip)});
}

void vis_request_load_external_data(ScriptEngine& engine, std::string_view url, Actor& clip,
                                    SendMethod method, ExternalData what)
{
    if (clip.removed) return;
    insert_lazy_load(engine, {.kind = what == ExternalData::movie ? HttpRequestKind::movie
                                                                  : HttpRequestKind::variables,
                              .url = ScriptString(url),
                              .clip = address_of(engine, clip),
                              .method = method,
                              .variables = send_data_of_current_clip(engine, method)});
}

LazyLoadEntry* find_lazy_load(ScriptEngine& engine, HttpRequestKind kind,
                              const ScriptObject& loader)
{
    for (LazyLoadEntry& entry : queued_loads(engine)) {
        if (entry.kind == kind && entry.loader.object() == &loader) return &entry;
    }
    return nullptr;
}

void drop_lazy_load(ScriptEngine& engine, const LazyLoadEntry& entry)
{
    Vector<LazyLoadEntry>& entries = services_of(engine).deferred_loads->entries;
    entries.erase(entries.begin() + (&entry - entries.data()));
}

void q5_scriptDeleteLazyLoadListByActor(ScriptEngine& engine, const Actor& clip)
{
    const Shared<LazyLoadList>& list = services_of(engine).deferred_loads;
    if (!list) return;
    std::erase_if(list->entries, [&](const LazyLoadEntry& entry) {
        return loads_movie(entry) && find_clip(engine, *entry.clip) == &clip;
    });
}

// When a movie has to wait for a pool, all behind it waits too. Scripts may run meanwhile, when the
// host calls back. What they ask for waits behind what waits already.
void q5_scriptCheckAndFreeLazyLoadList(ScriptEngine& engine)
{
    if (queued_loads(engine).empty()) return;
    Vector<LazyLoadEntry>& entries = services_of(engine).deferred_loads->entries;
    Vector<LazyLoadEntry> waiting;
    bool is_held_up = false;
    for (LazyLoadEntry& entry : std::exchange(entries, {})) {
        is_held_up |= loads_movie(entry) && has_free_pool_only_later(pool_of(engine).cache);
        const auto start = [&] {
            if (is_held_up) return waiting.push_back(std::move(entry));
            if (!entry.clip) return start_load_into_object(engine, entry);
            if (!start_load_into_clip(engine, entry)) waiting.push_back(std::move(entry));
        };
        if (!fits_in_memory(start)) {
            log_line(LogLevel::warning, kLogTag, "No memory to load %s", entry.url.c_str());
        }
    }
    entries.insert(entries.begin(), waiting.begin(), waiting.end());
}

bool is_loading(ScriptEngine& engine, const ScriptObject& object)
{
    const auto is_for_it = [&](const LazyLoadEntry& entry) {
        return entry.loader.object() == &object;
    };
    const auto is_pending = [](const HttpRequestRecord* request) {
        return request->state == RequestState::pending;
    };
    const Requester* const requester = find_requester(engine, object);
    return std::ranges::any_of(queued_loads(engine), is_for_it) ||
           (requester && std::ranges::any_of(requester->requests, is_pending));
}
