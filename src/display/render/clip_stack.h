// Which scroll rectangles lie above the actor that a walk is looking at.
//
// Walks run inside one another, and each has a list of its own. The topmost list limits what is
// reported as dirty and what is drawn.

#pragma once

#include "base/memory.h"
#include "base/rectangles.h"

struct Actor;
struct ActorPool;

// An actor with a scroll rectangle.
struct ActListEntry {
    const Actor* actor;
    vsrect clip;  // what can be seen inside it and those above; 1/32 pixel
};

using ActList = Vector<ActListEntry>;  // the last one is in force

struct ClipStack {
    Vector<ActList> lists;
};

// The list of one walk that starts at an actor. On a borrowed stage nothing above its source
// counts.
class ActListScope {
public:
    ActListScope(ActorPool& pool, const Actor& start);
    ~ActListScope();
    ActListScope(const ActListScope&) = delete;
    ActListScope& operator=(const ActListScope&) = delete;

private:
    explicit ActListScope(ActorPool& pool);

    ActorPool& pool_;
};

// Before and after the children of an actor. Actors that limit nothing are passed over.
void q5_actorPoolActListPush(ActorPool& pool, const Actor& actor);
void q5_actorPoolActListPop(ActorPool& pool, const Actor& actor);

// The pixels of a rectangle that can be seen where the walk is; empty when there are none.
vsrect visible_part(const ActorPool& pool, const vsrect& bounds);

// The same without the outermost pixels of the rectangle, if it has others. A page that was moved
// aside by its own width touches the screen with those, and is not worth a picture.
vsrect visible_inside(const ActorPool& pool, const vsrect& bounds);
