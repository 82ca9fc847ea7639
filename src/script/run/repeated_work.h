// Most movies begin the same each time that they are opened. So what one has left ends when another
// begins it anew, or all would go faster each time.
//
// It is the same when both serve the same objects, or functions that know the same. Objects of a
// kind are enough that know the same clips and texts, unless others know the one that is left.

#pragma once

struct Work;

void end_if_begun_anew(Work& left, const Work& begun);
