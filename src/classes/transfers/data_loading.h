// Texts that scripts load and send: the variables of clips, LoadVars and XML.
//
// A file that is there is reported at once, a download when it ends. A file that is missing or
// empty is a load without a text.

#pragma once

#include <optional>
#include <string_view>

#include "classes/transfers/requests.h"

struct HttpEvent;

// By the first letters of "GET" and "POST" in either case; nothing for any other text.
std::optional<SendMethod> method_by_name(std::string_view name);

void q5_vgLoadVariables(ScriptEngine& engine, Actor& clip, std::string_view url,
                        std::string_view variables, SendMethod method);

void q5_vgLoadVarsLoad(ScriptEngine& engine, ScriptObject& object, std::string_view url);
// Nothing is reported. False for a local address.
bool q5_vgLoadVarsSend(ScriptEngine& engine, ScriptObject& source, std::string_view url,
                       SendMethod method, std::string_view content_type);
void q5_vgLoadVarsSendAndLoad(ScriptEngine& engine, ScriptObject& source, ScriptObject& target,
                              std::string_view url, SendMethod method,
                              std::string_view content_type);

void q5_vgXMLLoad(ScriptEngine& engine, ScriptObject& object, std::string_view url);
void q5_vgXMLSendAndLoad(ScriptEngine& engine, ScriptObject& source, ScriptObject& target,
                         std::string_view url);

// ---- Events of downloads

void end_variables_download(ScriptEngine& engine, HttpRequestRecord& request,
                            const HttpEvent& event);
void end_load_vars_download(ScriptEngine& engine, HttpRequestRecord& request,
                            const HttpEvent& event);
void end_xml_download(ScriptEngine& engine, HttpRequestRecord& request, const HttpEvent& event);
