// The one door to memory: every block of the engine is taken and given back here.
//
// Without a player all blocks come from the process heap, so that a module can run alone. A player
// lends its pool for small blocks and a way to make room when the heap is full
// (set_memory_support). Running out of memory is std::bad_alloc, the only exception that the engine
// knows.
//
// Only the player thread allocates.

#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <new>
#include <string>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

class SmallBlockPool;

// A block of at least `size` bytes, aligned for any type; never null. Blocks above 10240 bytes are
// zeroed.
void* q5a_knlMalloc(size_t size);

// Gives a block back; null is ignored.
void q5a_knlFree(void* block) noexcept;

// What a player adds to the heap while it lives.
struct MemorySupport {
    SmallBlockPool* small_blocks = nullptr;
    void (*make_room)(void* context) = nullptr;  // frees what can be made again from content
    void* context = nullptr;
};

// Replaces the support in use and returns the earlier one.
MemorySupport set_memory_support(const MemorySupport& support);

// While one of these lives, a full heap does not make room: somebody works on what would be freed.
class CompactionHold {
public:
    CompactionHold();
    ~CompactionHold();
    CompactionHold(const CompactionHold&) = delete;
    CompactionHold& operator=(const CompactionHold&) = delete;
};

bool is_compaction_held();

// How many blocks are taken and not yet given back.
size_t live_block_count();

// Bytes, without those in the pool for small blocks.
size_t heap_memory_in_use();

#ifdef KETU_FAILING_ALLOCATIONS
// Lets the allocation fail that comes after `allocations` further ones, and all after it until the
// next call. A negative number lets all succeed.
void fail_allocations_after(int64_t allocations);
#endif

template <class T>
struct KernelAllocator {
    using value_type = T;

    KernelAllocator() = default;
    template <class Other>
    KernelAllocator(const KernelAllocator<Other>&)
    {
    }

    T* allocate(size_t count)
    {
        static_assert(alignof(T) <= alignof(std::max_align_t));
        if (count > SIZE_MAX / sizeof(T)) throw std::bad_alloc();
        return static_cast<T*>(q5a_knlMalloc(count * sizeof(T)));
    }
    void deallocate(T* block, size_t) noexcept { q5a_knlFree(block); }

    template <class Other>
    bool operator==(const KernelAllocator<Other>&) const
    {
        return true;
    }
};

template <class T>
using Vector = std::vector<T, KernelAllocator<T>>;

using String = std::basic_string<char, std::char_traits<char>, KernelAllocator<char>>;

template <class Key, class Value, class Order = std::less<>>
using Map = std::map<Key, Value, Order, KernelAllocator<std::pair<const Key, Value>>>;

template <class Key, class Value, class Hash = std::hash<Key>, class Equal = std::equal_to<>>
using HashMap =
    std::unordered_map<Key, Value, Hash, Equal, KernelAllocator<std::pair<const Key, Value>>>;

// Makes a value in a block that is large enough for it.
template <class T, class... Arguments>
T* construct_in(void* block, Arguments&&... arguments)
{
    if constexpr (std::is_constructible_v<T, Arguments...>) {
        return new (block) T(std::forward<Arguments>(arguments)...);
    } else {
        return new (block) T{std::forward<Arguments>(arguments)...};
    }
}

struct KernelDelete {
    template <class T>
    void operator()(T* value) const noexcept
    {
        static_assert(sizeof(T) > 0, "only a complete type can be destroyed");
        value->~T();
        q5a_knlFree(const_cast<std::remove_const_t<T>*>(value));
    }
};

// The only owner of a value.
template <class T>
using Owned = std::unique_ptr<T, KernelDelete>;

template <class T, class... Arguments>
Owned<T> make_owned(Arguments&&... arguments)
{
    struct Block {
        void* memory;
        ~Block() { q5a_knlFree(memory); }
    } block{q5a_knlMalloc(sizeof(T))};
    T* value = construct_in<T>(block.memory, std::forward<Arguments>(arguments)...);
    block.memory = nullptr;
    return Owned<T>(value);
}

struct alignas(std::max_align_t) SharedCount {
    uint32_t owners;
    void (*destroy)(void* value);
};

// One of several owners of a value, which goes with the last of them. The count stands in front of
// the value, so that Shared<T> works with a T that is only declared, and with a T that is the first
// base class of the value.
template <class T>
class Shared {
public:
    Shared() = default;
    Shared(std::nullptr_t) {}
    Shared(const Shared& other) : value_(other.value_)
    {
        if (value_) ++count()->owners;
    }
    Shared(Shared&& other) noexcept : value_(std::exchange(other.value_, nullptr)) {}
    template <class Derived>
    requires std::is_convertible_v<Derived*, T*> Shared(Shared<Derived> derived)
        : Shared(of(derived.get()))
    {
    }
    ~Shared() { let_go(); }
    Shared& operator=(Shared other) noexcept
    {
        std::swap(value_, other.value_);
        return *this;
    }

    // One more owner of a value that make_shared_value has made.
    static Shared of(T* value)
    {
        Shared shared;
        shared.value_ = value;
        if (value) ++shared.count()->owners;
        return shared;
    }

    T* get() const { return value_; }
    T* operator->() const { return value_; }
    T& operator*() const { return *value_; }
    explicit operator bool() const { return value_ != nullptr; }
    uint32_t owner_count() const { return value_ ? count()->owners : 0; }
    bool operator==(const Shared&) const = default;

private:
    SharedCount* count() const
    {
        return static_cast<SharedCount*>(const_cast<void*>(static_cast<const void*>(value_))) - 1;
    }

    void let_go()
    {
        if (!value_) return;
        SharedCount* const shared_by = count();
        if (--shared_by->owners > 0) return;
        shared_by->destroy(const_cast<void*>(static_cast<const void*>(value_)));
        q5a_knlFree(shared_by);
    }

    T* value_ = nullptr;

    template <class Value, class... Arguments>
    friend Shared<Value> make_shared_value(Arguments&&... arguments);
};

template <class T, class... Arguments>
Shared<T> make_shared_value(Arguments&&... arguments)
{
    struct Block {
        void* memory;
        ~Block() { q5a_knlFree(memory); }
    } block{q5a_knlMalloc(sizeof(SharedCount) + sizeof(T))};
    SharedCount* const count =
        new (block.memory) SharedCount{1, [](void* value) { static_cast<T*>(value)->~T(); }};
    Shared<T> shared;
    shared.value_ = construct_in<T>(count + 1, std::forward<Arguments>(arguments)...);
    block.memory = nullptr;
    return shared;
}
