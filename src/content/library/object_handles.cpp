#include "content/library/object_handles.h"

#include <cstring>

#include "content/library/resource_cache.h"

namespace {

constexpr size_t kMostObjects = UINT16_MAX;

constexpr ObjectKind kPlainBytes = {[](void*) noexcept {}};

// What the handle stands for; null for a handle that is not in use.
const CacheObject* object_at(const ObjectTable& table, ObjectHandle handle)
{
    if (handle == 0 || handle > table.objects.size()) return nullptr;
    const CacheObject& object = table.objects[handle - 1u];
    return object.data ? &object : nullptr;
}

void end_object(const CacheObject& object) noexcept
{
    if (!object.data) return;
    object.kind->destroy(object.data);
    q5a_knlFree(object.data);
}

// A free handle, or 0.
ObjectHandle take_handle(ObjectTable& table)
{
    if (const ObjectHandle handle = table.first_free) {
        table.first_free = table.objects[handle - 1u].next_free;
        return handle;
    }
    if (table.objects.size() == kMostObjects) return 0;
    table.objects.emplace_back();
    return ObjectHandle(table.objects.size());
}

}  // namespace

ObjectTable::~ObjectTable()
{
    for (CacheObject& object : objects) end_object(std::exchange(object, {}));
}

ObjectHandle q5_cacheMallocObject(ResourceCache& cache, size_t size)
{
    size = (size + 3) & ~size_t{3};
    void* const bytes = q5a_knlMalloc(size);
    std::memset(bytes, 0, size);
    return enter_object(cache, bytes, kPlainBytes, size);
}

uint8_t* q5_cacheGetObject(const ResourceCache& cache, ObjectHandle handle)
{
    return static_cast<uint8_t*>(find_object(cache, handle, kPlainBytes));
}

uint32_t q5_cacheGetObjectSize(const ResourceCache& cache, ObjectHandle handle)
{
    const CacheObject* const object = object_at(cache.objects, handle);
    return object ? object->size : 0;
}

void q5_cacheFreeObject(ResourceCache& cache, ObjectHandle handle)
{
    if (!object_at(cache.objects, handle)) return;

    // The record may free other handles while it ends.
    const CacheObject object = std::exchange(cache.objects.objects[handle - 1u], {});
    end_object(object);
    cache.objects.objects[handle - 1u].next_free = cache.objects.first_free;
    cache.objects.first_free = handle;
}

ObjectHandle enter_object(ResourceCache& cache, void* record, const ObjectKind& kind, size_t size)
{
    const CacheObject object = {record, &kind, uint32_t(size), 0};
    try {
        const ObjectHandle handle = take_handle(cache.objects);
        if (handle == 0) {
            end_object(object);
        } else {
            cache.objects.objects[handle - 1u] = object;
        }
        return handle;
    } catch (...) {
        end_object(object);
        throw;
    }
}

void* find_object(const ResourceCache& cache, ObjectHandle handle, const ObjectKind& kind)
{
    const CacheObject* const object = object_at(cache.objects, handle);
    return object && object->kind == &kind ? object->data : nullptr;
}
