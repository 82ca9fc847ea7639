// The methods by which XML objects load and send, and the end of their loads. Only onLoad may
// be inherited; the other handlers count when the object has them itself.

#include "classes/loading/loading_classes.h"
#include "classes/transfers/fits_in_memory.h"
#include "classes/transfers/lazy_loads.h"
#include "classes/transfers/load_reports.h"
#include "classes/transfers/loaded_variables.h"
#include "classes/xml/xml_objects.h"
#include "script/lookup/member_access.h"
#include "script/objects/variables.h"

namespace {

ScriptValue byte_count(const MethodCall& call, int32_t ByteCounts::*count)
{
    const HttpRequestRecord* const request = counted_request_of(call.engine, call.object());
    return request ? byte_counts_of(call.engine, request).*count : ScriptValue();
}

}  // namespace

ScriptValue load_xml(const MethodCall& call)
{
    if (call.arguments.empty()) return true;
    insert_lazy_load(call.engine, {.kind = HttpRequestKind::xml,
                                   .url = call.arguments.to_text(call.engine, 0),
                                   .loader = &call.object()});
    return true;
}

void send_and_load_xml(const MethodCall& call)
{
    if (!call.arguments[1].is_object()) return;
    insert_lazy_load(call.engine, {.kind = HttpRequestKind::xml_send_and_load,
                                   .url = call.arguments.to_text(call.engine, 0),
                                   .loader = call.arguments[1].object(),
                                   .method = SendMethod::post,
                                   .sender = call.self});
}

ScriptValue get_xml_bytes_loaded(const MethodCall& call)
{
    return byte_count(call, &ByteCounts::loaded);
}

ScriptValue get_xml_bytes_total(const MethodCall& call)
{
    return byte_count(call, &ByteCounts::total);
}

// A document that is not yet loaded reports the end of its parse itself.
void read_loaded_document(ScriptEngine& engine, ScriptObject& target, std::string_view text,
                          size_t loaded_length)
{
    set_member(target, load_names::loaded, false);
    bool is_parsed = false;
    const bool fits = fits_in_memory(
        [&] { is_parsed = vis_xml_parseXML(engine, target, text, uint32_t(loaded_length)); });
    if (is_parsed) return;
    queue_report(engine, target, get_member_inherit(engine, target, load_names::on_load), fits);
}

void q5_scriptXMLLoadEnded(ScriptEngine& engine, ScriptObject& object, std::string_view bytes,
                           uint32_t http_status)
{
    const ScriptValue on_data = get_member(object, load_names::on_data);
    queue_report(engine, object, get_member(object, load_names::on_http_status), http_status);

    const auto text = bytes.empty() ? std::nullopt : text_of_loaded_bytes(engine, bytes);
    if (!text) {
        queue_report(engine, object, on_data, ScriptValue());
        queue_report(engine, object, get_member_inherit(engine, object, load_names::on_load),
                     false);
    } else if (on_data.is_function()) {
        queue_report(engine, object, on_data, std::string_view(*text));
    } else {
        read_loaded_document(engine, object, *text, bytes.size());
    }
}
