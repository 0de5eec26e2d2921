#include "terminal/core/base/own_files.h"

#include "terminal/core/base/paths.h"

namespace terminal {
namespace {

// Of a user whose login has found or made it; else empty.
std::string KnownFolder(const User& user) { return user.hasFolder ? UserPath(user, "") : ""; }

bool IsAway(const std::string& knownFolder) { return !knownFolder.empty() && !platform::Exists(knownFolder); }

}  // namespace

platform::Result ReadOwnFile(const User& user, const std::string& path, std::string& content) {
    content.clear();
    return ReadShared(path, content, [folder = KnownFolder(user), path](std::string& read) {
        const platform::Result result = platform::ReadFile(path, read);
        if (result != platform::kNotFound) return result;
        // Who finds no file makes one. A folder that has just come back has it.
        return IsAway(folder) ? kAway : platform::ReadFile(path, read);
    });
}

platform::Result ReplaceOwnFile(const UserFilesLock& lock, const User& user, const std::string& path,
                                std::string_view content) {
    if (platform::Failed(lock.GetResult())) return lock.GetResult();
    const auto replace = [held = lock.Share(), folder = KnownFolder(user), path,
                          content = std::string(content)] {
        if (IsAway(folder)) return kAway;
        platform::CreateFolders(platform::FolderPart(path));
        return platform::ReplaceFile(path, content);
    };
    // No key waits for two seconds.
    constexpr int kMostMillis = 1800;
    const auto task = StartDiskTask(path, replace);
    return task && task->HasEnded(kMostMillis) ? task->GetResult() : platform::kTimedOut;
}

}  // namespace terminal
