#include "transcoder/sources/watched_file.h"

#include <utility>

#include "transcoder/base/log.h"

namespace transcoder {

namespace {

bool IsSame(const platform::FileInfo& a, const platform::FileInfo& b) {
    return a.size == b.size && a.modified == b.modified && a.inode == b.inode;
}

}  // namespace

void FileWatch::Watch(std::string_view path) {
    path_ = path;
    isOpened_ = false;
    failures_ = kPatience + 1;
    logged_ = common::kSuccess;
    Forget();
}

bool FileWatch::Look(const std::function<Result()>& load) {
    if (path_.empty()) return false;
    platform::FileInfo before;
    if (const Result found = platform::GetFileInfo(path_, before); Failed(found)) return Fail(found);
    if (known_ && IsSame(*known_, before)) return false;

    const bool isSettled = !platform::WasJustWritten(before);
    Forget();
    if (const Result loaded = load(); loaded <= 0) return Fail(loaded);
    // Written in place meanwhile: a number may be half the old one and half the new.
    platform::FileInfo after;
    if (!Failed(platform::GetFileInfo(path_, after)) && after.inode == before.inode && !IsSame(before, after))
        return false;

    if (isSettled) known_ = before;
    failures_ = 0;
    logged_ = common::kSuccess;
    return true;
}

bool FileWatch::Fail(Result result) {
    Forget();
    if (!IsLost()) ++failures_;
    if (IsLost() && std::exchange(logged_, result) != result)
        WriteLogFormat(kLogError, failureFormat_, path_.c_str(), result);
    return false;
}

}  // namespace transcoder
