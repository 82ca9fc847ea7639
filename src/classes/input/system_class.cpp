// System: the clipboard, and in which encoding loaded texts are read.

#include "classes/input/input_classes.h"
#include "classes/method_arguments.h"
#include "kernel/porting_layer.h"
#include "script/script_engine.h"
#include "text/code_page.h"

namespace {

// The platform takes texts in the local code page.
void set_clipboard(const MethodCall& call)
{
    if (call.arguments.empty()) return;
    const ScriptString text = call.arguments.to_text(call.engine, 0);
    q5wa_knlSetClipboard(is_utf8(call.engine) ? q5_utf82ksc(text.view()) : String(text.view()));
}

ScriptValue get_use_codepage(ScriptEngine& engine, ScriptObject&)
{
    return services_of(engine).use_codepage;
}

MemberStore set_use_codepage(ScriptEngine& engine, ScriptObject&, const ScriptValue& value)
{
    services_of(engine).use_codepage = !value.is_false();
    return MemberStore::handled;
}

constexpr ClassMethod kMethods[] = {{"setClipboard", method<set_clipboard>, 7}, {"showSettings"}};

constexpr ComputedMember kMembers[] = {{"useCodepage", get_use_codepage, set_use_codepage}};

}  // namespace

const ClassRow system_row = {
    .type = ObjectType::system_class, .methods = kMethods, .members = kMembers};
