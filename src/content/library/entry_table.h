// What a movie knows of each of its characters, by id.
//
// Ids are the movie's choice and may lie far apart. So the entries stand side by side as they came,
// and an id leads to its entry through a page of places, which is made when it is needed.

#pragma once

#include <array>

#include "base/color_transform.h"
#include "base/rectangles.h"
#include "content/characters/character.h"
#include "content/library/pool_lists.h"

struct ButtonSounds;
struct FontInfo;

struct ResourceIndex {
    Shared<Character> character;  // none until it is read, and after compaction
    int64_t tag_position = 0;     // of the record header of its definition
    ActorTypeCode type = ActorTypeCode::none;
    bool in_use = false;  // an actor shows the character: compaction leaves it
    vsrect bounds;        // of a shape, known before it is read

    // Brought by tags of their own, which are not read again with the definition.
    Shared<FontInfo> font_info;
    Shared<Vector<vcolor_transform>> button_color_transforms;
    Shared<ButtonSounds> button_sounds;

    Owned<LabelList> labels;  // of a sprite; none before its first label
};

class EntryTable {
public:
    // Null when there is none.
    ResourceIndex* find(uint16_t id)
    {
        const size_t page = id / kPageSize;
        if (page >= pages_.size() || !pages_[page]) return nullptr;
        const uint16_t place = (*pages_[page])[id % kPageSize];
        return place == 0 ? nullptr : &entries_[place - 1u];
    }

    // The entry of an id from 1 on. Making one may move the others.
    ResourceIndex& find_or_make(uint16_t id);

    size_t size() const { return entries_.size(); }
    auto begin() { return entries_.begin(); }
    auto end() { return entries_.end(); }

private:
    static constexpr size_t kPageSize = 256;
    using Page = std::array<uint16_t, kPageSize>;  // places, counted from 1; 0 for none

    Vector<Owned<Page>> pages_;
    Vector<ResourceIndex> entries_;
};
