// XMLSocket: exchanges texts with a server. A message goes to onData as it is, or else to onXML as
// a new XML object.

#include "classes/loading/loading_classes.h"
#include "classes/transfers/load_reports.h"
#include "classes/transfers/loaded_variables.h"
#include "classes/transfers/socket_client.h"
#include "classes/xml/xml_objects.h"
#include "script/lookup/member_access.h"

namespace {

const ScriptName kOnConnect = ScriptName::constant("onConnect");
const ScriptName kOnXml = ScriptName::constant("onXML");
const ScriptName kOnClose = ScriptName::constant("onClose");

ScriptValue connect(const MethodCall& call)
{
    const ScriptString* const host = call.arguments.string(0);
    if (!host || call.arguments.size() < 2) return false;
    return q5_vgXMLSocketConnect(call.engine, call.object(), *host,
                                 uint16_t(call.arguments.to_integer(1)));
}

void send(const MethodCall& call)
{
    if (call.arguments.empty()) return;
    q5_vgXMLSocketSend(call.engine, call.object(), call.arguments.to_text(call.engine, 0));
}

void close(const MethodCall& call) { q5_vgXMLSocketClose(call.engine, call.object()); }

constexpr ClassMethod kMethods[] = {
    {"close", method<close>},
    {"connect", method<connect>},
    {"send", method<send>},
};

}  // namespace

const ClassRow xml_socket_row = {.type = ObjectType::xml_socket, .methods = kMethods};

// Only an inherited onHTTPStatus is told the outcome.
void q5_scriptXMLSocketConnectNotify(ScriptEngine& engine, ScriptObject& socket, bool success)
{
    queue_report(engine, socket, get_member_inherit(engine, socket, kOnConnect), success);
    const bool is_own = get_member(socket, load_names::on_http_status).is_function();
    queue_report(engine, socket, get_member_inherit(engine, socket, load_names::on_http_status),
                 is_own ? ScriptValue() : success);
}

void q5_scriptXMLSocketDataNotify(ScriptEngine& engine, ScriptObject& socket,
                                  std::string_view message)
{
    const std::optional<String> text = text_of_loaded_bytes(engine, message);
    if (!text) return;
    const ScriptValue on_data = get_member_inherit(engine, socket, load_names::on_data);
    if (on_data.is_function())
        return queue_report(engine, socket, on_data, std::string_view(*text));

    const ScriptValue on_xml = get_member_inherit(engine, socket, kOnXml);
    if (!on_xml.is_function()) return;
    const ScriptValue document = construct_object(engine, ObjectType::xml);
    vis_xml_parseXML(engine, *document.object(), *text, uint32_t(message.size()));
    queue_report(engine, socket, on_xml, document);
}

void q5_scriptXMLSocketCloseNotify(ScriptEngine& engine, ScriptObject& socket)
{
    queue_report(engine, socket, get_member_inherit(engine, socket, kOnClose));
}
