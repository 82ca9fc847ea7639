// The objects by which scripts see a tree of base/xml: XML for a document, XMLNode for any node,
// and the attributes of a node.
//
// Each object holds its node, and many may hold the same: every read of `firstChild` makes a new
// one. An object that a script has given such a class has no node.

#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "base/xml/xml_tree.h"
#include "script/objects/script_object.h"

struct ScriptEngine;

// ---- Objects and nodes

ScriptValue make_node_object(ScriptEngine& engine, XmlNode& node,
                             ObjectType type = ObjectType::xml_node);

// Gives an XML or XMLNode object the member `isParsed`, which all of them have and nobody asks for.
void mark_as_parsed(ScriptObject& object);

// ---- The member `childNodes`

// Fills the Array that the object has stored under this name, or a new one. Until the next call it
// stays as it is, whatever happens to the tree.
ScriptValue vis_xml_update_childNodes(ScriptEngine& engine, ScriptObject& object);

// ---- Documents

// Gives the object a new, empty document.
XmlNode& vis_xml_initNode(ScriptObject& xml);

// The document's own setting, or else that of the class.
bool vis_xml_get_ignoreWhite(ScriptEngine& engine, const XmlNode& node);
void vis_xml_set_ignoreWhite(XmlNode& node, bool ignore_white);

// Makes the text the content of an XML object. When its member `loaded` is false, this ends a load:
// it becomes true and onLoad(true) is queued, also for a malformed text. `loaded_length` is the
// number of bytes that the text came as. False, and nothing happens, for any other object.
bool vis_xml_parseXML(ScriptEngine& engine, ScriptObject& xml, std::string_view text,
                      uint32_t loaded_length);

// The text of the object's node; empty without one, or when no string could hold it.
ScriptString vis_xml_toString(ScriptEngine& engine, ScriptObject& object);

// ---- The player calls none of this

// Always a new Array, with an undefined element behind its end.
void vis_xml_update_childNodes_2(ScriptEngine& engine, const XmlNode& node, ScriptVariable& target);

inline uint32_t vis_xml_getBytesLoaded(const XmlNode& node) { return q5a_xmlLoadedLen(node); }

// Documents have no content type, and keep the document type that they were parsed with.
inline std::optional<std::string_view> vis_xml_get_contentType(const XmlNode&) { return {}; }
inline void vis_xml_set_docTypeDecl(XmlNode&, std::string_view) {}
