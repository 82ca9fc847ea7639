// An empty folder for one test, which goes with it.

#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

class TemporaryFolder {
public:
    TemporaryFolder() = default;
    ~TemporaryFolder() { std::filesystem::remove_all(path); }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    const std::filesystem::path path = [] {
        std::string pattern = std::filesystem::temp_directory_path() / "ketu-test-XXXXXX";
        return std::filesystem::path(mkdtemp(pattern.data()));
    }();
};

// The same as the working directory, which then is the earlier one again.
class WorkingFolder : public TemporaryFolder {
public:
    WorkingFolder() { std::filesystem::current_path(path); }
    ~WorkingFolder() { std::filesystem::current_path(earlier_); }

private:
    const std::filesystem::path earlier_ = std::filesystem::current_path();
};
