/*
 * Creates contexts with default values and cuts a path back to its folder.
 */
#include "j3/j3_context.h"

Owned<J3Context> J3_CreateJ3() { return make_owned<J3Context>(); }

String j3_GetFilePath(std::string_view path)
{
    const size_t end = path.find_last_of("/\\");
    // "/a" is empty too, as its only separator comes first; "a/b/c" gives "a/b\".
    if (path.starts_with('.') || end == 0 || end == std::string_view::npos) return {};
    return String(path.substr(0, end)) + '\\';
}
