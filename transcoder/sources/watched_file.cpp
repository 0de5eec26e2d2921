#include "transcoder/sources/watched_file.h"

#include "common/text.h"
#include "platform/clock.h"
#include "transcoder/base/log.h"
#include "transcoder/readers/whole_records.h"

namespace transcoder {

namespace {

constexpr int kPatience = 20;
// Codes of the readers are above it, those of the system far below.
constexpr Result kLowestReaderCode = -1000;
// So often a file is read whose time may stand still while others write.
constexpr int kBlindMillis = 2000;

bool IsSame(const platform::FileInfo& a, const platform::FileInfo& b) {
    return a.size == b.size && a.modified == b.modified && a.inode == b.inode;
}

// Not on Windows' servers, and Samba's, while a program of another machine has it open.
bool TellsItsTime(const std::string& path) {
    platform::File file;
    return !Failed(file.Open(path, platform::Access::kRead)) &&
           file.GetServer() != platform::File::Server::kSmb;
}

}  // namespace

std::string ReasonOf(Result result) {
    if (result == kStillWritten) return kStillWrittenText;
    if (result == platform::kNotFound) return "文件不存在";
    if (result >= kLowestReaderCode) return "文件内容不完整或格式不对";
    return MErrorCode::GetErrorText(result).GetBuffer();
}

void FileWatch::Watch(std::string_view path) {
    path_ = path;
    isLost_ = true;
    failures_ = 0;
    logged_.clear();
    BeginAnew();
}

void FileWatch::BeginAnew() {
    isOpened_ = false;
    known_.reset();
}

bool FileWatch::Look(const std::function<Loaded()>& load) {
    if (path_.empty()) return false;
    if (const Result found = platform::GetPresentInfo(path_, info_); Failed(found)) return Fail(found);
    const uint64_t now = platform::TickMillis();
    const bool isAsKnown = known_ && IsSame(*known_, info_);
    if (isAsKnown && now < knownAt_ + kBlindMillis) return false;
    knownAt_ = now;
    if (isAsKnown && TellsItsTime(path_)) return false;

    const bool isAtRest = !platform::WasJustWritten(info_);
    known_.reset();
    const Loaded loaded = load();
    if (loaded.result <= 0) return Fail(loaded.result, loaded.reason);
    isLost_ = false;
    failures_ = 0;
    logged_.clear();
    if (isAtRest) known_ = info_;
    return loaded.result != kNothingNew;
}

bool FileWatch::Fail(Result result, std::string reason) {
    known_.reset();
    const bool isLasting = ++failures_ > kPatience;
    isLost_ = isLost_ || isLasting;
    // A file that is being written for the first time is no news.
    if (!isLost_ || (result == kStillWritten && !isLasting) || !logged_.insert(result).second) return false;
    if (reason.empty()) reason = ReasonOf(result);
    WriteLog(kLogError, common::Format(failureFormat_, path_.c_str(), result) + "," + reason);
    return false;
}

}  // namespace transcoder
