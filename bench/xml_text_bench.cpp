// XML text to a tree and back. Four times the elements take about four times the time, side by side
// as well as inside one another.

#include <malloc.h>

#include <string>

#include "base/xml/xml_parser.h"
#include "base/xml/xml_writer.h"
#include "ratio.h"

namespace {

// The heap keeps what is freed. Otherwise large trees would mostly show what new pages cost.
const int kKeepsMemory = mallopt(M_TRIM_THRESHOLD, 1 << 30) + mallopt(M_MMAP_THRESHOLD, 1 << 24);

std::string flat(int64_t elements)
{
    // Item 7 reads <item id="7" kind='page'>Tom &amp; Jerry, no. 7</item>. The parser thus meets
    // both kinds of quotes, an entity to decode and a line break between elements.
    std::string text = "<list>";
    for (int64_t i = 0; i < elements; ++i) {
        text += "<item id=\"" + std::to_string(i) + "\" kind='page'>Tom &amp; Jerry, no. " +
                std::to_string(i) + "</item>\n";
    }
    return text + "</list>";
}

std::string deep(int64_t elements)
{
    // Opening and closing tags grow in two strings and are joined at the end. Two elements give
    // <item id="1">text<item id="1">text</item></item>, so the depth equals the number of
    // elements.
    std::string text, end;
    for (int64_t i = 0; i < elements; ++i) {
        text += "<item id=\"1\">text";
        end += "</item>";
    }
    return text + end;
}

std::string deep_with_namespaces(int64_t elements)
{
    // Both namespaces are declared on the outermost element only. Every level adds an element with
    // the prefix and an empty one without, so names at the bottom refer to declarations thousands
    // of levels up.
    std::string text = "<x:item xmlns:x='urn:x' xmlns='urn:y'>", end = "</x:item>";
    for (int64_t i = 0; i < elements; ++i) {
        text += "<x:item><item/>";
        end += "</x:item>";
    }
    return text + end;
}

using MakeText = std::string (*)(int64_t elements);

XmlNodeHold tree_of(const std::string& text)
{
    XmlNodeHold document = q5a_xmlInit();
    q5a_xmlParseStr(*document, text, 0);
    // A text that fails to load would look like a very quick parse, so the program stops instead.
    if (!q5a_xmlLoadedFlag(*document)) std::abort();
    return document;
}

constexpr int64_t kFew = 5000, kMany = 4 * kFew;
// Growth in proportion gives 4 for four times the elements, and quadratic growth would give 16. A
// goal of 5 leaves room for noise but not for the latter.
constexpr double kGrowth = 5;

void parse(benchmark::State& state, MakeText make_text)
{
    const std::string many = make_text(kMany), few = make_text(kFew);
    // The trees are dropped at once, so the time of a parse includes freeing its tree. The texts
    // were made beforehand.
    compare(state, {[&] { tree_of(many); }, [&] { tree_of(few); }, kGrowth});
}

void write(benchmark::State& state, MakeText make_text)
{
    const XmlNodeHold many = tree_of(make_text(kMany)), few = tree_of(make_text(kFew));
    compare(state,
            {[&] { q5a_xmlToString(*many, true); }, [&] { q5a_xmlToString(*few, true); }, kGrowth});
}

void copy(benchmark::State& state, MakeText make_text)
{
    const XmlNodeHold many = tree_of(make_text(kMany)), few = tree_of(make_text(kFew));
    compare(state, {[&] { q5a_xmlCloneNode(*many, true); }, [&] { q5a_xmlCloneNode(*few, true); },
                    kGrowth});
}

// With what the heap needs to keep its blocks apart.
void bytes_of_tree_against_text(benchmark::State& state)
{
    const std::string text = flat(40000);
    for (auto _ : state) {
        // The text is allocated before this reading and the tree still lives at the second one, so
        // the difference is the tree alone. `uordblks` leaves out blocks that come straight from
        // mmap, and the threshold set above keeps blocks below 16 MiB out of that group.
        const size_t before = mallinfo2().uordblks;
        const XmlNodeHold document = tree_of(text);
        report_ratio(state, double(mallinfo2().uordblks - before), double(text.size()), 9);
    }
}
BENCHMARK(bytes_of_tree_against_text)->Iterations(1);

BENCHMARK_CAPTURE(parse, flat, flat)->Iterations(kTurns);
BENCHMARK_CAPTURE(parse, deep, deep)->Iterations(kTurns);
BENCHMARK_CAPTURE(parse, deep_with_namespaces, deep_with_namespaces)->Iterations(kTurns);
BENCHMARK_CAPTURE(write, flat, flat)->Iterations(kTurns);
BENCHMARK_CAPTURE(write, deep, deep)->Iterations(kTurns);
BENCHMARK_CAPTURE(copy, flat, flat)->Iterations(kTurns);
BENCHMARK_CAPTURE(copy, deep, deep)->Iterations(kTurns);

}  // namespace
