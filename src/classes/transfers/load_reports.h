// How script objects hear what has become of their loads, sounds and sockets. Each class defines
// its reports in its own file.
//
// A report runs no script: it queues the object's handlers, in their turn. The caller holds the
// object.

#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "script/values/value.h"

struct Actor;
struct ScriptEngine;

// ---- LoadVars and XML. No bytes: the load has failed.

void q5_scriptLoadVarsLoadEnded(ScriptEngine& engine, ScriptObject& object, std::string_view bytes,
                                uint32_t http_status);
void q5_scriptXMLLoadEnded(ScriptEngine& engine, ScriptObject& object, std::string_view bytes,
                           uint32_t http_status);

// ---- MovieClipLoader

enum class LoadError { url_not_found, never_completed };

void q5_scriptMovieClipLoaderLoadInit(ScriptEngine& engine, ScriptObject& loader, Actor& clip);
void q5_scriptMovieClipLoaderLoadStart(ScriptEngine& engine, ScriptObject& loader, Actor& clip);
void q5_scriptMovieClipLoaderLoadProgress(ScriptEngine& engine, ScriptObject& loader, Actor& clip,
                                          int32_t bytes_loaded, int32_t bytes_total);
void q5_scriptMovieClipLoaderLoadComplete(ScriptEngine& engine, ScriptObject& loader, Actor& clip);
void q5_scriptMovieClipLoaderLoadError(ScriptEngine& engine, ScriptObject& loader, Actor& clip,
                                       LoadError error);

// ---- Sound

void q5_scriptSoundLoadEnded(ScriptEngine& engine, ScriptObject& sound, bool success);
void q5_scriptSoundPlayEnded(ScriptEngine& engine, ScriptObject& sound);

// ---- XMLSocket

void q5_scriptXMLSocketConnectNotify(ScriptEngine& engine, ScriptObject& socket, bool success);
void q5_scriptXMLSocketDataNotify(ScriptEngine& engine, ScriptObject& socket,
                                  std::string_view message);
void q5_scriptXMLSocketCloseNotify(ScriptEngine& engine, ScriptObject& socket);

// ---- For the reports

// Nothing happens when the handler is no function.
void queue_report(ScriptEngine& engine, ScriptObject& object, const ScriptValue& handler,
                  std::span<const ScriptValue> arguments = {});

inline void queue_report(ScriptEngine& engine, ScriptObject& object, const ScriptValue& handler,
                         const ScriptValue& argument)
{
    queue_report(engine, object, handler, std::span(&argument, 1));
}

namespace load_names {

inline const ScriptName loaded = ScriptName::constant("loaded");
inline const ScriptName on_load = ScriptName::constant("onLoad");
inline const ScriptName on_data = ScriptName::constant("onData");
inline const ScriptName on_http_status = ScriptName::constant("onHTTPStatus");

}  // namespace load_names
