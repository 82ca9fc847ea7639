#include "j3script/stage/texture_capture.h"

#include "display/render/bounds_update.h"
#include "display/tree/actor_pool.h"
#include "j3/render/material_target.h"
#include "j3/render/world_renderer.h"
#include "j3script/stage/scene_view.h"

namespace {

// While it lives, drawing goes into the material's texture, if it `is_active`.
class DrawingIntoMaterial {
public:
    DrawingIntoMaterial(J3Material& material, int32_t width, int32_t height, bool tests_depth)
        : material_(material)
    {
        mark_changed(material);  // it may lose its texture, too
        is_active_ = J3_BeginMaterialDraw(material, width, height, tests_depth);
    }
    ~DrawingIntoMaterial()
    {
        if (!is_active_) return;
        J3_EndMaterialDraw(material_);
        mark_changed(material_);  // scenes may have been prepared meanwhile
    }
    DrawingIntoMaterial(const DrawingIntoMaterial&) = delete;
    DrawingIntoMaterial& operator=(const DrawingIntoMaterial&) = delete;

    bool is_active() const { return is_active_; }

private:
    J3Material& material_;
    bool is_active_ = false;
};

void note_way_up(J3Texture& texture, bool is_upright)
{
    if (std::exchange(texture.is_drawn_upright, is_upright) != is_upright) {
        J3_SetTextureFlipV(texture);
    }
}

// Textures keep their top row first, and that is the lowest one of a target.
vmatrix upside_down(vmatrix matrix, int32_t height)
{
    matrix.b = -matrix.b;
    matrix.d = -matrix.d;
    matrix.ty = height * kUnitsPerPixel - matrix.ty;
    return matrix;
}

vsrect upside_down(const PixelRectangle& area, int32_t height)
{
    return {area.x * kUnitsPerPixel, (height - area.y - area.height) * kUnitsPerPixel,
            (area.x + area.width - 1) * kUnitsPerPixel, (height - 1 - area.y) * kUnitsPerPixel};
}

}  // namespace

bool J3s_Actor_Draw(ActorPool& pool, J3Material& material, Actor& source, StageLoan loan,
                    const std::optional<PixelRectangle>& area)
{
    const DrawingIntoMaterial drawing(material, loan.width, loan.height, false);
    if (!drawing.is_active()) return false;
    note_way_up(*material.texture, false);

    loan.matrix = upside_down(loan.matrix, loan.height);
    BorrowedStage stage(pool, source, loan);
    const vsrect& all = pool.stage_clip;
    const vsrect part = area ? common_part(all, upside_down(*area, loan.height)) : all;
    if (!is_empty_bounds(part)) stage.draw(part);
    return true;
}

bool J3i_Material3D_DrawScene(const ActorPool& pool, J3Material& material, J3Scene& scene,
                              const std::optional<VECTOR4f>& ground)
{
    J3World& world = scene.world;
    const auto [x, y, width, height] = world.viewport;
    if (width < 1 || height < 1) return false;

    const GLForScenes lent;
    const DrawingIntoMaterial drawing(material, width, height, world.depth_test);
    if (!drawing.is_active()) return false;
    note_way_up(*material.texture, true);

    if (ground) {
        const auto [red, green, blue, alpha] = *ground;
        J3_SetClearColorf(red * alpha, green * alpha, blue * alpha, alpha);
        J3_Clear(world);
    }
    J3i_Scene3D_DrawScene(pool, scene, width, height);
    return true;
}
