#include "terminal/core/base/read_watch.h"

#include <algorithm>

#include "terminal/core/base/paths.h"

namespace terminal {
namespace {

// The last one that took long, and when it may be tried again, on the clock of TickMillis.
struct SlowFailure {
    std::string path;
    uint64_t nextTry = 0;
} slowFailure;

// Its spelling on the disk is looked up once, since each file that is missing asks for it.
class KnownFolder {
public:
    bool IsThere(const std::string& path) {
        if (!folder_.IsEmpty() && platform::Exists(folder_)) return true;
        folder_ = path;
        return platform::Exists(folder_);
    }

private:
    platform::Path folder_;
};

}  // namespace

bool IsShareThere() {
    static KnownFolder data;
    static KnownFolder settings;
    return data.IsThere(DataPath("REALTIME")) && settings.IsThere(ConfigPath(""));
}

platform::Result NoteRead(const std::string& path, platform::Result result) {
    if (result == platform::kNotFound && !IsShareThere()) result = kAway;
    if (platform::Failed(result) && result != platform::kNotFound) ReadWatch::NoteUnread(path);
    return result;
}

platform::Result ReadSharedFile(const platform::Path& path, std::string& content) {
    return NoteRead(path.Text(), platform::ReadFile(path, content));
}

platform::Result ListSharedFolder(const std::string& pathAndPattern,
                                  std::vector<platform::FolderEntry>& entries) {
    return NoteRead(pathAndPattern, platform::ListFolder(pathAndPattern, entries));
}

bool IsMissing(const platform::Path& path) {
    platform::FileInfo info;
    return NoteRead(path.Text(), platform::GetFileInfo(path, info)) == platform::kNotFound;
}

void ReadWatch::NoteUnread(const std::string& path) {
    for (ReadWatch* watch = innermost_; watch; watch = watch->outer_)
        if (std::ranges::find(watch->unread_, path) == watch->unread_.end()) watch->unread_.push_back(path);
}

bool ReadWatch::IsPausing() {
    const bool isPausing = platform::TickMillis() < slowFailure.nextTry;
    if (isPausing)
        NoteUnread(slowFailure.path);
    else
        slowFailure = {};
    return isPausing;
}

void ReadWatch::PauseIfSlow() const {
    constexpr uint64_t kLongMillis = 1000;
    constexpr uint64_t kPauseMillis = 30'000;
    const uint64_t now = platform::TickMillis();
    if (now - begin_ >= kLongMillis) slowFailure = {unread_[0], now + kPauseMillis};
}

}  // namespace terminal
