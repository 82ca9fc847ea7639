// A 3D scene, model or animation that is read, played, drawn and hit.

#include "authoring/writers/scenes/scene_file_sample.h"
#include "j3/animation/channel_player.h"
#include "j3/files/scene_reader.h"
#include "j3/mesh/gpu_skin.h"
#include "j3/scene/picking.h"
#include "j3/scene/world_objects.h"
#include "support/players/world_viewer.h"

namespace {

// Serves as the viewer's size and gives the point of the hit test, (8, 8), the middle of the
// picture.
constexpr int32_t kSize = 16;

// Models and animations join a sound scene, which they need not fit.
bool read_into(J3Scene& scene, J3Context& context, std::span<const uint8_t> file)
{
    // Written once and decoded anew for each input that is not a scene of its own.
    static const FileBytes sound_file = SceneFileWriter().scene_file(sample_scene());
    // The third byte chooses the reader. Files of two bytes or fewer get 0, which is neither 'S'
    // nor 'M', and so are read as animations.
    const char kind = file.size() > 2 ? char(file[2]) : 0;
    if (kind == 'S') return J3f_DecodeScene(scene, file) == 0;

    J3f_DecodeScene(scene, sound_file);
    J3World& world = scene.world;
    if (kind == 'M') {
        // Decodes over the first model of the sample scene, so that scene has to be read before
        // and must hold at least one model.
        if (J3f_DecodeModel(**world.models.begin(), file) != 0) return false;
        // The channels were attached while the old model was there, so they are attached again to
        // meet the new one.
        for (const auto& channel : world.channels) J3_AttachChnanel(world, *channel);
        return true;
    }
    const Shared<J3Channel> channel = J3_CreateChannel(context);
    if (J3f_DecodeAnimation(*channel, file) != 0) return false;
    // The sample's own channels go first, which leaves the decoded one as the only channel that
    // plays.
    J3_DeleteAllWorldObjects(world, J3ObjectKind::channel);
    J3_AttachObject(world, *channel);
    return true;
}

void use(WorldViewer& viewer, J3World& world, bool skins_on_gpu)
{
    for (const auto& channel : world.channels) J3_PlayChannel(*channel, true, -1, -1, nullptr);
    for (const auto& model : world.models) {
        if (model->root) J3_SetFramesGPUSkin(*model->root, skins_on_gpu);
        J3_CopyModel(*model);
    }
    // The second tick draws a world that has already moved on once.
    for (int tick = 0; tick < 2; ++tick) viewer.tick(world);
    J3_HitTestPoint2D(world, kSize / 2, kSize / 2);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    static WorldViewer viewer(kSize);
    try {
        const Shared<J3Scene> scene = viewer.make_scene();
        if (read_into(*scene, viewer.context(), {data, size})) {
            // Sizes 0 to 3 skin without the GPU, 4 to 7 with it, 8 to 11 without it again, so the
            // input's length alone decides.
            use(viewer, scene->world, size / 4 % 2 == 1);
        }
    } catch (const std::bad_alloc&) {
        // An answer like any other.
    }
    return 0;
}
