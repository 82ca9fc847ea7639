// Loads that scripts ask for begin at the start of the next tick, in the order in which they were
// asked for. An entry holds the objects that it names.

#pragma once

#include <optional>

#include "classes/transfers/requests.h"

struct LazyLoadEntry {
    HttpRequestKind kind;
    ScriptString url;         // as the script gave it
    ScriptValue loader = {};  // hears of the end; none for loadMovie and loadVariables
    std::optional<ClipAddress> clip = {};

    // What is sent.
    SendMethod method = SendMethod::none;
    String variables = {};  // of a clip
    ScriptValue sender = {};
    ScriptString content_type = {};

    bool streaming = false;
};

void insert_lazy_load(ScriptEngine& engine, LazyLoadEntry entry);
void q5_insertLazyLoadClip(ScriptEngine& engine, Actor& clip, ScriptObject& loader,
                           const ScriptString& url);

// The first entry of that kind for the loader, or null. It moves when the list changes.
LazyLoadEntry* find_lazy_load(ScriptEngine& engine, HttpRequestKind kind,
                              const ScriptObject& loader);
void drop_lazy_load(ScriptEngine& engine, const LazyLoadEntry& entry);

// Drops the loads of movies into the clip; those of variables stay.
void q5_scriptDeleteLazyLoadListByActor(ScriptEngine& engine, const Actor& clip);

// Starts them all, but for a MovieClipLoader's load into a clip that another has not finished with,
// and those from the first movie on for which the library has no place before the tick ends. A load
// for which there is no memory is given up.
void q5_scriptCheckAndFreeLazyLoadList(ScriptEngine& engine);

// Whether a load for the object waits here or is being downloaded.
bool is_loading(ScriptEngine& engine, const ScriptObject& object);
