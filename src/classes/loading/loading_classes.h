// The classes that load and send, and the methods of XML that do.

#pragma once

#include "classes/method_arguments.h"
#include "script/class_table.h"

extern const ClassRow load_vars_row;
extern const ClassRow movie_clip_loader_row;
extern const ClassRow sound_row;
extern const ClassRow xml_socket_row;

// Of LoadVars and XML.
void add_request_header(const MethodCall& call);

ScriptValue load_xml(const MethodCall& call);
void send_and_load_xml(const MethodCall& call);
ScriptValue get_xml_bytes_loaded(const MethodCall& call);
ScriptValue get_xml_bytes_total(const MethodCall& call);

// Makes a loaded text the content of an XML object, and ends its load with onLoad.
void read_loaded_document(ScriptEngine& engine, ScriptObject& target, std::string_view text,
                          size_t loaded_length);
