// Which scroll rectangles and cached bitmaps lie above the actor that an update is looking at.
//
// Updates run inside one another, and each has a list of its own. The topmost list limits what is
// reported as dirty.

#pragma once

#include <cstdint>

#include "base/memory.h"
#include "base/rectangles.h"

struct Actor;
struct ActorPool;

// The actors above that have children and a scroll rectangle or a cached bitmap, outermost first.
struct ActList {
    Vector<Actor*> actors;
    bool has_cached_bitmap = false;
    bool has_scroll_rect = false;
    vsrect clip;  // the stage, narrowed by the scroll rectangles; 1/32 pixel
};

struct ClipStack {
    Vector<ActList> lists;

    ActList* top() { return lists.empty() ? nullptr : &lists.back(); }
    const ActList* top() const { return lists.empty() ? nullptr : &lists.back(); }
};

// The list of one update that starts at an actor.
class ActListScope {
public:
    ActListScope(ActorPool& pool, const Actor& start);
    ~ActListScope();
    ActListScope(const ActListScope&) = delete;
    ActListScope& operator=(const ActListScope&) = delete;

private:
    ActorPool& pool_;
};

// Before and after the children of an actor. Actors that limit nothing are passed over.
void q5_actorPoolActListPush(ActorPool& pool, Actor& actor);
void q5_actorPoolActListPop(ActorPool& pool, const Actor& actor);
