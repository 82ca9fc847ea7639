// Texts that scripts load and send: the variables of clips, LoadVars and XML. A file that is
// missing or empty is a load without a text.

#pragma once

#include <optional>
#include <string_view>

#include "classes/transfers/lazy_loads.h"

// By the first letters of "GET" and "POST" in either case; nothing for any other text.
std::optional<SendMethod> method_by_name(std::string_view name);

// At once, and nothing is reported. False for a local address.
bool q5_vgLoadVarsSend(ScriptEngine& engine, ScriptObject& source, std::string_view url,
                       SendMethod method, std::string_view content_type);

RequestContent content_to_send(ScriptEngine& engine, const LazyLoadEntry& load);

// ---- The kinds of loads

void begin_xml_load(ScriptEngine& engine, LazyLoadEntry& load);
void tell_movie_of_data(ScriptEngine& engine, LazyLoadEntry& load, const HttpEvent& event);

void end_variables_load(ScriptEngine& engine, LazyLoadEntry& load, const LoadEnd& end);
void end_load_vars_load(ScriptEngine& engine, LazyLoadEntry& load, const LoadEnd& end);
void end_xml_load(ScriptEngine& engine, LazyLoadEntry& load, const LoadEnd& end);
