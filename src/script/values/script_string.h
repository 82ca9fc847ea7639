// Texts of scripts, and the names of their variables and members.
//
// A ScriptString is a text that knows its length. Copies share it, and none sees another change.
//
// A ScriptName is what a property table is searched with. Equal texts have one record, so names
// compare as words, and a decimal number without leading zeros is the number itself: the elements
// of an Array need no text at all. Content below SWF 7 takes names that differ only in the case of
// A to Z for the same; such spellings know each other.

#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <string_view>
#include <utility>

#include "base/memory.h"

// What the engine has to do with a name, in whatever case it is written.
struct NameMeaning {
    bool is_fixed = false;     // each call gives it a value of its own, as `this`
    bool is_accessor = false;  // a getter or setter of this name has been made
    uint8_t property = 0;      // the number of a clip's property, with 1 added
};

// What values/string_characters.h has found out about a text.
struct KnownCharacters {
    uint32_t count = 0;  // 0 until they are counted
    uint32_t last_index = 0;
    uint32_t last_position = 0;  // the byte at which that one begins
};

// The text and its closing NUL follow the record.
//
// Records are larger than any block of a player's pool and thus come from the heap. This lets names
// of the engine's own code outlive every player.
struct StringRecord {
    uint32_t references = 0;
    uint32_t length = 0;
    uint32_t capacity = 0;
    uint32_t hash = 0;  // of a name, whatever its case
    bool is_name = false;
    bool has_path_characters = false;  // of a name: one of : . /
    NameMeaning meaning;               // of a name
    bool is_counted_as_utf8 = false;
    KnownCharacters characters;
    uint32_t clip_event_flags = 0;      // of a name: the event that a member of this name handles
    uint32_t last_place = 0;            // of a name: where a property table had it when last found
    StringRecord* next_name = nullptr;  // with the same end of its hash
    StringRecord* next_spelling = nullptr;  // in a ring through all that differ only in case

    const char* text() const { return reinterpret_cast<const char*>(this + 1); }
    std::string_view view() const { return {text(), length}; }
};

// The empty text, which is never freed.
struct EmptyText {
    constexpr EmptyText()
    {
        record.references = 1;
        record.is_name = true;
        record.next_spelling = &record;
    }
    StringRecord record;
    char end = 0;
};
extern EmptyText empty_text;

class ScriptString {
public:
    // Of a text, in bytes. A script can double one again and again, and std::bad_alloc ends that.
    static constexpr size_t kMostBytes = 16 << 20;

    ScriptString() : ScriptString(empty_text.record) {}
    explicit ScriptString(std::string_view text);
    ScriptString(std::string_view begin, std::string_view end);  // one after the other
    explicit ScriptString(StringRecord& record) : record_(&record) { ++record.references; }
    ScriptString(const ScriptString& other) : record_(other.record_) { ++record_->references; }
    ScriptString(ScriptString&& other) noexcept : record_(other.release()) {}
    ~ScriptString()
    {
        if (record_ && --record_->references == 0) destroy(record_);
    }
    ScriptString& operator=(ScriptString other) noexcept
    {
        swap(other);
        return *this;
    }
    void swap(ScriptString& other) noexcept { std::swap(record_, other.record_); }

    // The only holder of a text makes it grow where it is, so that a text which is built piece by
    // piece costs no more than its length.
    void append(std::string_view end);

    std::string_view view() const { return record_->view(); }
    const char* c_str() const { return record_->text(); }
    size_t size() const { return record_->length; }
    bool empty() const { return record_->length == 0; }
    StringRecord& record() const { return *record_; }
    // Gives the record away, with the reference to it. After that the string can only be destroyed
    // or assigned to.
    StringRecord* release() { return std::exchange(record_, nullptr); }

    bool operator==(const ScriptString& other) const
    {
        return record_ == other.record_ || view() == other.view();
    }
    bool operator==(std::string_view text) const { return view() == text; }

    static void destroy(StringRecord* record) noexcept;

private:
    StringRecord* record_;
};

class ScriptName {
public:
    ScriptName() : ScriptName(ScriptString()) {}
    ScriptName(std::string_view text) : ScriptName(make_name(text, nullptr)) {}
    ScriptName(const std::convertible_to<std::string_view> auto& text)
        : ScriptName(std::string_view(text))
    {
    }
    // Costs nothing for the texts of constant pools, which are names already.
    ScriptName(const ScriptString& text)
        : ScriptName(text.record().is_name ? ScriptName(text.record())
                                           : make_name(text.view(), &text.record()))
    {
    }
    ScriptName(ScriptString&& text)
        : ScriptName(text.record().is_name ? ScriptName(reinterpret_cast<uintptr_t>(text.release()))
                                           : make_name(text.view(), &text.record()))
    {
    }

    static constexpr uint32_t kIndexEnd = 1'000'000'000;
    static ScriptName of_index(uint32_t index)
    {
        return index < kIndexEnd ? ScriptName(uintptr_t(index) << 1 | 1) : of_large_number(index);
    }

    // For constants in the engine's own code, at namespace scope. Such a name stays usable while
    // the process ends, when threads may still run scripts.
    static ScriptName constant(std::string_view text)
    {
        ScriptName name(text);
        name.hold();
        return name;
    }

    // The same for a fixed name.
    static ScriptName fixed(std::string_view text)
    {
        ScriptName name = constant(text);
        name.change_meaning([](NameMeaning& meaning) { meaning.is_fixed = true; });
        return name;
    }

    // Differs from the name of every text.
    static ScriptName none() { return ScriptName(kNoName); }

    ScriptName(const ScriptName& other) : word_(other.word_) { hold(); }
    ScriptName(ScriptName&& other) noexcept : word_(std::exchange(other.word_, kNoName)) {}
    ~ScriptName()
    {
        if (!is_index() && --record().references == 0) ScriptString::destroy(&record());
    }
    ScriptName& operator=(ScriptName other) noexcept
    {
        std::swap(word_, other.word_);
        return *this;
    }

    bool operator==(const ScriptName&) const = default;

    // Whether the name is the decimal text of a number below kIndexEnd.
    bool is_index() const { return word_ & 1; }
    uint32_t index() const { return uint32_t(word_ >> 1); }

    ScriptString string() const;

    // Whether it may be a path such as "a.b", "../a" or "/:a".
    bool has_path_characters() const { return !is_index() && record().has_path_characters; }
    NameMeaning meaning() const { return is_index() ? NameMeaning() : record().meaning; }
    // For as long as somebody holds the name. Numbers have no meaning of their own.
    template <class Change>
    void change_meaning(Change change) const
    {
        if (is_index()) return;
        StringRecord* spelling = &record();
        do {
            change(spelling->meaning);
            spelling = spelling->next_spelling;
        } while (spelling != &record());
    }

    // The ClipEventFlags of a name such as "onPress", else 0.
    uint32_t clip_event_flags() const { return is_index() ? 0 : record().clip_event_flags; }
    // For as long as somebody holds the name.
    void set_clip_event_flags(uint32_t flags) const { record().clip_event_flags = flags; }

    // A guess at the place of the name in a property table: variables tend to stand where those of
    // the same name stood in the last table. Elements of Arrays stand behind `__proto__`.
    size_t likely_place() const { return is_index() ? size_t{index()} + 1 : record().last_place; }
    void found_at(size_t place) const
    {
        if (!is_index()) record().last_place = uint32_t(place);
    }

    // Names that differ only in case form a ring; this gives the next one of it.
    bool has_other_spellings() const { return !is_index() && record().next_spelling != &record(); }
    ScriptName next_spelling() const
    {
        return is_index() ? *this : ScriptName(*record().next_spelling);
    }

    size_t hash() const { return size_t(uint64_t(word_) * 0x9E3779B97F4A7C15u >> 32); }

private:
    // Without a record the text is copied for a new name.
    static ScriptName make_name(std::string_view text, StringRecord* record);

    static ScriptName of_large_number(uint32_t index);

    static constexpr uintptr_t kNoName = UINTPTR_MAX;

    explicit ScriptName(StringRecord& name) : word_(reinterpret_cast<uintptr_t>(&name)) { hold(); }
    explicit ScriptName(uintptr_t word) : word_(word) {}  // takes over the reference

    StringRecord& record() const { return *reinterpret_cast<StringRecord*>(word_); }
    void hold()
    {
        if (!is_index()) ++record().references;
    }

    uintptr_t word_;  // the record of the text, or an index * 2 + 1
};

bool is_same_in_any_case(const ScriptName& name1, const ScriptName& name2);
