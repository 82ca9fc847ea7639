// Whatever loads of a damaged file is played, drawn, hit, copied and written. The checkers are the
// judges of most of that.

#include <GLES2/gl2.h>

#include "authoring/writers/scenes/scene_file_sample.h"
#include "j3/animation/channel_player.h"
#include "j3/files/file_writer.h"
#include "j3/mesh/gpu_skin.h"
#include "j3/scene/picking.h"
#include "j3/scene/world_objects.h"
#include "support/hostile/damaged_bytes.h"
#include "support/players/world_viewer.h"
#include "support/scene_values.h"

namespace {

constexpr int32_t kSize = 16;
constexpr int kRounds = 400;

class DamagedFiles : public testing::Test {
protected:
    Shared<J3Scene> sound_scene()
    {
        Shared<J3Scene> scene = viewer.make_scene();
        J3f_DecodeScene(*scene, sound_file);
        return scene;
    }

    // False for a file that is refused at its header.
    bool count(int32_t result, std::span<const uint8_t> file, const FileBytes& sample)
    {
        EXPECT_TRUE(result == 0 || result == kJ3FileUnreadable) << result;
        if (file.size() != sample.size()) {
            EXPECT_EQ(result, kJ3FileUnreadable);
            return false;
        }
        ++(result == 0 ? loaded : refused);
        return true;
    }

    void use(J3Scene& scene)
    {
        J3World& world = scene.world;
        for (const auto& channel : world.channels) J3_PlayChannel(*channel, true, -1, -1, nullptr);
        for (int step = 0; step < 2; ++step) prepare_world(world);
        for (const auto& model : world.models) {
            if (model->root) J3_SetFramesGPUSkin(*model->root, loaded % 2 == 1);
            J3_CopyModel(*model);
        }
        viewer.tick(world);
        world.full_update = true;
        J3_HitTestPoint2D(world, kSize / 2, kSize / 2);
        for (const auto& channel : world.channels) {
            J3_SetChannelCurFrame(*channel, INT32_MAX, nullptr);
            J3_ProcessChannelAtFrame(*channel, nullptr);
        }
        prepare_world(world);
        EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR});
        EXPECT_EQ(J3f_DecodeScene(*viewer.make_scene(), J3f_EncodeScene(scene, false, {})), 0);
    }

    void TearDown() override
    {
        EXPECT_GT(loaded, kRounds / 10);
        EXPECT_GT(refused, kRounds / 10);
    }

    WorldViewer viewer{kSize};
    const SceneFileWriter writer = {};
    const FileBytes sound_file = writer.scene_file(sample_scene());
    int loaded = 0, refused = 0;
};

TEST_F(DamagedFiles, Scenes)
{
    const auto read = [&](std::span<const uint8_t> file) {
        const Shared<J3Scene> scene = viewer.make_scene();
        if (count(J3f_DecodeScene(*scene, file), file, sound_file)) use(*scene);
    };
    read_damaged(sound_file, read, kRounds);
}

TEST_F(DamagedFiles, ModelsInPlaceOfThoseThatTheAnimationsWereMadeFor)
{
    for (const FileModel& described : sample_scene().models) {
        const FileBytes sample = writer.model_file(described);
        const auto read = [&](std::span<const uint8_t> file) {
            const Shared<J3Scene> scene = sound_scene();
            J3World& world = scene->world;
            J3Model& model = *J3_FindObject(world.models, described.name.c_str());
            if (!count(J3f_DecodeModel(model, file), file, sample)) return;
            for (const auto& channel : world.channels) J3_AttachChnanel(world, *channel);
            use(*scene);
        };
        read_damaged(sample, read, kRounds / 3);
    }
}

TEST_F(DamagedFiles, AnimationsOfSoundModels)
{
    for (const FileChannel& described : sample_scene().channels) {
        const FileBytes sample = writer.animation_file(described);
        const auto read = [&](std::span<const uint8_t> file) {
            const Shared<J3Channel> channel = J3_CreateChannel(viewer.context());
            if (!count(J3f_DecodeAnimation(*channel, file), file, sample)) return;
            const Shared<J3Scene> scene = sound_scene();
            J3_DeleteAllWorldObjects(scene->world, J3ObjectKind::channel);
            J3_AttachObject(scene->world, *channel);
            use(*scene);
        };
        read_damaged(sample, read, kRounds / 3);
    }
}

}  // namespace
