// Clips that show a 3D scene. Scenes change by themselves, so the pool keeps a list of these clips
// and asks each scene once for each pass of the timelines.
//
// The screen bounds of such a clip are those of the scene's picture.

#pragma once

struct Actor;
struct ActorPool;
struct J3Scene;
struct StageMovie;

// Gives the clip a scene, or with null takes it away, and renews the clip's place on the screen.
void set_scene(ActorPool& pool, Actor& clip, J3Scene* scene);

// The scene of the clip ends with the movie.
void leave_scene_to_movie(ActorPool& pool, const Actor& clip, StageMovie& movie);
void end_scenes_of(ActorPool& pool, const StageMovie& movie);

// For the update: the view of a scene follows the matrix of its clip.
void follow_with_scene(ActorPool& pool, Actor& clip);

// After the update: each scene takes in what scripts have changed, and takes its step unless it has
// in this pass or is disabled. Clips whose picture has changed are marked.
void move_scenes(ActorPool& pool);
