// Whatever scripts do to 3D objects, the player goes on, and nothing stays behind.

#include <GLES2/gl2.h>
#include <gtest/gtest.h>

#include "authoring/compiler/script_compiler.h"
#include "j3/engine/context.h"
#include "j3/engine/resource_registry.h"
#include "script/class_table.h"
#include "script/script_engine.h"
#include "support/gl_objects.h"
#include "support/gl_surface.h"
#include "support/hostile/dice.h"
#include "support/players/scene_stage.h"

namespace {

struct Kind {
    ObjectType type;
    const char* making;  // sets `o`
};

constexpr Kind kKinds[] = {
    {ObjectType::scene_3d,
     "o = flag_scene(clip_at(this, 'c' + n++ % 3, 9, 9), 40, 40); o.loadFile('room.j3s');"},
    {ObjectType::camera_3d, "o = s.addCamera(new Camera3D('a')); o.setLocalPos(0, 0, 90);"},
    {ObjectType::light_3d,
     "o = s.addLight(new Light3D('a')); o.setSpot(); o.setShadowMap(true, 1, 1, 9, 1);"},
    {ObjectType::model_3d,
     "o = s.addModel(new Model3D('a')); if (n++ % 2) o.makePage(m, m, 30, 30);"},
    {ObjectType::material_3d, "o = m = paint(0); o.loadFile('red.tga'); tile(s, o, 0, 0, 9, 9);"},
    {ObjectType::text_material_3d,
     "o = new TextMaterial3D('a', 20, 20, 0, 0, 'ab'); tile(s, o, 0, 0, 9, 9);"},
    {ObjectType::channel_3d,
     "o = s.getChannelByName('wave').clone('a'); s.addChannel(o); o.play(true);"},
    {ObjectType::particle_3d,
     "o = s.addParticle(new Particle3D('a')); o.setParticles(9); o.setMaterial(m);"},
    {ObjectType::effector_3d, "o = s.addEffector(new Effector3D('a')); o.play();"},
    {ObjectType::color_effector_3d,
     "o = s.addEffector(new ColorEffector3D()); o.setSepia(); o.play();"},
    {ObjectType::water_effector_3d,
     "o = s.addEffector(new WaterEffector3D()); o.setMaterial(m); o.play(true);"},
    {ObjectType::blur_effector_3d,
     "o = s.addEffector(new BlurEffector3D()); o.setDirection(2); o.play();"},
};

// One object of each class in the Array `v`, all in the scene `s`.
std::string making_of_all()
{
    std::string script = "v = []; n = 0;";
    for (const Kind& kind : kKinds) script += std::string(kind.making) + "v.push(o); s = v[0];";
    return script;
}

constexpr char kCaptures[] = R"(
    b = new flash.display.BitmapData(8, 8); s.getBitmapData(b); m.getBitmapData(b, true);
    m.drawScene(s); m.draw(16, 16, this); m.attachBitmap(b); s.applySkybox(); s.setSkyboxMaterial(m);
    s.modelsList(); s.getActivatedLight(); s.hitTestPoint2D(20, 20); v[3].clone(); m.clone();
)";

std::string any_object(Dice& dice)
{
    return "v[" + std::to_string(dice.below(std::size(kKinds))) + "]";
}

std::string any_arguments(Dice& dice)
{
    std::string list;
    for (int more = dice.below(7); more > 0; --more) {
        list += list.empty() ? "" : ", ";
        list += dice.below(4) == 0
                    ? any_object(dice)
                    : dice.one_of({"0",         "1",          "2",         "-1",   "30",
                                   "0.00002",   "32767",      "-32768",    "3e9",  "-1e300",
                                   "NaN",       "true",       "false",     "null", "'a'",
                                   "'hand'",    "'arm'",      "'eye'",     "''",   "'red.tga'",
                                   "'arm.j3m'", "'room.j3s'", "'refract'", "c0",   "c1",
                                   "this",      "b"});
    }
    return list;
}

std::string any_statement(Dice& dice, const ClassTable& classes)
{
    const int index = dice.below(3) == 0 ? 0 : dice.below(std::size(kKinds));
    const Kind& kind = kKinds[index];
    const std::string subject = "v[" + std::to_string(index) + "]";
    if (dice.below(40) == 0) return kind.making + subject + " = o; o = null;";
    if (dice.below(40) == 0) {
        return dice.one_of({"s = v[0];", "c0.removeMovieClip();", "c1.cacheAsBitmap = true;",
                            "c0._x += 3;", "b.draw(this);", "m.draw(9, 9, c0);",
                            "_xscale = -_xscale;"});
    }
    const auto methods = classes.find(kind.type)->methods;
    return subject + "." + methods[size_t(dice.below(int(methods.size())))].name + "(" +
           any_arguments(dice) + ");";
}

}  // namespace

TEST(Lifetime3D, AnyCallsInAnyOrderEndNoScript)
{
    for (uint32_t seed = 1; seed <= 8; ++seed) {
        Dice dice(seed);
        SceneStage stage;
        stage.add_sample_files();
        stage.show(making_of_all() + kCaptures);
        for (int tick = 0; tick < 25; ++tick) {
            std::string script;
            for (int i = 0; i < 40; ++i)
                script += any_statement(dice, class_table_of(stage.player().engine()));
            ASSERT_EQ(stage.result_of(script + "r = 'through';"), "through") << script;
            stage.show();
            ASSERT_EQ(glGetError(), GLenum(GL_NO_ERROR)) << script;
        }
    }
}

TEST(Lifetime3D, ForgottenScenesLeaveNothing)
{
    SceneStage stage;
    stage.add_sample_files();
    const auto blocks_after_a_round = [&] {
        stage.show(making_of_all() + kCaptures);
        stage.show("v = s = m = o = b = null; c0.removeMovieClip();");
        stage.show();
        return live_block_count();
    };
    blocks_after_a_round();
    const size_t blocks = blocks_after_a_round();
    const int64_t gl_objects = count_gl_objects();
    for (int i = 0; i < 3; ++i) EXPECT_EQ(blocks_after_a_round(), blocks);
    EXPECT_EQ(count_gl_objects(), gl_objects);
    EXPECT_EQ(stage.covered_area(), "nothing");
    EXPECT_LE(j3_context_of(stage.player().engine()).resources->textures.size(),
              1u);  // the default
}

#ifdef KETU_FAILING_ALLOCATIONS
TEST(Lifetime3D, LackOfMemoryLeavesNoTargetActive)
{
    SceneStage stage;
    stage.add_sample_files();
    const GLint screen = bound_framebuffer();
    const auto tour = compile_script(making_of_all() + kCaptures, 8);
    for (int64_t succeeding = 0, result = -1; result != 1; ++succeeding) {
        fail_allocations_after(succeeding);
        try {
            result = stage.player().run_actions(tour);
        } catch (const std::bad_alloc&) {
        }
        fail_allocations_after(-1);
        ASSERT_EQ(bound_framebuffer(), screen) << "after " << succeeding << " allocations";
        if (succeeding % 16 == 0) stage.show();
        stage.show("v = s = m = o = b = null; c0.removeMovieClip();");
        ASSERT_LE(j3_context_of(stage.player().engine()).resources->textures.size(), 1u)
            << succeeding;
    }
    EXPECT_EQ(stage.covered_area(), "nothing");
}

TEST(Lifetime3D, ADrawThatLacksMemoryIsFollowedByAWholeOne)
{
    SceneStage stage;
    stage.add_sample_files();
    const GLint screen = bound_framebuffer();
    const std::string making =
        "c0.removeMovieClip();" + making_of_all() + "c0.cacheAsBitmap = true;";
    stage.show(making);
    stage.show();
    const std::string whole = stage.covered_area();

    bool has_failed = true;
    for (int64_t succeeding = 0; has_failed; ++succeeding) {
        stage.player().run(making);
        fail_allocations_after(succeeding);
        try {
            stage.show();
            has_failed = false;
        } catch (const std::exception&) {
        }
        fail_allocations_after(-1);
        ASSERT_EQ(bound_framebuffer(), screen) << "after " << succeeding << " allocations";
        stage.show();
        ASSERT_EQ(stage.covered_area(), whole) << "after " << succeeding << " allocations";
    }
}
#endif
