// For tests: an empty data root, with the working folder two below it as the terminal has it.
#pragma once

#include <stdexcept>

#include "platform/files.h"
#include "platform/test_folder.h"
#include "terminal/core/base/paths.h"

namespace terminal {

class TestRoot {
public:
    TestRoot() {
        std::filesystem::create_directories("PROGRAM/RUKD");
        std::filesystem::current_path("PROGRAM/RUKD");
    }

private:
    platform::TestFolder folder_;
};

// With the folders on the way.
inline void PutFile(const std::string& path, std::string_view content) {
    const std::string_view folder = platform::FolderPart(path);
    if (!folder.empty()) platform::CreateFolders(folder);
    if (platform::Failed(platform::ReplaceFile(path, content))) throw std::runtime_error("no file " + path);
}

// Empty when it is missing.
inline std::string ReadWhole(const std::string& path) {
    std::string content;
    platform::ReadFile(path, content);
    return content;
}

}  // namespace terminal
