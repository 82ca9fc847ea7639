// Names with prefixes, and the namespaces that stand behind them.
//
// A namespace is looked for at an element and then at each of its ancestors. Each of them answers
// with the namespace that it has found for itself, or with an attribute: `xmlns:p` for the prefix
// p, `xmlns` for names without one. For these the namespace of any ancestor counts, also of one
// that has a prefix. Elements find theirs when they are parsed or copied; later changes are taken
// in by the functions that set them here.

#pragma once

#include <cstddef>
#include <optional>
#include <string_view>

#include "base/memory.h"

struct XmlNode;

std::string_view q5a_xmlGetPrefix(const XmlNode& node);
std::string_view q5a_xmlGetLocalName(const XmlNode& node);
std::optional<std::string_view> q5a_xmlGetNamespaceURI(const XmlNode& node);

// The namespace of a prefix at this node. An empty prefix asks for that of names without one.
std::optional<std::string_view> q5a_xmlGetNamespaceURIForPrefix(const XmlNode& node,
                                                                std::string_view prefix);

// The prefix that stands for a namespace at this node, empty where it needs none.
std::optional<std::string_view> q5a_xmlGetPrefixForNamespaceURI(const XmlNode& node,
                                                                std::string_view uri);

// Finds the namespace of the node anew.
void q5a_xmlSetNamespaceURI(XmlNode& node);

// The same for the node, the siblings that follow it, and all elements below them.
void q5a_xmlSetNamespaceURIForChilds(XmlNode& node);

// Finds the namespaces of many nodes on one walk down from `above`, or from a root. It remembers
// the answers that hold at the innermost open node, so that depth costs nothing.
class XmlNamespaceScope {
public:
    explicit XmlNamespaceScope(const XmlNode* above = nullptr) : above_(above) {}

    // Sets the namespace of a node below the innermost open one, and opens it.
    void open(XmlNode& node);
    void close();

private:
    using Answers = Map<String, Shared<const String>>;  // by prefix

    // What an open node has changed.
    struct Change {
        size_t depth;
        Answers::iterator answer;
        Shared<const String> earlier;
    };

    Answers::iterator find(std::string_view prefix);
    void set(std::string_view prefix, Shared<const String> uri);

    const XmlNode* above_;
    size_t depth_ = 0;
    Answers answers_;
    Vector<Change> changes_;
};

// ---- The player calls none of this

// Takes the parts of the name from the name.
void q5a_xmlSetPrefixAndLocalname(XmlNode& node);

// Gives an element another name, with its parts and namespace.
void q5a_xmlSetElementName(XmlNode& node, std::string_view name);
