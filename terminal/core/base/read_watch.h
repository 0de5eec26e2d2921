// What couldn't be read although it may be there. The terminal's readers do without such a file, as without a
// missing one. Who keeps what they made asks IfAllWasRead: a folder that is away for a moment isn't empty.
// So all that read the data root do it by the functions here, which call the disk.
#pragma once

#include <optional>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "terminal/core/base/disk_calls.h"

namespace terminal {

// The file isn't missing: all of its folder is.
constexpr platform::Result kAway = platform::SystemError(ESTALE);

// Whether the folders are there that every office has.
bool IsShareThere();

// The result again, but kAway for a file that is only missing with its share. A part of a call.
platform::Result TellAway(const std::string& path, platform::Result result);
// The result again. Tells a ReadWatch.
platform::Result NoteRead(const std::string& path, platform::Result result);

// Both, for a call that brings a value. It is to find the path itself, since that is a question too.
template <class Value, class Read>
platform::Result ReadShared(const std::string& path, Value& value, Read read) {
    const auto call = [path, read = std::move(read)](Value& brought) {
        return TellAway(path, read(brought));
    };
    return NoteRead(path, AskDisk(path, value, call));
}

// As those of the platform.
platform::Result ReadSharedFile(const std::string& path, std::string& content);
// The same, but never kAway: for what the start needs, which may have been made in a wrong folder.
platform::Result ReadDiskFile(const std::string& path, std::string& content);
platform::Result ListSharedFolder(const std::string& pathAndPattern,
                                  std::vector<platform::FolderEntry>& entries);
// Whether there is such a file, which this user may read.
bool CanRead(const std::string& path);
// Whether a file or folder proves not to be there.
bool IsMissing(const std::string& path);

struct UnreadFile {
    std::string path;
    // Whether it is whole by now, for one whose content tells. Asks the disk.
    std::function<bool(const std::string& path)> isWhole = {};
    // Its server answers, but this user may not read it.
    bool isRefused = false;
};

// Learns of all such files while it lasts. The last one made is the first to end.
class ReadWatch {
public:
    ReadWatch() : outer_(std::exchange(innermost_, this)) {}
    ReadWatch(const ReadWatch&) = delete;
    ReadWatch& operator=(const ReadWatch&) = delete;
    ~ReadWatch() { innermost_ = outer_; }

    bool HasFailed() const { return !unread_.empty(); }
    // Each once.
    const std::vector<UnreadFile>& UnreadFiles() const { return unread_; }

    static void NoteUnread(const UnreadFile& file);

private:
    // Of the thread: a call may have its own.
    inline static thread_local ReadWatch* innermost_ = nullptr;

    ReadWatch* const outer_;
    std::vector<UnreadFile> unread_;
};

// What the function makes of files. Nothing when one of them may be there but couldn't be read.
template <class Make>
std::optional<std::invoke_result_t<Make>> IfAllWasRead(Make make) {
    const ReadWatch watch;
    auto made = make();
    if (watch.HasFailed()) return {};
    return made;
}

// What the function makes of many records or files in one call. It owns all that it uses, and is one of the
// readers to a ReadWatch. The path is the one that it begins with. Nothing when the call is in vain.
template <class Make>
std::optional<std::invoke_result_t<Make>> MakeInOneCall(const std::string& path, Make make) {
    struct Made {
        std::invoke_result_t<Make> value;
        std::vector<UnreadFile> unread;
    };
    Made made;
    const auto call = [make = std::move(make)](Made& brought) {
        const ReadWatch watch;
        brought.value = make();
        brought.unread = watch.UnreadFiles();
        return platform::kSuccess;
    };
    if (platform::Failed(NoteRead(path, AskDisk(path, made, call)))) return {};
    for (const UnreadFile& file : made.unread) ReadWatch::NoteUnread(file);
    return std::move(made.value);
}

// For a page that goes without and reads again later: an empty one in place of nothing.
template <class Make>
std::invoke_result_t<Make> ReadOrNone(Make make) {
    return IfAllWasRead(make).value_or(std::invoke_result_t<Make>());
}

}  // namespace terminal
