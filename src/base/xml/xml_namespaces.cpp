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
    if (!str_equal_loose(attribute_name.substr(0, kDeclaration.size()), kDeclaration)) {
        return std::nullopt;
    }
    return attribute_name.substr(kDeclaration.size());
}

}  // namespace

std::string_view q5a_xmlGetPrefix(const XmlNode& node) { return node.prefix; }

std::string_view q5a_xmlGetLocalName(const XmlNode& node) { return node.local_name; }

std::optional<std::string_view> q5a_xmlGetNamespaceURI(const XmlNode& node)
{
    if (!node.namespace_uri) return std::nullopt;
    return *node.namespace_uri;
}

std::optional<std::string_view> q5a_xmlGetNamespaceURIForPrefix(const XmlNode& node,
                                                                std::string_view prefix)
{
    for (const XmlNode* at = &node; at; at = at->parent) {
        if (at->namespace_uri && (prefix.empty() || at->prefix == prefix)) {
            return *at->namespace_uri;
        }
        for (const XmlAttribute& attribute : at->attributes) {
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
        if (at->namespace_uri && *at->namespace_uri == uri) return at->prefix;
        for (const XmlAttribute& attribute : at->attributes) {
            if (attribute.value != uri) continue;
            if (const auto prefix = declared_prefix(attribute.name)) return prefix;
        }
    }
    return std::nullopt;
}

void q5a_xmlSetPrefixAndLocalname(XmlNode& node)
{
    const std::string_view name = node.name ? std::string_view(*node.name) : std::string_view();
    const size_t colon = name.find(':');
    const bool has_prefix = colon != std::string_view::npos;
    node.prefix = name.substr(0, has_prefix ? colon : 0);
    node.local_name = name.substr(has_prefix ? colon + 1 : 0);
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

void q5a_xmlSetElementName(XmlNode& node, std::string_view name)
{
    if (node.type != XmlNodeType::element) return;
    node.name = String(name);
    q5a_xmlSetPrefixAndLocalname(node);
    q5a_xmlSetNamespaceURI(node);
}

void XmlNamespaceScope::open(XmlNode& node)
{
    ++depth_;
    if (node.type == XmlNodeType::text) return;

    // Of two attributes for one prefix the first counts.
    for (size_t i = node.attributes.size(); i-- > 0;) {
        const auto& [name, value] = node.attributes[i];
        const auto prefix = declared_prefix(name);
        if (prefix && value) set(*prefix, make_shared_value<const String>(*value));
    }
    node.namespace_uri = find(node.prefix)->second;
    if (node.namespace_uri) set("", node.namespace_uri);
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
