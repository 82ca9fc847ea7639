// A small map from names to numbers, such as the methods of a class or the properties of clips.

#pragma once

#include <cstdint>

#include "base/memory.h"
#include "script/objects/property_table.h"
#include "script/values/script_string.h"

class zvm3_vhash {
public:
    // The newer of two equal names counts. 0 cannot be stored.
    void put(const ScriptName& name, uint32_t value);

    // 0 when the name is absent.
    uint32_t get(const ScriptName& name, NameRule rule = NameRule::exact) const;

    // Takes the name out and tells its value.
    uint32_t remove(const ScriptName& name);

    // All values, in no order.
    Vector<uint32_t> values() const;

private:
    struct Entry {
        ScriptName name = ScriptName::none();
        uint32_t value = 0;
    };

    uint32_t get_exact(const ScriptName& name) const;

    Vector<Entry> entries_;  // at the place of their hash or behind it; a power of two
    size_t count_ = 0;
};

// Makes the names of clip event handlers known, so that tables notice members such as "onPress".
// They are known for as long as the result lives.
Vector<ScriptName> q5_initEventListenerTable();
