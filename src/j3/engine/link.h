// A pointer that reads as none once its target has gone.
//
// Objects of the 3D engine point at each other without owning each other, and scripts remove them
// at any moment. So whoever remembers an object that it does not own holds a Link. A target keeps
// its links in a chain that runs through the links themselves, so none of this takes memory.

#pragma once

#include <cstddef>

class LinkTarget;

// What all links have in common, whatever they point at.
class LinkInChain {
protected:
    LinkInChain() = default;
    LinkInChain(const LinkInChain& other) noexcept { join(other); }
    LinkInChain& operator=(const LinkInChain& other) noexcept
    {
        if (target_ != other.target_) {
            leave();
            join(other);
        }
        return *this;
    }
    ~LinkInChain() { leave(); }

    void join(LinkTarget& target, void* object) noexcept;

    void leave() noexcept
    {
        if (!target_) return;
        *place_ = next_;
        if (next_) next_->place_ = place_;
        target_ = nullptr;
        object_ = nullptr;
    }

    void* object_ = nullptr;

private:
    void join(const LinkInChain& other) noexcept
    {
        if (other.target_) join(*other.target_, other.object_);
    }

    LinkTarget* target_ = nullptr;
    LinkInChain* next_ = nullptr;
    LinkInChain** place_ = nullptr;  // what points at this link

    friend class LinkTarget;
};

// The base class of what links can point at. Links stay with the object, not with its value: nobody
// points at a copy.
class LinkTarget {
public:
    LinkTarget() = default;
    LinkTarget(const LinkTarget&) noexcept {}
    LinkTarget& operator=(const LinkTarget&) noexcept { return *this; }
    ~LinkTarget() { cut_links(); }

    // A base class ends last. An object whose members look back at it while they end calls this
    // first.
    void cut_links() noexcept
    {
        while (first_) first_->leave();
    }

private:
    LinkInChain* first_ = nullptr;

    friend class LinkInChain;
};

inline void LinkInChain::join(LinkTarget& target, void* object) noexcept
{
    target_ = &target;
    object_ = object;
    place_ = &target.first_;
    next_ = target.first_;
    if (next_) next_->place_ = &next_;
    target.first_ = this;
}

// T derives from LinkTarget. It has to be complete only where a link is made from a pointer.
template <class T>
class Link : LinkInChain {
public:
    Link() = default;
    Link(std::nullptr_t) {}
    Link(T* target)
    {
        if (target) join(*target, target);
    }
    Link& operator=(T* target)
    {
        leave();
        if (target) join(*target, target);
        return *this;
    }

    T* get() const { return static_cast<T*>(object_); }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
    explicit operator bool() const { return object_ != nullptr; }
    bool operator==(const T* target) const { return get() == target; }
};
