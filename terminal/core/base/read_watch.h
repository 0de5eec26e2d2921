// What couldn't be read although it may be there. The terminal's readers do without such a file, as without a
// missing one. Who keeps what they made asks IfAllWasRead: a folder that is away for a moment isn't empty.
// So all that read the data root do it by the functions here.
//
// Pages ask for their files at each change, and keys wait meanwhile. So what has failed slowly pauses for
// half a minute: the folder that can't be reached, or in which several files fail, or else the file alone.
// All that lies there fails at once then. What can be read elsewhere still is.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/files.h"

namespace terminal {

// The file isn't missing: all of its folder is.
constexpr platform::Result kAway = platform::SystemError(ESTALE);

// Whether the folders are there that every office has.
bool IsShareThere();

bool IsPausing(const std::string& path);
// For who waits for files and shows it, so that each try is made.
void EndPauses();

using ReadCall = std::function<platform::Result()>;

// Gives the result of the read, which is to find the path itself, since that may take long too. It isn't made
// while the path pauses.
platform::Result ReadUnlessPausing(const std::string& path, const ReadCall& read);
// Gives the result again, but kAway for a file that is only missing with the whole share. Tells a ReadWatch.
platform::Result NoteRead(const std::string& path, platform::Result result);
// Both.
platform::Result ReadShared(const std::string& path, const ReadCall& read);

// As those of the platform.
platform::Result ReadSharedFile(const std::string& path, std::string& content);
platform::Result ListSharedFolder(const std::string& pathAndPattern,
                                  std::vector<platform::FolderEntry>& entries);
// Whether a file or folder proves not to be there.
bool IsMissing(const std::string& path);

// Learns of all such files while it lasts. The last one made is the first to end.
class ReadWatch {
public:
    ReadWatch() : outer_(std::exchange(innermost_, this)) {}
    ReadWatch(const ReadWatch&) = delete;
    ReadWatch& operator=(const ReadWatch&) = delete;
    ~ReadWatch() { innermost_ = outer_; }

    bool HasFailed() const { return !unread_.empty(); }
    // Each once.
    const std::vector<std::string>& UnreadFiles() const { return unread_; }

    static void NoteUnread(const std::string& path);

private:
    inline static ReadWatch* innermost_ = nullptr;

    ReadWatch* const outer_;
    std::vector<std::string> unread_;
};

// What the function makes of files. Nothing when one of them may be there but couldn't be read.
template <class Make>
std::optional<std::invoke_result_t<Make>> IfAllWasRead(Make make) {
    const ReadWatch watch;
    auto made = make();
    if (watch.HasFailed()) return {};
    return made;
}

// For a page that goes without and reads again later: an empty one in place of nothing.
template <class Make>
std::invoke_result_t<Make> ReadOrNone(Make make) {
    return IfAllWasRead(make).value_or(std::invoke_result_t<Make>());
}

}  // namespace terminal
