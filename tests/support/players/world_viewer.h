// Shows 3D worlds on a square surface, in the way of the display list: prepare, then draw.

#pragma once

#include "j3/render/world_preparation.h"
#include "j3/render/world_renderer.h"
#include "support/vector_canvas.h"

class WorldViewer {
public:
    explicit WorldViewer(int32_t size) : canvas_(size, size), size_(size) {}

    Shared<J3Scene> make_scene()
    {
        Shared<J3Scene> scene = J3_CreateScene(context_);
        J3_SetViewport(scene->world, 0, 0, size_, size_);
        return scene;
    }

    // As the world was prepared last, on nothing.
    void draw(J3World& world) const
    {
        J3_SetClearColorf(0, 0, 0, 0);
        J3_Clear(world);
        J3_RenderWorld(world);
        vgUseLastProgramZKI();
    }

    void tick(J3World& world) const
    {
        prepare_world(world);
        draw(world);
        world.flags &= ~kWorldPictureChanged;
    }

    J3Context& context() { return context_; }
    const GLSurface& surface() const { return canvas_.surface(); }

private:
    VectorCanvas canvas_;
    J3Context context_;
    int32_t size_;
};
