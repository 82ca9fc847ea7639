// Movies and pictures that are loaded into clips, and movies that others import.
//
// A load that fails leaves its clip empty and invisible, unless a MovieClipLoader's download has
// brought nothing. A clip has a loader_object from the start of such a load until its last report.
//
// Unloading, levels and byte counts are in script/upward_calls.h.

#pragma once

#include <cstdint>
#include <string_view>

#include "classes/transfers/requests.h"

struct HttpEvent;

void q5_vgLoadMovie(ScriptEngine& engine, Actor& clip, std::string_view url,
                    std::string_view variables, SendMethod method);

void q5_vgMovieClipLoaderLoadClip(ScriptEngine& engine, ScriptObject& loader, Actor& clip,
                                  std::string_view url);
// Makes the level, and queues the load. False for a number that no level can have.
bool q5_vgMovieClipLoaderLoadClipLevel(ScriptEngine& engine, ScriptObject& loader, int32_t level,
                                       const ScriptString& url);
// Of the loader's latest request; 0 and 0 without one.
ByteCounts q5_vgMovieClipLoaderGetProgress(ScriptEngine& engine, const ScriptObject& loader);
bool has_loader(const Actor& clip);

// ---- Events of downloads

void tell_waiting_clips_of_data(ScriptEngine& engine, HttpRequestRecord& request, const HttpEvent&);
void report_clip_progress(ScriptEngine& engine, HttpRequestRecord& request, const HttpEvent& event);

void end_movie_download(ScriptEngine& engine, HttpRequestRecord& request, const HttpEvent& event);
void end_clip_download(ScriptEngine& engine, HttpRequestRecord& request, const HttpEvent& event);
void end_import_download(ScriptEngine& engine, HttpRequestRecord& request, const HttpEvent& event);
