#include "script/values/script_string.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "base/byte_strings.h"

constinit EmptyText empty_text;

namespace {

// All names, by the low bits of their hash.
constinit std::array<StringRecord*, 8192> name_chains = {};

StringRecord*& chain_of(uint32_t hash) { return name_chains[hash % name_chains.size()]; }

StringRecord& make_record(std::string_view begin, std::string_view end, size_t spare = 0)
{
    const size_t length = begin.size() + end.size();
    if (length > ScriptString::kMostBytes) throw std::bad_alloc();
    const size_t capacity = std::min(length + spare, ScriptString::kMostBytes);
    static_assert(sizeof(StringRecord) > 32, "must not come from the pool of a player");
    auto* const record = new (q5a_knlMalloc(sizeof(StringRecord) + capacity + 1)) StringRecord;
    record->capacity = uint32_t(capacity);
    record->length = uint32_t(length);
    char* const text = reinterpret_cast<char*>(record + 1);
    std::ranges::copy(begin, text);
    std::ranges::copy(end, text + begin.size());
    text[length] = 0;
    return *record;
}

// The same for texts that differ only in the case of A to Z: bit 5 of each byte counts as set.
uint32_t hash_in_any_case(std::string_view text)
{
    constexpr uint64_t kCaseBits = 0x2020202020202020;
    constexpr uint64_t kFactor = 0x9E3779B97F4A7C15;
    uint64_t hash = text.size();
    while (!text.empty()) {
        uint64_t word = 0;
        const size_t size = std::min(text.size(), sizeof(word));
        std::memcpy(&word, text.data(), size);
        hash = (hash ^ (word | kCaseBits)) * kFactor;
        hash ^= hash >> 32;
        text.remove_prefix(size);
    }
    return uint32_t(hash);
}

struct FoundName {
    StringRecord* same = nullptr;
    StringRecord* other_spelling = nullptr;
};

FoundName find_name(std::string_view text, uint32_t hash)
{
    FoundName found;
    for (StringRecord* name = chain_of(hash); name; name = name->next_name) {
        if (name->hash != hash) continue;
        if (name->view() == text) return {.same = name};
        if (str_equal_loose(name->view(), text)) found.other_spelling = name;
    }
    return found;
}

void enter_name(StringRecord& record, uint32_t hash, StringRecord* other_spelling)
{
    record.hash = hash;
    record.is_name = true;
    record.has_path_characters = record.view().find_first_of(":./") != std::string_view::npos;
    if (other_spelling) record.meaning = other_spelling->meaning;
    record.next_name = std::exchange(chain_of(hash), &record);
    record.next_spelling =
        other_spelling ? std::exchange(other_spelling->next_spelling, &record) : &record;
}

void forget_name(StringRecord& record)
{
    StringRecord** link = &chain_of(record.hash);
    while (*link != &record) link = &(*link)->next_name;
    *link = record.next_name;

    StringRecord* before = record.next_spelling;
    while (before->next_spelling != &record) before = before->next_spelling;
    before->next_spelling = record.next_spelling;
}

bool is_index_text(std::string_view text)
{
    constexpr size_t kMostDigits = 9;
    if (text.empty() || text.size() > kMostDigits) return false;
    if (text.front() == '0') return text.size() == 1;
    return std::ranges::all_of(text, [](char byte) { return byte >= '0' && byte <= '9'; });
}

uint32_t read_index(std::string_view digits)
{
    uint32_t index = 0;
    for (const char digit : digits) index = index * 10 + uint32_t(digit - '0');
    return index;
}

}  // namespace

ScriptString::ScriptString(std::string_view text) : ScriptString(text, {}) {}

ScriptString::ScriptString(std::string_view begin, std::string_view end)
    : ScriptString(begin.empty() && end.empty() ? empty_text.record : make_record(begin, end))
{
}

void ScriptString::append(std::string_view end)
{
    constexpr size_t kShortPiece = 8;
    if (end.empty()) return;
    StringRecord& record = *record_;
    const bool is_only_holder = record.references == 1 && !record.is_name;
    if (!is_only_holder || end.size() > record.capacity - record.length) {
        const size_t spare = kShortPiece + (is_only_holder ? record.length / 2 : 0);
        *this = ScriptString(make_record(view(), end, spare));
        return;
    }
    char* const text = reinterpret_cast<char*>(&record + 1);
    std::ranges::copy(end, text + record.length);
    record.length += uint32_t(end.size());
    text[record.length] = 0;
    record.characters = {};
}

void ScriptString::destroy(StringRecord* record) noexcept
{
    if (record->is_name) forget_name(*record);
    q5a_knlFree(record);
}

ScriptName ScriptName::make_name(std::string_view text, StringRecord* record)
{
    if (text.empty()) return ScriptName(empty_text.record);
    if (is_index_text(text)) return of_index(read_index(text));
    const uint32_t hash = hash_in_any_case(text);
    const FoundName found = find_name(text, hash);
    if (found.same) return ScriptName(*found.same);
    StringRecord& name = record ? *record : make_record(text, {});
    enter_name(name, hash, found.other_spelling);
    return ScriptName(name);
}

ScriptName ScriptName::of_large_number(uint32_t index)
{
    char digits[] = {char('0' + index / kIndexEnd), 0, 0, 0, 0, 0, 0, 0, 0, 0};
    for (size_t place = std::size(digits) - 1; place > 0; --place, index /= 10) {
        digits[place] = char('0' + index % 10);
    }
    return ScriptName(std::string_view(digits, std::size(digits)));
}

ScriptString ScriptName::string() const
{
    if (!is_index()) return ScriptString(record());
    char digits[10];
    char* begin = std::end(digits);
    uint32_t rest = index();
    do {
        *--begin = char('0' + rest % 10);
        rest /= 10;
    } while (rest > 0);
    return ScriptString(std::string_view(begin, std::end(digits)));
}

bool is_same_in_any_case(const ScriptName& name1, const ScriptName& name2)
{
    for (ScriptName spelling = name1;;) {
        if (spelling == name2) return true;
        spelling = spelling.next_spelling();
        if (spelling == name1) return false;
    }
}
