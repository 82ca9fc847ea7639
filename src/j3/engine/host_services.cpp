/*
 * Opens, reads and writes whole files for the 3D engine, and fetches pictures from the player's
 * device. File reads and writes share J3a_FileOpen, which makes the path UTF-8 with forward
 * slashes. Picture paths go another way: their prefix tells them apart, and J3a_GetMemMovie hands
 * the rest of the path to the device.
 */
#include "j3/engine/host_services.h"

#include <algorithm>

#include "base/utf8.h"
#include "j3/engine/context.h"
#include "kernel/player_handle.h"
#include "kernel/streams/file_stream.h"
#include "kernel/streams/host_picture.h"

namespace {

constexpr std::string_view kHostPicturePrefix = "memmovie://";

Owned<FileStream> J3a_FileOpen(std::string_view path, FileMode mode)
{
    String with_slashes = utf8_of_text(path);
    std::ranges::replace(with_slashes, '\\', '/');
    // A path to be written stays whole, query and all.
    if (mode == FileMode::read) with_slashes.resize(without_query(with_slashes).size());
    return q5a_fioOpen(with_slashes, mode);
}

}  // namespace

std::optional<Vector<uint8_t>> J3a_FileRead(std::string_view path)
{
    const Owned<FileStream> file = J3a_FileOpen(path, FileMode::read);
    // Checked before the buffer is made, so an oversized file costs no memory.
    if (!file || file->size > INT32_MAX) return {};
    Vector<uint8_t> bytes(size_t(file->size));
    if (q5a_fioRead(*file, bytes.data(), bytes.size()) != bytes.size()) return {};
    return bytes;
}

bool is_host_picture(std::string_view path) { return path.starts_with(kHostPicturePrefix); }

std::optional<Vector<uint8_t>> J3a_GetMemMovie(const J3Context& context, std::string_view path)
{
    if (!context.player || !is_host_picture(path)) return {};
    Vector<uint8_t> bytes =
        q5a_knlGetMemMovie(*context.player->kernel.device, path.substr(kHostPicturePrefix.size()));
    if (bytes.empty()) return {};
    return bytes;
}

bool J3a_FileWrite(std::string_view path, std::span<const uint8_t> bytes)
{
    const Owned<FileStream> file = J3a_FileOpen(path, FileMode::write);
    return file && q5a_fioWrite(*file, bytes.data(), bytes.size()) == bytes.size();
}
