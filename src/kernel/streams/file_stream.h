// A file read through a window of 4096 bytes, which keeps up to 2048 bytes before the read
// position: parsers often step back a little.

#pragma once

#include <cstdint>
#include <string_view>

#include "base/memory.h"
#include "kernel/porting_layer.h"

struct FileStream {
    FileStream() = default;
    ~FileStream();
    FileStream(const FileStream&) = delete;
    FileStream& operator=(const FileStream&) = delete;

    int32_t file = 0;  // of the porting layer
    int64_t size = 0;
    int64_t position = 0;
    int64_t window_position = 0;  // of the window's first byte
    Vector<uint8_t> window;       // what was read there
};

// Opens a path, which may begin with "file://"; none when it is not a readable or writable file.
Owned<FileStream> q5a_fioOpen(std::string_view path, FileMode mode);

// Returns how many bytes there were.
size_t q5a_fioRead(FileStream& stream, void* buffer, size_t size);

// The same for one byte, which is nearly always in the window; 0 behind the end.
inline uint8_t read_byte(FileStream& stream)
{
    const auto offset = uint64_t(stream.position - stream.window_position);
    if (offset < stream.window.size()) [[likely]] {
        ++stream.position;
        return stream.window[size_t(offset)];
    }
    uint8_t byte = 0;
    q5a_fioRead(stream, &byte, 1);
    return byte;
}

// Moves the read position, within the file at most.
void q5a_fioSeek(FileStream& stream, int64_t offset, SeekOrigin origin);

bool q5a_fioDelete(std::string_view path);

// -1 when the file cannot be opened. Scripts count bytes in 32 bits: no size is above INT32_MAX.
int32_t get_file_size(std::string_view path);

// Movies add queries to paths that are never the same, to get no old copy. The path without its
// query and fragment, unless a file has that very name.
std::string_view without_query(std::string_view path);

// ---- The player calls none of this

// Writes at the read position and moves it; returns how many bytes were written.
size_t q5a_fioWrite(FileStream& stream, const void* buffer, size_t size);
