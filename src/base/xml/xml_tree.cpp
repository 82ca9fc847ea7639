#include "base/xml/xml_tree.h"

#include <utility>

#include "base/xml/xml_namespaces.h"

namespace {

Owned<XmlElement> make_document()
{
    Owned<XmlElement> node = make_owned<XmlElement>();
    node->type = XmlNodeType::document;
    node->document = make_owned<XmlDocument>();
    return node;
}

Owned<XmlElement> make_element(std::string_view name)
{
    Owned<XmlElement> node = make_owned<XmlElement>();
    node->name.emplace(name);
    return node;
}

// The makers below give a root that nobody holds yet. It must be linked or held at once.
XmlNode& new_text(String text)
{
    return *make_owned<XmlText>(XmlNode{.type = XmlNodeType::text}, std::move(text)).release();
}

XmlNode& new_copy_without_children(const XmlNode& node)
{
    const XmlElement* const element = as_element(node);
    if (!element) return new_text(static_cast<const XmlText&>(node).text);

    Owned<XmlElement> copy = element->name ? make_element(*element->name) : make_document();
    copy->attributes.assign(element->attributes.rbegin(), element->attributes.rend());
    if (!element->name) {
        copy->document->version = element->document->version;
        copy->document->encoding = element->document->encoding;
        copy->document->standalone = element->document->standalone;
        copy->document->instructions = element->document->instructions;
    }
    return *copy.release();
}

void free_node(XmlNode& node)
{
    if (XmlElement* const element = as_element(node)) return KernelDelete()(element);
    KernelDelete()(static_cast<XmlText*>(&node));
}

// Puts a root in front of `next`, or behind all children when that is null.
void link(XmlNode& parent, XmlNode* next, XmlNode& node)
{
    if (node.type == XmlNodeType::document) node.type = XmlNodeType::element;
    node.parent = &parent;
    node.next = next;
    node.previous = next ? next->previous : parent.last_child;
    (node.previous ? node.previous->next : parent.first_child) = &node;
    (next ? next->previous : parent.last_child) = &node;
    if (node.holders > 0) xml_hold(parent);
}

// What it leaves goes at once if nobody else holds anything there.
void unlink(XmlNode& node)
{
    XmlNode* const parent = node.parent;
    if (!parent) return;
    (node.previous ? node.previous->next : parent->first_child) = node.next;
    (node.next ? node.next->previous : parent->last_child) = node.previous;
    node.parent = node.previous = node.next = nullptr;
    if (node.holders > 0) xml_release(*parent);
}

XmlNode& add_child(XmlNode& parent, XmlNode& child)
{
    link(parent, nullptr, child);
    return child;
}

bool is_at_or_below(const XmlNode& node, const XmlNode& top)
{
    if (!top.first_child) return &node == &top;
    const XmlNode* at = &node;
    while (at && at != &top) at = at->parent;
    return at != nullptr;
}

// Frees a root and all below it.
void free_tree(XmlNode& root)
{
    XmlNode* node = &root;
    while (node) {
        if (node->first_child) {
            node = node->first_child;
            continue;
        }
        XmlNode* const parent = node->parent;
        unlink(*node);
        free_node(*node);
        node = parent;
    }
}

}  // namespace

void xml_hold(XmlNode& node)
{
    for (XmlNode* at = &node; at && at->holders++ == 0;) at = at->parent;
}

void xml_release(XmlNode& node) noexcept
{
    XmlNode* at = &node;
    while (--at->holders == 0) {
        if (!at->parent) return free_tree(*at);
        at = at->parent;
    }
}

XmlNodeHold q5a_xmlInit() { return XmlNodeHold(*make_document().release()); }

XmlNodeHold q5a_xmlCreateElement(std::optional<std::string_view> name)
{
    return name ? XmlNodeHold(*make_element(*name).release()) : q5a_xmlInit();
}

XmlNodeHold q5a_xmlCreateTextNode(std::string_view text)
{
    return XmlNodeHold(new_text(String(text)));
}

XmlNode* q5a_xmlCreateChild(XmlNode& parent, std::string_view name_or_text, XmlNodeType type)
{
    if (parent.type == XmlNodeType::text) return nullptr;
    if (type == XmlNodeType::text) return &add_child(parent, new_text(String(name_or_text)));
    return &add_child(parent, *make_element(name_or_text).release());
}

void append_xml_text(XmlElement& parent, String text)
{
    add_child(parent, new_text(std::move(text)));
}

XmlNodeHold q5a_xmlCloneNode(const XmlNode& node, bool deep)
{
    const XmlNodeHold copy(new_copy_without_children(node));
    XmlNamespaceScope namespaces;
    namespaces.open(*copy);
    if (!deep) return copy;

    XmlNode* parent = &*copy;
    const auto copy_child = [&](const XmlNode& child) {
        parent = &add_child(*parent, new_copy_without_children(child));
        namespaces.open(*parent);
    };
    const auto leave_child = [&](const XmlNode&) {
        parent = parent->parent;
        namespaces.close();
    };
    for (const XmlNode* child = node.first_child; child; child = child->next) {
        walk_xml_tree(*child, copy_child, leave_child);
    }
    return copy;
}

XmlNode* q5a_xmlAppendChild(XmlNode& parent, XmlNode& child)
{
    if (parent.type == XmlNodeType::text || is_at_or_below(parent, child)) return nullptr;
    const XmlNodeHold target(parent);
    unlink(child);
    link(parent, nullptr, child);
    return &child;
}

XmlNode* q5a_xmlInsertBefore(XmlNode& reference, XmlNode& added)
{
    XmlNode* const parent = reference.parent;
    if (!parent || is_at_or_below(reference, added)) return nullptr;
    const XmlNodeHold target(*parent), source(added);

    if (added.type != XmlNodeType::document) {
        unlink(added);
        link(*parent, &reference, added);
        return &added;
    }
    XmlNode* const first = added.first_child;
    while (XmlNode* const child = added.first_child) {
        unlink(*child);
        link(*parent, &reference, *child);
    }
    return first;
}

XmlNodeHold q5a_xmlDivideNode(XmlNode& node)
{
    const XmlNodeHold hold(node);
    unlink(node);
    return hold;
}

void q5a_xmlRemoveNode(XmlNode& node, bool with_subtree)
{
    const XmlNodeHold hold = q5a_xmlDivideNode(node);
    while (!with_subtree && node.first_child) q5a_xmlDivideNode(*node.first_child);
}

XmlNode* q5a_xmlTraversalNode(const XmlNode& node, bool forward)
{
    if (!forward) return node.previous ? node.previous : node.parent;
    if (node.first_child) return node.first_child;
    const XmlNode* at = &node;
    while (at && !at->next) at = at->parent;
    return at ? at->next : nullptr;
}

XmlElement* q5a_xmlFindRoot(const XmlNode& node)
{
    // Only a document is handed out, and a node is never a constant itself.
    XmlNode* root = const_cast<XmlNode*>(&node);
    while (root->parent) root = root->parent;
    return root->type == XmlNodeType::document ? as_element(*root) : nullptr;
}

std::optional<std::string_view> q5a_xmlGetNodeName(const XmlNode& node)
{
    const XmlElement* const element = as_element(node);
    if (!element) return std::nullopt;
    return element->name;
}

void rename_xml_element(XmlNode& node, std::string_view name)
{
    if (node.type != XmlNodeType::element) return;
    XmlElement& element = *as_element(node);
    if (!element.earlier_name) element.earlier_name = make_owned<String>(element.name.value_or(""));
    element.name = String(name);
}

std::optional<std::string_view> q5a_xmlGetText(const XmlNode& node)
{
    if (node.type != XmlNodeType::text) return std::nullopt;
    return static_cast<const XmlText&>(node).text;
}

bool q5a_xmlSetText(XmlNode& node, std::string_view text)
{
    if (node.type != XmlNodeType::text) return false;
    static_cast<XmlText&>(node).text = String(text);
    return true;
}

size_t q5a_xmlCountChild(const XmlNode& node)
{
    size_t count = 0;
    for (const XmlNode* child = node.first_child; child; child = child->next) ++count;
    return count;
}

XmlNode* q5a_xmlGetIdxNode(const XmlNode& node, size_t index)
{
    XmlNode* child = node.first_child;
    while (child && index-- > 0) child = child->next;
    return child;
}

XmlNode* q5a_xmlNextSibling(const XmlNode& node, uint8_t& type)
{
    type = node.next ? uint8_t(node.next->type) : 255;
    return node.next;
}

XmlNode* q5a_xmlPreviousSibling(const XmlNode& node, uint8_t& type)
{
    type = node.previous ? uint8_t(node.previous->type) : 255;
    return node.previous;
}

size_t q5a_xmlNodeLevel(const XmlNode& node)
{
    size_t level = 0;
    for (const XmlNode* above = node.parent; above; above = above->parent) ++level;
    return level;
}

XmlNode* q5a_xmlGetChildNode(const XmlNode& node, std::string_view name)
{
    return q5a_xmlGetChildIdxNode(node, name, 0);
}

XmlNode* q5a_xmlGetChildIdxNode(const XmlNode& node, std::string_view name, size_t index)
{
    XmlNode* child = node.first_child;
    if (child && child->type == XmlNodeType::text) return index == 0 ? child : nullptr;
    while (child && (q5a_xmlGetNodeName(*child) != name || index-- > 0)) child = child->next;
    return child;
}

XmlNode* q5a_xmlFindElement(XmlNode& node, std::string_view name, bool forward)
{
    XmlNode* at = &node;
    while (at && q5a_xmlGetNodeName(*at) != name) at = q5a_xmlTraversalNode(*at, forward);
    return at;
}
