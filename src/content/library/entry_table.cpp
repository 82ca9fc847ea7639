#include "content/library/entry_table.h"

ResourceIndex& EntryTable::find_or_make(uint16_t id)
{
    if (ResourceIndex* const entry = find(id)) return *entry;

    const size_t page = id / kPageSize;
    if (page >= pages_.size()) pages_.resize(page + 1);
    if (!pages_[page]) pages_[page] = make_owned<Page>();
    entries_.emplace_back();
    (*pages_[page])[id % kPageSize] = uint16_t(entries_.size());
    return entries_.back();
}
