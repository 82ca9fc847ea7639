// What the script engine calls of the layers above it.

#pragma once

#include "base/memory.h"

class ClassTable;
struct Actor;
struct J3Context;
struct ScriptEngine;
struct ScriptValue;
struct VgI;

// ---- classes/ and j3script/: the rows of their classes

void add_built_in_classes(ClassTable& classes);
void add_3d_classes(ClassTable& classes);

// ---- classes/loading

// Reports onLoadInit to the listeners of the MovieClipLoader that has loaded into the clip.
void q5_scriptMovieClipLoaderLoadInit(ScriptEngine& engine, const ScriptValue& loader, Actor& clip);

// ---- j3script/: the 3D engine

// A context for the movie's 3D scenes; none when it cannot be made.
Owned<J3Context> q5_j3Initialize(VgI& vgi);
