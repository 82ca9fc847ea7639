#include "j3/files/scene_reader.h"

#include "authoring/writers/scenes/scene_file_sample.h"
#include "j3/engine/file_names.h"
#include "j3/engine/host_services.h"
#include "j3/files/file_writer.h"
#include "support/hostile/failing_memory.h"
#include "support/scene_values.h"
#include "support/temporary_folder.h"

namespace {

constexpr ChannelTiming kTimingOfSample = {10, 0, 300};

class SceneFiles : public testing::Test {
protected:
    Shared<J3Scene> scene_of(std::span<const uint8_t> file)
    {
        Shared<J3Scene> scene = J3_CreateScene(context);
        EXPECT_EQ(J3f_DecodeScene(*scene, file), 0);
        return scene;
    }

    int32_t result_of(const FileFrame& root)
    {
        return J3f_DecodeModel(*J3_CreateModel(context), writer.model_file({"", root}));
    }

    J3Context context;
    SceneFileWriter writer;
};

TEST_F(SceneFiles, EveryFieldArrivesWhereItBelongs)
{
    const Shared<J3Scene> scene = scene_of(writer.scene_file(sample_scene()));
    J3World& world = scene->world;

    const J3Frame& shapes = *J3_FindObject(world.models, "shapes")->root;
    EXPECT_EQ(shapes.flags, 0x30u);
    EXPECT_EQ(shapes.children[0]->name, "sets");
    EXPECT_EQ(shapes.bound->box.maximum.x, fixed(8));
    EXPECT_FALSE(shapes.children[1]->meshes[0].base->is_static);
    const J3Mesh& ball = shapes.meshes[1];
    EXPECT_TRUE(ball.base->is_static);
    EXPECT_TRUE(is_near(ball.base->positions[4], {0, 0, -6}));
    EXPECT_TRUE(is_near(ball.base->normals[4], {0, 0, -1}));
    EXPECT_TRUE(is_near(ball.base->tangents[4], {-1, 0, 0}));
    EXPECT_TRUE(is_near(ball.base->binormals[4], {0, 1, 0}));

    const J3Material& material = *ball.material;
    const J3Shade& shade = *material.shade;
    EXPECT_EQ(
        (std::array{material.colour.y, material.multipliers.w, shade.emission.x, shade.ambient.y,
                    shade.diffuse.z, shade.specular.x, shade.specular_level, shade.glossiness}),
        (std::array{fixed(0.5), fixed(0.75), fixed(0.125), fixed(0.25), fixed(0.5), fixed(1),
                    fixed(2), fixed(30)}));
    EXPECT_EQ(J3_GetTextureName(*material.texture), "front.png");
    EXPECT_TRUE(material.texture->is_tiled && !material.backside_texture->is_smooth);

    J3Camera& camera = *world.active_camera;
    EXPECT_EQ(camera.name, "main \xED\xA0\xBD\xED\xB8\x80");
    EXPECT_EQ(J3_GetEye(camera), vector3(0, 0, 100));
    EXPECT_EQ(camera.frustum.projection[5], fixed(2));
    const J3Light& light = *world.lights[0];
    EXPECT_EQ(J3_GetLightPos(light), vector3(30, 30, 80));
    EXPECT_EQ((std::array{light.ambient.x, light.intensity, light.cutoff, light.exponent}),
              (std::array{fixed(0.25), fixed(1.5), fixed(80), fixed(2)}));
    EXPECT_EQ(J3_FindObject(world.channels, "bend")->model->name, "figure");
    EXPECT_TRUE(J3_FindObject(world.models, "figure")->root->is_skinned);
}

// Each reading turns all lists round, so two bring them back.
TEST_F(SceneFiles, WriterGivesBackTheBytesThatWereReadButForUnknownChunks)
{
    context.base_directory = j3_GetFilePath("/some/folder/movie.swf");
    const FileBytes expected = writer.scene_file(sample_scene());
    for (const bool unknown_chunks : {false, true}) {
        writer.unknown_chunks = unknown_chunks;
        const auto once =
            J3f_EncodeScene(*scene_of(writer.scene_file(sample_scene())), false, kTimingOfSample);
        const auto twice = J3f_EncodeScene(*scene_of(once), false, kTimingOfSample);
        ASSERT_EQ(twice.size(), expected.size());
        EXPECT_EQ(std::ranges::mismatch(twice, expected).in2 - expected.begin(), std::ssize(twice));
    }
}

TEST_F(SceneFiles, CameraKeepsItsUpInATurnedFrame)
{
    const FileMatrix z_up = {1, 0, 0, 0, 0, 0, 1, 0, 0, -1, 0, 0, 0, -20, 0, 1};
    const FileCamera camera = {.eye_frame = "eye", .orthographic = true, .left = -20, .right = 20};
    const Shared<J3Scene> scene = scene_of(writer.scene_file(
        {.models = {{.root = {.name = "eye", .matrix = z_up}}}, .cameras = {camera}}));
    for (const bool convert_up : {false, true}) {
        const Shared<J3Scene> again = scene_of(J3f_EncodeScene(*scene, convert_up, {}));
        EXPECT_TRUE(is_near(again->world.active_camera->up, {0, 0, 1}));
        EXPECT_NEAR(again->world.active_camera->frustum.fov, fixed(90), 64);
        EXPECT_TRUE(is_near(scene->world.active_camera->up, {0, 0, 1}));
    }
}

TEST_F(SceneFiles, ModelsAndAnimationsGoThroughFilesOfTheBaseDirectory)
{
    const TemporaryFolder folder;
    context.base_directory = j3_GetFilePath((folder.path / "movie.swf").native());
    const Shared<J3Model> page = J3_CreateModel(context);
    const Shared<J3Material> unlit = J3_CreateMaterial(context);
    J3_MakePage(*page, unlit.get(), unlit.get(), fixed(2), fixed(2));
    J3a_FileWrite((folder.path / "page \U0001F600").native(), J3f_EncodeModel(*page));
    J3a_FileWrite(
        (folder.path / "bend").native(),
        J3f_EncodeAnimation(*channel_of(context, sample_scene().channels[0]), {5, 0, 1000}));

    const Shared<J3Model> model = J3_CreateModel(context);
    const Shared<J3Channel> channel = J3_CreateChannel(context);
    EXPECT_FALSE(J3_LoadModelFromFile(*model, "bend"));
    EXPECT_FALSE(J3_LoadChannelFromFile(*channel, "missing"));
    ASSERT_TRUE(J3_LoadModelFromFile(*model, "./page \xED\xA0\xBD\xED\xB8\x80"));
    EXPECT_EQ(model->root->meshes[2].base->indices, (Vector<uint16_t>{0, 1, 2, 2, 1, 3}));
    EXPECT_EQ(model->root->meshes[2].material->shade->mode, J3ShadeMode::unlit);
    ASSERT_TRUE(J3_LoadChannelFromFile(*channel, "bend"));
    EXPECT_EQ(channel->animations[0].target_name, "bone1");
    EXPECT_EQ(channel->end_frame, 5);
}

TEST(FileTexts, TitlesEndWithTheirDotAndCountedTextsInsideTheirSource)
{
    EXPECT_EQ(J3_GetTitle("box.old.j3m"), "box.");
    EXPECT_EQ(J3_GetTitle("box"), std::nullopt);

    std::string_view source = "\2ab\xFF\7cut";
    for (const char* text : {"ab", "", "cut", ""}) EXPECT_EQ(J3_ReadString(source), text);
}

TEST_F(SceneFiles, HeaderMustNameTheKindAndTheFormat)
{
    const struct {
        size_t place;
        uint8_t byte;
        int32_t result;
    } cases[] = {
        {3, 'x', 0},   {4, 0, 0},   {7, 9, 0},   {1, '4', -10},
        {2, 'M', -10}, {6, 2, -10}, {8, 6, -10}, {11, 0xFF, -10},
    };
    for (const auto& c : cases) {
        FileBytes file = writer.scene_file({});
        file[c.place] = c.byte;
        EXPECT_EQ(J3f_DecodeScene(*J3_CreateScene(context), file), c.result) << c.place;
    }
    EXPECT_EQ(J3f_DecodeScene(*J3_CreateScene(context), {}), -10);
}

TEST_F(SceneFiles, CountsAndIndicesMustFitTheMesh)
{
    const struct {
        void (*change)(FileMesh&);
        int32_t result;
    } cases[] = {
        {[](FileMesh&) {}, 0},  // the padding after its one triangle names no vertex
        {[](FileMesh& m) { m.normals.clear(); }, 0},
        {[](FileMesh& m) { m.normals.pop_back(); }, -10},
        {[](FileMesh& m) { m.triangles[0][2] = 3; }, -10},
        {[](FileMesh& m) { m = ball(1, 4, 4), m.triangles[7][1] = 25; }, -10},
        {[](FileMesh& m) { m.offset_slot_count = 4; }, -10},
        {[](FileMesh& m) { m.morph_weight_count = 65537; }, -10},
        {[](FileMesh& m) {
             m.morph_targets = {{1, {{}, {}}}};
         },
         -10},
        {[](FileMesh& m) {
             m.bones = {{}}, m.influences = {{{1, 1}}};
         },
         -10},
        {[](FileMesh& m) {
             m.bones = {{}}, m.influences.assign(7, {{0, 1}});
         },
         0},
        {[](FileMesh& m) {
             m.material->textures = {{5, "of no known slot"}};
         },
         0},
    };
    for (const auto& c : cases) {
        FileMesh mesh = triangle();
        c.change(mesh);
        EXPECT_EQ(result_of({.meshes = {mesh}}), c.result) << "row " << &c - cases;
    }

    FileFrame nested;
    for (int depth = 1; depth < 256; ++depth) nested = {.children = {std::move(nested)}};
    EXPECT_EQ(result_of(nested), 0);
    EXPECT_EQ(result_of({.children = {nested}}), -10);
}

TEST_F(SceneFiles, WrongLengthEndsTheReadingAndKeepsWhatCameBefore)
{
    const struct {
        uint16_t tag;
        size_t models;
    } cases[] = {{0x2000, 0}, {0x4005, 0}, {0x5008, 0}, {0x5084, 1}, {0x8003, 1},
                 {0x900A, 3}, {0xA00A, 3}, {0xC00D, 3}, {0xC018, 3}};
    for (const auto& c : cases) {
        for (const int32_t error : {-1, 1 << 20, INT32_MIN}) {
            const SceneFileWriter wrong = {.tag_with_wrong_length = c.tag, .length_error = error};
            const Shared<J3Scene> scene = J3_CreateScene(context);
            EXPECT_EQ(J3f_DecodeScene(*scene, wrong.scene_file(sample_scene())), -10);
            EXPECT_EQ(scene->world.models.size(), c.models) << std::hex << c.tag << " " << error;
        }
    }
}

TEST_F(SceneFiles, ModelKeepsItsNameAndShowsOnlyMeshesWithAMaterial)
{
    FileMesh bare = triangle();
    bare.material.reset();
    const Shared<J3Model> model = model_of(context, {"first", {}});
    EXPECT_FALSE(model->is_visible);
    ASSERT_EQ(J3f_DecodeModel(*model, writer.model_file({"second", {.meshes = {bare, ball(1)}}})),
              0);
    EXPECT_EQ(model->name, "first");
    EXPECT_TRUE(model->is_visible);
    EXPECT_EQ(model->root->meshes.size(), 1u);
}

TEST(SceneFilesWithoutMemory, LeaveNothingBehind)
{
    const FileBytes file = SceneFileWriter().scene_file(sample_scene());
    with_each_allocation_failing([&] {
        J3Context context;
        const Shared<J3Scene> scene = J3_CreateScene(context);
        J3f_DecodeScene(*scene, file);
        for (const Shared<J3Model>& model : scene->world.models) J3_CopyModel(*model);
        J3_CopyChannel(*scene->world.channels[0]);
        J3f_EncodeScene(*scene, false, {});
    });
}

}  // namespace
