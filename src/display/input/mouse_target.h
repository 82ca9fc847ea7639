// Who is under the pointer. Shapes and masks count with their bounds on the screen, edges included,
// as the last update has left them.

#pragma once

struct Actor;
struct ActorPool;

// The topmost button, selectable text or clip that takes the pointer; null for none. A clip takes
// it when it has a handler of a button's events, and then for all that stands inside it.
Actor* q5_eventProcess_MouseEvent_FindTargetActor(ActorPool& pool);

// Whether the pointer is on a button's hit area, on a selectable text, or on one of the shapes and
// texts that stand directly in a clip.
bool q5_eventProcess_MouseEvent_isTarget(const ActorPool& pool, const Actor& actor);

// The same for one of those shapes and texts. Static texts are never hit.
bool q5_eventProcess_Util_CheckHitAreaInShape(const ActorPool& pool, const Actor& actor);
