// Pictures and icons that the host draws, as raw images: a header of 8 bytes, then the bytes red,
// green, blue, alpha of each pixel.
//
// The host's own pixels are ints 0xAARRGGBB, in which red and blue have changed places.

#include <algorithm>
#include <array>

#include "host/bitmap_pixels.h"
#include "host/device.h"
#include "host/host_callback.h"
#include "host/java_text.h"
#include "kernel/log.h"
#include "kernel/porting_layer.h"

namespace {

constexpr int64_t kHeaderSize = 8;
// The header and 40000 pixels of 4 bytes, such as 200 x 200. It is the least size that RawImage
// gives a buffer that it has to enlarge, and the upper limit for an icon.
constexpr int64_t kIconBufferSize = 160008;

// The last image of each kind. They may outlive a player, so they are never small enough for its
// pool.
Vector<uint8_t> picture_buffer;
// The spans that q5wa_knlGetMemMovie returns point into these two buffers. They hold until the
// next image of the same kind is made or that kind is freed.
Vector<uint8_t> icon_buffer;

enum class PixelOrder { host, raw_image };

// A block of the host's pixels, and where it goes.
struct PixelBlock {
    // The pixels are borrowed and must live until place() has run. x and y are the position in the
    // image and may be negative. A default block has rows of 0 pixels and so places nothing.
    std::span<const uint32_t> pixels = {};
    int64_t pixels_in_row = 0;
    PixelOrder order = PixelOrder::host;
    int64_t width = 0, height = 0, x = 0, y = 0;
};

// Writes 8 bytes, so the buffer must have at least that many. Width and height go low byte first:
// 300 is 0x012C and becomes 0x2C, 0x01.
void addRawHead(uint8_t* buffer, int64_t width, int64_t height, bool has_alpha)
{
    constexpr uint8_t format = 3;
    const std::array<uint8_t, kHeaderSize> header = {'W',
                                                     'R',
                                                     format,
                                                     uint8_t(width),
                                                     uint8_t(width >> 8),
                                                     uint8_t(height),
                                                     uint8_t(height >> 8),
                                                     has_alpha};
    std::ranges::copy(header, buffer);
}

// 0xFF112233 becomes 0xFF332211. Alpha and green keep their places, and a second swap gives the
// first value back.
constexpr uint32_t with_red_and_blue_swapped(uint32_t pixel)
{
    return (pixel & 0xFF00FF00) | (pixel & 0xFF) << 16 | (pixel >> 16 & 0xFF);
}

// Lays an image into a buffer that it does not own, so the buffer must not be resized while this
// is in use. After a refused size, width and height stay 0, bytes() is empty and place() copies
// nothing.
class RawImage {
public:
    // Makes the buffer an empty image; none when the header cannot tell its size.
    RawImage(Vector<uint8_t>& buffer, int64_t width, int64_t height, bool has_alpha)
    {
        if (width < 0 || width > UINT16_MAX || height < 0 || height > UINT16_MAX) return;
        width_ = width;
        height_ = height;
        const auto size = size_t(kHeaderSize + width * height * 4);
        if (buffer.size() < size) buffer.resize(std::max(size, size_t(kIconBufferSize)));
        // The buffer never shrinks here, so it can be longer than the image; only the image's own
        // part is shown.
        bytes_ = std::span(buffer).first(size);
        // Clears what an earlier image left, since blocks need not cover the whole area.
        std::ranges::fill(bytes_, 0);
        addRawHead(bytes_.data(), width, height, has_alpha);
    }

    std::span<const uint8_t> bytes() const { return bytes_; }

    // Copies as much of the block as there is and as lies in the image.
    void place(const PixelBlock& block)
    {
        if (block.pixels_in_row < 1) return;
        // An incomplete last row is not counted.
        const int64_t rows = int64_t(block.pixels.size()) / block.pixels_in_row;
        const int64_t end_y = std::min({block.height, rows, height_ - block.y});
        // Together with the start of the inner loop this clips at both sides. In an image 10 wide,
        // a block 8 wide at x = -3 copies its columns 3 to 7 into the image's columns 0 to 4.
        const int64_t end_x = std::min({block.width, block.pixels_in_row, width_ - block.x});
        for (int64_t y = std::max<int64_t>(0, -block.y); y < end_y; ++y) {
            const uint32_t* const row = block.pixels.data() + y * block.pixels_in_row;
            uint8_t* const target =
                bytes_.data() + kHeaderSize + ((block.y + y) * width_ + block.x) * 4;
            for (int64_t x = std::max<int64_t>(0, -block.x); x < end_x; ++x) {
                put_pixel(target + x * 4, row[x], block.order);
            }
        }
    }

private:
    static void put_pixel(uint8_t* target, uint32_t pixel, PixelOrder order)
    {
        // After the swap, red is in the lowest byte, and the loop writes from the lowest up: the
        // host's 0xFF112233 is stored as 11 22 33 FF. Pixels in the order raw_image already have
        // red lowest.
        if (order == PixelOrder::host) pixel = with_red_and_blue_swapped(pixel);
        for (int byte = 0; byte < 4; ++byte) target[byte] = uint8_t(pixel >> byte * 8);
    }

    std::span<uint8_t> bytes_;
    int64_t width_ = 0, height_ = 0;
};

// A view without a copy, valid only as long as the vector is. Reading an int32_t as its unsigned
// type is allowed.
std::span<const uint32_t> unsigned_pixels(const Vector<int32_t>& pixels)
{
    return {reinterpret_cast<const uint32_t*>(pixels.data()), pixels.size()};
}

// "Picture_<number>_<text>"
std::span<const uint8_t> make_picture(HostCallback& host, int32_t number, std::string_view text)
{
    JNIEnv* const java = host.java();
    jobject const bitmap =
        host.call_object(HostMethod::picture_bitmap, jint(number), java_text(java, text));
    if (!bitmap) return {};
    const auto [width, height] = size_of_bitmap(host, bitmap);
    if (width == 0) return {};
    const jmethodID get_pixels =
        java->GetMethodID(java->GetObjectClass(bitmap), "getPixels", "([IIIIIII)V");
    const jintArray array = get_pixels ? java->NewIntArray(width * height) : nullptr;
    // A missing method or an array that cannot be made leaves a Java exception pending. It has to
    // be dropped before the next JNI call, and array and method are not used after it.
    if (host.drop_exception("a picture")) return {};
    // The arguments after the array are offset 0, a row length of width, then x, y, width and
    // height of the part wanted, here the whole bitmap.
    java->CallVoidMethod(bitmap, get_pixels, array, 0, width, 0, 0, width, height);
    if (host.drop_exception("a picture")) return {};

    RawImage image(picture_buffer, width, height, false);
    const Vector<int32_t> pixels = ints_of(java, array);
    image.place({.pixels = unsigned_pixels(pixels),
                 .pixels_in_row = width,
                 .width = width,
                 .height = height});
    return image.bytes();
}

// A block that is as large and lies where the host's field says: width, height, x, y.
PixelBlock block_at(const Vector<int32_t>& place)
{
    // A field that is too short gives a block that places nothing.
    if (place.size() < 4) return {};
    return {.pixels_in_row = place[0],
            .width = place[0],
            .height = place[1],
            .x = place[2],
            .y = place[3]};
}

// The order of the bytes depends on the source. A native bitmap tells it in is_icon_rgba; an array
// is in raw order when premultiplied and in host order otherwise. Each branch calls place()
// itself, because the pixels belong to a local of that branch.
void place_icon(HostCallback& host, RawImage& image, PixelBlock block, bool is_premultiplied)
{
    if (is_premultiplied && host.has_native_pixels()) {
        const LockedBitmap bitmap(host, host.int_field(HostField::icon_bitmap));
        const bool is_rgba = host.int_field(HostField::is_icon_rgba) == 1;
        block.pixels = bitmap.pixels();
        block.order = is_rgba ? PixelOrder::raw_image : PixelOrder::host;
        image.place(block);
    } else {
        const Vector<int32_t> array = host.ints_field(HostField::icon_pixels);
        block.pixels = unsigned_pixels(array);
        block.order = is_premultiplied ? PixelOrder::raw_image : PixelOrder::host;
        image.place(block);
    }
}

void place_label(HostCallback& host, RawImage& image, bool is_premultiplied)
{
    const Vector<int32_t> place = host.ints_field(HostField::label_place);
    // Four values for the block, then the row length and the number of rows of the label's bitmap.
    if (place.size() < 6) return;
    PixelBlock block = block_at(place);
    if (is_premultiplied) {
        // The bitmap's rows can be longer than the label is wide, so the step from row to row
        // comes from the host and not from the width.
        block.pixels_in_row = place[4];
        block.order = PixelOrder::raw_image;
    }
    if (is_premultiplied && host.has_native_pixels()) {
        const LockedBitmap bitmap(host, host.int_field(HostField::label_bitmap));
        // Negative values count as 0. The product is then held to the size of the bitmap, and only
        // that part is read and cleared.
        const int64_t told = std::max<int64_t>(place[4], 0) * std::max(place[5], 0);
        const std::span pixels =
            bitmap.pixels().first(size_t(std::min(told, int64_t(bitmap.pixels().size()))));
        block.pixels = pixels;
        image.place(block);
        std::ranges::fill(pixels, 0);  // the host draws the next label over this one
    } else {
        const Vector<int32_t> array = host.ints_field(HostField::label_pixels);
        block.pixels = unsigned_pixels(array);
        image.place(block);
    }
}

// "Allprograms_icon_<number>_<mode>": the icon alone in mode 0, with its label in mode 1.
std::span<const uint8_t> make_icon(HostCallback& host, int32_t number, int32_t mode)
{
    // The call comes first, since it is what the fields read below belong to.
    if (!host.call(HostMethod::make_icon, jint(number), jint(mode))) return {};
    const Vector<int32_t> size = host.ints_field(HostField::view_size);
    if (size.size() < 2 || (mode != 0 && mode != 1)) return {};
    const int64_t width = size[0], height = size[1];
    // 200 x 200 gives exactly 160008 bytes and passes; 201 x 200 gives 160808 and is refused.
    if (width < 1 || height < 1 || kHeaderSize + width * height * 4 > kIconBufferSize) {
        log_line(LogLevel::error, kLogTag, "An icon cannot have %d x %d pixels", size[0], size[1]);
        return {};
    }

    const bool is_premultiplied = host.int_field(HostField::is_premultiplied) == 1;
    RawImage image(icon_buffer, width, height, is_premultiplied);
    if (mode == 0) {
        const PixelBlock whole = {.pixels_in_row = width, .width = width, .height = height};
        place_icon(host, image, whole, is_premultiplied);
    } else {
        // The label follows the icon because place() overwrites and does not blend: where the two
        // overlap, the label stays.
        place_icon(host, image, block_at(host.ints_field(HostField::icon_place)), is_premultiplied);
        place_label(host, image, is_premultiplied);
    }
    return image.bytes();
}

// The parts between the underscores; further ones are left out.
std::array<std::string_view, 4> fields_of(std::string_view name)
{
    // "Allprograms_icon_7_1" gives "Allprograms", "icon", "7" and "1". "Picture_3" gives two parts
    // and two empty ones. The parts point into the name and copy nothing.
    std::array<std::string_view, 4> fields;
    for (std::string_view& field : fields) {
        const size_t end = std::min(name.find('_'), name.size());
        field = name.substr(0, end);
        name.remove_prefix(std::min(end + 1, name.size()));
    }
    return fields;
}

// "12" is 1 * 10 + 2. An empty text gives 0, so an icon name without its last part means mode 0.
// Callers must pass digits only, as no character is checked.
int32_t DecStrToInt(std::string_view digits)
{
    int32_t value = 0;
    for (const char digit : digits) value = value * 10 + (digit - '0');
    return value;
}

void log_name(const char* function, std::string_view name)
{
    // The name need not end in a zero byte, hence the length given for %.*s.
    log_line(LogLevel::debug, kLogTag, "%s urllen = %d urlbuf = %.*s", function, int(name.size()),
             int(name.size()), name.data());
}

}  // namespace

std::span<const uint8_t> q5wa_knlGetMemMovie(DeviceInfo& device, std::string_view name)
{
    log_name("[q5wa_knlGetMemMovie", name);
    HostCallback host(device);
    if (!host) return {};
    const auto [kind, second, third, fourth] = fields_of(name);
    if (kind == "Picture") return make_picture(host, DecStrToInt(second), third);
    if (kind == "Allprograms" && second == "icon") {
        return make_icon(host, DecStrToInt(third), DecStrToInt(fourth));
    }
    return {};
}

// Goes by kind alone, as all names of a kind share one buffer. Assigning a new vector gives the
// memory back, which clear() would not do.
void q5wa_knlGetMemMovieFree(std::string_view name)
{
    log_name("[q5wa_knlGetMemMovieFree]", name);
    const std::string_view kind = fields_of(name)[0];
    if (kind == "Picture") picture_buffer = Vector<uint8_t>();
    if (kind == "Allprograms") icon_buffer = Vector<uint8_t>();
}

Vector<uint8_t> q5wa_knlLoadRawData()
{
    constexpr int64_t width = 144, height = 86;
    // An opaque white image of 8 + 144 * 86 * 4 = 49544 bytes; the header then replaces the first
    // 8. The caller gets a vector of its own, apart from the two buffers above.
    Vector<uint8_t> image(kHeaderSize + width * height * 4, 0xFF);
    addRawHead(image.data(), width, height, false);
    return image;
}
