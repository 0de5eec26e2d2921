// A file that somebody else rewrites, in place too, or replaces, and its reader: looked at often, read only
// when it has changed. For one thread at a time.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <utility>

#include "platform/files.h"
#include "transcoder/base/error_code.h"
#include "transcoder/market/day/side_files.h"
#include "transcoder/sources/day_turn.h"

namespace transcoder {

// Why a file can't be read, for the code that its reader gives.
std::string ReasonOf(Result result);

class FileWatch {
public:
    // The line that is logged for a file that can't be read, with its path and the reader's code. The reason
    // follows in words.
    explicit FileWatch(const char* failureFormat, std::string path = "")
        : failureFormat_(failureFormat), path_(std::move(path)) {}

    // From now on this file, as yet unread; none without a path.
    void Watch(std::string_view path);
    const std::string& Path() const { return path_; }
    // Not read yet, or not for many looks. One that is found half written now and then is not lost.
    bool IsLost() const { return isLost_; }
    // At the latest look.
    bool HasFailed() const { return failures_ > 0; }

protected:
    struct Loaded {
        // More than 0 when the reader has the file's content.
        Result result;
        // Why it has failed, if the reader says so.
        std::string reason{};
    };
    // True when the file had changed and was loaded.
    bool Look(const std::function<Loaded()>& load);
    // The next look reads it, changed or not, with all its records.
    void BeginAnew();

    // The reader knows the path.
    bool isOpened_ = false;
    // As the latest look has found it.
    platform::FileInfo info_;

private:
    bool Fail(Result result, std::string reason = "");

    const char* const failureFormat_;
    std::string path_;
    std::optional<platform::FileInfo> known_;
    uint64_t knownAt_ = 0;
    bool isLost_ = true;
    // Since the file was last read.
    int failures_ = 0;
    std::set<Result> logged_;
};

template <class Reader>
class WatchedFile : public FileWatch {
public:
    using FileWatch::FileWatch;

    // True when the reader holds something new. What it holds otherwise is not to be relied on.
    bool Load() {
        return Look([this] {
            Loaded loaded{isOpened_ ? reader.Reload() : 0};
            if (loaded.result <= 0) loaded.result = reader.Open(Path());
            isOpened_ = true;
            if constexpr (requires { reader.GetFailure(); }) loaded.reason = reader.GetFailure();
            return loaded;
        });
    }

    Reader reader;
};

// One with an exchange's quotes, written in place. It is held back while it turns to another day, and while a
// copy of it lacks rows that nobody has had on its day.
template <class Reader>
class WatchedQuotes : public WatchedFile<Reader> {
public:
    using WatchedFile<Reader>::WatchedFile;

    bool Load() {
        turn_.NoteLook();
        if (!this->isOpened_) date_ = 0;
        if (!WatchedFile<Reader>::Load()) return false;
        const int date = this->reader.GetDate();
        bool isPart = false;
        if constexpr (requires { this->reader.LacksRows(); })
            isPart = date != date_ && this->reader.LacksRows();
        if (turn_.Take(date, isPart, this->reader.HasTraded(), this->info_)) {
            date_ = date;
            return true;
        }
        this->BeginAnew();
        return false;
    }

private:
    // Of what was taken since the file was begun with.
    int date_ = 0;
    DayTurn turn_;
};

// How SideFiles reads a file with such a reader. The store gets one with the file's new content.
template <class Reader, template <class> class Watched = WatchedFile, class StoreReader>
SideFiles::Read WhenChanged(const char* failureFormat, const std::string& path, StoreReader store) {
    const auto file = std::make_shared<Watched<Reader>>(failureFormat, path);
    return [file, store, isFirst = true]() mutable -> SideFiles::Store {
        // One that is being written when its day begins is whole again after the first of these pauses.
        constexpr int kTries = 5, kPauseMillis = 200;
        int tries = std::exchange(isFirst, false) ? kTries : 1;
        while (!file->Load())
            if (--tries == 0 || !platform::Exists(file->Path()) || !platform::Sleep(kPauseMillis)) return {};
        return [store, reader = std::make_shared<const Reader>(file->reader)] { store(*reader); };
    };
}
template <class Reader, template <class> class Watched = WatchedFile, class StoreReader>
void AddSideFile(SideFiles& files, const char* name, const char* failureFormat, const std::string& path,
                 StoreReader store) {
    files.Add(name, path, WhenChanged<Reader, Watched>(failureFormat, path, std::move(store)));
}

}  // namespace transcoder
