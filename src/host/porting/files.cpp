// Files of the porting layer. Java and the engine know an open file by a small number, which is
// its place in the table below plus one.

#include <sys/stat.h>
#include <unistd.h>

#include <array>
#include <climits>
#include <cstdio>
#include <utility>

#include "kernel/porting_layer.h"

namespace {

// As many as a process may usually have open.
std::array<FILE*, 1024> open_files;

// Null for 0, for numbers outside 1 to 1024 and for places that are free, so a call with a closed
// number fails instead of touching a FILE. A number can come back for a later file.
FILE** file_at(int32_t number)
{
    if (number < 1 || size_t(number) > open_files.size()) return nullptr;
    FILE** const place = &open_files[size_t(number) - 1];
    return *place ? place : nullptr;
}

// Takes the lowest free place, so the first file gets number 1. 0 means that the table is full.
int32_t number_for(FILE* file)
{
    for (size_t place = 0; place < open_files.size(); ++place) {
        if (open_files[place]) continue;
        open_files[place] = file;
        return int32_t(place) + 1;
    }
    return 0;
}

// Folders can be opened for reading, and opening a pipe waits for its other end.
bool is_something_else_than_a_file(const char* path)
{
    struct stat status;
    return stat(path, &status) == 0 && !S_ISREG(status.st_mode);
}

// For "/a/b/c.swf" this makes "/a", then "/a/b". The search begins at 1 to skip a leading slash.
// Results of mkdir are ignored, as the folder often exists already, and a real failure shows when
// the file is opened.
void make_folders_of(const char* path)
{
    String folder(path);
    for (size_t end = folder.find('/', 1); end != String::npos; end = folder.find('/', end + 1)) {
        folder[end] = '\0';
        mkdir(folder.c_str(), 0755);
        folder[end] = '/';
    }
}

}  // namespace

int32_t q5wa_fileOpen(const char* path, FileMode mode)
{
    const bool is_for_writing = mode == FileMode::write || mode == FileMode::write_again;
    if (!path || (!is_for_writing && mode != FileMode::read)) return 0;
    // Comes before fopen, which could otherwise wait on a pipe. A path that does not exist yet
    // passes, so new files can be written.
    if (is_something_else_than_a_file(path)) return 0;
    if (is_for_writing) make_folders_of(path);

    // Both modes of writing empty an existing file. The "e" keeps the file from being inherited by
    // programs that the process executes.
    FILE* const file = std::fopen(path, is_for_writing ? "wbe" : "rbe");
    if (!file) return 0;
    const int32_t number = number_for(file);
    if (!number) std::fclose(file);
    return number;
}

size_t q5wa_fileRead(int32_t file, void* buffer, size_t size)
{
    FILE** const place = file_at(file);
    return place ? std::fread(buffer, 1, size, *place) : 0;
}

size_t q5wa_fileWrite(int32_t file, const void* buffer, size_t size)
{
    FILE** const place = file_at(file);
    return place ? std::fwrite(buffer, 1, size, *place) : 0;
}

bool q5wa_fileSeek(int32_t file, int64_t offset, SeekOrigin origin)
{
    FILE** const place = file_at(file);
    const int from = origin == SeekOrigin::current ? SEEK_CUR
                     : origin == SeekOrigin::end   ? SEEK_END
                                                   : SEEK_SET;
    return place && fseeko(*place, offset, from) == 0;
}

int64_t q5wa_fileGetCurPos(int32_t file)
{
    FILE** const place = file_at(file);
    return place ? ftello(*place) : -1;
}

bool q5wa_fileClose(int32_t file)
{
    FILE** const place = file_at(file);
    // The place is freed before the result is known, so the number is invalid afterwards even when
    // fclose reports an error.
    return place && std::fclose(std::exchange(*place, nullptr)) == 0;
}

bool q5wa_fileDelete(const char* path) { return path && unlink(path) == 0; }

String q5wa_fileAbsolutePath(std::string_view path)
{
    char folder[PATH_MAX];
    // When the working folder cannot be told, the relative path comes back unchanged.
    if (path.starts_with('/') || !getcwd(folder, sizeof folder)) return String(path);
    String absolute(folder);
    if (!absolute.ends_with('/')) absolute += '/';
    return absolute.append(path);
}

std::string_view q5wa_getTemporaryPath() { return "down_load"; }
