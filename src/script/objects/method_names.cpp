#include "script/objects/method_names.h"

#include <algorithm>
#include <utility>

#include "display/input/clip_events.h"

void zvm3_vhash::put(const ScriptName& name, uint32_t value)
{
    if (value == 0) return;
    if ((count_ + 1) * 2 > entries_.size()) {
        const size_t size = std::max<size_t>(entries_.size() * 2, 8);
        const Vector<Entry> old = std::exchange(entries_, Vector<Entry>(size));
        count_ = 0;
        for (const Entry& entry : old) put(entry.name, entry.value);
    }
    const size_t mask = entries_.size() - 1;
    size_t place = name.hash() & mask;
    while (entries_[place].value && entries_[place].name != name) place = (place + 1) & mask;
    if (!entries_[place].value) ++count_;
    entries_[place] = {name, value};
}

uint32_t zvm3_vhash::get_exact(const ScriptName& name) const
{
    if (entries_.empty()) return 0;
    const size_t mask = entries_.size() - 1;
    for (size_t place = name.hash() & mask; entries_[place].value; place = (place + 1) & mask) {
        if (entries_[place].name == name) return entries_[place].value;
    }
    return 0;
}

uint32_t zvm3_vhash::get(const ScriptName& name, NameRule rule) const
{
    if (const uint32_t value = get_exact(name)) return value;
    if (rule == NameRule::exact) return 0;
    for (ScriptName spelling = name.next_spelling(); spelling != name;
         spelling = spelling.next_spelling()) {
        if (const uint32_t value = get_exact(spelling)) return value;
    }
    return 0;
}

// Others may stand behind its place only because it was taken, so all are entered anew.
uint32_t zvm3_vhash::remove(const ScriptName& name)
{
    const uint32_t value = get_exact(name);
    zvm3_vhash others;
    for (const Entry& entry : entries_) {
        if (entry.name != name) others.put(entry.name, entry.value);
    }
    *this = std::move(others);
    return value;
}

Vector<uint32_t> zvm3_vhash::values() const
{
    Vector<uint32_t> all;
    for (const Entry& entry : entries_) {
        if (entry.value) all.push_back(entry.value);
    }
    return all;
}

Vector<ScriptName> q5_initEventListenerTable()
{
    Vector<ScriptName> names;
    for (auto id = uint32_t(ClipEventId::data); id <= uint32_t(ClipEventId::scroller); ++id) {
        const ScriptName name(clip_event_row(ClipEventId(id)).handler);
        name.set_clip_event_flags(clip_event_row(ClipEventId(id)).flag);
        names.push_back(name);
    }
    return names;
}
