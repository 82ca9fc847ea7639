// A scene is drawn anew only where and when it has changed. The methods are taken from the class
// table, so that a new one which forgets to tell of its change is found.

#include <gtest/gtest.h>

#include "display/render/draw_walk.h"
#include "display/render/update_walk.h"
#include "j3/scene/world.h"
#include "script/class_table.h"
#include "script/script_engine.h"
#include "support/players/scene_stage.h"

namespace {

// It stands still, and fills only a part of its view.
constexpr char kScene[] = R"(
    s = new Scene3D(clip_at(this, "c", 5, 5)); s.setView(90, 90);
    camera = s.addCamera(new Camera3D("a")); camera.setLocalPos(10, 10, 100);
    light = s.addLight(new Light3D("a", 20, 20, 30));
    material = new Material3D(); material.loadFile("flag.tga");
    model = s.addModel(new Model3D("a")); model.makeBox(material, 30, 30, 30);
    text = new TextMaterial3D("a", 30, 30, 0, 0, "ab ab ab", "f", 12);
    tile(s, text, 25, 30, 30, 30);
    s.attachModelFile("arm.j3m"); channel = s.attachChannelFile("wave.j3a");
    other = paint(GREEN); b = new flash.display.BitmapData(4, 4, false, BLUE);
)";

// A starting point for the methods of one class. A class may have several, since a change can show
// in one state and not in another, as with a material whose scene is disabled.
struct Subject {
    ObjectType type;
    const char* making;  // sets `o`
};

constexpr Subject kSubjects[] = {
    {ObjectType::scene_3d, "o = s;"},
    {ObjectType::scene_3d, "o = s; s.applySkybox(); s.setSkyboxMaterial(material); s.applyFog();"},
    {ObjectType::camera_3d, "o = camera;"},
    {ObjectType::light_3d, "o = light;"},
    {ObjectType::light_3d, "o = light; o.setSpot(); o.setShadowMap(false, 0xFF0000FF, 2, 90, 1);"},
    {ObjectType::model_3d, "o = model;"},
    {ObjectType::model_3d, "o = s.addModel(new Model3D()); o.makePage(material, other, 80, 80);"},
    {ObjectType::model_3d, "o = s.addModel(new Model3D());"},
    {ObjectType::material_3d, "o = material;"},
    {ObjectType::material_3d, "o = material; s.setDisable();"},
    {ObjectType::text_material_3d, "o = text;"},
    {ObjectType::channel_3d, "o = channel;"},
    {ObjectType::particle_3d,
     "o = s.addParticle(new Particle3D()); o.setParticles(9); o.setMaterial(other);"},
    {ObjectType::blur_effector_3d,
     "o = s.addEffector(new BlurEffector3D('a')); o.setMaterial(material); o.play();"},
};

// Method and arguments are not matched: each method gets each list, suitable or not, and the lists
// follow one another on the same object, so their effects pile up. The names other and b come from
// kScene.
constexpr const char* kArguments[] = {
    "2",         "false",     "true",      "1, 30, 20, 5, 9", "other, 70, 70", "b", "'a'",
    "'red.tga'", "3, 'root'", "'arm.j3m'", "'reflect'",       "'light', 0",    ""};

// Works the scene out from nothing, without a step, and draws the whole screen.
void draw_everything(SceneStage& stage)
{
    ActorPool& pool = stage.pool();
    // The call under test may have taken the scene off its clip, and then there is no world to
    // mark.
    J3Scene* const scene = stage.clip("c").scene;
    if (scene) scene->world.flags |= kWorldRebuild | kWorldRedrawAll;
    q5_actorPoolMakeAllRenderingObject(pool, *pool.root);
    pool.dirty.full_redraw = pool.dirty.is_dirty = true;
    q5_actorPoolDraw(pool, true);
    // Without this the mark for a full redraw would last into the next tick, and a method that
    // keeps quiet about its change would go unnoticed.
    pool.dirty.clear();
}

}  // namespace

// Each call is drawn twice: by a normal tick, which repaints what was reported as changed, and
// then in full from the same state. If the pictures differ, the method changed something without
// telling.
TEST(Repaint3D, WhatAnyMethodChangesShowsInTheSameTick)
{
    SceneStage stage;
    stage.add_sample_files();
    for (const Subject& subject : kSubjects) {
        const ClassRow& row = *class_table_of(stage.player().engine()).find(subject.type);
        for (const ClassMethod& method : row.methods) {
            // The clip and its scene are made anew for each method, so that what one method has
            // done to them cannot hide or cause a failure in the next.
            stage.show(std::string("c.removeMovieClip();") + kScene + subject.making);
            for (const char* arguments : kArguments) {
                const std::string call = std::string("o.") + method.name + "(" + arguments + ");";
                stage.show(call);
                // To be read before draw_everything(), which paints over the same surface.
                const auto shown = stage.surface().pixels();
                draw_everything(stage);
                EXPECT_TRUE(shown == stage.surface().pixels()) << subject.making << " " << call;
            }
        }
    }
}
