#include "base/xml/xml_namespaces.h"

#include <algorithm>
#include <utility>

#include "base/byte_strings.h"
#include "base/xml/xml_tree.h"

namespace {

// The prefix for which an attribute of that name gives the namespace.
std::optional<std::string_view> declared_prefix(std::string_view attribute_name)
{
    constexpr std::string_view kDeclaration = "xmlns:";
    if (attribute_name == "xmlns") return "";
    if (attribute_name.size() <= kDeclaration.size()) return std::nullopt;
    if (!begins_loosely(attribute_name, kDeclaration)) {
        return std::nullopt;
    }
    return attribute_name.substr(kDeclaration.size());
}

// The name that has the prefix and the local name; empty for none.
std::string_view name_with_parts(const XmlNode& node)
{
    const XmlElement* const element = as_element(node);
    if (!element || !element->name) return {};
    return element->earlier_name ? *element->earlier_name : *element->name;
}

}  // namespace

std::string_view q5a_xmlGetPrefix(const XmlNode& node)
{
    const std::string_view name = name_with_parts(node);
    const size_t colon = name.find(':');
    return name.substr(0, colon == std::string_view::npos ? 0 : colon);
}

std::string_view q5a_xmlGetLocalName(const XmlNode& node)
{
    const std::string_view name = name_with_parts(node);
    const size_t colon = name.find(':');
    return name.substr(colon == std::string_view::npos ? 0 : colon + 1);
}

std::optional<std::string_view> q5a_xmlGetNamespaceURI(const XmlNode& node)
{
    const XmlElement* const element = as_element(node);
    if (!element || !element->namespace_uri) return std::nullopt;
    return *element->namespace_uri;
}

std::optional<std::string_view> q5a_xmlGetNamespaceURIForPrefix(const XmlNode& node,
                                                                std::string_view prefix)
{
    for (const XmlNode* at = &node; at; at = at->parent) {
        const auto own = q5a_xmlGetNamespaceURI(*at);
        if (own && (prefix.empty() || q5a_xmlGetPrefix(*at) == prefix)) return own;
        for (const XmlAttribute& attribute : attributes_of(*at)) {
            if (attribute.value && declared_prefix(attribute.name) == prefix) {
                return attribute.value;
            }
        }
    }
    return std::nullopt;
}

std::optional<std::string_view> q5a_xmlGetPrefixForNamespaceURI(const XmlNode& node,
                                                                std::string_view uri)
{
    if (uri.empty()) return std::nullopt;
    for (const XmlNode* at = &node; at; at = at->parent) {
        if (q5a_xmlGetNamespaceURI(*at) == uri) return q5a_xmlGetPrefix(*at);
        for (const XmlAttribute& attribute : attributes_of(*at)) {
            if (attribute.value != uri) continue;
            if (const auto prefix = declared_prefix(attribute.name)) return prefix;
        }
    }
    return std::nullopt;
}

void q5a_xmlSetNamespaceURI(XmlNode& node) { XmlNamespaceScope(node.parent).open(node); }

void q5a_xmlSetNamespaceURIForChilds(XmlNode& node)
{
    XmlNamespaceScope scope(node.parent);
    for (XmlNode* sibling = &node; sibling; sibling = sibling->next) {
        walk_xml_tree(
            *sibling, [&](XmlNode& below) { scope.open(below); }, [&](XmlNode&) { scope.close(); });
    }
}

void XmlNamespaceScope::open(XmlNode& node)
{
    ++depth_;
    XmlElement* const element = as_element(node);
    if (!element) return;

    // Of two attributes for one prefix the first counts.
    for (size_t i = element->attributes.size(); i-- > 0;) {
        const auto& [name, value] = element->attributes[i];
        const auto prefix = declared_prefix(name);
        if (prefix && value) set(*prefix, make_shared_value<const String>(*value));
    }
    element->namespace_uri = find(q5a_xmlGetPrefix(node))->second;
    if (element->namespace_uri) set("", element->namespace_uri);
}

void XmlNamespaceScope::close()
{
    while (!changes_.empty() && changes_.back().depth == depth_) {
        changes_.back().answer->second = std::move(changes_.back().earlier);
        changes_.pop_back();
    }
    --depth_;
}

XmlNamespaceScope::Answers::iterator XmlNamespaceScope::find(std::string_view prefix)
{
    const auto known = answers_.find(prefix);
    if (known != answers_.end()) return known;

    Shared<const String> uri;
    const auto found = above_ ? q5a_xmlGetNamespaceURIForPrefix(*above_, prefix) : std::nullopt;
    if (found) uri = make_shared_value<const String>(*found);
    return answers_.emplace(String(prefix), std::move(uri)).first;
}

void XmlNamespaceScope::set(std::string_view prefix, Shared<const String> uri)
{
    const auto answer = find(prefix);
    if (answer->second == uri) return;
    changes_.push_back({depth_, answer, answer->second});
    answer->second = std::move(uri);
}

void q5a_xmlSetPrefixAndLocalname(XmlNode& node)
{
    if (XmlElement* const element = as_element(node)) element->earlier_name = nullptr;
}

void q5a_xmlSetElementName(XmlNode& node, std::string_view name)
{
    if (node.type != XmlNodeType::element) return;
    as_element(node)->name = String(name);
    q5a_xmlSetPrefixAndLocalname(node);
    q5a_xmlSetNamespaceURI(node);
}
