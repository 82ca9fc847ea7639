// What the porting layer gets from the Java host. No movie plays meanwhile.

#include <gtest/gtest.h>

#include <algorithm>
#include <initializer_list>

#include "host/bitmap_pixels.h"
#include "host/device.h"
#include "kernel/porting_layer.h"
#include "support/players/movie_player.h"

namespace {

class HostServices : public testing::Test {
protected:
    HostServices() : player_(std::span<const uint8_t>()), java_(device().environment) {}

    void set_field(const char* name, jint value)
    {
        java_->SetIntField(device().host.object, field(name, "I"), value);
    }

    void set_field(const char* name, std::initializer_list<jint> values)
    {
        const jintArray array = java_->NewIntArray(jsize(values.size()));
        java_->SetIntArrayRegion(array, 0, jsize(values.size()), values.begin());
        java_->SetObjectField(device().host.object, field(name, "[I"), array);
        java_->DeleteLocalRef(array);
    }

    MoviePlayer player_;
    JNIEnv* java_;

private:
    jfieldID field(const char* name, const char* type)
    {
        return java_->GetFieldID(java_->GetObjectClass(device().host.object), name, type);
    }
};

TEST_F(HostServices, MeasureAndDrawTextInDeviceFonts)
{
    q5wa_fontGet(device(), 20, 0);
    const TextExtent whole = q5wa_fontMeasureText(device(), u"가나 Text", 1000);
    EXPECT_EQ(whole.character_count, 7);
    EXPECT_GT(whole.height, 15);
    const TextExtent part = q5wa_fontMeasureText(device(), u"가나 Text", whole.width - 1);
    EXPECT_EQ(part.character_count, 6);
    EXPECT_LT(part.width, whole.width);

    for (const char16_t* text : {u"throw", u"negative"}) {
        const TextExtent none = q5wa_fontMeasureText(device(), text, 1000);
        EXPECT_EQ(none.character_count + none.width + none.height, 0u);
    }

    // Rows are longer than the picture; what lies between them is not touched.
    const int width = whole.width, height = whole.height, extra = 3;
    std::vector<uint8_t> coverage(size_t((width + extra) * height), 7);
    const auto draw = [&](std::u16string_view text) {
        q5wa_fontDrawText(device(), text, coverage, width, height, extra);
        int covered = 0;
        for (int y = 0; y < height; ++y) {
            const auto row = coverage.begin() + y * (width + extra);
            covered += int(std::count_if(row, row + width, [](int byte) { return byte > 128; }));
            EXPECT_EQ(std::count(row + width, row + width + extra, 7), extra);
        }
        return covered;
    };
    EXPECT_GT(draw(u"가나 Text"), 50);
    EXPECT_EQ(draw(u" "), 0) << "nothing of the earlier text is left";

    std::vector<uint8_t> too_small(size_t(width * height - 1), 7);
    q5wa_fontDrawText(device(), u"Text", too_small, width, height, 0);
    EXPECT_EQ(std::ranges::count(too_small, 7), int(too_small.size()));
}

// They give the pixels themselves in place of the address of a bitmap.
TEST_F(HostServices, TextOfOldSystemsComesInAnArray)
{
    set_field("version_sdk", 7);
    set_field("fontbuffer", {0x01FFFFFF, 0x02000000, 0x03000000, 0x04000000, 0x05000000});
    std::vector<uint8_t> coverage(8, 9);
    q5wa_fontDrawText(device(), u"as set", coverage, 2, 3, 1);
    EXPECT_EQ(coverage, (std::vector<uint8_t>{1, 2, 9, 3, 4, 9, 9, 9}));
}

TEST_F(HostServices, FirstByteOfABitmapIsASignedNumber)
{
    player_.call("newBitmap", "(III)I", 2, 2, 0xF3);
    const jfieldID field = java_->GetFieldID(java_->GetObjectClass(device().host.object), "bitmap",
                                             "Landroid/graphics/Bitmap;");
    jobject const bitmap = java_->GetObjectField(device().host.object, field);
    const char* const type = "(Landroid/graphics/Bitmap;)I";
    EXPECT_EQ(player_.call("nativeCheckPixelFromBitmap", type, bitmap), -13);
}

// The size and pixels of a raw image, as 0xAABBGGRR; nothing for no image.
struct Image {
    explicit Image(std::span<const uint8_t> bytes)
    {
        if (bytes.empty()) return;
        EXPECT_EQ(std::string(bytes.begin(), bytes.begin() + 3), "WR\3");
        width = bytes[3] | bytes[4] << 8;
        height = bytes[5] | bytes[6] << 8;
        has_alpha = bytes[7];
        for (size_t i = 8; i < bytes.size(); i += 4) {
            pixels.push_back(bytes[i] | bytes[i + 1] << 8 | bytes[i + 2] << 16 |
                             bytes[i + 3] << 24);
        }
    }

    int width = 0, height = 0, has_alpha = 0;
    std::vector<int> pixels;
};

TEST_F(HostServices, PictureComesAsRawImage)
{
    const Image picture(q5wa_knlGetMemMovie(device(), "Picture_258_a\xED\x95\x9C_rest"));
    EXPECT_EQ(picture.width, 3);
    EXPECT_EQ(picture.height, 1);
    EXPECT_EQ(picture.pixels, (std::vector{0x020100, 'a' << 16, 0x5CD500}));

    EXPECT_TRUE(q5wa_knlGetMemMovie(device(), "Picture_3").empty()) << "the host has thrown";
    EXPECT_FALSE(java_->ExceptionCheck());
    EXPECT_TRUE(q5wa_knlGetMemMovie(device(), "Photo_3_a").empty());
    EXPECT_TRUE(q5wa_knlGetMemMovie(device(), "Picture_3_flat").empty());
}

TEST_F(HostServices, IconIsPutTogetherFromTheHostsFields)
{
    set_field("viewrect", {3, 2});
    set_field("linearicon", {0x010203, 2, 3, 4, 5, 6});
    const Image alone(q5wa_knlGetMemMovie(device(), "Allprograms_icon_5_0"));
    EXPECT_EQ(alone.width, 3);
    EXPECT_EQ(alone.height, 2);
    EXPECT_EQ(alone.pixels, (std::vector{0x030201, 2 << 16, 3 << 16, 4 << 16, 5 << 16, 6 << 16}));

    // The icon is 2 x 1 at the upper left; half of the label's 2 x 2 lies outside.
    set_field("iconrect", {2, 1, 0, 0});
    set_field("labelrect", {2, 2, 2, 0, 3, 2});
    set_field("labelbuffer", {0x10, 0x20, 0x30, 0x40});
    const Image labelled(q5wa_knlGetMemMovie(device(), "Allprograms_icon_5_1"));
    EXPECT_EQ(labelled.pixels, (std::vector{0x030201, 2 << 16, 0x10 << 16, 0, 0, 0x30 << 16}));

    // Premultiplied pixels stay as they are, and the label's rows have a length of their own.
    set_field("version_sdk", 7);
    set_field("premultiplied_enable", 1);
    const Image premultiplied(q5wa_knlGetMemMovie(device(), "Allprograms_icon_5_1"));
    EXPECT_EQ(premultiplied.pixels, (std::vector{0x010203, 2, 0x10, 0, 0, 0}));
    EXPECT_EQ(premultiplied.has_alpha, 1);

    for (const auto& size : {std::initializer_list<jint>{200, 201}, {0, 5}, {-1, -1}, {1}}) {
        set_field("viewrect", size);
        EXPECT_TRUE(q5wa_knlGetMemMovie(device(), "Allprograms_icon_5_1").empty());
    }
}

TEST_F(HostServices, NoSizeOfTheHostLeadsOutOfALockedBitmap)
{
    const auto new_bitmap = [&](int colour) {
        return player_.call("newBitmap", "(III)I", 2, 2, colour);
    };
    const auto icon = [] {
        return Image(q5wa_knlGetMemMovie(device(), "Allprograms_icon_5_1")).pixels;
    };
    set_field("premultiplied_enable", 1);
    set_field("viewrect", {2, 3});
    set_field("iconrect", {2, 50000000, 0, 0});
    set_field("labelrect", {2, 50000000, 0, 1, 2, 50000000});
    const int first = new_bitmap(7);
    set_field("mFontBitmap_address", first);
    set_field("mIconbitmap_32bit", 12345);
    EXPECT_EQ(icon(), (std::vector{0, 0, 7, 7, 7, 7}));
    EXPECT_EQ(icon(), std::vector(6, 0)) << "the label has been cleared";

    const int second = new_bitmap(8);
    // Short addresses are the numbers themselves.
    if (sizeof(void*) > sizeof(int)) {
        EXPECT_EQ(second, first) << "the number of a bitmap that is gone";
    }
    set_field("mFontBitmap_address", 0);
    set_field("mIconbitmap_32bit", second);
    EXPECT_EQ(icon(), (std::vector{8 << 16, 8 << 16, 8 << 16, 8 << 16, 0, 0}));

    set_field("fontbitmap_address", new_bitmap(0x09000000));
    for (const auto& [row_length, covered] : {std::pair{-1, 0}, {1 << 30, 3}, {2, 1}}) {
        std::vector<uint8_t> coverage(3 * 1000);
        set_field("fbwidth", row_length);
        q5wa_fontDrawText(device(), u"as set", coverage, 3, 1000, 0);
        EXPECT_EQ(std::ranges::count(coverage, 9), covered) << row_length;
    }
}

TEST_F(HostServices, TextsComeFromBitmapsOf32BitsAPixel)
{
    set_field("fbwidth", 2);
    for (const auto& [name, covered] : {std::pair{"otherBitmap", 4}, {"alphaBitmap", 0}}) {
        jobject const host = device().host.object;
        const jfieldID bitmap =
            java_->GetFieldID(java_->GetObjectClass(host), name, "Ljava/lang/Object;");
        set_field("fontbitmap_address", lock_bitmap(java_, java_->GetObjectField(host, bitmap)));
        std::vector<uint8_t> coverage(4);
        q5wa_fontDrawText(device(), u"as set", coverage, 2, 2, 0);
        EXPECT_EQ(std::ranges::count(coverage, 255), covered) << name;
        EXPECT_FALSE(java_->ExceptionCheck());
    }
}

}  // namespace
