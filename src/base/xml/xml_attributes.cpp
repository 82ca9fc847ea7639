#include "base/xml/xml_attributes.h"

#include <algorithm>
#include <utility>

#include "base/byte_strings.h"
#include "base/xml/xml_tree.h"

std::span<XmlAttribute> attributes_of(XmlNode& node)
{
    XmlElement* const element = as_element(node);
    return element ? element->attributes : std::span<XmlAttribute>();
}

std::span<const XmlAttribute> attributes_of(const XmlNode& node)
{
    return attributes_of(const_cast<XmlNode&>(node));
}

void q5a_xmlMakeAttr(XmlNode& node, std::string_view name, std::optional<std::string_view> value)
{
    XmlElement* const element = as_element(node);
    if (!element) return;

    std::optional<String> new_value(value);
    if (XmlAttribute* const known = q5a_xmlGetAttrByName(node, name)) {
        known->value = std::move(new_value);
    } else {
        element->attributes.insert(element->attributes.begin(),
                                   {String(name), std::move(new_value)});
    }
}

size_t q5a_xmlCountAttr(const XmlNode& node) { return attributes_of(node).size(); }

std::optional<std::string_view> q5a_xmlGetAttrName(const XmlNode& node, size_t index)
{
    if (index >= attributes_of(node).size()) return std::nullopt;
    return attributes_of(node)[index].name;
}

std::optional<std::string_view> q5a_xmlGetAttrValue(const XmlNode& node, std::string_view name,
                                                    uint8_t swf_version)
{
    const auto equal = swf_version < 7 ? str_equal_loose : str_equal;
    for (const XmlAttribute& attribute : attributes_of(node)) {
        if (equal(attribute.name, name)) return attribute.value;
    }
    return std::nullopt;
}

XmlAttribute* q5a_xmlGetAttrByName(XmlNode& node, std::string_view name)
{
    const std::span<XmlAttribute> all = attributes_of(node);
    const auto found = std::ranges::find(all, name, &XmlAttribute::name);
    return found != all.end() ? &*found : nullptr;
}

XmlAttribute* q5a_xmlGetAttrByIdx(XmlNode& node, size_t index)
{
    return index < attributes_of(node).size() ? &attributes_of(node)[index] : nullptr;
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
    if (!attribute) return false;
    Vector<XmlAttribute>& all = as_element(node)->attributes;
    all.erase(all.begin() + (attribute - all.data()));
    return true;
}
