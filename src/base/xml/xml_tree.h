// XML as a tree: what the XML and XMLNode objects of scripts show, and the markup of HTML text
// fields.
//
// A tree lives as long as something holds any of its nodes, and ends as a whole with the last hold.
// Every function that makes a tree returns a hold on it. So whoever has a node can go from there to
// all others.
//
// Trees may be of any width and depth; nothing here recurses.

#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>

#include "base/memory.h"
#include "base/xml/xml_attributes.h"
#include "base/xml/xml_document.h"

enum class XmlNodeType : uint8_t { element = 0, text = 1, document = 8 };

// What all nodes begin with. Two in three are texts, so these have a record of their own, a small
// one.
struct XmlNode {
    XmlNodeType type = XmlNodeType::element;
    // Of this very node, and one more for each child with holders: the root knows whether any node
    // is held.
    uint32_t holders = 0;

    // A node belongs to its parent.
    XmlNode* parent = nullptr;
    XmlNode* previous = nullptr;
    XmlNode* next = nullptr;
    XmlNode* first_child = nullptr;
    XmlNode* last_child = nullptr;
};

struct XmlText : XmlNode {
    String text;
};

// An element or a document.
struct XmlElement : XmlNode {
    std::optional<String> name;  // with its prefix; none for documents
    // Scripts may change the name alone. Prefix and local name are then those of this one.
    Owned<String> earlier_name;
    Shared<const String> namespace_uri;
    Vector<XmlAttribute> attributes;

    // A document becomes a nameless element when it is put into another tree, but keeps this.
    Owned<XmlDocument> document;
};

// Null for a text.
inline XmlElement* as_element(XmlNode& node)
{
    return node.type == XmlNodeType::text ? nullptr : static_cast<XmlElement*>(&node);
}
inline const XmlElement* as_element(const XmlNode& node)
{
    return as_element(const_cast<XmlNode&>(node));
}

// ---- Lives

void xml_hold(XmlNode& node);
void xml_release(XmlNode& node) noexcept;

// Holds a node, and with it the tree, as long as it lives itself.
struct XmlNodeHold {
    explicit XmlNodeHold(XmlNode& held) : node(&held) { xml_hold(held); }
    XmlNodeHold(const XmlNodeHold& other) : XmlNodeHold(*other.node) {}
    ~XmlNodeHold() { xml_release(*node); }
    XmlNodeHold& operator=(XmlNodeHold other)
    {
        std::swap(node, other.node);
        return *this;
    }

    XmlNode& operator*() const { return *node; }
    XmlNode* operator->() const { return node; }

    XmlNode* node;
};

// ---- Making nodes

// An empty document.
XmlNodeHold q5a_xmlInit();

// An element without a namespace; an empty document when there is no name.
XmlNodeHold q5a_xmlCreateElement(std::optional<std::string_view> name);

XmlNodeHold q5a_xmlCreateTextNode(std::string_view text);

// A new last child, an element with that name or a text node with that text. None below a text
// node.
XmlNode* q5a_xmlCreateChild(XmlNode& parent, std::string_view name_or_text, XmlNodeType type);

// The same for a text that need not be copied.
void append_xml_text(XmlElement& parent, String text);

// A copy of the node, with `deep` of all below it, too. Attributes come in reverse order, and
// namespaces are found anew within the copy. A copied document has not been parsed.
XmlNodeHold q5a_xmlCloneNode(const XmlNode& node, bool deep);

// ---- Changing trees

// Moves `child` behind the children of `parent` and returns it. Nothing happens and none is
// returned when `parent` is a text or would come to stand below itself.
XmlNode* q5a_xmlAppendChild(XmlNode& parent, XmlNode& child);

// Moves `added` in front of `reference` and returns it. In place of a document its children are
// moved, and the first of them is returned. Nothing happens and none is returned when `reference`
// has no parent, is `added` itself or stands below it.
XmlNode* q5a_xmlInsertBefore(XmlNode& reference, XmlNode& added);

// Takes a node with all below it out of its tree. It goes with the returned hold, unless there are
// others.
XmlNodeHold q5a_xmlDivideNode(XmlNode& node);

// The same for a node that nobody needs further. Without its subtree, each of its children becomes
// a root, too.
void q5a_xmlRemoveNode(XmlNode& node, bool with_subtree);

// ---- Walking

// The next node in document order. Backwards, the previous sibling or else the parent.
XmlNode* q5a_xmlTraversalNode(const XmlNode& node, bool forward);

// The document at the top of the node's tree; none when something else is there.
XmlElement* q5a_xmlFindRoot(const XmlNode& node);

// Calls enter(node) for a node and all below it in document order, and leave(node) when all below a
// node are done.
template <class Node, class Enter, class Leave>
void walk_xml_tree(Node& top, Enter enter, Leave leave)
{
    Node* node = &top;
    for (;;) {
        enter(*node);
        if (node->first_child) {
            node = node->first_child;
            continue;
        }
        for (leave(*node); node != &top && !node->next; leave(*node)) node = node->parent;
        if (node == &top) return;
        node = node->next;
    }
}

// ---- Names and texts

std::optional<std::string_view> q5a_xmlGetNodeName(const XmlNode& node);

// Only the name changes: its parts and the namespace stay. Texts and documents have no name.
void rename_xml_element(XmlNode& node, std::string_view name);

// None and false for a node that is no text.
std::optional<std::string_view> q5a_xmlGetText(const XmlNode& node);
bool q5a_xmlSetText(XmlNode& node, std::string_view text);

// ---- The player calls none of this

size_t q5a_xmlCountChild(const XmlNode& node);
XmlNode* q5a_xmlGetIdxNode(const XmlNode& node, size_t index);

// `type` becomes that of the sibling, 255 when there is none.
XmlNode* q5a_xmlNextSibling(const XmlNode& node, uint8_t& type);
XmlNode* q5a_xmlPreviousSibling(const XmlNode& node, uint8_t& type);

// Nodes above this one.
size_t q5a_xmlNodeLevel(const XmlNode& node);

// The first child when that is a text, else the first element with that name among the children.
XmlNode* q5a_xmlGetChildNode(const XmlNode& node, std::string_view name);

// Of the elements with that name, the one `index` places further on.
XmlNode* q5a_xmlGetChildIdxNode(const XmlNode& node, std::string_view name, size_t index);

// The first element with that name from this node on, in the order of q5a_xmlTraversalNode.
XmlNode* q5a_xmlFindElement(XmlNode& node, std::string_view name, bool forward);
