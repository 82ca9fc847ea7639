// A world is all that one 3D scene holds: its objects, its settings and its view. J3Scene is the
// handle by which scripts and clips keep it.
//
// Objects enter and leave through world_objects.h. Who changes a setting sets kWorldRedrawAll.

#pragma once

#include <cstdint>
#include <optional>

#include "j3/scene/camera.h"
#include "j3/scene/light.h"
#include "j3/scene/model.h"

struct J3Channel;
struct J3Controller;
struct J3Effector;
struct J3ParticleSys;
struct J3Skybox;

// What has happened to a world. The flags gather until their reader clears them.
enum WorldFlags : uint32_t {
    // For the next preparation.
    kWorldNew = 0x4,
    kWorldRebuild = 0x10000,  // the draw list no longer fits the models

    // For who shows the world, after the preparation.
    kWorldViewChanged = 0x80,
    kWorldTransformsChanged = 0x4000,
    kWorldRedrawAll = 0x1 | kWorldViewChanged | kWorldTransformsChanged,
    kWorldViewportMoved = 0x200000,
    kWorldPictureChanged = kWorldRedrawAll | kWorldViewportMoved,

    // For who draws it next: scripts have not heard yet that its file has loaded.
    kWorldLoadInitPending = 0x10000000,
};

struct J3Fog {
    VECTOR4 colour;
    VFIXED mode = 0;            // how much of the colour a surface takes at most
    VFIXED start = 0, end = 0;  // distances from the eye; the divisor is worked into the end
    bool full_update = false;   // it covers the background too
    VFIXED divisor = 0;         // the opacity of that background
};

// A frame with meshes, in the order of drawing.
struct J3RenderFrame {
    Link<J3Frame> frame;
    int32_t depth_layer = 0;
    int64_t sort_key = 0;
    uint32_t place = 0;  // in the list before it was sorted
};

struct J3World : LinkTarget {
    explicit J3World(J3Context& context) : context(context) {}
    J3World(const J3World&) = delete;

    J3Context& context;
    uint32_t flags = 0;

    bool full_update = false;  // the whole view is drawn anew for any change
    bool frustum_cull = true;  // frames outside the view are not drawn; only with partial updates
    bool depth_test = false;
    int32_t z_sort = 3;  // 0 for none; by the nearest, middle, farthest depth; 4 to 6 by distance
    bool lighting = true;

    WindowRect viewport;
    VFIXED view_aspect = kFixedOne;
    std::optional<WindowRect> scissor;  // of the next pass

    ObjectList<J3Model> models;
    ObjectList<J3Camera> cameras;
    ObjectList<J3Light> lights;
    ObjectList<J3Channel> channels;
    ObjectList<J3ParticleSys> particle_systems;
    ObjectList<J3Effector> effectors;
    ObjectList<J3Controller> controllers;
    Shared<J3Skybox> skybox;
    std::optional<J3Fog> fog;

    Link<J3Camera> active_camera;   // without one, nothing is prepared or drawn
    Link<J3Camera> sorting_camera;  // sorts the frames in its place
    Link<J3Controller> active_controller;

    // What the last preparation left. A model that leaves takes its render frames along at once.
    Vector<J3RenderFrame> draw_list;
    ViewRect bound_rect;          // around all that is drawn; only with partial updates
    bool draws_gpu_skin = false;  // a frame of the draw list has one
    bool was_partial_update = true;
    bool shadow_map_is_stale = true;
    uint64_t prepared_change_number = 0;
    MATRIX4 prepared_view;  // of the active camera
};

struct J3Scene : J3ObjectHeader {
    explicit J3Scene(J3Context& context) : J3ObjectHeader(context), world(context) {}

    J3World world;
    void* clip = nullptr;  // the layer of scripts keeps here what shows the scene
};

Shared<J3Scene> J3_CreateScene(J3Context& context);

// Whether it is enough to draw anew what lies in the bound rectangle.
inline bool is_partial_update(const J3World& world)
{
    return !world.full_update && !(world.fog && world.fog->full_update) &&
           world.particle_systems.empty() && !world.draws_gpu_skin;
}

// ---- The view

// Both give all cameras the aspect of the view. They set no flag.
void J3_SetViewport(J3World& world, int32_t x, int32_t y, int32_t width, int32_t height);
void J3_SetViewAspect(J3World& world, int32_t width, int32_t height);

inline VFIXED J3_GetViewAspect(const J3World& world) { return world.view_aspect; }

// The viewport itself counts as none.
void J3_SetScissorRect(J3World& world, const std::optional<WindowRect>& rect);

// What the picture covers, as of the last preparation.
WindowRect J3_GetBoundRect(const J3World& world);

// ---- What is in it

// Counts the activated lights from 0, in the order of the list. Null when there are too few.
J3Light* J3_GetActivatedLight(const J3World& world, int32_t index);

// The colour is 0xRRGGBBAA. The fog gets thickest at `end` with a divisor of 1.0, and farther away
// with a smaller one.
void J3_FogOn(J3World& world, uint32_t colour, VFIXED mode, VFIXED start, VFIXED end,
              bool full_update, VFIXED divisor);

// False when there was none.
bool J3_FogOff(J3World& world);

// Works out the combined matrices of all models that have moved.
void J3_TransformWorld(J3World& world);

// ---- The player calls none of this

inline const WindowRect& J3_GetViewportRect(const J3World& world) { return world.viewport; }

inline bool J3_BoundModelVisible(const J3World& world, const J3BoundModel* bound)
{
    return bound && (!world.frustum_cull || bound->is_visible);
}

inline J3Skybox* J3_GetSkybox(const J3World& world) { return world.skybox.get(); }

// How far in front of the camera the volumes of the visible frames begin and end.
struct DepthRange {
    VFIXED near = INT32_MAX, far = INT32_MIN;
};
DepthRange J3_GetNearFar(const J3World& world, J3Camera& camera);
