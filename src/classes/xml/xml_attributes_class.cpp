// The member `attributes` of a node: an object whose members, all of them, are the attributes.

#include "base/xml/xml_namespaces.h"
#include "classes/xml/xml_classes.h"
#include "classes/xml/xml_objects.h"
#include "script/script_engine.h"
#include "script/values/text_encoding.h"
#include "script/values/value_conversion.h"

namespace {

std::optional<ScriptValue> get_attribute(ScriptEngine& engine, ScriptObject& object,
                                         const ScriptName& name)
{
    const XmlNode* const node = node_of(object);
    if (!node) return std::nullopt;
    const auto value =
        q5a_xmlGetAttrValue(*node, name.string().view(), running_swf_version(engine));
    return value ? ScriptValue(*value) : ScriptValue();
}

MemberStore set_attribute(ScriptEngine& engine, ScriptObject& object, const ScriptName& name,
                          const ScriptValue& value)
{
    constexpr std::string_view kDeclaration = "xmlns";
    XmlNode* const node = node_of(object);
    if (!node) return MemberStore::declined;

    const ScriptString attribute = name.string();
    q5a_xmlMakeAttr(*node, attribute.view(), convert_variable_to_string(engine, value).view());
    if (vis_strniCompare(attribute.view(), kDeclaration, kDeclaration.size()) == 0) {
        q5a_xmlSetNamespaceURI(*node);
        if (node->first_child) q5a_xmlSetNamespaceURIForChilds(*node->first_child);
    }
    return MemberStore::handled;
}

void list_attributes(ScriptEngine&, ScriptObject& object, Vector<ScriptValue>& names)
{
    const XmlNode* const node = node_of(object);
    for (size_t i = 0; node && i < q5a_xmlCountAttr(*node); ++i) {
        names.push_back(*q5a_xmlGetAttrName(*node, i));
    }
}

}  // namespace

const ClassRow xml_attributes_row = {
    .type = ObjectType::xml_attributes,
    .get_member = get_attribute,
    .set_member = set_attribute,
    .enumerate = list_attributes,
};
