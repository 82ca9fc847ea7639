// What the methods of the 3D classes take and give.

#include <gtest/gtest.h>

#include "j3/engine/load_events.h"
#include "j3/render/effector.h"
#include "j3/render/particle_system.h"
#include "j3/render/shadow_map.h"
#include "j3script/classes/camera3d.h"
#include "j3script/classes/class_rows.h"
#include "j3script/classes/plain_calls.h"
#include "j3script/objects/load_reports.h"
#include "j3script/objects/wrappers.h"
#include "script/engine_record.h"
#include "support/players/scene_stage.h"

namespace {

// An expression and its value as a text, or statements.
struct Step {
    // Either one expression or whole statements. Statements must end with a semicolon, because
    // more script is put straight after them. An expression is put behind an assignment, so a
    // comma outside brackets would cut it short.
    std::string source;
    // The expected result in its text form: a list is its items joined by commas, as in "b,a", and
    // "null" expects a null from the script. A null pointer marks the source as statements.
    const char* value = nullptr;
};

// The steps run in order on one stage and script variables last from step to step, so a step may
// lean on what earlier ones made or changed. A mismatch does not end the run, so one wrong step
// can bring down those after it; look at the first failure.
void expect_steps(SceneStage& stage, const std::vector<Step>& steps)
{
    stage.add_sample_files();
    for (const auto& [source, value] : steps) {
        // The expression c.getFov() runs as r = c.getFov(), and the statement m = null; runs as m
        // = null;r = 'through';. Since r is set last, the marker is written only after the
        // statements before it have run.
        const std::string script = value ? "r = " + source : source + "r = 'through';";
        EXPECT_EQ(stage.result_of(script), value ? value : "through") << source;
    }
}

// Gives the engine's own object behind a script variable, for fields that no script method reads.
// The pointer is followed without a check, so the variable must hold a wrapper whose object is a
// T. The reference is good for as long as that object lives, even when the variable is given
// another value.
template <class T>
T& object_in(SceneStage& stage, const char* variable)
{
    return *engine_object_of<T>(stage.player().value(variable));
}

}  // namespace

// Default names share one counter over the classes and are written in hexadecimal. The model takes
// 1; the camera named 'c' takes no number, but its unnamed clone takes 2; the light takes 3,
// because the number 7 does not count as a name. These steps have to stay first, or the numbers
// shift.
TEST(Methods3D, NamesAndWrappers)
{
    SceneStage stage;
    // A name is cut to 43 characters, yet a lookup by the long name still finds the model. While
    // the script holds m, the lookup returns the same wrapper, with its own property. After m =
    // null the model lives on in the scene, but the next lookup makes a fresh wrapper without that
    // property. Methods can be called but not read as members, so typeof m.getName is "undefined".
    const std::vector<Step> steps = {
        {"new Model3D().getName()", "model_0x1"},
        {"new Camera3D('c').clone().toString()", "camera_0x2"},
        {"new Light3D(7).getName()", "light_0x3"},

        {"s = new Scene3D(); n = 'a name that is longer than forty-three bytes, and so is cut';"},
        {"m = s.addModel(new Model3D(n)); m.own = 1;"},
        {"m.getName().length", "43"},
        {"s.getModelByName(n).own", "1"},
        {"m = null;"},
        {"s.getChildByName(n).own", "undefined"},
        {"s.getChildByName(n).getVisible()", "true"},

        {"m = new Model3D();"},
        {"m.getname()", "undefined"},
        {"typeof m.getName", "undefined"},
        {"m.hasOwnProperty('x')", "undefined"},
        {"s.toString()", "undefined"},
        {"new Effector3D().hasOwnProperty('x')", "false"},
        {"new BlurEffector3D().hasOwnProperty('x')", "undefined"},

        {"m.makePlane(new TextMaterial3D('t', 1, 1, 0, 0, 'kept'));"},
        {"m.getMaterial().getText()", "kept"},
    };
    expect_steps(stage, steps);

    // The third argument gives a stage where GETNAME() is answered like getName(), unlike the
    // first stage, where getname() is undefined.
    SceneStage old(100, 100, 6);
    old.show("e = new ColorEffector3D('e'); e.setsepia(); f = e.clone(); f.setSepia();");
    EXPECT_EQ(old.result_of("r = e.GETNAME();"), "e");
    // The misspelt setsepia() has done nothing even on this stage: the share of the tint is still
    // 0. The clone got setSepia() as it is spelt, and has 0.875.
    EXPECT_EQ(object_in<J3Effector>(old, "e").offset_x, 0);
    EXPECT_EQ(object_in<J3Effector>(old, "f").offset_x, 0.875f);
}

// Covers adding, finding, listing and removing for each kind of thing that a scene holds, then its
// states, fog and skybox. The return values differ on purpose: undefined for a missing argument,
// null or false for something not found or refused.
TEST(Methods3D, Scene)
{
    SceneStage stage;
    // Lists run from the newest to the oldest, so after m0 to m39 the first entry is m39. A second
    // model called m0 leaves the count at 40, whereas a second channel called wave is refused with
    // null. Removing the active camera a makes b active. Of 20 lights one is switched off and one
    // removed, which leaves 19 in the list and 18 activated, with l17 in front. An unknown name
    // given to sortingCamera() clears the choice, but no name at all keeps it.
    const std::vector<Step> steps = {
        {"s = new Scene3D(); for (i = 0; i < 40; i++) s.addModel(new Model3D('m' + i));"},
        {"l = s.modelsList();"},
        {"l.length", "40"},
        {"l[0]", "m39"},
        {"s.addModel(new Model3D('m0'))", "[object Object]"},
        {"s.childrenList().length", "40"},
        {"s.addModel(new Camera3D())", "null"},
        {"s.removeModelByName('m0')", "true"},
        {"s.removeChildByName('m0')", "false"},
        {"s.getModelByName(0)", "null"},

        {"s.addCamera(new Camera3D('a')); s.addCamera(new Camera3D('b'));"},
        {"s.camerasList()", "b,a"},
        {"s.activateCamera('a')", "true"},
        {"s.activateCamera('z')", "false"},
        {"s.sortingCamera('b')", "true"},
        {"s.sortingCamera()", "false"},
        {"s.getSortingCamera().getName()", "b"},
        {"s.sortingCamera('z')", "false"},
        {"s.getSortingCamera()", "null"},
        {"s.removeCameraByName('a')", "true"},
        {"s.getActivatedCamera().getName()", "b"},

        {"s.getActivatedLight()", "null"},
        {"for (i = 0; i < 20; i++) s.addLight(new Light3D('l' + i));"},
        {"s.getLightByName('l19').deactivateLight(); s.removeLightByName('l18');"},
        {"l = s.getActivatedLight();"},
        {"l.length", "18"},
        {"l[0].getName()", "l17"},
        {"s.lightsList().length", "19"},

        {"s.attachModelFile()", "undefined"},
        {"s.attachModelFile('no')", "null"},
        {"s.attachModelFile('arm.j3m?0.5').getName()", "arm"},
        {"s.attachModelFile('arm.j3m')", "null"},
        {"s.attachChannelFile('wave.j3a').getTarget().getName()", "arm"},
        {"s.addChannel(new Channel3D('wave'))", "null"},
        {"s.isPlaying()", "false"},
        {"s.playAllAnimations()", "undefined"},
        {"s.isPlaying()", "true"},
        {"s.removeChannelByName('wave')", "true"},
        {"s.channelsList().length", "0"},
        {"s.addChannel(new Channel3D('c')).getName()", "c"},
        {"s.removeAllChannels()", "null"},
        {"s.channelsList().length", "0"},
        {"s.loadFile('arm')", "false"},
        {"s.loadFile()", "false"},

        {"s.addEffector(new BlurEffector3D('e')); s.addParticle(new Particle3D('p'));"},
        {"s.effectorsList()", "e"},
        {"s.getEffectorByName('e').loadFile('red.tga#1')", "true"},
        {"s.removeEffectorByName('e')", "true"},
        {"s.effectorsList().length", "0"},
        {"s.particlesList()", "p"},
        {"s.getParticleByName('p').getProcess()", "true"},
        {"s.removeParticleByName('p')", "true"},
        {"s.particlesList().length", "0"},

        {"m = new Material3D('sky'); m.loadFile('red.tga');"},
        {"s.setState('zsort', 1)", "true"},
        {"s.setState('ZSort')", "false"},
        {"s.setState('x', 1)", "false"},
        {"s.applyFog()", "true"},
        {"s.applySkybox(200, 0)", "false"},
        {"s.setSkyboxMaterial(m)", "null"},
        {"s.applySkybox(200)", "true"},
        {"s.setSkyboxMaterial(m) == m", "true"},
        {"s.getSkyboxMaterial() == m", "true"},
        {"s.removeSkyboxMaterial()", "true"},
        {"s.removeSkyboxMaterial()", "false"},
    };
    // The arm and wave files that the steps attach are put in place by expect_steps(), as are the
    // images.
    expect_steps(stage, steps);
}

// Arguments of the wrong type fall back instead of raising an error: a field of view of 'x' gives
// 60. A far plane of 40000 ends at the top of a signed 16.16 number, just under 32768, hence the
// rounding in that step. In setLookAt(1, 'a', 3) the 3 is not used either, and z becomes 0.
TEST(Methods3D, CameraAndLight)
{
    SceneStage stage;
    // The moves of the camera add up: z is 64, zoom(2) halves the distance to the target at 0 and
    // gives 32, zoom(0) is ignored, and translate() adds 2 along the axis, whose length of 9 does
    // not matter. So z is 34, and the target has moved along to 2. A second setOrtho(true, 8) does
    // not replace the 7. Without a size, a 90 degree camera at z 50 gets 50, as the tangent of 45
    // degrees is 1.
    const std::vector<Step> steps = {
        {"c = new Camera3D();"},
        {"c.getFov()", "60"},
        {"c.getRatio()", "1"},
        {"c.getNear()", "10"},
        {"c.getFar()", "5000"},
        {"c.getOrtho()", "false"},
        {"c.getLookAtZ()", "-1"},
        {"c.getUpY()", "1"},

        {"c = new Camera3D(0, 'x', 1.5, 1, 40000, false); c.setLocalPos(1, 2, 3); c.identity();"},
        {"c.getFov()", "60"},
        {"c.getRatio()", "1"},
        {"c.getNear()", "1"},
        {"Math.round(c.getFar())", "32768"},
        {"c.getLookAtY()", "1"},
        {"c.getZ()", "0"},

        {"c = new Camera3D(); c.setLookAt(1, 'a', 3);"},
        {"c.getLookAtX()", "1"},
        {"c.getLookAtZ()", "0"},
        {"c.lookAt(c); c.setLocalPosZ(64); c.setLocalPosZ(); c.zoom(2); c.zoom(0);"},
        {"c.setRatio(0); c.moveRight(5); c.moveDown(1); c.translate(2, 0, 0, 9);"},
        {"c.getX()", "5"},
        {"c.getY()", "-1"},
        {"c.getLocalZ()", "34"},
        {"c.getLookAtZ()", "2"},
        {"c.getRatio()", "1"},

        {"c.setOrtho(true, 7); c.setOrtho(true, 8);"},
        {"c.getOrtho()", "true"},
        {"c.getMag()", "7"},
        {"c.setOrtho(false);"},
        {"c.getOrtho()", "false"},
        {"c = new Camera3D('c', 90); c.setLocalPosZ(50); c.setOrtho();"},
        {"Math.round(c.getMag())", "50"},
        {"m = new Model3D(); m.makeBox(); m.setLocalPos(50, 0, 0); c.lookAt(m);"},
        {"c.getLookAtX()", "50"},

        {"l = new Light3D('l', 'x', 2); l.setDiffuse(0xFF336699); l.setSpecular(-5);"},
        {"l.setAmbient('red'); l.setIntensity(2); l.setIntensity(); l.translateXYZ(1);"},
        {"l.getX()", "1"},
        {"l.getY()", "2"},
        {"l.getZ()", "-1000"},
        {"l.getAmbient()", "4278190080"},
        {"l.getDiffuse() == 0xFF326598", "true"},
        {"l.getSpecular()", "0"},
        {"l.getIntensity()", "2"},
        {"k = l.clone('k');"},
        {"[k.getName(), k.getX(), k.getDiffuse() == 0xFF326598, k.getIntensity()]", "k,1,true,2"},

        {"l.setShadowMap(true)", "false"},
        {"l.setSpot();"},
        {"l.setShadowMap(5, 1)", "true"},
        {"l.removeShadowMap()", "true"},
        {"l.removeShadowMap()", "false"},
        {"l.setShadowMap(false, 7, 0.5, 0.25, 64)", "true"},
        {"l.setShadowMap(true)", "true"},
    };
    // A light's colours do not come back exactly: each channel of 0x336699 returns one lower, as
    // 0x326598, so the expected values must not be "corrected" to what was set. A shadow map is
    // refused until setSpot() has been called.
    expect_steps(stage, steps);
    // No script method reads the shadow settings back, so they are taken from the light itself.
    const J3ShadowSettings& shadow = object_in<J3Light>(stage, "l").shadow_map->settings;
    // These are the settings of the call with five arguments: the later setShadowMap(true) answers
    // true but leaves is_exponential false. The distances 0.5 and 0.25 have given way to 100 and
    // 1000, and the size 64 to 128. The shifts drop the 16 fraction bits of the distances.
    EXPECT_EQ(std::tuple(shadow.is_exponential, shadow.colour, shadow.near >> 16, shadow.far >> 16,
                         shadow.size),
              std::tuple(false, 7u, 100, 1000, 128));
}

// An empty model has no node to keep a setting, so its depth stays 0 until makeCube() gives it a
// root and six faces. After that, a setter without a node name reaches the faces as well, while a
// getter without one reads the root: setDepth(3) and then setDepth(4, 'root') give 4 for the model
// and 3 for face3.
TEST(Methods3D, ModelAndChannel)
{
    SceneStage stage;
    // The position of face0 follows from its parent: y is 2 + (5 + 1) * 3 = 20 and x is 0 + 1 * 2
    // = 2. The translate() after setDisable() does not show in getX(). The hand in the arm file
    // goes from -40 at frame 0 to 40 at frame 8, ten units a frame. Loaded at twice the size, it
    // starts at -80 and stands at 2 * 20 = 40 in frame 6. A scene is no target for a channel, so
    // setTarget(s) keeps the model.
    const std::vector<Step> steps = {
        {"m = new Model3D(); m.setDepth(1); m.setBillboard();"},
        {"m.getDepth()", "0"},
        {"m.getBillboard()", "false"},
        {"m.getGPUSkinning()", "false"},
        {"m.getScaleX()", "1"},
        {"m.clone()", "null"},
        {"m.setMaterial(paint(0))", "null"},
        {"m.childrenList().length", "0"},
        {"m.loadFile()", "undefined"},
        {"m.loadFile('no')", "false"},
        {"m.loadFile('no', 0)", "true"},

        {"p = paint(0);"},
        {"m.makeCube(null, 1, p)", "true"},
        {"m.makeBox()", "false"},
        {"m.childrenList('root').length", "6"},
        {"m.childrenList()", "root,face0,face1,face2,face3,face4,face5"},
        {"m.getMaterial('face2') == p", "true"},
        {"m.getMaterial('face2', 1)", "null"},
        {"m.setMaterial(m)", "undefined"},
        {"m.setMaterial(p, 5) == p", "true"},
        {"m.removeMaterial('face0')", "true"},
        {"m.getMaterial('face0')", "null"},
        {"m.getMaterial('face5') == p", "true"},

        {"m.setVisible(0); m.setVisible(false, 'face1'); m.setDepthTest(1);"},
        {"m.setDepthTest(true, 'face1'); m.setDepth(3); m.setDepth(4, 'root');"},
        {"m.getVisible()", "true"},
        {"m.getVisible('face1')", "false"},
        {"m.getVisible('no')", "false"},
        {"m.getDepthTest()", "false"},
        {"m.getDepthTest('face1')", "true"},
        {"m.getDepth()", "4"},
        {"m.getDepth('face3')", "3"},
        {"m.getCameraMap()", "null"},
        {"m.setCameraMap('c'); m.removeCameraMap('face0');"},
        {"m.getCameraMap('face1')", "c"},
        {"m.getCameraMap('face0').length", "0"},

        {"m.setLocalPos(1, 2, 3); m.setLocalPosX(); m.setLocalPosZ(); m.setPosY(5, 'face0');"},
        {"m.scale(2, 3); m.translateXYZ(1, 1, 1, 'face0'); m.setDisable();"},
        {"m.translate(10, 1, 0, 0);"},
        {"m.getX()", "0"},
        {"m.getLocalZ()", "3"},
        {"m.getPosY('face0')", "5"},
        {"m.getX('face0')", "2"},
        {"m.getY('face0')", "20"},
        {"m.getZ('face0')", "5"},
        {"m.getDisable()", "true"},

        {"m = new Model3D(); m.loadFile('arm.j3m', 2);"},
        {"m.getX('hand')", "-80"},

        {"s = new Scene3D(); s.addModel(m); c = s.attachChannelFile('wave.j3a');"},
        {"c.setCurrentFrame(6); c.setCurrentFrame(1, 'no');"},
        {"c.getStartFrame()", "0"},
        {"c.getEndFrame()", "8"},
        {"c.getCurrentFrame()", "6"},
        {"m.getX('hand')", "40"},
        {"c.childrenList()", "hand"},
        {"c.clone().getTarget() == m", "true"},
        {"c.setTarget(s); c.play(true, 3, 'x');"},
        {"c.getCurrentFrame()", "3"},
        {"c.isPlaying()", "false"},
        {"c.getTarget() == m", "true"},
        {"n = new Model3D(); n.loadFile('arm.j3m'); c.setTarget(n); c.setCurrentFrame(8);"},
        {"c.getTarget() == n", "true"},
        {"n.getX('hand')", "40"},
        {"c.play(true, 2, 5, 'hand');"},
        {"c.getCurrentFrame('hand')", "2"},
        {"c.isPlaying()", "true"},
        {"new Channel3D().getTarget()", "null"},
    };
    expect_steps(stage, steps);
}

// Values out of range are brought back or cut: a glossiness of 150 becomes 100, and an alpha of
// 256 becomes 0, its low byte. A number is not taken for true, so setOneSide(1) turns the flag
// off, yet setItalic(0) turns italics on.
TEST(Methods3D, Materials)
{
    SceneStage stage;
    // A text material made without a size answers undefined for its text; one with a size works.
    // Its getters are read after clone(), so they also show what a copy carries over. Text colours
    // come back signed, so opaque black is -16777216, where a light gives 4278190080 for the same
    // bits. The text is drawn into a bitmap before the greatest scroll positions are read: three
    // lines give 3.
    const std::vector<Step> steps = {
        {"m = new Material3D(null, 3, 0, 'x', 0);"},
        {"m.getShadeMode()", "3"},
        {"m.getEmission()", "0"},
        {"m.getDiffuse() == 0xFFCBCBCB", "true"},
        {"m.getSpecularLevel()", "100"},
        {"m.getGlossiness()", "10"},
        {"m.getTiled()", "true"},
        {"m.getSmooth()", "true"},
        {"m.getOneSide()", "true"},
        {"m.getShadowReceiver()", "true"},

        {"m.setSpecularLevel(37); m.setGlossiness(150); m.setShadowOccluder(false);"},
        {"m.attachColor(0xFF00, 256); m.setOneSide(1);"},
        {"m.getSpecularLevel()", "37"},
        {"m.getGlossiness()", "100"},
        {"m.getShadowOccluder()", "false"},
        {"m.getColor()", "65280"},
        {"m.getAlpha()", "0"},
        {"m.getOneSide()", "false"},

        {"f = 'red.tga';"},
        {"m.loadFile()", "false"},
        {"m.loadFile(f)", "true"},
        {"m.setSmooth(1)", "undefined"},
        {"m.getSmooth()", "false"},
        {"m.getTiled()", "false"},
        {"m.loadAlphaMapFile()", "undefined"},
        {"m.loadAlphaMapFile(f)", "true"},
        {"m.loadCubeMapFile(f, f, f, f, f)", "false"},
        {"m.loadCubeMapFile(f, f, f, f, f, f)", "true"},
        {"m.attachBitmap(m)", "false"},

        {"m.applyEffect('REFLECT', 2)", "true"},
        {"m.applyEffect('glow')", "false"},
        {"m.applyEffect('bump')", "false"},
        {"m.applyEffect('bump', f)", "true"},
        {"m.drawScene(m)", "undefined"},
        {"m.drawScene(new Scene3D())", "false"},
        {"m.draw(1, 1)", "undefined"},
        {"m.draw('1', 1, this)", "undefined"},
        {"m.draw(0, 1, this)", "false"},
        {"m.draw(1, 1, this)", "true"},
        {"m.attachScreen()", "true"},

        {"t = new TextMaterial3D('t'); t.setText('a'); t.setBold();"},
        {"t.getText()", "undefined"},
        {"t.getFontFace()", "undefined"},
        {"t.isBold()", "false"},
        {"t.getFontHeight()", "0"},
        {"t.loadBgImage(f)", "false"},
        {"t.loadFile(f)", "undefined"},

        {"t = new TextMaterial3D('t', 20, 20); t.setText(12.7); t.setText(null);"},
        {"t.setPosition(3); t.setFontHeight(); t.setScroll(); t.setItalic(0); t.setHScroll(3);"},
        {"t.setBgColor(0xFFFFFFFE); t = t.clone();"},
        {"t.getText()", "12"},
        {"t.getXPosition()", "3"},
        {"t.getFontFace()", "Times New Roman"},
        {"t.getFontHeight()", "12"},
        {"t.getFontColor()", "-16777216"},
        {"t.getScroll()", "1"},
        {"t.isItalic()", "true"},
        {"t.getHScroll()", "3"},
        {"t.getBgColor()", "-2"},
        {"t.loadBgImage()", "undefined"},
        {"t.loadBgImage('no')", "false"},

        {"t.setMultiline(); t.setText('a\\nb\\nc');"},
        {"t.getBitmapData(new flash.display.BitmapData(2, 2));"},
        {"t.getMaxScroll()", "3"},
        {"t.setText('a long line'); t.getBitmapData(new flash.display.BitmapData(2, 2));"},
        {"t.getMaxHScroll() > 30", "true"},
    };
    expect_steps(stage, steps);
}

// Effectors differ in what they accept: the colour effector refuses materials, files and swapUV(),
// while the water effector takes them. Frames count from 0, so with a single frame
// setCurrentFrame(0) succeeds and setCurrentFrame(1) fails.
TEST(Methods3D, ParticlesAndEffectors)
{
    SceneStage stage;
    const std::vector<Step> steps = {
        {"p = new Particle3D(); p.setPos(1, 2); p.setRotation(0, 0, 3); p.setVisible(0, false);"},
        {"p.setBillBoard(); m = paint(0);"},
        {"p.setParticles()", "true"},
        {"p.getY()", "2"},
        {"p.getRotationZ()", "3"},
        {"p.getVisible()", "true"},
        {"p.getProcess()", "true"},
        {"p.getBillBoard()", "true"},
        {"p.setMaterial(p)", "undefined"},
        {"p.setMaterial(m) == m", "true"},
        {"p.getMaterial() == m", "true"},
        {"p.setMaterial(null)", "null"},
        {"p.removeMaterial()", "false"},

        {"e = new ColorEffector3D();"},
        {"e.stop()", "true"},
        {"e.isPlay()", "false"},
        {"e.play(true, 3)", "true"},
        {"e.isPlay()", "true"},
        {"e.setMaterial(m)", "null"},
        {"e.loadFile('red.tga')", "false"},
        {"e.swapUV()", "false"},
        {"e.nextFrame()", "false"},
        {"e.getFrameCount()", "0"},

        {"e = new WaterEffector3D();"},
        {"e.swapUV(1)", "false"},
        {"e.setMaterial(m) == m", "true"},
        {"e.swapUV(1)", "true"},
        {"e.getFrameCount()", "1"},
        {"e.setCurrentFrame()", "false"},
        {"e.setCurrentFrame(0)", "true"},
        {"e.setCurrentFrame(1)", "false"},
        {"e.loadFile('no')", "false"},
    };
    expect_steps(stage, steps);

    // The script measures y from the top, the scissor from the bottom: a top of 20 and a height of
    // 50 in a view of 100 give 100 - 20 - 50 = 30. In the second case the width of 200 is cut to
    // the 20 left of the edge, and the top of -3 counts as 0, which gives 90. No arguments mean
    // the whole view, and a rectangle that starts past the edge becomes one pixel outside it.
    const struct {
        const char* arguments;
        WindowRect rect;
    } rects[] = {{"10, 20, 30, 50", {10, 30, 30, 50}},
                 {"80, -3, 200, 10", {80, 90, 20, 10}},
                 {"", {0, 0, 100, 100}},
                 {"100, 0", {-1, -1, 1, 1}}};
    for (const auto& [arguments, rect] : rects) {
        stage.show(std::string("p.setRect(") + arguments + ");");
        const auto& p = object_in<J3ParticleSys>(stage, "p");
        EXPECT_EQ((WindowRect{p.scissor_x, p.scissor_y, p.scissor_width, p.scissor_height}), rect)
            << arguments;
    }

    J3Effector& water = object_in<J3Effector>(stage, "e");
    // The sample image makes a sheet of one frame, so the count is raised by hand to let
    // setCurrentFrame(3) through. Loading must then put the frame back to 0, since frame 3 does
    // not exist in the new sheet.
    water.frame_count = 4;
    stage.show("e.setCurrentFrame(3); e.loadFile('red.tga');");
    EXPECT_EQ(water.current_frame, 0) << "the new sheet has a single frame";

    // A direction outlasts the adding and a new size.
    stage.show(
        "e = new BlurEffector3D(); e.setDirection(5, 0); s = new Scene3D(this); s.addEffector(e); "
        "s.setView(27);");
    EXPECT_FLOAT_EQ(object_in<J3Effector>(stage, "e").offset_x, 0.5f);
    EXPECT_EQ(object_in<J3Effector>(stage, "e").offset_y, 0);
}

// The turns add up on one tile, so their order matters. After rotationZ(90) the tile's own x axis
// stands upright on the screen, and rotationX(180) therefore swaps left and right: gbrb becomes
// bgbr. A turn about the screen's x axis would swap top and bottom and give rbgb.
TEST(Methods3D, ModelsTurnAboutTheirOwnAxes)
{
    // Red and green above blue.
    SceneStage stage;
    stage.add_sample_files();
    // The tile needs both sides, as rotationX(180) turns its back to the camera.
    stage.show(R"(
        s = flat_scene(this, 100, 100); flag = new Material3D(); flag.loadFile("flag.tga");
        flag.setOneSide(false); m = tile(s, flag, 0, 0, 100, 100);)");
    // The getX() entry turns nothing; it checks the picture that the other turns start from.
    for (const auto& [turn, quarters] : {std::pair("getX()", "rgbb"),
                                         {"rotationZ(90)", "gbrb"},
                                         {"rotationX(180)", "bgbr"},
                                         {"rotationY(180)", "brbg"},
                                         {"rotation(-90, 0, 0, 1)", "bbgr"}}) {
        stage.show(std::string("m.") + turn + ";");
        EXPECT_EQ(stage.quarters(0, 0, 100, 100), quarters) << turn;
    }
}

// One effector goes through the calls in order, so a row also shows what the earlier calls left.
// setColor(1, 2) lacks a channel and keeps the former tint; setOffset() changes the share alone
// and stops at 1; setSepia() puts the share back to 0.875.
TEST(Methods3D, ColourEffectorsTintTheScene)
{
    SceneStage stage;
    stage.show("e = new ColorEffector3D();");
    const J3Effector& effector = object_in<J3Effector>(stage, "e");
    const struct {
        const char* call;
        VECTOR4f tint;
        float share;  // of the tint; the rest is the scene's own colour
    } steps[] = {
        {"toString()", {1, 1, 1, 1}, 0},
        {"setSepia()", {1.2f, 1, 0.8f, 1}, 0.875f},
        {"setColor(0.5, 0.25, 2)", {0.5f, 0.25f, 2, 1}, 0.875f},
        {"setColor(1, 2)", {0.5f, 0.25f, 2, 1}, 0.875f},
        {"setColor(0, 0, 0, 0.5)", {0, 0, 0, 0.5f}, 0.875f},
        {"setOffset(0.25)", {0, 0, 0, 0.5f}, 0.25f},
        {"setOffset(1.5)", {0, 0, 0, 0.5f}, 1},
        {"setSepia()", {1.2f, 1, 0.8f, 1}, 0.875f},
        {"setGrayscale()", {1, 1, 1, 1}, 1},
    };
    for (const auto& step : steps) {
        stage.show(std::string("e.") + step.call + ";");
        EXPECT_TRUE(effector.colour == step.tint) << step.call;
        // Exact comparison works here because 0.25 and 0.875 have exact binary forms.
        EXPECT_EQ(effector.offset_x, step.share) << step.call;
        EXPECT_EQ(effector.offset_y, 1 - step.share) << step.call;
    }
}

TEST(Methods3D, FogComesAndGoes)
{
    SceneStage stage;
    stage.show("s = flat_scene(this, 100, 100); tile(s, paint(RED), 0, 0, 100, 100);");
    // The fog colour has its alpha last: 0x0000FFFF paints blue, where alpha first would mean
    // cyan. The fog is applied again before clearFog(), because the row before it already shows
    // the bare red tile.
    for (const auto& [call, row] :
         {std::pair("applyFog(0x0000FFFF, 1, 0, 1)", "bbbb"),
          std::pair("applyFog(0x0000FFFF, 1, 0, 1, true, 0)", "rrrr"),
          std::pair("applyFog(0x0000FFFF, 1, 0, 1)", "bbbb"), std::pair("clearFog()", "rrrr")}) {
        stage.show(std::string("s.") + call + ";");
        EXPECT_EQ(stage.quarters(0, 0, 100, 100), row) << call;
    }
}

TEST(Methods3D, PresetsWorkOnceTheirRowsAreAdded)
{
    SceneStage stage;
    // Both rows have to be in the table before the first step, which calls makeBoxRotation() and
    // keeps the controller it returns.
    stage.player().engine().classes.add(preset_scene_3d_row);
    stage.player().engine().classes.add(controller_3d_row);
    const std::vector<Step> steps = {
        {"s = new Scene3D(this); m = paint(RED); c = s.makeBoxRotation(m, m, m, m, 'box');"},
        {"c.play(true, 5);"},
        {"s.controllersList()", "box"},
        {"s.getActivatedController() == c", "true"},
        {"c.getCurrentFrame()", "5"},
        {"c.getMaterial(3) == m", "true"},
        {"c.setMaterial(null, 9)", "null"},
        {"s.getControllerByName()", "undefined"},
        {"s.removeControllerByName('no')", "true"},
        {"s.activateController('no')", "false"},
    };
    expect_steps(stage, steps);
    stage.show("c.stop(); c.setCurrentFrame(0);");
    // One more tick without a script: a controller that still played would have left frame 0.
    stage.show();
    EXPECT_EQ(stage.result_of("r = c.getCurrentFrame();"), "0");
    EXPECT_EQ(stage.quarters(0, 0, 100, 100), "rrrr");
}

// These calls go straight to the engine, as no script method leads to them here, and their effects
// are read back through the script.
TEST(Methods3D, CallsThatThePlayerDoesNotMake)
{
    SceneStage stage;
    stage.add_sample_files();
    stage.show(R"(
        c = new Camera3D("c", 90); c.setLookAt(0, 0, -80); log = "";
        good = new Material3D(); good.loadFile("red.tga", true);
        good.onLoadInit = function(material) { log += material.getName(); };
    )");
    // The camera stays at the origin and the target comes nearer: from -80 to -40.
    J3i_Camera3D_TargetZoom(object_in<J3Camera>(stage, "c"), 2 * kFixedOne);
    // The step is a share of the view's width at the target. At a distance of 40 and 90 degrees
    // the view is 80 wide, so a quarter is 20. Before the zoom it would have been 40, so the order
    // counts.
    J3i_Camera3D_Truck(object_in<J3Camera>(stage, "c"), kFixedOne / 4, 0);
    EXPECT_EQ(stage.result_of("r = c.getLookAtZ() + ' ' + Math.round(c.getX());"), "-40 20");

    // The handler logs the name that the material has when it is called, so the new name shows
    // that it ran after this line.
    J3i_SetName(object_in<J3Material>(stage, "good"), "loaded");
    J3_RegEvtMaterial(object_in<J3Material>(stage, "good"));
    // The second frame shows that the event is used up by the first call; otherwise the log would
    // read "loadedloaded".
    for (int i = 0; i < 2; ++i) q5_j3CountFrame(stage.player().engine(), 0);
    EXPECT_EQ(stage.result_of("r = log;"), "loaded");
}
