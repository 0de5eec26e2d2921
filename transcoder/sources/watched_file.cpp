#include "transcoder/sources/watched_file.h"

#include <utility>

#include "common/text.h"
#include "platform/clock.h"
#include "transcoder/base/log.h"
#include "transcoder/readers/whole_records.h"

namespace transcoder {

namespace {

constexpr int kPatience = 20;
// Codes of the readers are above it, those of the system far below.
constexpr Result kLowestReaderCode = -1000;
// More than an exchange's program takes to write all records once.
constexpr int kRoundMillis = 10'000;

bool IsSame(const platform::FileInfo& a, const platform::FileInfo& b) {
    return a.size == b.size && a.modified == b.modified && a.inode == b.inode;
}

}  // namespace

std::string ReasonOf(Result result) {
    if (result == kStillWritten) return kStillWrittenText;
    if (result == platform::kNotFound) return "文件不存在";
    if (result >= kLowestReaderCode) return "文件内容不完整或格式不对";
    return MErrorCode::GetErrorText(result).GetBuffer();
}

void FileWatch::Watch(std::string_view path) {
    if (path_ != path) date_ = 0;
    path_ = path;
    isOpened_ = false;
    isLost_ = true;
    failures_ = 0;
    logged_.clear();
    Forget();
}

bool FileWatch::Look(const std::function<Loaded()>& load) {
    if (path_.empty()) return false;
    platform::FileInfo info;
    if (const Result found = platform::GetPresentInfo(path_, info); Failed(found)) return Fail(found);
    if (known_ && IsSame(*known_, info)) return false;

    const bool isAtRest = !platform::WasJustWritten(info);
    Forget();
    const Loaded loaded = load();
    if (loaded.result <= 0) return Fail(loaded.result, loaded.reason);
    failures_ = 0;
    if (IsTurning(loaded.date, info)) return false;

    if (isAtRest) known_ = info;
    isLost_ = false;
    logged_.clear();
    return true;
}

// A file that is written in place turns to another day from its head on: for a while, what stands further
// down is still of the day before. That is over when the file rests, or when all of it has been written
// again.
bool FileWatch::IsTurning(int date, const platform::FileInfo& info) {
    const uint64_t now = platform::PacedMillis();
    const bool isAnotherFile = std::exchange(inode_, info.inode) != info.inode;
    const std::optional<Turn> before = std::exchange(turn_, {});
    const bool isOver = before && (IsSame(before->info, info) || now >= before->end);
    if (date_ == 0 || date == date_ || isAnotherFile || isOver) {
        date_ = date;
        return false;
    }
    turn_ = {info, before ? before->end : now + kRoundMillis};
    // The other day begins with all its records.
    isOpened_ = false;
    return true;
}

bool FileWatch::Fail(Result result, std::string reason) {
    Forget();
    const bool isLasting = ++failures_ > kPatience;
    isLost_ = isLost_ || isLasting;
    // A file that is being written for the first time is no news.
    if (!isLost_ || (result == kStillWritten && !isLasting) || !logged_.insert(result).second) return false;
    if (reason.empty()) reason = ReasonOf(result);
    WriteLog(kLogError, common::Format(failureFormat_, path_.c_str(), result) + "," + reason);
    return false;
}

}  // namespace transcoder
