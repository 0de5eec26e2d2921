// For tests: files as texts.
#pragma once

#include <stdexcept>

#include "platform/files.h"

namespace platform {

// With the folders on the way.
inline void PutFile(const std::string& path, std::string_view content) {
    CreateFolders(FolderPart(path));
    if (Failed(ReplaceFile(path, content))) throw std::runtime_error("no file " + path);
}

// Empty when it is missing.
inline std::string ReadWhole(const std::string& path) {
    std::string content;
    ReadFile(path, content);
    return content;
}

}  // namespace platform
