// XML text to a tree and back. Twice the elements take about twice the time, side by side as well
// as inside one another.

#include <benchmark/benchmark.h>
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
    std::string text = "<list>";
    for (int64_t i = 0; i < elements; ++i) {
        text += "<item id=\"" + std::to_string(i) + "\" kind='page'>Tom &amp; Jerry, no. " +
                std::to_string(i) + "</item>\n";
    }
    return text + "</list>";
}

std::string deep(int64_t elements)
{
    std::string text, end;
    for (int64_t i = 0; i < elements; ++i) {
        text += "<item id=\"1\">text";
        end += "</item>";
    }
    return text + end;
}

std::string deep_with_namespaces(int64_t elements)
{
    std::string text = "<x:item xmlns:x='urn:x' xmlns='urn:y'>", end = "</x:item>";
    for (int64_t i = 0; i < elements; ++i) {
        text += "<x:item><item/>";
        end += "</x:item>";
    }
    return text + end;
}

using MakeText = std::string (*)(int64_t elements);

void parse(benchmark::State& state, MakeText make_text)
{
    const std::string text = make_text(state.range(0));
    for (auto _ : state) {
        const XmlNodeHold document = q5a_xmlInit();
        q5a_xmlParseStr(*document, text, 0);
        if (!q5a_xmlLoadedFlag(*document)) state.SkipWithError("not well-formed");
    }
    state.SetBytesProcessed(state.iterations() * int64_t(text.size()));
}

void write(benchmark::State& state, MakeText make_text)
{
    const XmlNodeHold document = q5a_xmlInit();
    q5a_xmlParseStr(*document, make_text(state.range(0)), 0);
    size_t size = 0;
    for (auto _ : state) size += q5a_xmlToString(*document, true).size();
    state.SetBytesProcessed(int64_t(size));
}

void copy(benchmark::State& state, MakeText make_text)
{
    const XmlNodeHold document = q5a_xmlInit();
    q5a_xmlParseStr(*document, make_text(state.range(0)), 0);
    for (auto _ : state) q5a_xmlCloneNode(*document, true);
    state.SetItemsProcessed(state.iterations() * state.range(0));
}

// With what the heap needs to keep its blocks apart.
void bytes_of_tree_against_text(benchmark::State& state)
{
    const std::string text = flat(40000);
    for (auto _ : state) {
        const size_t before = mallinfo2().uordblks;
        const XmlNodeHold document = q5a_xmlInit();
        q5a_xmlParseStr(*document, text, 0);
        report_ratio(state, double(mallinfo2().uordblks - before), double(text.size()), 9);
    }
}
BENCHMARK(bytes_of_tree_against_text)->Iterations(1);

void sizes(benchmark::internal::Benchmark* benchmark)
{
    benchmark->Unit(benchmark::kMicrosecond)->MinTime(0.1)->Arg(100)->Arg(20000)->Arg(40000);
}

BENCHMARK_CAPTURE(parse, flat, flat)->Apply(sizes);
BENCHMARK_CAPTURE(parse, deep, deep)->Apply(sizes);
BENCHMARK_CAPTURE(parse, deep_with_namespaces, deep_with_namespaces)->Apply(sizes);
BENCHMARK_CAPTURE(write, flat, flat)->Apply(sizes);
BENCHMARK_CAPTURE(write, deep, deep)->Apply(sizes);
BENCHMARK_CAPTURE(copy, flat, flat)->Apply(sizes);
BENCHMARK_CAPTURE(copy, deep, deep)->Apply(sizes);

}  // namespace
