// The attributes of an XML node, in the order in which scripts list them.
//
// No name comes twice, compared exactly, unless one is renamed to it. Text nodes have no
// attributes: setting one does nothing.

#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "base/memory.h"

struct XmlNode;

struct XmlAttribute {
    String name;
    std::optional<String> value;
};

std::span<XmlAttribute> attributes_of(XmlNode& node);
std::span<const XmlAttribute> attributes_of(const XmlNode& node);

// Gives an attribute a new value, or puts a new one in front of the others.
void q5a_xmlMakeAttr(XmlNode& node, std::string_view name, std::optional<std::string_view> value);

size_t q5a_xmlCountAttr(const XmlNode& node);
std::optional<std::string_view> q5a_xmlGetAttrName(const XmlNode& node, size_t index);

// Below SWF 7 the name is found without regard to the case of A to Z.
std::optional<std::string_view> q5a_xmlGetAttrValue(const XmlNode& node, std::string_view name,
                                                    uint8_t swf_version);

XmlAttribute* q5a_xmlGetAttrByName(XmlNode& node, std::string_view name);

// ---- The player calls none of this

XmlAttribute* q5a_xmlGetAttrByIdx(XmlNode& node, size_t index);

// These return false when there is no such attribute.
bool q5a_xmlSetAttrValue(XmlNode& node, std::string_view name, std::string_view value);
bool q5a_xmlSetAttrName(XmlNode& node, std::string_view name, std::string_view new_name);
bool q5a_xmlRemoveAttr(XmlNode& node, std::string_view name);
