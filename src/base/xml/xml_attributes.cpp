#include "base/xml/xml_attributes.h"

#include <algorithm>
#include <utility>

#include "base/byte_strings.h"
#include "base/xml/xml_tree.h"

void q5a_xmlMakeAttr(XmlNode& node, std::string_view name, std::optional<std::string_view> value)
{
    if (node.type == XmlNodeType::text) return;

    std::optional<String> new_value(value);
    if (XmlAttribute* const known = q5a_xmlGetAttrByName(node, name)) {
        known->value = std::move(new_value);
    } else {
        node.attributes.insert(node.attributes.begin(), {String(name), std::move(new_value)});
    }
}

size_t q5a_xmlCountAttr(const XmlNode& node) { return node.attributes.size(); }

std::optional<std::string_view> q5a_xmlGetAttrName(const XmlNode& node, size_t index)
{
    if (index >= node.attributes.size()) return std::nullopt;
    return node.attributes[index].name;
}

std::optional<std::string_view> q5a_xmlGetAttrValue(const XmlNode& node, std::string_view name,
                                                    uint8_t swf_version)
{
    const auto equal = swf_version < 7 ? str_equal_loose : str_equal;
    for (const XmlAttribute& attribute : node.attributes) {
        if (equal(attribute.name, name)) return attribute.value;
    }
    return std::nullopt;
}

XmlAttribute* q5a_xmlGetAttrByIdx(XmlNode& node, size_t index)
{
    return index < node.attributes.size() ? &node.attributes[index] : nullptr;
}

XmlAttribute* q5a_xmlGetAttrByName(XmlNode& node, std::string_view name)
{
    const auto found = std::ranges::find(node.attributes, name, &XmlAttribute::name);
    return found != node.attributes.end() ? &*found : nullptr;
}

bool q5a_xmlSetAttrValue(XmlNode& node, std::string_view name, std::string_view value)
{
    XmlAttribute* const attribute = q5a_xmlGetAttrByName(node, name);
    if (attribute) attribute->value = String(value);
    return attribute != nullptr;
}

bool q5a_xmlSetAttrName(XmlNode& node, std::string_view name, std::string_view new_name)
{
    XmlAttribute* const attribute = q5a_xmlGetAttrByName(node, name);
    if (attribute) attribute->name = String(new_name);
    return attribute != nullptr;
}

bool q5a_xmlRemoveAttr(XmlNode& node, std::string_view name)
{
    XmlAttribute* const attribute = q5a_xmlGetAttrByName(node, name);
    if (attribute)
        node.attributes.erase(node.attributes.begin() + (attribute - node.attributes.data()));
    return attribute != nullptr;
}
