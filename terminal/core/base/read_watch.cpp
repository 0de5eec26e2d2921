#include "terminal/core/base/read_watch.h"

#include <algorithm>
#include <array>

#include "common/text.h"
#include "platform/clock.h"
#include "terminal/core/base/paths.h"

namespace terminal {
namespace {

// All are asked again at the same time, so that keys don't wait for each in turn.
struct Pause {
    // Files and folders.
    std::vector<platform::Path> places;
    // On the clock of TickMillis.
    uint64_t end = 0;
} pausing;

void PauseAll() { pausing.end = platform::TickMillis() + 30'000; }

// Much longer than a sound share takes to say no.
bool IsLongAgo(uint64_t begin) { return platform::TickMillis() - begin >= 100; }

bool FailsSlowly(platform::Result& result, const ReadCall& read) {
    const uint64_t begin = platform::TickMillis();
    result = read();
    return platform::Failed(result) && result != platform::kNotFound && IsLongAgo(begin);
}

// One question for each, whatever a page reads there.
void AskPausing() {
    std::erase_if(pausing.places, [](const platform::Path& place) {
        platform::Result result;
        platform::FileInfo info;
        return !FailsSlowly(result, [&] { return platform::GetFileInfo(place, info); });
    });
    PauseAll();
}

// The highest folder on the way that can't be reached, or else the file, or its folder when several files
// there fail.
platform::Path PlaceAtFault(const std::string& path) {
    constexpr int kSingleFiles = 2;
    for (size_t end = 0; (end = common::FindAnyOf(path, "\\/", end)) != path.npos; ++end) {
        // Up to the data root there is none that its files lie in.
        if (path.compare(end + 1, 2, "..") == 0) continue;
        const uint64_t begin = platform::TickMillis();
        const platform::Path folder = path.substr(0, end + 1);
        // Looking for its spelling has told enough then.
        if (IsLongAgo(begin) || !platform::Exists(folder)) return folder;
    }
    const std::string_view folder = platform::FolderPart(path);
    const auto isBeside = [&](const platform::Path& place) {
        return place.Text() != folder && platform::FolderPart(place.Text()) == folder;
    };
    return std::ranges::count_if(pausing.places, isBeside) < kSingleFiles ? path : std::string(folder);
}

// Its spelling on the disk is looked up once, since each file that is missing asks for it.
class KnownFolder {
public:
    // kAway when it is missing.
    platform::Result Find(const std::string& path) {
        return ReadUnlessPausing(path, [&] {
            platform::FileInfo info;
            platform::Result result =
                folder_.IsEmpty() ? platform::kNotFound : platform::GetFileInfo(folder_, info);
            if (result == platform::kNotFound) result = platform::GetFileInfo(folder_ = path, info);
            return result == platform::kNotFound ? kAway : result;
        });
    }

private:
    platform::Path folder_;
};

std::array<platform::Result, 2> FindShare() {
    static KnownFolder data;
    static KnownFolder settings;
    return {data.Find(DataPath("REALTIME")), settings.Find(ConfigPath(""))};
}

}  // namespace

bool IsShareThere() { return std::ranges::none_of(FindShare(), platform::Failed); }

bool IsPausing(const std::string& path) {
    const auto holdsIt = [&](const platform::Path& place) { return LiesIn(path, place.Text()); };
    if (std::ranges::none_of(pausing.places, holdsIt)) return false;
    if (platform::TickMillis() >= pausing.end) AskPausing();
    return std::ranges::any_of(pausing.places, holdsIt);
}

void EndPauses() { pausing.places.clear(); }

platform::Result ReadUnlessPausing(const std::string& path, const ReadCall& read) {
    if (IsPausing(path)) return platform::kTimedOut;
    platform::Result result;
    if (FailsSlowly(result, read)) {
        pausing.places.push_back(PlaceAtFault(path));
        // Failures that go on elsewhere must not keep all from what is well again.
        if (pausing.places.size() == 1 || platform::TickMillis() >= pausing.end) PauseAll();
    }
    return result;
}

platform::Result NoteRead(const std::string& path, platform::Result result) {
    if (result == platform::kNotFound && std::ranges::count(FindShare(), kAway) > 0) result = kAway;
    if (platform::Failed(result) && result != platform::kNotFound) ReadWatch::NoteUnread(path);
    return result;
}

platform::Result ReadShared(const std::string& path, const ReadCall& read) {
    return NoteRead(path, ReadUnlessPausing(path, read));
}

platform::Result ReadSharedFile(const std::string& path, std::string& content) {
    content.clear();
    return ReadShared(path, [&] { return platform::ReadFile(path, content); });
}

platform::Result ListSharedFolder(const std::string& pathAndPattern,
                                  std::vector<platform::FolderEntry>& entries) {
    entries.clear();
    return ReadShared(pathAndPattern, [&] { return platform::ListFolder(pathAndPattern, entries); });
}

bool IsMissing(const std::string& path) {
    platform::FileInfo info;
    return ReadShared(path, [&] { return platform::GetFileInfo(path, info); }) == platform::kNotFound;
}

void ReadWatch::NoteUnread(const std::string& path) {
    for (ReadWatch* watch = innermost_; watch; watch = watch->outer_)
        if (std::ranges::find(watch->unread_, path) == watch->unread_.end()) watch->unread_.push_back(path);
}

}  // namespace terminal
