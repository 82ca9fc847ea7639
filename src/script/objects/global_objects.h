// The objects that scripts find under `_global` from the start: class objects, constants and what
// the player says of itself.

#pragma once

struct ScriptEngine;
struct ScriptObject;

// Makes `_global` and all below it. Movies below SWF 5 get `_global` alone.
void make_global_objects(ScriptEngine& engine);

// The names of the main movie, once there is one.
void add_main_movie(ScriptEngine& engine);

// What the main timeline of each movie knows from the start.
void add_movie_facts(ScriptObject& main_timeline);
