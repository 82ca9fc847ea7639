// Visits an actor and all that stands below it. Content decides how deep the tree is, so nothing
// here calls itself.

#pragma once

#include "display/tree/actor.h"

// Comes to each actor before its children and again after them. Where `enter` says false, the actor
// is passed over with all below it, and not left.
template <class Enter, class Leave>
void walk_tree(Actor& start, Enter enter, Leave leave)
{
    Actor* actor = &start;
    for (;;) {
        if (enter(*actor)) {
            if (actor->first_child) {
                actor = actor->first_child;
                continue;
            }
            leave(*actor);
        }
        while (actor != &start && !actor->next) {
            actor = actor->parent;
            leave(*actor);
        }
        if (actor == &start) return;
        actor = actor->next;
    }
}
