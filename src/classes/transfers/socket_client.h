// The connections of XMLSocket objects: TCP, with messages that end with a NUL in both directions.
//
// Messages reach scripts whole or not at all. An object that connects again has several
// connections; it sends over the oldest, and closes that first.

#pragma once

#include <cstdint>

#include "script/values/script_string.h"

struct ScriptEngine;
struct ScriptObject;

// True when the attempt is under way or over; the object hears how it has ended.
bool q5_vgXMLSocketConnect(ScriptEngine& engine, ScriptObject& object, const ScriptString& host,
                           uint16_t port);

// False when the message has not gone out.
bool q5_vgXMLSocketSend(ScriptEngine& engine, const ScriptObject& object, const ScriptString& text);

// The object does not hear of it.
void q5_vgXMLSocketClose(ScriptEngine& engine, const ScriptObject& object);
void close_sockets_of_old_movies(ScriptEngine& engine);

// ---- The player calls none of this

bool q5_vgXMLSocketIsExist(ScriptEngine& engine, const ScriptObject& object);
bool q5_vgXMLSocketGetConnected(ScriptEngine& engine, const ScriptObject& object);
