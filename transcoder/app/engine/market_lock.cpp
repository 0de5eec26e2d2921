#include "transcoder/app/engine/market_lock.h"

#include <utility>

#include "platform/clock.h"
#include "transcoder/app/engine/data_engine.h"
#include "transcoder/base/failure_text.h"
#include "transcoder/base/log.h"

namespace transcoder {

namespace {

constexpr int kBeatMillis = 20000;
constexpr int kLeftBehindMillis = 2 * common::kMinuteMillis;

// The file holds the time of the latest beat. The lock is on a byte behind it, so that all may read it.
constexpr int64_t kBeatOffset = 0;
constexpr int64_t kLockOffset = sizeof(uint64_t);

}  // namespace

bool MarketLock::Take() {
    if (isHeld_ && !IsLost()) return true;
    Release();
    path_ = RealtimeFolderOf(engine_.settings, market_) + "\\l2mdx.lock";
    Result result = Lock();
    if (result == platform::kWouldBlock && IsLeftBehind()) {
        // Its holder, should it wake up, sees another file in the place of its own.
        platform::DeleteFile(path_);
        result = Lock();
        if (!Failed(result))
            WriteLogFormat(kLogWarning, "[%s]市场文件的锁已无人使用,由本转码机接管", NamesOf(market_).name);
    }
    if (result == platform::kWouldBlock) {
        TellRefusal();
        return false;
    }
    if (Failed(result) && !std::exchange(hasToldFailure_, true))
        WriteLogFormat(kLogWarning, "[%s]市场文件[%s]无法加锁,错误代码[%s],不能发现其他转码机",
                       NamesOf(market_).name, path_.Text().c_str(), NumberAndWords(result).c_str());
    isRefused_ = false;
    isHeld_ = true;
    beatDueAt_ = 0;
    return true;
}

void MarketLock::Release() {
    file_.Close();
    isHeld_ = false;
}

// Refused with kWouldBlock; any other failure says that there are no locks here.
Result MarketLock::Lock() {
    Result result = file_.Open(path_, platform::Access::kReadWrite);
    if (result == platform::kNotFound) result = file_.Create(path_);
    if (!Failed(result)) result = file_.LockRange(kLockOffset, 1);
    // So some file servers answer for a file that another machine has locked.
    const bool isTaken = file_.IsOpen() && result == platform::kAccessDenied;
    // Between the two steps another transcoder may have made a file of its own.
    if (isTaken || result == platform::kExists || (!Failed(result) && IsLost()))
        result = platform::kWouldBlock;
    if (Failed(result)) file_.Close();
    return result;
}

bool MarketLock::IsLost() const {
    platform::FileInfo ours, present;
    return file_.IsOpen() && !Failed(file_.GetInfo(ours)) && !Failed(platform::GetFileInfo(path_, present)) &&
           ours.inode != present.inode;
}

bool MarketLock::IsLeftBehind() {
    if (engine_.broadcast.MDXMODE != WorkMode::kHotStandby) return false;
    const uint64_t now = platform::PacedMillis();
    uint64_t beat = 0;
    platform::File file;
    file.Open(path_, platform::Access::kRead);
    file.ReadAt(kBeatOffset, common::MutableRecordBytes(beat));
    const bool hasBeaten = std::exchange(holdersBeat_, beat) != beat;
    if (!isRefused_ || hasBeaten) unchangedSince_ = now;
    return now - unchangedSince_ >= kLeftBehindMillis;
}

void MarketLock::Beat() {
    const uint64_t now = platform::PacedMillis();
    if (!file_.IsOpen() || now < beatDueAt_) return;
    beatDueAt_ = now + kBeatMillis;
    file_.WriteAt(kBeatOffset, common::RecordBytes(now));
}

void MarketLock::TellRefusal() {
    engine_.SetMarketStatus(market_ + 1, "另一转码机正在使用");
    if (std::exchange(isRefused_, true)) return;
    WriteLogFormat(kLogWarning, "[%s]市场文件正由另一转码机使用,保持待机状态", NamesOf(market_).name);
}

}  // namespace transcoder
