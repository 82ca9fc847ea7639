// LoadVars: an object whose own members are sent and loaded as text.

#include <algorithm>

#include "classes/loading/loading_classes.h"
#include "classes/transfers/data_loading.h"
#include "classes/transfers/fits_in_memory.h"
#include "classes/transfers/lazy_loads.h"
#include "classes/transfers/load_reports.h"
#include "classes/transfers/loaded_variables.h"
#include "classes/transfers/url_variables.h"
#include "script/lookup/member_access.h"
#include "script/objects/array_access.h"
#include "script/objects/variables.h"
#include "script/values/text_encoding.h"

namespace {

const ScriptName kContentType = ScriptName::constant("contentType");
constexpr char kFormContent[] = "application/x-www-form-urlencoded";

ConstructResult construct(ScriptEngine&, ScriptObject& object, std::span<const ScriptValue>)
{
    set_member(object, kContentType, kFormContent);
    return ConstructResult::done;
}

ScriptString content_type_of(const ScriptObject& object)
{
    const ScriptValue type = get_member(object, kContentType);
    return type.is_string() ? type.string() : ScriptString(kFormContent);
}

ScriptValue get_bytes_loaded(const MethodCall& call)
{
    return std::max(byte_counts_of(call.engine, call.object()).loaded, 0);
}

ScriptValue get_bytes_total(const MethodCall& call)
{
    const int32_t total = byte_counts_of(call.engine, call.object()).total;
    return total < 0 ? ScriptValue() : total;
}

void decode(const MethodCall& call)
{
    const ScriptString* const text = call.arguments.string(0);
    if (text) q5_parseLoadedString(call.engine, call.object(), text->view());
}

ScriptValue load(const MethodCall& call)
{
    set_member(call.object(), load_names::loaded, false);
    if (call.arguments.empty()) return false;
    insert_lazy_load(call.engine, {.kind = HttpRequestKind::load_vars,
                                   .url = call.arguments.to_text(call.engine, 0),
                                   .loader = &call.object()});
    return true;
}

// send(url) or send(url, window, method). It is the one request that does not wait for a tick.
ScriptValue send(const MethodCall& call)
{
    const MethodArguments& arguments = call.arguments;
    const bool has_method = arguments.string(1) && arguments.string(2);
    if (!arguments.string(0) || (arguments.size() > 1 && !has_method)) return false;
    const auto method = has_method ? method_by_name(arguments.string(2)->view()) : SendMethod::none;
    return method && q5_vgLoadVarsSend(call.engine, call.object(), arguments.string(0)->view(),
                                       *method, content_type_of(call.object()).view());
}

// A target that still waits for an answer gives that one up.
void prepare_target(ScriptEngine& engine, ScriptObject& target)
{
    if (!get_member(target, load_names::loaded).is_false()) {
        set_member(target, load_names::loaded, false);
    } else if (const auto* entry = find_lazy_load(engine, HttpRequestKind::send_and_load, target)) {
        drop_lazy_load(engine, *entry);
    } else if (HttpRequestRecord* const request = q5_actorPoolFindHTTPListByObj(engine, target)) {
        q5_actorPoolDeleteHTTPList(engine, *request);
    }
}

ScriptValue send_and_load(const MethodCall& call)
{
    const MethodArguments& arguments = call.arguments;
    ScriptObject* const target = arguments[1].object();
    if (!target) return false;
    const bool has_method = !arguments[2].is_undefined();
    if (has_method) prepare_target(call.engine, *target);
    if (target->type != ObjectType::load_vars && target->type != ObjectType::xml) return false;
    if (has_method && !arguments.string(2)) return false;

    // A method of another name sends nothing, and the script is not told.
    const auto method = has_method ? method_by_name(arguments.string(2)->view()) : SendMethod::none;
    if (!method) return true;
    insert_lazy_load(call.engine, {.kind = HttpRequestKind::send_and_load,
                                   .url = arguments.to_text(call.engine, 0),
                                   .loader = target,
                                   .method = *method,
                                   .sender = call.self,
                                   .content_type = content_type_of(call.object())});
    return true;
}

// Ready for an address, and for `decode`, which takes names as they stand. Empty when no string
// could hold it.
ScriptString text_of(ScriptEngine& engine, ScriptObject& object)
{
    Vector<UrlVariable> variables = variables_of(engine, object);
    for (UrlVariable& variable : variables) {
        variable.name = escape_text(variable.name, "_$");
        variable.value = escape_text(variable.value);
    }
    const String text = write_url_variables(variables);
    return text.size() <= ScriptString::kMostBytes ? ScriptString(text) : ScriptString();
}

constexpr ClassMethod kMethods[] = {
    {"addRequestHeader", method<add_request_header>},
    {"decode", method<decode>, 7},
    {"getBytesLoaded", method<get_bytes_loaded>},
    {"getBytesTotal", method<get_bytes_total>},
    {"load", method<load>},
    {"send", method<send>},
    {"sendAndLoad", method<send_and_load>},
};

}  // namespace

const ClassRow load_vars_row = {
    .type = ObjectType::load_vars,
    .construct = construct,
    .methods = kMethods,
    .to_string = text_of,
    .is_at_work = is_loading,
};

// A name and a value, or an Array of names and values in turn.
void add_request_header(const MethodCall& call)
{
    const MethodArguments& arguments = call.arguments;
    const auto add = [&](const ScriptString& name, const ScriptString& value) {
        q5_vgAddRequestHeader(call.engine, call.object(), name.view(), value.view());
    };
    if (arguments.string(0) && arguments.string(1)) add(*arguments.string(0), *arguments.string(1));

    const ScriptObject* const array = arguments.object(0, ObjectType::array);
    if (!array || arguments.size() > 1) return;
    const Vector<ScriptValue> texts = get_elements(*array);
    for (size_t i = 0; i + 1 < texts.size(); i += 2) {
        add(convert_variable_to_string(call.engine, texts[i]),
            convert_variable_to_string(call.engine, texts[i + 1]));
    }
}

void q5_scriptLoadVarsLoadEnded(ScriptEngine& engine, ScriptObject& object, std::string_view bytes,
                                uint32_t http_status)
{
    const ScriptValue on_data = get_member_inherit(engine, object, load_names::on_data);
    const ScriptValue on_load = get_member_inherit(engine, object, load_names::on_load);
    queue_report(engine, object, get_member_inherit(engine, object, load_names::on_http_status),
                 http_status);

    const auto text = bytes.empty() ? std::nullopt : text_of_loaded_bytes(engine, bytes);
    if (!text) {
        queue_report(engine, object, on_data, ScriptValue());
        queue_report(engine, object, on_load, false);
    } else if (on_data.is_function()) {
        queue_report(engine, object, on_data, std::string_view(*text));
    } else if (object.type == ObjectType::xml) {
        read_loaded_document(engine, object, *text, bytes.size());
    } else {
        const bool is_read = fits_in_memory([&] { q5_parseLoadedString(engine, object, bytes); });
        if (is_read) set_member(object, load_names::loaded, true);
        queue_report(engine, object, on_load, is_read);
    }
}
