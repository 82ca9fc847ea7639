// Movies and pictures that are loaded into clips, and movies that others import.
//
// A load that fails leaves its clip empty and invisible, unless a MovieClipLoader's download has
// brought nothing.
//
// Unloading, levels and byte counts are in script/upward_calls.h.

#pragma once

#include <cstdint>

#include "classes/transfers/lazy_loads.h"

// Makes the level, and queues the load. False for a number that no level can have.
bool q5_vgMovieClipLoaderLoadClipLevel(ScriptEngine& engine, ScriptObject& loader, int32_t level,
                                       const ScriptString& url);
// Of the loader's latest request; 0 and 0 without one.
ByteCounts q5_vgMovieClipLoaderGetProgress(ScriptEngine& engine, const ScriptObject& loader);

// ---- The kinds of loads

void tell_clip_of_data(ScriptEngine& engine, LazyLoadEntry& load, const HttpEvent& event);
void report_clip_progress(ScriptEngine& engine, LazyLoadEntry& load, const HttpEvent& event);
void report_lack_of_memory(ScriptEngine& engine, LazyLoadEntry& load);

void end_movie_load(ScriptEngine& engine, LazyLoadEntry& load, const LoadEnd& end);
void end_clip_load(ScriptEngine& engine, LazyLoadEntry& load, const LoadEnd& end);
void end_import_load(ScriptEngine& engine, LazyLoadEntry& load, const LoadEnd& end);
