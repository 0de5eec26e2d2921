/*
 * Reads files and folders through the disk calls and sorts their failures. Within a call, TellAway
 * turns a missing file into kAway when its tree is gone, because that asks the disk again. After
 * the call, NoteRead passes a failure to the watches. This has to happen in the caller's thread,
 * since the list of watches belongs to a thread.
 */
#include "terminal/core/base/read_watch.h"

#include "terminal/core/base/paths.h"

namespace terminal {
namespace {

struct Tree {
    // What every office has of it.
    std::string folder;
    // Its spelling on the disk is looked up once, since each file that is missing asks for it.
    platform::Path known;

    bool IsAway() {
        // An empty or outdated spelling counts as not found, and then the folder is looked up
        // afresh. Any failure left after that means away, not only a missing folder.
        platform::FileInfo info;
        platform::Result result = known.IsEmpty() ? platform::kNotFound : platform::GetFileInfo(known, info);
        if (result == platform::kNotFound) result = platform::GetFileInfo(known = folder, info);
        return platform::Failed(result);
    }
};

// Of settings, and of all else.
Tree& TreeOf(const std::string& path) {
    // One pair for each thread, since IsAway changes the known spelling without a lock.
    thread_local Tree settings{ConfigPath(""), {}};
    thread_local Tree data{DataPath("REALTIME"), {}};
    // Whatever isn't below SYSCFG is judged by the REALTIME folder, also a user's files.
    return LiesIn(path, RootPath("SYSCFG")) ? settings : data;
}

bool IsTreeThere(const std::string& path) {
    // The tree is fetched inside the call, so it is that of the thread which runs it. A call that
    // fails counts as not there.
    return !platform::Failed(
        CallDisk(path, [path] { return TreeOf(path).IsAway() ? kAway : platform::kSuccess; }));
}

}  // namespace

bool IsShareThere() { return IsTreeThere(DataPath("REALTIME")) && IsTreeThere(ConfigPath("")); }

platform::Result TellAway(const std::string& path, platform::Result result) {
    // Only a missing file costs the second question to the disk.
    return result == platform::kNotFound && TreeOf(path).IsAway() ? kAway : result;
}

platform::Result NoteRead(const std::string& path, platform::Result result) {
    // A file missing from a tree that is there is no failure to note. With its tree away the
    // result is kAway, and it is noted.
    if (platform::Failed(result) && result != platform::kNotFound)
        ReadWatch::NoteUnread({.path = path, .isRefused = result == platform::kAccessDenied});
    return result;
}

platform::Result ReadSharedFile(const std::string& path, std::string& content) {
    content.clear();
    return ReadShared(path, content, [path](std::string& read) { return platform::ReadFile(path, read); });
}

platform::Result ReadDiskFile(const std::string& path, std::string& content) {
    content.clear();
    const auto read = [path](std::string& text) { return platform::ReadFile(path, text); };
    // Without TellAway, a missing file stays kNotFound even when its tree is away, so no watch
    // hears of it.
    return NoteRead(path, AskDisk(path, content, read));
}

platform::Result ListSharedFolder(const std::string& pathAndPattern,
                                  std::vector<platform::FolderEntry>& entries) {
    entries.clear();
    return ReadShared(pathAndPattern, entries, [pathAndPattern](std::vector<platform::FolderEntry>& listed) {
        return platform::ListFolder(pathAndPattern, listed);
    });
}

bool CanRead(const std::string& path) {
    // Opens the file, since finding it wouldn't tell whether this user may read it.
    const auto open = [path] { return TellAway(path, platform::File().Open(path, platform::Access::kRead)); };
    return !platform::Failed(NoteRead(path, CallDisk(path, open)));
}

bool IsMissing(const std::string& path) {
    platform::FileInfo info;
    const auto find = [path](platform::FileInfo& found) { return platform::GetFileInfo(path, found); };
    // False also when the share is away or the call fails: then nothing is proved.
    return ReadShared(path, info, find) == platform::kNotFound;
}

void ReadWatch::NoteUnread(const UnreadFile& file) {
    // Outer watches learn of it too, as their results rest on the same file. An older note of the
    // path gives way to the new one, which has the latest reason.
    for (ReadWatch* watch = innermost_; watch; watch = watch->outer_) {
        std::erase_if(watch->unread_, [&](const UnreadFile& known) { return known.path == file.path; });
        watch->unread_.push_back(file);
    }
}

}  // namespace terminal
