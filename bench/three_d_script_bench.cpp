// What scripts pay for 3D scenes, against the like with clips.

#include <GLES2/gl2.h>

#include "authoring/compiler/script_compiler.h"
#include "ratio.h"
#include "support/players/scene_stage.h"

namespace {

// A model of so many small balls, in the frames "f0", "f1" and so on.
void add_model_file(const SceneStage& stage, int frames)
{
    FileModel model = {.name = "model", .root = {.name = "root"}};
    for (int i = 0; i < frames; ++i) {
        // Twenty frames make a row, 4 units apart, so frame 23 lies at x = 3 * 4 - 40 = -28 and y
        // = 1 * 4 - 20 = -16. All are direct children of the root.
        model.root.children.push_back(
            {.name = "f" + std::to_string(i),
             .matrix = moved_by({i % 20 * 4 - 40.0, i / 20 * 4 - 20.0, 0}),
             .meshes = {ball(1, 2, 3)}});
    }
    stage.add_file(std::to_string(frames) + ".j3m", SceneFileWriter().model_file(model));
}

// Runs the source, which is compiled once.
std::function<void()> running(SceneStage& stage, const std::string& source)
{
    // Compiling happens while the closure is made, outside the timing. The closure refers to the
    // stage, which must outlive it, but owns its compiled actions.
    return [&stage, actions = compile_script(source, 8)] { stage.player().run_actions(actions); };
}

// Runs the source, and then so many ticks.
std::function<void()> ticking(SceneStage& stage, const std::string& source, int ticks)
{
    // The source runs at the start of every call, not just of the first, so it must bear
    // repetition. Its time is counted along with the ticks.
    return [&stage, set_up = running(stage, source), ticks] {
        set_up();
        for (int tick = 0; tick < ticks; ++tick) stage.show();
        glFinish();
    };
}

void time_model_calls(benchmark::State& state, const char* work, const char* against, double goal)
{
    SceneStage stage;
    add_model_file(stage, 200);
    add_model_file(stage, 2000);
    // Each move function makes 50 * 200 = 10,000 assignments per run. The model is given the name
    // of a frame with every call, whereas the clips are held in an array. `x` differs from one
    // round to the next, so each call brings a new position.
    stage.show(R"(
        small = new Model3D(); small.loadFile("200.j3m");
        large = new Model3D(); large.loadFile("2000.j3m");
        names = []; clips = [];
        for (i = 0; i < 200; i++) { names.push("f" + i); clips.push(clip_at(this, "c" + i, 0, 0)); }
        function move_frames(model, names) {
            for (var x = 0; x < 50; x++) for (var i = 0; i < 200; i++) model.setPosX(x, names[i]);
        }
        function move_clips(clips) {
            for (var x = 0; x < 50; x++) for (var i = 0; i < 200; i++) clips[i]._x = x;
        }
    )");
    compare(state, {running(stage, work), running(stage, against), goal});
}

void model_calls(benchmark::State& state)
{
    time_model_calls(state, "move_frames(small, names);", "move_clips(clips);", 1.5);
}
RATIO_BENCHMARK(model_calls);

void model_calls_in_a_large_tree(benchmark::State& state)
{
    // Both sides pass the same 200 names and make the same number of calls. Only the tree differs,
    // with 2000 frames against 200.
    time_model_calls(state, "move_frames(large, names);", "move_frames(small, names);", 1.2);
}
RATIO_BENCHMARK(model_calls_in_a_large_tree);

// One player lives at a time, so the two sides take their turns one after the other.
void resting_scene(benchmark::State& state)
{
    // The stage lives inside the lambda, so its player is gone before the next call makes another.
    const auto time_with = [](const std::string& for_each_clip) {
        SceneStage stage;
        add_model_file(stage, 200);
        // The given statements are spliced into the body of the loop and run once for each of the
        // ten clips, which they know as `c`.
        stage.show("for (i = 0; i < 10; i++) { c = clip_at(this, 'c' + i, 0, 0);" + for_each_clip +
                   "}");
        const auto ticks = ticking(stage, "", 5000);
        // The first measurement serves as the start value and the loop adds the rest, so kTurns
        // are taken in all.
        double quickest = processor_time_of(ticks);
        for (int turn = 1; turn < kTurns; ++turn)
            quickest = std::min(quickest, processor_time_of(ticks));
        return quickest;
    };
    for (auto _ : state) {
        const double work =
            time_with("c.s = flat_scene(c, 100, 100); c.s.attachModelFile('200.j3m');");
        report_ratio(state, work, time_with(""), 1.5);
    }
}
// One iteration is enough, because time_with repeats its measurement by itself.
BENCHMARK(resting_scene)->Iterations(1);

void clip_textures(benchmark::State& state)
{
    SceneStage stage(256, 256);
    stage.show(R"(
        Stage.scaleMode = "noScale"; Stage.align = "TL";
        box(this, "c", BLUE, 0, 0, 256, 256); m = new Material3D();
        for (i = 0; i < 50; i++) disc(c, "d" + i, i * 5000, i * 5, i * 37 % 256, 20);
    )");
    // Each side sets `_visible` and replaces onEnterFrame when its turn begins, which undoes what
    // the other side left. The term `1 - c._x` switches between 0 and 1, so the clip moves in
    // every tick and an earlier picture of it is out of date. The work hides the clip and draws it
    // into the material; the baseline shows it on the stage.
    compare(state,
            {.work = ticking(stage,
                             "c._visible = false; onEnterFrame = function() { c._x = 1 - c._x; "
                             "m.draw(256, 256, c); };",
                             20),
             .against = ticking(
                 stage, "c._visible = true; onEnterFrame = function() { c._x = 1 - c._x; };", 20),
             .goal = 1.5});
}
RATIO_BENCHMARK(clip_textures);

void resized_scene(benchmark::State& state)
{
    SceneStage stage(400, 400);
    // The handler passes 91 to 99, then 90, and starts over, so no two ticks in a row ask for the
    // same view.
    stage.show(R"(
        s = flag_scene(clip_at(this, "c", 0, 0), 100, 100); n = 0;
        onEnterFrame = function() { s.setView(90 + ++n % 10); };
        function add_effects() {
            s.addEffector(new ColorEffector3D("a")); s.addEffector(new WaterEffector3D("b"));
            s.addEffector(new BlurEffector3D("c"));
        }
        function remove_effects() {
            s.removeEffectorByName("a"); s.removeEffectorByName("b"); s.removeEffectorByName("c");
        }
    )");
    // The sides depend on each other: the first adds the three effects and the second takes them
    // away by name. They must alternate, with the adding side first, or effects would pile up or
    // be missing.
    compare(state,
            {ticking(stage, "add_effects();", 20), ticking(stage, "remove_effects();", 20), 1.1});
}
RATIO_BENCHMARK(resized_scene);

}  // namespace
