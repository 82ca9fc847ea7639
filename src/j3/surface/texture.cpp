#include "j3/surface/texture.h"

#include <GLES2/gl2.h>

#include <algorithm>

#include "j3/engine/resource_registry.h"
#include "j3/math/rotation.h"
#include "j3/surface/render_target.h"
#include "kernel/log.h"

namespace {

struct PixelLayout {
    J3PixelFormat format;
    GLenum gl_format, gl_type;
    int32_t bytes;
};

constexpr PixelLayout kPixelLayouts[] = {
    {J3PixelFormat::rgba, GL_RGBA, GL_UNSIGNED_BYTE, 4},
    {J3PixelFormat::rgb, GL_RGB, GL_UNSIGNED_BYTE, 3},
    {J3PixelFormat::rgb565, GL_RGB, GL_UNSIGNED_SHORT_5_6_5, 2},
    {J3PixelFormat::alpha, GL_ALPHA, GL_UNSIGNED_BYTE, 1},
    {J3PixelFormat::none, 0, 0, 0},
};

const PixelLayout& layout_of(J3PixelFormat format)
{
    return *std::find_if(std::begin(kPixelLayouts), std::end(kPixelLayouts) - 1,
                         [&](const PixelLayout& layout) { return layout.format == format; });
}

GLenum gl_target_of(const J3TextureBase& base)
{
    return base.is_cube_map ? GL_TEXTURE_CUBE_MAP : GL_TEXTURE_2D;
}

bool refuse(const J3TextureBase& base, const char* reason)
{
    log_line(LogLevel::warning, kLogTag, "3D texture \"%s\": %s", base.name.c_str(), reason);
    return false;
}

bool is_whole(const J3Pixels& pixels)
{
    return pixels.format != J3PixelFormat::none && is_texture_size(pixels.width, pixels.height) &&
           std::cmp_greater_equal(pixels.bytes.size(), int64_t{pixels.width} * pixels.height *
                                                           bytes_per_pixel(pixels.format));
}

// The texture is bound.
void J3_ApplyTexParam(J3TextureBase& base, GLint wrap, GLint filter)
{
    const GLenum target = gl_target_of(base);
    if (std::exchange(base.gl_wrap, wrap) != wrap) {
        const bool repeats = wrap == GL_REPEAT && can_repeat_texture(base.width, base.height);
        const GLint possible = repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
        glTexParameteri(target, GL_TEXTURE_WRAP_S, possible);
        glTexParameteri(target, GL_TEXTURE_WRAP_T, possible);
    }
    if (std::exchange(base.gl_filter, filter) != filter) {
        glTexParameteri(target, GL_TEXTURE_MIN_FILTER, filter);
        glTexParameteri(target, GL_TEXTURE_MAG_FILTER, filter);
    }
}

// Binds the base's own GL texture for a new picture of this kind.
void begin_picture(J3TextureBase& base, const J3Pixels& kind, bool is_cube_map)
{
    glGetError();  // somebody else's
    base.target = nullptr;
    if (!base.own_texture || base.is_cube_map != is_cube_map) {
        base.own_texture = GLName::new_texture();
        base.gl_texture = base.own_texture.get();
        base.gl_wrap = base.gl_filter = 0;
    }
    base.width = kind.width;
    base.height = kind.height;
    base.format = kind.format;
    base.is_cube_map = is_cube_map;
    base.is_premultiplied = kind.is_premultiplied;
    base.memory = TextureMemory(J3_GetTextureSize(base));
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(gl_target_of(base), base.gl_texture);
    J3_ApplyTexParam(base, GL_CLAMP_TO_EDGE, GL_LINEAR);
}

void upload(GLenum target, const J3Pixels& pixels)
{
    const PixelLayout& layout = layout_of(pixels.format);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexImage2D(target, 0, GLint(layout.gl_format), pixels.width, pixels.height, 0,
                 layout.gl_format, layout.gl_type, pixels.bytes.data());
}

// A smooth picture mixes neighbours, and clear ones would darken the rest with a colour that nobody
// was to see. So those beside a visible pixel take its colour.
Vector<uint8_t> spread_colours(const J3Pixels& picture)
{
    const auto width = size_t(picture.width), height = size_t(picture.height);
    const auto pixel = [&](size_t x, size_t y) { return &picture.bytes[(y * width + x) * 4]; };
    const auto is_visible = [](const uint8_t* place) { return place[3] != 0; };
    // The pixel, or another one of its row that is visible.
    const auto nearby = [&](size_t x, size_t y) {
        const uint8_t* const own = pixel(x, y);
        if (is_visible(own)) return own;
        if (x > 0 && is_visible(own - 4)) return own - 4;
        return x + 1 < width ? own + 4 : own;
    };

    Vector<uint8_t> spread(picture.bytes.begin(), picture.bytes.begin() + width * height * 4);
    for (size_t y = 0; y < height; ++y) {
        for (size_t x = 0; x < width; ++x) {
            if (is_visible(pixel(x, y))) continue;
            const uint8_t* found = nearby(x, y);
            if (!is_visible(found) && y > 0) found = nearby(x, y - 1);
            if (!is_visible(found) && y + 1 < height) found = nearby(x, y + 1);
            if (is_visible(found)) std::copy_n(found, 3, &spread[(y * width + x) * 4]);
        }
    }
    return spread;
}

bool end_picture(J3TextureBase& base)
{
    glBindTexture(gl_target_of(base), 0);
    if (glGetError() == GL_NO_ERROR) return true;
    base.format = J3PixelFormat::none;
    return refuse(base, "GL does not take it");
}

uint8_t brightness_of(const uint8_t* pixel, J3PixelFormat format)
{
    int32_t red = pixel[0], green = pixel[1], blue = 0;
    if (format == J3PixelFormat::rgb565) {
        // Masks have always been read like this, with the high byte first.
        red = pixel[0] & 0xF8;
        green = (pixel[0] << 5 | (pixel[1] & 0xE0) << 2) & 0xFF;
        blue = (pixel[1] & 0x1F) << 3;
    } else {
        blue = pixel[2];
    }
    return uint8_t((red >> 2) + (red >> 4) + (green >> 1) + (green >> 4) + (blue >> 3));
}

// Mirrors one of the two coordinates, 0 for u and 1 for v.
void flip(MATRIX4& matrix, int axis)
{
    for (int i = 4 * axis; i < 4 * axis + 3; ++i) matrix[i] = -matrix[i];
    matrix[12 + axis] += matrix[12 + axis] < kFixedOne ? kFixedOne : -kFixedOne;
}

}  // namespace

int32_t bytes_per_pixel(J3PixelFormat format) { return layout_of(format).bytes; }

J3TextureBase::J3TextureBase(J3Context& context, std::string_view name, bool is_mask)
    : context(context), name(name), is_mask(is_mask)
{
}

J3TextureBase::~J3TextureBase() { j3_UnregTexture(*context.resources, *this); }

bool is_texture_size(int64_t width, int64_t height)
{
    constexpr int64_t kMostPixels = 1 << 28;  // their bytes can be counted in 32 bits
    return width >= 1 && height >= 1 &&
           fits_texture(saturate<int32_t>(width), saturate<int32_t>(height)) &&
           width * height <= kMostPixels;
}

std::optional<J3Texture> J3_CreateTextureFromInfo(J3Context& context, std::string_view name,
                                                  const J3Pixels& pixels)
{
    J3Texture texture = J3_CreateResTexture(context, name);
    if (!J3_SetTexImage(*texture.base, pixels)) return {};
    return texture;
}

std::optional<J3Texture> J3_CreateTextureFromScreen(J3Context& context, J3PixelFormat format,
                                                    int32_t x, int32_t y, int32_t width,
                                                    int32_t height, std::string_view name)
{
    J3Texture texture = J3_CreateResTexture(context, name);
    if (!J3_CopyTexImage(*texture.base, format, x, y, width, height)) return {};
    return texture;
}

J3Texture J3_CreateResTexture(J3Context& context, std::string_view name, bool is_mask)
{
    J3Texture texture = {make_shared_value<J3TextureBase>(context, name, is_mask)};
    j3_RegTexture(*context.resources, texture.base);
    return texture;
}

bool J3_SetTexImage(J3TextureBase& base, const J3Pixels& pixels)
{
    if (!is_whole(pixels)) return refuse(base, "no picture that GL could show");
    Vector<uint8_t> spread;
    if (pixels.format == J3PixelFormat::rgba && !pixels.is_premultiplied) {
        spread = spread_colours(pixels);
    }
    begin_picture(base, pixels, false);
    upload(GL_TEXTURE_2D,
           {pixels.format, pixels.width, pixels.height, spread.empty() ? pixels.bytes : spread});
    return end_picture(base);
}

bool J3_SetTexCubeMap(J3TextureBase& base, const std::array<J3Pixels, 6>& faces)
{
    const auto fits = [&first = faces[0]](const J3Pixels& face) {
        return is_whole(face) && face.format == first.format && face.width == first.width &&
               face.height == first.width;
    };
    if (!std::ranges::all_of(faces, fits)) return refuse(base, "its faces are not six of a kind");

    begin_picture(base, faces[0], true);
    for (GLenum i = 0; i < faces.size(); ++i) upload(GL_TEXTURE_CUBE_MAP_POSITIVE_X + i, faces[i]);
    return end_picture(base);
}

bool J3_CopyTexImage(J3TextureBase& base, J3PixelFormat format, int32_t x, int32_t y, int32_t width,
                     int32_t height)
{
    if (!is_texture_size(width, height)) return refuse(base, "no size that GL could show");
    begin_picture(base, {format, width, height, {}}, false);
    glCopyTexImage2D(GL_TEXTURE_2D, 0, layout_of(format).gl_format, saturate<int16_t>(x),
                     saturate<int16_t>(y), width, height, 0);
    return end_picture(base);
}

bool J3_SetTexImageToAlpha(J3TextureBase& base, const J3Pixels& pixels)
{
    if (pixels.format == J3PixelFormat::alpha || !is_whole(pixels)) {
        return J3_SetTexImage(base, pixels);
    }
    const size_t step = size_t(bytes_per_pixel(pixels.format));
    Vector<uint8_t> alpha(size_t(pixels.width) * size_t(pixels.height));
    for (size_t i = 0; i < alpha.size(); ++i) {
        alpha[i] = brightness_of(&pixels.bytes[i * step], pixels.format);
    }
    return J3_SetTexImage(base, {J3PixelFormat::alpha, pixels.width, pixels.height, alpha});
}

bool make_blank_picture(J3TextureBase& base, J3PixelFormat format, int32_t width, int32_t height)
{
    if (!is_texture_size(width, height)) return refuse(base, "no size that GL could show");
    const J3Pixels blank = {format, width, height, {}};
    begin_picture(base, blank, false);
    upload(GL_TEXTURE_2D, blank);
    return end_picture(base);
}

bool J3_GetTextureBlend(const J3Texture& texture)
{
    return layout_of(texture.base->format).gl_format != GL_RGB;
}

int64_t J3_GetTextureSize(const J3TextureBase& base)
{
    return int64_t{base.width} * base.height * bytes_per_pixel(base.format) *
           (base.is_cube_map ? 6 : 1);
}

void J3_SetTextureRepeatUV(J3Texture& texture, VFIXED u, VFIXED v)
{
    texture.matrix[0] = u;
    texture.matrix[5] = v;
}

void J3_SetTextureOffsetUV(J3Texture& texture, VFIXED u, VFIXED v)
{
    texture.matrix[12] = u;
    texture.matrix[13] = v;
}

void J3_SetTextureFlipU(J3Texture& texture) { flip(texture.matrix, 0); }
void J3_SetTextureFlipV(J3Texture& texture) { flip(texture.matrix, 1); }

MATRIX4 drawn_matrix(const J3Texture& texture)
{
    const MATRIX4& plain = texture.matrix;
    if (texture.angle == 0) return plain;

    constexpr VFIXED kHalf = kFixedOne / 2;
    MATRIX4 turned;
    j3_OP_SetRotateZ(turned, texture.angle);
    turned[12] = plain[12] + kHalf - j3_multiply(kHalf, turned[0] + turned[4]);
    turned[13] = plain[13] + kHalf - j3_multiply(kHalf, turned[1] + turned[5]);
    turned[14] = plain[14];
    scale_columns(turned, {plain[0], plain[5], plain[10]});
    return turned;
}

void J3_ApplyTextureN(const J3Texture& texture, int32_t unit)
{
    J3TextureBase& base = *texture.base;
    if (unit != 0) glActiveTexture(GL_TEXTURE0 + GLenum(unit));

    // A program that samples the other kind sees black, not what somebody has left there.
    if (base.is_cube_map) glBindTexture(GL_TEXTURE_2D, 0);
    if (!base.is_cube_map && unit == kEffectUnit) glBindTexture(GL_TEXTURE_CUBE_MAP, 0);

    glBindTexture(gl_target_of(base), base.gl_texture);
    J3_ApplyTexParam(base, texture.is_tiled ? GL_REPEAT : GL_CLAMP_TO_EDGE,
                     texture.is_smooth ? GL_LINEAR : GL_NEAREST);
    if (unit != 0) glActiveTexture(GL_TEXTURE0);
}

J3Texture J3_CreateTextureFromID(J3Context& context, std::string_view name, uint32_t gl_texture,
                                 J3PixelFormat format, int32_t width, int32_t height)
{
    J3Texture texture = J3_CreateResTexture(context, name);
    texture.base->gl_texture = gl_texture;
    texture.base->format = format;
    texture.base->width = width;
    texture.base->height = height;
    return texture;
}

J3Texture J3_CreateEmptyTexture(J3Context& context, std::string_view name)
{
    if (auto base = J3_FindTexture(*context.resources, name, false)) return {std::move(base)};
    return J3_CreateResTexture(context, name);
}

void J3_GenMipMap(const J3Texture& texture)
{
    if (texture.base->gl_texture == 0) return;
    glBindTexture(gl_target_of(*texture.base), texture.base->gl_texture);
    glGenerateMipmap(gl_target_of(*texture.base));
}

void J3_SetTextureCoordinates(J3Texture& texture, VFIXED repeat_u, VFIXED repeat_v, VFIXED offset_u,
                              VFIXED offset_v, VFIXED degrees)
{
    J3_SetTextureRepeatUV(texture, repeat_u, repeat_v);
    J3_SetTextureOffsetUV(texture, offset_u, offset_v);
    J3_SetTextureRotateUV(texture, degrees);
}
