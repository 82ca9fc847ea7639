// Visits an actor and all that stands below it. Content decides how deep the tree is, so nothing
// here calls itself.

#pragma once

#include <functional>

#include "display/tree/actor.h"

// Comes to each actor before its children and again after them. Where `enter` says false, the actor
// is passed over with all below it, and not left. `first_child` and `next` lead to the children
// that are visited.
template <class FirstChild, class Next, class Enter, class Leave>
void walk_actors(Actor& start, FirstChild first_child, Next next, Enter enter, Leave leave)
{
    Actor* actor = &start;
    for (;;) {
        if (enter(*actor)) {
            if (Actor* const child = std::invoke(first_child, *actor)) {
                actor = child;
                continue;
            }
            leave(*actor);
        }
        while (actor != &start && !std::invoke(next, *actor)) {
            actor = actor->parent;
            leave(*actor);
        }
        if (actor == &start) return;
        actor = std::invoke(next, *actor);
    }
}

// All children, from the lowest depth up, as they are drawn.
template <class Enter, class Leave>
void walk_tree(Actor& start, Enter enter, Leave leave)
{
    walk_actors(start, &Actor::first_child, &Actor::next, enter, leave);
}

// From the highest depth down, as the pointer meets them.
template <class Enter, class Leave>
void walk_tree_from_above(Actor& start, Enter enter, Leave leave)
{
    walk_actors(start, &Actor::last_child, &Actor::prev, enter, leave);
}
