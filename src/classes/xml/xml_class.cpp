// The class XML: a document. What it does not answer itself, XMLNode does.

#include <algorithm>
#include <array>
#include <optional>
#include <string_view>

#include "base/xml/xml_scanner.h"
#include "classes/loading/loading_classes.h"
#include "classes/method_arguments.h"
#include "classes/transfers/lazy_loads.h"
#include "classes/xml/xml_classes.h"
#include "classes/xml/xml_objects.h"
#include "script/lookup/member_access.h"
#include "script/objects/variables.h"
#include "script/script_engine.h"

namespace {

const ScriptName kLoaded = ScriptName::constant("loaded");
const ScriptName kContentType = ScriptName::constant("contentType");
const ScriptName kIgnoreWhite = ScriptName::constant("ignoreWhite");

void parse(ScriptEngine& engine, ScriptObject& xml, const ScriptValue& source)
{
    const ScriptString text = convert_variable_to_string(engine, source);
    vis_xml_parseXML(engine, xml, text.view(), uint32_t(text.size()));
}

// For a class that extends XML this runs twice, and the document of the first time stays.
ConstructResult construct(ScriptEngine& engine, ScriptObject& xml,
                          std::span<const ScriptValue> arguments)
{
    if (!node_of(xml)) {
        XmlNode& document = vis_xml_initNode(xml);
        mark_as_parsed(xml);
        set_member(xml, kLoaded, {});
        set_member(xml, kContentType, "application/x-www-form-urlencoded");
        ScriptObject* const prototype = prototype_of(xml);
        if (prototype && get_member_inherit(engine, *prototype, kIgnoreWhite).is_true()) {
            vis_xml_set_ignoreWhite(document, true);
        }
    }
    if (!arguments.empty()) parse(engine, xml, arguments[0]);
    return ConstructResult::done;
}

// ---- Methods

template <auto create>
ScriptValue create_node(const MethodCall& call)
{
    if (call.arguments.empty()) return {};
    return make_node_object(call.engine, *create(call.arguments.to_text(call.engine, 0).view()));
}

void parse_xml(const MethodCall& call)
{
    if (!call.arguments.empty()) parse(call.engine, call.object(), call.arguments[0]);
}

CallResult call_node_method(ScriptEngine& engine, const ScriptValue& xml, const ScriptName& name,
                            std::span<const ScriptValue> arguments, ScriptValue& result)
{
    const ClassMethod* const found =
        class_table_of(engine).find_method(ObjectType::xml_node, name, NameRule::exact);
    return found ? found->call(engine, xml, arguments, result) : CallResult::unknown_name;
}

void send_nothing(const MethodCall&) {}

constexpr ClassMethod kMethods[] = {
    {"createElement", method<create_node<q5a_xmlCreateElement>>},
    {"createTextNode", method<create_node<q5a_xmlCreateTextNode>>},
    {"parseXML", method<parse_xml>},

    // Those of XMLNode that can be read as values here.
    {"cloneNode"},
    {"hasChildNodes"},
    {"insertBefore"},

    // Loading and sending.
    {"addRequestHeader", method<add_request_header>, 6},
    {"getBytesLoaded", method<get_xml_bytes_loaded>, 6},
    {"getBytesTotal", method<get_xml_bytes_total>, 6},
    {"load", method<load_xml>},
    {"send", method<send_nothing>},
    {"sendAndLoad", method<send_and_load_xml>},
};

// ---- The declaration

using DeclarationParts = std::array<std::optional<std::string_view>, 3>;
constexpr std::array<std::string_view, 3> kPartNames = {"version", "encoding", "standalone"};

ScriptValue get_declaration(ScriptEngine&, ScriptObject& xml)
{
    const XmlNode* const node = node_of(xml);
    if (!node) return {};
    const DeclarationParts parts = {q5a_xmlGetDeclVersion(*node), q5a_xmlGetDeclEncoding(*node),
                                    q5a_xmlGetDeclStandalone(*node)};
    String text;
    for (size_t i = 0; i < parts.size(); ++i) {
        if (parts[i]) text += ' ' + String(kPartNames[i]) + "=\"" + String(*parts[i]) + '"';
    }
    return text.empty() ? ScriptValue() : ScriptString("<?xml" + text + " ?>");
}

// Reads as far as the text is as it should be. Any character serves as a quote.
DeclarationParts read_declaration(std::string_view rest)
{
    const auto skip_white = [&] { rest.remove_prefix(xml_skip(rest, 0, kXmlWhite)); };
    const auto take = [&](std::string_view word) {
        skip_white();
        if (!rest.starts_with(word)) return false;
        rest.remove_prefix(word.size());
        return true;
    };
    DeclarationParts parts = {kXmlKeepPart, kXmlKeepPart, kXmlKeepPart};
    if (!take("<?xml ")) return parts;
    while (true) {
        const auto name = std::ranges::find_if(kPartNames, take);
        if (name == kPartNames.end() || !take("=")) return parts;
        skip_white();
        if (rest.empty()) return parts;
        const size_t end = std::min(rest.find(rest[0], 1), xml_find(rest, 1, kXmlWhite));
        parts[size_t(name - kPartNames.begin())] = rest.substr(1, end - 1);
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
}

MemberStore vis_xml_set_xmlDecl(ScriptEngine& engine, ScriptObject& xml, const ScriptValue& value)
{
    const ScriptString text = convert_variable_to_string(engine, value);
    const auto [version, encoding, standalone] = read_declaration(text.view());
    if (XmlNode* const node = node_of(xml)) q5a_xmlSetDecl(*node, version, encoding, standalone);
    return MemberStore::handled;
}

// ---- Other members

ScriptValue get_document_type(ScriptEngine& engine, ScriptObject& xml)
{
    const XmlNode* const node = node_of(xml);
    if (!node) return {};
    const auto text = q5a_xmlGetAttrValue(*node, "docTypeDecl", running_swf_version(engine));
    return text ? ScriptValue(*text) : ScriptValue();
}

ScriptValue get_status(ScriptEngine&, ScriptObject& xml)
{
    const XmlNode* const node = node_of(xml);
    return node ? ScriptValue(q5a_xmlGetStatus(*node)) : ScriptValue();
}

ScriptValue get_ignore_white(ScriptEngine& engine, ScriptObject& xml)
{
    const XmlNode* const node = node_of(xml);
    return node ? ScriptValue(vis_xml_get_ignoreWhite(engine, *node)) : ScriptValue();
}

MemberStore set_ignore_white(ScriptEngine& engine, ScriptObject& xml, const ScriptValue& value)
{
    const bool is_on = convert_variable_to_program_boolean(value, running_swf_version(engine));
    if (XmlNode* const node = node_of(xml)) vis_xml_set_ignoreWhite(*node, is_on);
    return MemberStore::handled;
}

constexpr ComputedMember kMembers[] = {
    {"contentType", nullptr, drop_assignment},           {"docTypeDecl", get_document_type},
    {"ignoreWhite", get_ignore_white, set_ignore_white}, {"status", get_status},
    {"xmlDecl", get_declaration, vis_xml_set_xmlDecl},
};

std::optional<ScriptValue> get_node_member(ScriptEngine& engine, ScriptObject& xml,
                                           const ScriptName& name)
{
    const ComputedMember* const member = class_table_of(engine).find_member(
        ObjectType::xml_node, name, name_rule(xml.members.swf_version));
    return member ? std::optional(member->get(engine, xml)) : std::nullopt;
}

MemberStore set_node_member(ScriptEngine& engine, ScriptObject& xml, const ScriptName& name,
                            const ScriptValue& value)
{
    const ComputedMember* const member =
        class_table_of(engine).find_member(ObjectType::xml_node, name, NameRule::exact);
    return member && member->set ? member->set(engine, xml, value) : MemberStore::declined;
}

// ---- The class object

MemberStore set_ignore_white_of_all(ScriptEngine& engine, ScriptObject&, const ScriptValue& value)
{
    services_of(engine).xml_ignore_white =
        convert_variable_to_program_boolean(value, running_swf_version(engine));
    return MemberStore::handled;
}

constexpr ComputedMember kClassMembers[] = {{"ignoreWhite", nullptr, set_ignore_white_of_all}};

}  // namespace

const ClassRow xml_row = {
    .type = ObjectType::xml,
    .construct = construct,
    .methods = kMethods,
    .call_method = call_node_method,
    .members = kMembers,
    .get_member = get_node_member,
    .set_member = set_node_member,
    .to_string = vis_xml_toString,
    .is_at_work = is_loading,
};

const ClassRow xml_class_row = {.type = ObjectType::xml_class, .members = kClassMembers};
