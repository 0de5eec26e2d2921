// A file that somebody else rewrites or replaces, and its reader: looked at often, read only when it has
// changed. For one thread at a time.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "platform/files.h"
#include "transcoder/base/error_code.h"

namespace transcoder {

class FileWatch {
public:
    // The line that is logged for a file that can't be read, with its path and the reader's code.
    explicit FileWatch(const char* failureFormat) : failureFormat_(failureFormat) {}

    // From now on this file, as yet unread; none without a path.
    void Watch(std::string_view path);
    const std::string& Path() const { return path_; }
    // The next look reads it, changed or not.
    void Forget() { known_.reset(); }
    // Not read yet, or not for many looks. One that is found half written now and then is not lost.
    bool IsLost() const { return failures_ > kPatience; }

protected:
    // True when the file had changed and the load, which gives more than 0 then, has all of it.
    bool Look(const std::function<Result()>& load);

    // The reader knows the path.
    bool isOpened_ = false;

private:
    static constexpr int kPatience = 20;

    bool Fail(Result result);

    const char* const failureFormat_;
    std::string path_;
    std::optional<platform::FileInfo> known_;
    int failures_ = kPatience + 1;
    Result logged_ = common::kSuccess;
};

template <class Reader>
class WatchedFile : public FileWatch {
public:
    using FileWatch::FileWatch;

    // True when the reader holds something new. What it holds otherwise is not to be relied on.
    bool Load() {
        return Look([this]() -> Result {
            if (isOpened_ && reader.Reload() > 0) return common::kSuccess;
            isOpened_ = true;
            return reader.Open(Path());
        });
    }

    Reader reader;
};

}  // namespace transcoder
