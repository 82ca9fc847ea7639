// A list that is reached by index and remembers the last place that was used. With an order it
// keeps its items sorted.
//
// The list holds pointers that are never null and does not own what they point at.
//
// The player calls none of this.

#pragma once

#include <algorithm>
#include <cstdint>

#include "base/memory.h"

template <class Item>
struct q5w_list {
    // 1 when `item` belongs before `listed`, -1 behind it, 0 when they are equal. None: unsorted.
    int32_t (*compare)(const Item& item, const Item& listed) = nullptr;
    Vector<Item*> items = {};
    int32_t current = -1;  // -1: none

    int32_t count() const { return int32_t(items.size()); }
    bool has_index(int32_t index) const { return index >= 0 && index < count(); }
};

// Behind all that are equal, or at the end of a list without an order.
template <class Item>
int32_t q5w_listFindNodeIndexToInsert(const q5w_list<Item>& list, const Item& item)
{
    if (!list.compare) return list.count();
    const auto stays_before = [&](const Item* listed) { return list.compare(item, *listed) <= 0; };
    return int32_t(std::ranges::partition_point(list.items, stays_before) - list.items.begin());
}

// Of an equal item: -1 without one, -2 in a list without an order.
template <class Item>
int32_t q5w_listFindNodeIndex(const q5w_list<Item>& list, const Item& item)
{
    if (!list.compare) return -2;
    const int32_t index = q5w_listFindNodeIndexToInsert(list, item) - 1;
    return index >= 0 && list.compare(item, *list.items[size_t(index)]) == 0 ? index : -1;
}

// The new item becomes the current one, unless it is the last. An index behind the end inserts
// nothing.
template <class Item>
void q5w_listInsertAt(q5w_list<Item>& list, Item& item, int32_t index)
{
    if (index < 0 || index > list.count()) return;
    list.items.insert(list.items.begin() + index, &item);
    if (index + 1 < list.count()) list.current = index;
}

template <class Item>
void q5w_listAdd(q5w_list<Item>& list, Item& item)
{
    q5w_listInsertAt(list, item, q5w_listFindNodeIndexToInsert(list, item));
}

// These three make the index the current one; false or null when there is no such index.
template <class Item>
bool q5w_listSetCur(q5w_list<Item>& list, int32_t index)
{
    if (list.has_index(index)) list.current = index;
    return list.has_index(index);
}

template <class Item>
Item* q5w_listGetAt(q5w_list<Item>& list, int32_t index)
{
    return q5w_listSetCur(list, index) ? list.items[size_t(index)] : nullptr;
}

template <class Item>
bool q5w_listSetAt(q5w_list<Item>& list, int32_t index, Item& item)
{
    if (!q5w_listSetCur(list, index)) return false;
    list.items[size_t(index)] = &item;
    return true;
}

// The item that followed becomes the current one, or else the last.
template <class Item>
bool q5w_listDeleteAt(q5w_list<Item>& list, int32_t index)
{
    if (!list.has_index(index)) return false;
    list.items.erase(list.items.begin() + index);
    list.current = std::min(index, list.count() - 1);
    return true;
}

template <class Item>
void q5w_listDeleteOnlyNodes(q5w_list<Item>& list)
{
    list.items.clear();
    list.current = -1;
}

// Ends the items too, which make_owned must have made.
template <class Item>
void q5w_listDeleteAll(q5w_list<Item>& list)
{
    std::ranges::for_each(list.items, KernelDelete());
    q5w_listDeleteOnlyNodes(list);
}
