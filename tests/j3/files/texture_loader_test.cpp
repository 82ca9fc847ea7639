#include "j3/files/texture_loader.h"

#include <gtest/gtest.h>

#include "authoring/writers/pictures/jpeg_writer.h"
#include "authoring/writers/pictures/png_writer.h"
#include "j3/engine/file_names.h"
#include "j3/engine/host_services.h"
#include "j3/engine/load_events.h"
#include "j3/engine/resource_registry.h"
#include "j3/files/encoded_image.h"
#include "j3/render/skybox.h"
#include "support/hostile/damaged_bytes.h"
#include "support/players/stage_3d.h"
#include "support/temporary_folder.h"

namespace {

constexpr uint32_t kSide = 16;

struct Sample {
    const char* what;
    Bytes file;
    bool is_packed = false;  // a cut one shows what came
    bool is_upside_down = false;
};

Bytes png_file(const PlainPicture& picture)
{
    return write_png({.width = picture.width,
                      .height = picture.height,
                      .colour_type = uint8_t(picture.pixel_size == 4 ? 6 : 2),
                      .samples = {picture.bytes.begin(), picture.bytes.end()}});
}

std::vector<Sample> samples()
{
    const PlainPicture small = four_colours(2, kSide), rgb = four_colours(3, kSide),
                       rgba = four_colours(4, kSide);
    using Options = ContainerOptions;
    return {
        {"JPEG", write_jpeg({kSide, kSide, JCS_RGB, rgb.bytes}, {.quality = 100}), true},
        {"PNG", png_file(rgb), true},
        {"PNG with alpha", png_file(rgba), true},
        {"TGA 16", tga_file(small), false, true},
        {"TGA 24", tga_file(rgb)},
        {"TGA 32", tga_file(rgba)},
        {"WR 565", raw_picture_file(small)},
        {"WR 24", raw_picture_file(rgb)},
        {"WR 32", raw_picture_file(rgba)},
        {"J3I 565", container_file(small, {})},
        {"J3I with records",
         container_file(rgb, {.sheet = {{4, 2, 2, true}}, .unknown_bytes = true})},
        {"J3I deflated", container_file(rgba, {.packing = Options::deflated, .sheet = {{4, 2, 2}}}),
         true},
        {"J3I palette 565", container_file(small, {.packing = Options::palette})},
        {"J3I palette 24", container_file(rgb, {.packing = Options::palette})},
        {"J3I palette 32", container_file(rgba, {.packing = Options::palette})},
    };
}

class TextureLoader : public testing::Test {
protected:
    TextureLoader()
    {
        context.base_directory = j3_GetFilePath((folder_.path / "movie.swf").native());
    }

    void write(std::string_view name, const Bytes& file)
    {
        ASSERT_TRUE(J3a_FileWrite(j3_MakeFileFullPath(context.base_directory, name), file));
    }

    bool loads(std::span<const uint8_t> file)
    {
        return J3_LoadTextureFromPtr(*J3_CreateResTexture(context, "sample").base, file);
    }

    Stage3D stage;
    J3Context& context = *stage.context;
    J3ResMgr& registry = *context.resources;

private:
    const TemporaryFolder folder_;
};

TEST_F(TextureLoader, ShowsEveryKindOfFileUpright)
{
    const Shared<J3Material> material = stage.material(0xFFFFFFFF);
    stage.add_plane(material, 80);
    for (const Sample& sample : samples()) {
        write("pictures/sample", sample.file);
        material->texture.reset();
        material->texture = J3_CreateTextureFromPath(context, "./pictures/sample");
        ASSERT_TRUE(material->texture) << sample.what;
        stage.draw();
        const int32_t up = sample.is_upside_down ? -20 : 20;
        EXPECT_PRED3(is_near, stage.at(-20, up), kRed, 4) << sample.what;
        EXPECT_PRED3(is_near, stage.at(20, up), kGreen, 4) << sample.what;
        EXPECT_PRED3(is_near, stage.at(-20, -up), kBlue, 4) << sample.what;
    }
}

TEST_F(TextureLoader, ShortFilesFailUnlessTheyArePacked)
{
    for (const Sample& sample : samples()) {
        EXPECT_EQ(loads(std::span(sample.file).first(sample.file.size() - 6)), sample.is_packed)
            << sample.what;
    }
    Bytes raw_of_unknown_kind = raw_picture_file(four_colours(4));
    raw_of_unknown_kind[2] = 2;
    Bytes packed_tga = tga_file(four_colours());
    packed_tga[2] = 10;
    for (const Bytes& file : {Bytes(), Bytes(100, '4'), raw_of_unknown_kind, packed_tga,
                              container_file({0, 5}), container_file({1 << 16, 1 << 16, 4})}) {
        EXPECT_FALSE(loads(file));
    }
}

TEST_F(TextureLoader, DamagedFilesGiveWholePicturesOrNone)
{
    for (const Sample& sample : samples()) {
        read_damaged(
            sample.file,
            [&](std::span<const uint8_t> file) {
                const std::optional<J3ImageInfo> info = J3a_GetImageSize(file);
                if (!info || info->size_in_bytes() > 1 << 20) return;
                Vector<uint8_t> room;
                const std::optional<J3Pixels> pixels = J3a_DecodeImage(file, *info, room);
                if (!pixels) return;
                EXPECT_TRUE(
                    J3_SetTexImageToAlpha(*J3_CreateResTexture(context, "damaged").base, *pixels));
                EXPECT_GE(std::min(info->sheet.columns, info->sheet.rows), 1);
            },
            200);
    }
}

TEST_F(TextureLoader, SharesAPictureByPathButNotWithItsMask)
{
    write("sheet", container_file(four_colours(), {.sheet = {{3, 2, 2}}}));
    auto mask = J3_CreateTextureFromPath(context, "sheet", J3TextureUse::mask);
    auto first = J3_CreateTextureFromPath(context, "sheet");
    auto second = J3_CreateTextureFromPath(context, "other/../sheet");
    EXPECT_EQ(first->base, second->base);
    EXPECT_EQ(first->base->format, J3PixelFormat::rgb);
    EXPECT_EQ(second->base->sheet.frame_count, 3);

    // Red lets 63 + 15 of 255 through, green 127 + 15.
    const Shared<J3Material> black =
        stage.material(paint_picture(1, 1, 3, [](auto...) { return 0; }));
    black->mask_texture = std::exchange(mask, {});
    black->mask_texture->is_smooth = false;
    stage.add_plane(black, 80);
    stage.draw();
    EXPECT_NEAR(stage.at(-20, 20).red, 255 - 78, 1);
    EXPECT_NEAR(stage.at(20, 20).red, 255 - 142, 1);

    const String key = first->base->name;
    J3_SetResMgrCaching(registry, true);
    first = second = std::nullopt;
    EXPECT_TRUE(J3_FindTexture(registry, key, false));
    J3_CompactResMgr(registry);
    EXPECT_FALSE(J3_FindTexture(registry, key, false));
    EXPECT_TRUE(J3_FindTexture(registry, key, true));
}

TEST_F(TextureLoader, LazyPicturesLoadWhenDrawnAndMissingOnesAreDropped)
{
    write("there", tga_file(four_colours()));
    const Shared<J3Material> good = stage.material(0xFFFFFFFF), bad = stage.material(0x0000FFFF);
    good->texture = J3_CreateTextureFromPath(context, "there", J3TextureUse::lazy_picture);
    bad->texture = J3_CreateTextureFromPath(context, "missing", J3TextureUse::lazy_picture);
    ASSERT_TRUE(good->texture && bad->texture);
    EXPECT_EQ(J3_GetTextureID(*good->texture), 0u);
    EXPECT_FALSE(J3_CreateTextureFromPath(context, "missing")) << "who may not wait learns at once";

    stage.add_plane(good, 40, {-25, 0, 0});
    stage.add_plane(bad, 40, {25, 0, 0});
    stage.draw();
    EXPECT_PRED3(is_near, stage.at(-42, 17), kRed, 2);
    EXPECT_PRED3(is_near, stage.at(25, 0), kBlue, 2);
    EXPECT_FALSE(bad->texture);
    EXPECT_TRUE(registry.waiting.empty());
}

TEST_F(TextureLoader, APictureTooLargeForTheMemoryFailsAndTheSceneGoesOn)
{
    write("huge", container_file({16384, 16384, 4}, {.packing = ContainerOptions::deflated}));
    EXPECT_FALSE(J3_CreateTextureFromPath(context, "huge"));

    const Shared<J3Material> material = stage.material(0x0000FFFF);
    material->texture = J3_CreateTextureFromPath(context, "huge", J3TextureUse::lazy_picture);
    stage.add_plane(material, 40);
    stage.draw();
    EXPECT_PRED3(is_near, stage.at(0, 0), kBlue, 2);
}

TEST_F(TextureLoader, LoadsWaitingPicturesInSpareTimeAndTellsOfThem)
{
    write("first", tga_file(four_colours()));
    write("second", tga_file(four_colours()));
    std::vector<Shared<J3Material>> materials;
    for (const char* path : {"first", "second", "missing", "unwanted"}) {
        materials.push_back(J3_CreateMaterial(context));
        materials.back()->texture =
            J3_CreateTextureFromPath(context, path, J3TextureUse::lazy_picture);
        J3_RegEvtMaterial(*materials.back());
    }
    materials.pop_back();

    EXPECT_EQ(J3_TextureLazyLoading(registry, 60), 0);
    EXPECT_EQ(J3_TextureLazyLoading(registry, 40), 1);
    J3_SetMaterialEvent(*context.events);
    const Vector<J3LoadEvent> events = J3_NotifyEvent(*context.events);
    ASSERT_EQ(events.size(), 2u);
    EXPECT_TRUE(events[0].material == materials[2] && events[0].has_failed);
    EXPECT_TRUE(events[1].material == materials[1] && !events[1].has_failed);
    EXPECT_EQ(context.events->materials.size(), 1u);
}

TEST_F(TextureLoader, ACubeMapNeedsSixFacesOfAKind)
{
    write("blue", tga_file(paint_picture(2, 2, 3, [](auto...) { return 0x0000FFFF; })));
    write("red", raw_picture_file(paint_picture(2, 2, 3, [](auto...) { return 0xFF0000FF; })));
    write("large", tga_file(four_colours(3, 4)));
    EXPECT_FALSE(
        J3_CreateCubeMapFromPath(context, {"blue", "blue", "blue", "blue", "blue", "large"}));
    EXPECT_FALSE(
        J3_CreateCubeMapFromPath(context, {"blue", "blue", "blue", "gone", "blue", "red"}));

    const Shared<J3Material> material = J3_CreateMaterial(context);
    material->texture =
        J3_CreateCubeMapFromPath(context, {"blue", "blue", "blue", "blue", "blue", "red"});
    ASSERT_TRUE(material->texture);
    EXPECT_EQ(J3_GetTextureSize(*material->texture->base), 2 * 2 * 3 * 6);
    set_skybox(stage.world, J3_CreateSkybox(fixed(1000), fixed(1000), fixed(1000)));
    J3_SetSkyboxMaterial(*stage.world.skybox, material.get());
    stage.draw();
    EXPECT_PRED3(is_near, stage.at(0, 0), kRed, 0) << "the camera looks along -z";
}

}  // namespace
