/*
 * Keeps its own read position and a window of bytes around it, so that small reads and steps back
 * seldom reach the platform. Seeking only changes the position; the platform's file is moved just
 * before it is read or written. Small reads are copied out of the window, which is loaded anew
 * when it holds too little, and large ones go straight to the caller's buffer.
 */
#include "kernel/streams/file_stream.h"

#include <algorithm>
#include <cstring>

#include "base/byte_strings.h"

namespace {

constexpr int64_t kWindowSize = 4096;
constexpr int64_t kBytesKeptBehind = 2048;

std::string_view without_scheme(std::string_view path)
{
    constexpr std::string_view scheme = "file://";
    return begins_loosely(path, scheme) ? path.substr(scheme.size()) : path;
}

// Reads the surroundings of the read position into the window.
void load_window(FileStream& stream)
{
    // Position 5000 loads the bytes 2952 to 7047, which leaves 2048 ahead; position 1000 loads
    // from 0 and has 3096 ahead. A failed seek leaves an empty window, and the read then returns
    // 0.
    stream.window_position = std::max<int64_t>(stream.position - kBytesKeptBehind, 0);
    stream.window.resize(kWindowSize);
    size_t size = 0;
    if (q5wa_fileSeek(stream.file, stream.window_position, SeekOrigin::start)) {
        size = q5wa_fileRead(stream.file, stream.window.data(), stream.window.size());
    }
    stream.window.resize(size);
}

// How much of the window lies behind the read position.
int64_t bytes_at_hand(const FileStream& stream)
{
    const int64_t offset = stream.position - stream.window_position;
    const auto size = int64_t(stream.window.size());
    return offset < 0 || offset >= size ? 0 : size - offset;
}

}  // namespace

FileStream::~FileStream()
{
    if (file) q5wa_fileClose(file);
}

Owned<FileStream> q5a_fioOpen(std::string_view path, FileMode mode)
{
    auto stream = make_owned<FileStream>();
    stream->file = q5wa_fileOpen(String(without_scheme(path)).c_str(), mode);
    // On failure the destructor closes a file that was opened. The seek to the end serves to find
    // the size; the platform may stay there, since each later access seeks first.
    if (!stream->file || !q5wa_fileSeek(stream->file, 0, SeekOrigin::end)) return nullptr;
    stream->size = q5wa_fileGetCurPos(stream->file);
    return stream;
}

size_t q5a_fioRead(FileStream& stream, void* buffer, size_t size)
{
    const int64_t left = std::max<int64_t>(stream.size - stream.position, 0);
    // Cut to what the file still has, so a read at the end asks for 0 bytes and does not load the
    // window.
    size = size_t(std::min<uint64_t>(size, uint64_t(left)));
    if (int64_t(size) > bytes_at_hand(stream)) {
        // More than 2048 bytes might not fit behind the position in a fresh window. The old window
        // stays valid, because its own position is kept apart.
        if (int64_t(size) > kWindowSize - kBytesKeptBehind) {
            if (!q5wa_fileSeek(stream.file, stream.position, SeekOrigin::start)) return 0;
            const size_t read = q5wa_fileRead(stream.file, buffer, size);
            stream.position += int64_t(read);
            return read;
        }
        load_window(stream);
        size = size_t(std::min<int64_t>(int64_t(size), bytes_at_hand(stream)));
    }
    // Also keeps the pointer below from being formed when the position lies outside the window.
    if (size == 0) return 0;
    std::memcpy(buffer, stream.window.data() + (stream.position - stream.window_position), size);
    stream.position += int64_t(size);
    return size;
}

void q5a_fioSeek(FileStream& stream, int64_t offset, SeekOrigin origin)
{
    const int64_t from = origin == SeekOrigin::start     ? 0
                         : origin == SeekOrigin::current ? stream.position
                                                         : stream.size;
    stream.position = std::clamp<int64_t>(from + offset, 0, stream.size);
}

bool q5a_fioDelete(std::string_view path)
{
    return q5wa_fileDelete(String(without_scheme(path)).c_str());
}

int32_t get_file_size(std::string_view path)
{
    const Owned<FileStream> stream = q5a_fioOpen(path, FileMode::read);
    return stream ? int32_t(std::min<int64_t>(stream->size, INT32_MAX)) : -1;
}

std::string_view without_query(std::string_view path)
{
    const std::string_view bare = path.substr(0, path.find_first_of("?#"));
    // A path without "?" or "#" returns at once, without opening a file. "a.swf?x=1" becomes
    // "a.swf" unless a file opens under the full name; an empty one counts too. The result points
    // into the caller's text.
    return bare.size() == path.size() || get_file_size(path) >= 0 ? path : bare;
}

size_t q5a_fioWrite(FileStream& stream, const void* buffer, size_t size)
{
    if (!q5wa_fileSeek(stream.file, stream.position, SeekOrigin::start)) return 0;
    const size_t written = q5wa_fileWrite(stream.file, buffer, size);
    stream.position += int64_t(written);
    stream.size = std::max(stream.size, stream.position);
    // The window may hold bytes from before the write, so the next read has to load it again.
    stream.window.clear();
    return written;
}
