// A list with a cursor. The places of the list form a ring that is closed by an end place without
// an item, so a walk that goes on behind the last item passes the end and begins again.
//
// The list holds pointers that are never null and does not own what they point at.
//
// The player calls none of this.

#pragma once

#include <cstdint>
#include <iterator>
#include <list>

#include "base/memory.h"

enum class ListOrigin { head, tail, cursor };

template <class Item>
class vlist {
public:
    using Items = std::list<Item*, KernelAllocator<Item*>>;

    vlist() = default;
    vlist(const vlist&) = delete;
    vlist& operator=(const vlist&) = delete;

    Items items;
    typename Items::iterator cursor = items.end();
};

template <class Item>
size_t vlist_get_count(const vlist<Item>& list)
{
    return list.items.size();
}

template <class Item>
bool vlist_is_empty(const vlist<Item>& list)
{
    return list.items.empty();
}

// Moves the cursor. Fails on an empty list unless it counts from the cursor, and where a walk back
// meets the end; the cursor then stays. A walk forward goes through the end.
template <class Item>
bool vlist_seek(vlist<Item>& list, ListOrigin origin, int32_t offset)
{
    auto place = list.cursor;
    if (origin != ListOrigin::cursor) {
        if (list.items.empty()) return false;
        place = origin == ListOrigin::head ? list.items.begin() : std::prev(list.items.end());
    }
    for (; offset < 0; ++offset) {
        if (place == list.items.begin()) return false;
        --place;
    }
    for (; offset > 0; --offset)
        place = place == list.items.end() ? list.items.begin() : std::next(place);
    list.cursor = place;
    return true;
}

// The item under the cursor; null at the end.
template <class Item>
Item* vlist_get(const vlist<Item>& list)
{
    return list.cursor == list.items.end() ? nullptr : *list.cursor;
}

// Whether the cursor is at the end.
template <class Item>
bool vlist_is_next_node(const vlist<Item>& list)
{
    return list.cursor == list.items.end();
}

template <class Item>
Item* vlist_get_at(vlist<Item>& list, int32_t index)
{
    vlist_seek(list, ListOrigin::head, index);
    return vlist_get(list);
}

// The item under the cursor, which then moves on.
template <class Item>
Item* vlist_get_next(vlist<Item>& list)
{
    Item* const item = vlist_get(list);
    list.cursor = item ? std::next(list.cursor) : list.items.begin();
    return item;
}

template <class Item>
Item* vlist_get_prev(vlist<Item>& list)
{
    Item* const item = vlist_get(list);
    list.cursor = list.cursor == list.items.begin() ? list.items.end() : std::prev(list.cursor);
    return item;
}

// Moves the cursor to the first place of an item that is in the list.
template <class Item>
bool vlist_find_node(vlist<Item>& list, const Item* item)
{
    for (auto place = list.items.begin(); place != list.items.end(); ++place) {
        if (*place != item) continue;
        list.cursor = place;
        return true;
    }
    return false;
}

// Each insertion leaves the cursor on the new item.
template <class Item>
void vlist_insert_before(vlist<Item>& list, Item* item)
{
    list.cursor = list.items.insert(list.cursor, item);
}

template <class Item>
void vlist_insert_after(vlist<Item>& list, Item* item)
{
    const bool at_end = list.cursor == list.items.end();
    list.cursor = list.items.insert(at_end ? list.items.begin() : std::next(list.cursor), item);
}

template <class Item>
void vlist_insert_tail(vlist<Item>& list, Item* item)
{
    list.cursor = list.items.insert(list.items.end(), item);
}

// Takes out the item under the cursor, which moves to the next place.
template <class Item>
Item* vlist_remove_next(vlist<Item>& list)
{
    Item* const item = vlist_get(list);
    if (item) list.cursor = list.items.erase(list.cursor);
    return item;
}

// The same, but the cursor moves to the place before it.
template <class Item>
Item* vlist_remove_prev(vlist<Item>& list)
{
    Item* const item = vlist_remove_next(list);
    if (item) vlist_get_prev(list);
    return item;
}

// Takes out the first place of an item; null when it is not in the list.
template <class Item>
Item* vlist_remove_node(vlist<Item>& list, const Item* item)
{
    return vlist_find_node(list, item) ? vlist_remove_next(list) : nullptr;
}

template <class Item>
void vlist_remove_all(vlist<Item>& list)
{
    list.items.clear();
    list.cursor = list.items.end();
}
