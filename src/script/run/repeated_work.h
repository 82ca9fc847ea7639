// Most movies begin the same each time that they are opened. So what one has left ends when another
// begins it anew, or all would go faster each time.
//
// It is the same when both serve the same objects, or functions with the same variables. Where it
// is in doubt whether anybody needs what is left, objects of a kind are enough that know the same
// clips and texts.

#pragma once

struct Work;

void end_if_begun_anew(Work& left, const Work& begun);
