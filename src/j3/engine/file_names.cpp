#include "j3/engine/file_names.h"

#include <algorithm>

namespace {

constexpr char kSeparators[] = "/\\";

bool is_separator_at(std::string_view text, size_t i)
{
    return i < text.size() && (text[i] == '/' || text[i] == '\\');
}

void remove_last_folder(String& path)
{
    if (is_separator_at(path, path.size() - 1)) path.pop_back();
    const size_t separator = path.find_last_of(kSeparators);
    path.resize(separator == String::npos ? 0 : separator + 1);
}

}  // namespace

int32_t J3_fieldcmp(std::string_view a, std::string_view b)
{
    const auto byte_at = [](std::string_view text, size_t i) -> int32_t {
        return i < text.size() ? static_cast<signed char>(text[i]) : 0;
    };
    const auto lower = [](int32_t c) { return 'A' <= c && c <= 'Z' ? c + ('a' - 'A') : c; };
    for (size_t i = 0; i < std::max(a.size(), b.size()); ++i) {
        if (lower(byte_at(a, i)) != lower(byte_at(b, i))) return byte_at(a, i) - byte_at(b, i);
    }
    return 0;
}

String j3_GetFilePath(std::string_view path)
{
    const size_t end = path.find_last_of(kSeparators);
    if (path.starts_with('.') || end == 0 || end == std::string_view::npos) return {};
    return String(path.substr(0, end)) + '\\';
}

String j3_MakeFileFullPath(std::string_view base, std::string_view relative)
{
    if (base.empty()) return String(relative);

    String path(base);
    if (is_separator_at(relative, 0) && is_separator_at(path, path.size() - 1)) path.pop_back();
    for (std::string_view rest = relative; !rest.empty();) {
        if (rest.starts_with('.') && is_separator_at(rest, 1)) {
            rest.remove_prefix(2);
        } else if (rest.starts_with("..") && is_separator_at(rest, 2)) {
            if (path.empty()) return String(relative);
            remove_last_folder(path);
            rest.remove_prefix(3);
        } else {
            path += rest.front();
            rest.remove_prefix(1);
        }
    }
    std::ranges::replace(path, '/', '\\');
    return path;
}

int32_t j3_GetHashCode(std::string_view name)
{
    int32_t hash = 0;
    for (const char byte : name) hash = hash * 33 + static_cast<signed char>(byte);
    return hash & INT32_MAX;
}
