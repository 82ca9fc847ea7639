// Side blocks of actors and texts: names, shapes that are drawn, masks. They are known by 16-bit
// handles, which can be kept and copied like numbers.
//
// A CacheObject is either plain bytes or one typed record. Asking for it as something else gives
// none. It lives until its handle is freed or the cache ends; its address does not change.
//
// The player calls none of this.

#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>

#include "base/memory.h"

struct ResourceCache;

// 0 for none.
using ObjectHandle = uint16_t;

// Tells apart what a block holds, and ends it.
struct ObjectKind {
    void (*destroy)(void* record) noexcept;
};

template <class Record>
inline constexpr ObjectKind kKindOf = {
    [](void* record) noexcept { static_cast<Record*>(record)->~Record(); }};

struct CacheObject {
    void* data = nullptr;  // null in a free place
    const ObjectKind* kind = nullptr;
    uint32_t size = 0;
    ObjectHandle next_free = 0;  // in a free place
};

struct ObjectTable {
    ObjectTable() = default;
    ~ObjectTable();
    ObjectTable(const ObjectTable&) = delete;
    ObjectTable& operator=(const ObjectTable&) = delete;

    Vector<CacheObject> objects;  // the handle is the place plus 1
    ObjectHandle first_free = 0;
};

// Zeroed bytes, their number rounded up to a multiple of 4. The handle is 0 when all 65535 are in
// use.
ObjectHandle q5_cacheMallocObject(ResourceCache& cache, size_t size);

// The bytes of a block; null for none, and for a typed record.
uint8_t* q5_cacheGetObject(const ResourceCache& cache, ObjectHandle handle);
uint32_t q5_cacheGetObjectSize(const ResourceCache& cache, ObjectHandle handle);

// Ends what the handle stands for, which may then come back for something new.
void q5_cacheFreeObject(ResourceCache& cache, ObjectHandle handle);

// The parts of the two templates below that do not depend on the type. A block that the table
// cannot take is ended.
ObjectHandle enter_object(ResourceCache& cache, void* record, const ObjectKind& kind, size_t size);
void* find_object(const ResourceCache& cache, ObjectHandle handle, const ObjectKind& kind);

// Puts a record under a new handle, which is 0 when all are in use.
template <class Record>
ObjectHandle make_object(ResourceCache& cache, Record record)
{
    return enter_object(cache, make_owned<Record>(std::move(record)).release(), kKindOf<Record>,
                        sizeof(Record));
}

// The record; null when the handle stands for something else.
template <class Record>
Record* get_object(const ResourceCache& cache, ObjectHandle handle)
{
    return static_cast<Record*>(find_object(cache, handle, kKindOf<Record>));
}
