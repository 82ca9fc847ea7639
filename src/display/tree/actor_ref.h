// A reference to a clip, button, text or shape on the stage that may vanish before it is used
// again.
//
// Whatever remembers an actor beyond the current call holds one of these and asks for the actor at
// each use. A reference to an actor that is gone stays dead; it never comes to mean another one,
// and it is not the same as no reference at all.

#pragma once

#include <cstddef>
#include <cstdint>

struct Actor;

class ActorRef {
public:
    ActorRef() = default;
    ActorRef(std::nullptr_t) {}
    ActorRef(Actor* actor);

    // The actor, or null when it is gone or there never was one. Defined in actor.h.
    inline Actor* get() const;

    // True when it was made for an actor, dead or alive.
    bool is_set() const { return actor_ != nullptr; }

    // Two references are equal when they were made for the same actor.
    bool operator==(const ActorRef&) const = default;

private:
    Actor* actor_ = nullptr;
    uint32_t serial_ = 0;
};
