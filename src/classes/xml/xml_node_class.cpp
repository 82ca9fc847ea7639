// The class XMLNode. Its methods and members are those of XML objects, too.

#include <optional>
#include <string_view>

#include "base/xml/xml_namespaces.h"
#include "classes/method_arguments.h"
#include "classes/xml/xml_classes.h"
#include "classes/xml/xml_objects.h"

namespace {

ScriptValue text_or_null(std::optional<std::string_view> text)
{
    return text ? ScriptValue(*text) : ScriptValue(nullptr);
}

// Nodes are made by documents; what `new` makes has none.
ConstructResult construct(ScriptEngine&, ScriptObject& object, std::span<const ScriptValue>)
{
    mark_as_parsed(object);
    return ConstructResult::no_constructor;
}

// ---- Methods

void vis_xml_appendChild(const MethodCall& call)
{
    XmlNode* const node = node_of(call.self);
    XmlNode* const child = node_of(call.arguments[0]);
    if (!node || !child) return;
    q5a_xmlAppendChild(*node, *child);
    vis_xml_update_childNodes(call.engine, call.object());
}

void vis_xml_insertBefore(const MethodCall& call)
{
    if (call.arguments.size() == 1 && call.arguments.object(0, ObjectType::xml)) {
        return vis_xml_appendChild(call);
    }
    const XmlNode* const node = node_of(call.self);
    XmlNode* const child = node_of(call.arguments[0]);
    XmlNode* const before = node_of(call.arguments[1]);
    if (!node || !child || !before || before->parent != node) return;
    q5a_xmlInsertBefore(*before, *child);
    vis_xml_update_childNodes(call.engine, call.object());
}

void vis_xml_removeNode(const MethodCall& call)
{
    if (XmlNode* const node = node_of(call.self)) q5a_xmlDivideNode(*node);
}

ScriptValue clone_node(const MethodCall& call)
{
    const XmlNode* const node = node_of(call.self);
    if (!node || call.arguments.empty()) return {};
    const XmlNodeHold copy = q5a_xmlCloneNode(*node, call.arguments.to_boolean(call.engine, 0));
    return make_node_object(call.engine, *copy, call.object().type);
}

ScriptValue has_child_nodes(const MethodCall& call)
{
    const XmlNode* const node = node_of(call.self);
    return node ? ScriptValue(node->first_child != nullptr) : ScriptValue();
}

template <auto look_up>
ScriptValue in_namespaces(const MethodCall& call)
{
    const XmlNode* const node = node_of(call.self);
    const ScriptString* const wanted = call.arguments.string(0);
    return node && wanted ? text_or_null(look_up(*node, wanted->view())) : ScriptValue();
}

constexpr ClassMethod kMethods[] = {
    {"appendChild", method<vis_xml_appendChild>},
    {"cloneNode", method<clone_node>},
    {"getNamespaceForPrefix", method<in_namespaces<q5a_xmlGetNamespaceURIForPrefix>>, 8},
    {"getPrefixForNamespace", method<in_namespaces<q5a_xmlGetPrefixForNamespaceURI>>, 8},
    {"hasChildNodes", method<has_child_nodes>},
    {"insertBefore", method<vis_xml_insertBefore>},
    {"removeNode", method<vis_xml_removeNode>},
};

// ---- Members

template <XmlNode* XmlNode::*link>
ScriptValue relative(ScriptEngine& engine, XmlNode& node)
{
    return node.*link ? make_node_object(engine, *(node.*link)) : ScriptValue(nullptr);
}

ScriptValue attributes(ScriptEngine& engine, XmlNode& node)
{
    return make_node_object(engine, node, ObjectType::xml_attributes);
}

ScriptValue has_children(ScriptEngine&, XmlNode& node) { return node.first_child != nullptr; }
ScriptValue local_name(ScriptEngine&, XmlNode& node) { return q5a_xmlGetLocalName(node); }
ScriptValue prefix(ScriptEngine&, XmlNode& node) { return q5a_xmlGetPrefix(node); }

ScriptValue namespace_uri(ScriptEngine&, XmlNode& node)
{
    return q5a_xmlGetNamespaceURI(node).value_or("");
}

ScriptValue node_type(ScriptEngine&, XmlNode& node)
{
    return node.type == XmlNodeType::text ? 3 : 1;
}

ScriptValue node_name(ScriptEngine&, XmlNode& node)
{
    return text_or_null(q5a_xmlGetNodeName(node));
}

ScriptValue node_value(ScriptEngine&, XmlNode& node) { return text_or_null(q5a_xmlGetText(node)); }

// The getter and the setter of a row for functions that need a node.
template <ScriptValue (*read)(ScriptEngine&, XmlNode&)>
ScriptValue get(ScriptEngine& engine, ScriptObject& object)
{
    XmlNode* const node = node_of(object);
    return node ? read(engine, *node) : ScriptValue();
}

template <auto write>
MemberStore set(ScriptEngine& engine, ScriptObject& object, const ScriptValue& value)
{
    const ScriptString text = convert_variable_to_string(engine, value);
    if (XmlNode* const node = node_of(object)) write(*node, text.view());
    return MemberStore::handled;
}

constexpr ComputedMember kMembers[] = {
    {"attributes", get<attributes>},
    {"childNodes", vis_xml_update_childNodes},
    {"firstChild", get<relative<&XmlNode::first_child>>},
    {"hasChildNodes", get<has_children>},
    {"lastChild", get<relative<&XmlNode::last_child>>},
    {"localName", get<local_name>},
    {"namespaceURI", get<namespace_uri>},
    {"nextSibling", get<relative<&XmlNode::next>>},
    {"nodeName", get<node_name>, set<rename_xml_element>},
    {"nodeType", get<node_type>},
    {"nodeValue", get<node_value>, set<q5a_xmlSetText>},
    {"parentNode", get<relative<&XmlNode::parent>>},
    {"prefix", get<prefix>},
    {"previousSibling", get<relative<&XmlNode::previous>>},
};

}  // namespace

const ClassRow xml_node_row = {
    .type = ObjectType::xml_node,
    .construct = construct,
    .methods = kMethods,
    .members = kMembers,
    .to_string = vis_xml_toString,
};
