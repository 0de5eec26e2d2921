#include "terminal/core/base/own_files.h"

#include "terminal/core/base/paths.h"

namespace terminal {
namespace {

bool IsFolderAway(const User& user) { return user.hasFolder && !platform::Exists(UserPath(user, "")); }

}  // namespace

platform::Result ReadOwnFile(const User& user, const std::string& path, std::string& content) {
    platform::Result result = platform::ReadFile(path, content);
    // Who finds no file makes one. A folder that has just come back has it.
    if (result == platform::kNotFound)
        result = IsFolderAway(user) ? kAway : platform::ReadFile(path, content);
    return NoteRead(path, result);
}

platform::Result ReplaceOwnFile(const User& user, const std::string& path, std::string_view content) {
    if (IsFolderAway(user)) return kAway;
    platform::CreateFolders(platform::FolderPart(path));
    return platform::ReplaceFile(path, content);
}

}  // namespace terminal
