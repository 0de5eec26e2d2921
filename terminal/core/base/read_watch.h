// What couldn't be read although it may be there. The terminal's readers do without such a file, as without a
// missing one. Who keeps what they made asks IfAllWasRead: a folder that is away for a moment isn't empty.
// So all that read the data root do it by the functions here, or hand their results to NoteRead.
#pragma once

#include <optional>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/clock.h"
#include "platform/files.h"

namespace terminal {

// The file isn't missing: all of its folder is.
constexpr platform::Result kAway = platform::SystemError(ESTALE);

// Whether the folders are there that every office has.
bool IsShareThere();

// Gives the result of a read again, but kAway for a file that is only missing with the whole share.
platform::Result NoteRead(const std::string& path, platform::Result result);

// As those of the platform.
platform::Result ReadSharedFile(const platform::Path& path, std::string& content);
platform::Result ListSharedFolder(const std::string& pathAndPattern,
                                  std::vector<platform::FolderEntry>& entries);
// Whether a file or folder proves not to be there.
bool IsMissing(const platform::Path& path);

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
    // After a slow failure nobody tries for a while. Counts as a failure of what would be read.
    static bool IsPausing();

private:
    template <class Make>
    friend std::optional<std::invoke_result_t<Make>> IfAllWasRead(Make make);

    void PauseIfSlow() const;

    inline static ReadWatch* innermost_ = nullptr;

    ReadWatch* const outer_;
    const uint64_t begin_ = platform::TickMillis();
    std::vector<std::string> unread_;
};

// What the function makes of files. Nothing when one of them may be there but couldn't be read. When that
// took long, nobody tries again for half a minute: a page asks at each change, and its keys would wait.
template <class Make>
std::optional<std::invoke_result_t<Make>> IfAllWasRead(Make make) {
    if (ReadWatch::IsPausing()) return {};
    const ReadWatch watch;
    auto made = make();
    if (!watch.HasFailed()) return made;
    watch.PauseIfSlow();
    return {};
}

// For a page that goes without and reads again later: an empty one in place of nothing.
template <class Make>
std::invoke_result_t<Make> ReadOrNone(Make make) {
    return IfAllWasRead(make).value_or(std::invoke_result_t<Make>());
}

}  // namespace terminal
