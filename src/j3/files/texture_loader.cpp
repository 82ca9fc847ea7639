/*
 * Turns paths and bytes into texture bases that share one picture. A key made from the path is
 * looked up in the registry first, and a new base is created only when no usable one is found. The
 * bytes then pass through the decoder to the setters of the base, which report whether the picture
 * was taken. A plain file's base is loaded by its name, which therefore has to be a readable path.
 * A failure at any step is passed up as false or an empty optional.
 */
#include "j3/files/texture_loader.h"

#include <algorithm>

#include "j3/engine/file_names.h"
#include "j3/engine/host_services.h"
#include "j3/engine/resource_registry.h"
#include "j3/files/encoded_image.h"
#include "kernel/log.h"

namespace {

using Faces = std::array<std::string_view, 6>;

String key_of(const J3Context& context, std::string_view path)
{
    // A host path stays whole, so that its prefix can still be recognised in the key.
    return is_host_picture(path) ? String(path) : j3_MakeFileFullPath(context.base_directory, path);
}

void report_failure(const String& key, const char* reason)
{
    log_line(LogLevel::warning, kLogTag, "3D texture \"%s\": %s", key.c_str(), reason);
}

std::optional<Vector<uint8_t>> read_picture_file(const J3Context& context, const String& key)
{
    auto file = is_host_picture(key) ? J3a_GetMemMovie(context, key) : J3a_FileRead(key);
    if (!file) report_failure(key, "not found");
    return file;
}

struct DecodedPicture {
    J3ImageInfo info;
    J3Pixels pixels;
};

// The pixels may lie in `room` or in `file`, so both have to outlive the use of the result.
std::optional<DecodedPicture> decode(const String& key, std::span<const uint8_t> file,
                                     Vector<uint8_t>& room)
{
    try {
        const std::optional<J3ImageInfo> info = J3a_GetImageSize(file);
        // Without info nothing is decoded, and both kinds of failure end in the one report below.
        const auto pixels = info ? J3a_DecodeImage(file, *info, room) : std::nullopt;
        if (pixels) return {{*info, *pixels}};
        report_failure(key, "no picture that can be shown");
    } catch (const std::bad_alloc&) {
        report_failure(key, "too large for the memory");  // a few bytes of a header can ask that
    }
    return {};
}

bool J3_LoadCubeMapFromPtr(J3TextureBase& base, const std::array<Vector<uint8_t>, 6>& files)
{
    // Each face needs a room of its own, because the pixels of all six are handed over together.
    std::array<Vector<uint8_t>, 6> rooms;
    std::array<J3Pixels, 6> faces;
    for (size_t i = 0; i < faces.size(); ++i) {
        // Every face is decoded before the base is touched, so a bad one leaves the base as it
        // was.
        const std::optional<DecodedPicture> picture = decode(base.name, files[i], rooms[i]);
        if (!picture) return false;
        faces[i] = picture->pixels;
    }
    return J3_SetTexCubeMap(base, faces);
}

bool J3_LoadCubeMapFromFile(J3TextureBase& base, const Faces& paths)
{
    std::array<Vector<uint8_t>, 6> files;
    for (size_t i = 0; i < files.size(); ++i) {
        // A missing face is logged under its own path; one that cannot be decoded is logged under
        // the name of the whole base.
        auto file = read_picture_file(base.context, key_of(base.context, paths[i]));
        if (!file) return false;
        files[i] = std::move(*file);
    }
    return J3_LoadCubeMapFromPtr(base, files);
}

// A base that somebody has asked for before, unless it has got no picture.
Shared<J3TextureBase> find_usable(J3Context& context, const String& key, bool is_mask)
{
    Shared<J3TextureBase> base = J3_FindTexture(*context.resources, key, is_mask);
    // A waiting base has no format yet but may still get one. A base that no longer waits and has
    // no format is passed over, so the next request tries the file again.
    const bool is_usable =
        base && (base->load_state == J3LoadState::waiting || base->format != J3PixelFormat::none);
    return is_usable ? base : nullptr;
}

// The host may have another picture under this name by now, so the key depends on the bytes, too.
std::optional<J3Texture> texture_of_host_picture(J3Context& context, std::string_view path,
                                                 bool is_mask)
{
    String key(path);
    const auto file = read_picture_file(context, key);
    if (!file) return {};

    // Reading needs the bare path, so the hash joins the key only after it. Equal bytes under one
    // path lead to the same base, and changed bytes normally to a new one.
    const std::string_view bytes(reinterpret_cast<const char*>(file->data()), file->size());
    (key += '#') += std::to_string(std::hash<std::string_view>()(bytes));
    if (Shared<J3TextureBase> base = find_usable(context, key, is_mask)) {
        return J3Texture{std::move(base)};
    }
    J3Texture texture = J3_CreateResTexture(context, key, is_mask);
    // The bytes at hand are used, since the name with its hash is no longer a path to read from.
    if (!J3_LoadTextureFromPtr(*texture.base, *file)) return {};
    return texture;
}

}  // namespace

std::optional<J3Texture> J3_CreateTextureFromPath(J3Context& context, std::string_view path,
                                                  J3TextureUse use)
{
    const bool is_mask = use == J3TextureUse::mask;
    // This comes before the lazy case, so a picture of the host is read at once even when the
    // caller could wait.
    if (is_host_picture(path)) return texture_of_host_picture(context, path, is_mask);

    const String key = key_of(context, path);
    const bool may_wait = use == J3TextureUse::lazy_picture;
    if (Shared<J3TextureBase> base = find_usable(context, key, is_mask)) {
        // The base may still be waiting because of an earlier lazy request. A lazy caller takes it
        // like that; the others get it only if the check succeeds.
        if (!may_wait && !J3_CheckTextureLoading(*base)) return {};
        return J3Texture{std::move(base)};
    }
    J3Texture texture = J3_CreateResTexture(context, key, is_mask);
    if (may_wait) {
        J3_AddLazyTexture(*texture.base);
    } else if (!J3_LoadTextureFromFile(*texture.base)) {
        return {};
    }
    return texture;
}

std::optional<J3Texture> J3_CreateCubeMapFromPath(J3Context& context, const Faces& faces)
{
    // The order of the faces counts: the key is the full path of the first, then "|" and the path
    // of each other face as it was given.
    String key = key_of(context, faces[0]);
    for (const std::string_view face : std::span(faces).subspan(1)) (key += '|') += face;

    // Those of the host may have changed.
    const bool can_share = std::ranges::none_of(faces, is_host_picture);
    Shared<J3TextureBase> base = can_share ? find_usable(context, key, false) : nullptr;
    if (base && base->is_cube_map) return J3Texture{std::move(base)};

    J3Texture texture = J3_CreateResTexture(context, key);
    if (!J3_LoadCubeMapFromFile(*texture.base, faces)) return {};
    return texture;
}

bool J3_LoadTextureFromFile(J3TextureBase& base)
{
    const auto file = read_picture_file(base.context, base.name);
    return file && J3_LoadTextureFromPtr(base, *file);
}

bool J3_LoadTextureFromPtr(J3TextureBase& base, std::span<const uint8_t> file)
{
    // Has to live until the setters below return, as the pixels may point into it.
    Vector<uint8_t> room;
    const std::optional<DecodedPicture> picture = decode(base.name, file, room);
    if (!picture) return false;
    base.sheet = picture->info.sheet;

    // A container with a palette masks by the alpha of its colours.
    return base.is_mask && !picture->info.has_palette ? J3_SetTexImageToAlpha(base, picture->pixels)
                                                      : J3_SetTexImage(base, picture->pixels);
}
