// The class TextSnapshot, whose objects clips make (script/clip_methods/clip_text_snapshot.h).
//
// Positions and counts are in bytes. The selection is the snapshot's own and never shows.

#include <algorithm>

#include "base/byte_strings.h"
#include "classes/method_arguments.h"
#include "classes/text/text_classes.h"
#include "script/clip_methods/clip_text_snapshot.h"

namespace {

// The part of a text or of its flags from `begin` up to `end`, as far as it is there.
template <class Bytes>
auto part_of(Bytes& bytes, int64_t begin, int64_t end)
{
    const auto size = int64_t(bytes.size());
    begin = std::clamp<int64_t>(begin, 0, size);
    return std::span(bytes.begin() + begin, bytes.begin() + std::clamp(end, begin, size));
}

ScriptValue find_text(const MethodCall& call, TextSnapshot& snapshot)
{
    const ScriptString* const wanted = call.arguments.string(1);
    if (!wanted || call.arguments.size() < 3) return {};
    const auto equal = call.arguments.to_boolean(call.engine, 2) ? str_equal : str_equal_loose;
    const std::string_view text = snapshot.text;
    for (auto at = size_t(std::max(call.arguments.to_integer(0), 0));
         at + wanted->size() <= text.size(); ++at) {
        if (equal(text.substr(at, wanted->size()), wanted->view())) return at;
    }
    return -1;
}

ScriptValue get_count(const MethodCall&, TextSnapshot& snapshot) { return snapshot.text.size(); }

ScriptValue get_text(const MethodCall& call, TextSnapshot& snapshot)
{
    const MethodArguments& arguments = call.arguments;
    if (arguments.size() < 2) return {};
    const int64_t begin = std::max(arguments.to_integer(0), 0);
    const auto part =
        part_of(snapshot.text, begin, std::max<int64_t>(arguments.to_integer(1), begin + 1));
    const bool ends_line = arguments.size() == 3 && arguments.to_boolean(call.engine, 2);
    return ScriptString({part.data(), part.size()}, ends_line ? "\n" : "");
}

ScriptValue get_selected(const MethodCall& call, TextSnapshot& snapshot)
{
    const MethodArguments& arguments = call.arguments;
    if (arguments.empty()) return {};
    const int64_t begin = arguments.to_integer(0);
    const int64_t end = arguments.size() == 2 ? arguments.to_integer(1) : INT32_MAX;
    const auto flags = part_of(snapshot.selected, begin, std::max(end, begin + 1));
    return begin >= 0 && std::ranges::count(flags, 1) > 0;
}

ScriptValue get_selected_text(const MethodCall& call, TextSnapshot& snapshot)
{
    String text;
    for (size_t i = 0; i < snapshot.text.size(); ++i) {
        if (snapshot.selected[i]) text += snapshot.text[i];
    }
    const bool ends_line = call.arguments.size() == 1 && call.arguments.to_boolean(call.engine, 0);
    return ScriptString(text, ends_line ? "\n" : "");
}

ScriptValue set_selected(const MethodCall& call, TextSnapshot& snapshot)
{
    const MethodArguments& arguments = call.arguments;
    if (arguments.size() != 3) return {};
    const int64_t begin = std::max(arguments.to_integer(0), 0), end = arguments.to_integer(1);
    std::ranges::fill(part_of(snapshot.selected, begin, begin > end ? begin + 1 : end),
                      arguments.to_boolean(call.engine, 2));
    return {};
}

template <ScriptValue (*function)(const MethodCall&, TextSnapshot&)>
ScriptValue on_snapshot(const MethodCall& call)
{
    const auto* const snapshot = native_data<Shared<TextSnapshot>>(call.object());
    return snapshot ? function(call, **snapshot) : ScriptValue();
}

void do_nothing(const MethodCall&) {}

constexpr ClassMethod kMethods[] = {
    {"findText", method<on_snapshot<find_text>>},
    {"getCount", method<on_snapshot<get_count>>},
    {"getSelected", method<on_snapshot<get_selected>>},
    {"getSelectedText", method<on_snapshot<get_selected_text>>},
    {"getText", method<on_snapshot<get_text>>},
    {"hitTestTextNearPos", method<do_nothing>},
    {"setSelectColor", method<do_nothing>},
    {"setSelected", method<on_snapshot<set_selected>>},
};

}  // namespace

const ClassRow text_snapshot_row = {.type = ObjectType::text_snapshot, .methods = kMethods};
