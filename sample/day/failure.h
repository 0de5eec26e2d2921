// What stops the sample's day is thrown as a std::runtime_error, with a GBK text for the user.
#pragma once

#include <stdexcept>

#include "platform/files.h"

namespace sample {

inline void Require(platform::Result result, const std::string& subject) {
    if (platform::Failed(result)) throw std::runtime_error(subject + ": " + platform::ErrorText(result));
}

// With the folders on the way.
inline void WriteWhole(const std::string& path, std::string_view content) {
    Require(platform::CreateFolders(platform::FolderPart(path)), path);
    Require(platform::ReplaceFile(path, content), path);
}

}  // namespace sample
