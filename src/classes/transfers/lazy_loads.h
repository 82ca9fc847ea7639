// Loads, from the moment a script asks for one to its last report.
//
// They begin at the start of the next tick, in the order in which they were asked for. Local files,
// files that an earlier load has brought, and downloads all end in the same function of their kind.
// A load holds the objects that it names, and all that it reports is for the movie that has asked.

#pragma once

#include <optional>

#include "classes/transfers/requests.h"
#include "content/library/asset_import.h"
#include "display/tree/stage_movie.h"
#include "kernel/network/http_downloads.h"
#include "script/run/work.h"

enum class LoadStage : uint8_t {
    queued,
    downloading,
    ending,
    shown,  // the clip of a MovieClipLoader has its movie, which has not played a frame yet
    over,
};

struct LazyLoadEntry {
    HttpRequestKind kind;
    ScriptString url;  // as the script gave it
    // Hears of the end, and is held by the work. None for loadMovie, loadVariables and imports.
    ScriptObject* loader = nullptr;
    std::optional<ClipAddress> clip = {};

    // What is sent.
    SendMethod method = SendMethod::none;
    String variables = {};  // of a clip
    ScriptValue sender = {};
    ScriptString content_type = {};

    bool streaming = false;    // a sound plays as soon as it is there
    ImportRecord import = {};  // what a movie wants of the loaded one

    // Kept by the loaders.
    Shared<Work> work = {};
    LoadStage stage = LoadStage::queued;
    Shared<HttpRequestRecord> request = {};  // from its start on
    bool has_reported_start = false;
};

void insert_lazy_load(ScriptEngine& engine, LazyLoadEntry load);
void q5_insertLazyLoadClip(ScriptEngine& engine, Actor& clip, ScriptObject& loader,
                           const ScriptString& url);

// The first queued one of that kind for the loader, or null.
LazyLoadEntry* find_lazy_load(ScriptEngine& engine, HttpRequestKind kind,
                              const ScriptObject& loader);
void drop_lazy_load(ScriptEngine& engine, const LazyLoadEntry& load);
// Those that wait for the download.
void drop_loads_of(ScriptEngine& engine, const HttpRequestRecord& request);

// Drops the loads of movies into the clip; those of variables stay.
void q5_scriptDeleteLazyLoadListByActor(ScriptEngine& engine, const Actor& clip);

// Starts all that are queued, but for a MovieClipLoader's load into a clip that another has not
// finished with, and those from the first movie on for which the library has no place before the
// tick ends. A load for which there is no memory is given up.
void q5_scriptCheckAndFreeLazyLoadList(ScriptEngine& engine);

// For loads that do not wait for a tick.
void start_load(ScriptEngine& engine, LazyLoadEntry load);

// Whether there is a load for the object, and whether one has yet to begin.
bool is_loading(ScriptEngine& engine, const ScriptObject& object);
bool has_queued_load(ScriptEngine& engine, const ScriptObject& object);

// What becomes of a download goes to the loads that wait for it.
void handle_download_event(ScriptEngine& engine, const HttpEvent& event);

// ---- For the kinds of loads

// Where a load finds its file when it is over.
struct LoadEnd {
    HttpRequestRecord& request;
    DownloadStatus status = DownloadStatus::success;     // without that there is no file
    std::optional<uint32_t> http_status = std::nullopt;  // of a download that has just ended
};

// Null when it has gone. A movie or a picture goes only to the very clip that it was asked for,
// unless it has been downloaded meanwhile.
Actor* target_of(ScriptEngine& engine, const LazyLoadEntry& load);

// The download that the clip waits for; null without one.
HttpRequestRecord* q5_actorPoolFindHTTPListByActor(ScriptEngine& engine, const Actor& clip);
