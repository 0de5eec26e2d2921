// For tests: a new working folder, which goes with all its files at the end.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>
#include <system_error>

namespace platform {

class TestFolder {
public:
    TestFolder() {
        std::string name = std::filesystem::temp_directory_path() / "testXXXXXX";
        if (!mkdtemp(name.data())) throw std::runtime_error("no folder for the test");
        folder_ = name;
        std::filesystem::current_path(folder_);
    }
    TestFolder(const TestFolder&) = delete;
    TestFolder& operator=(const TestFolder&) = delete;
    ~TestFolder() {
        std::filesystem::current_path(before_);
        // A write for which nobody waits may still make a file there.
        std::error_code error;
        do std::filesystem::remove_all(folder_, error);
        while (error == std::errc::directory_not_empty);
    }

private:
    const std::filesystem::path before_ = std::filesystem::current_path();
    std::filesystem::path folder_;
};

}  // namespace platform
