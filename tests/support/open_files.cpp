#include "support/open_files.h"

#include <algorithm>
#include <filesystem>

namespace fs = std::filesystem;

int64_t count_open_files()
{
    return std::ranges::count_if(fs::directory_iterator("/proc/self/fd"), [](const auto& open) {
        std::error_code closed_meanwhile;
        const std::string path = fs::read_symlink(open, closed_meanwhile);
        return !closed_meanwhile && !path.starts_with("/sys/") && !path.starts_with("/proc/");
    });
}
