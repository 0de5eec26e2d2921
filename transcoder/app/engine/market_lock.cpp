#include "transcoder/app/engine/market_lock.h"

#include <utility>

#include "platform/clock.h"
#include "transcoder/app/engine/data_engine.h"
#include "transcoder/base/log.h"

namespace transcoder {

namespace {

using platform::FileInfo;

// A market in session writes its "rukinfo" every minute.
constexpr int kLeftBehindMillis = 2 * common::kMinuteMillis;

bool IsSame(const FileInfo& a, const FileInfo& b) {
    return a.modified == b.modified && a.size == b.size && a.inode == b.inode;
}

}  // namespace

bool MarketLock::Take() {
    if (isHeld_ && !IsLost()) return true;
    Release();
    path_ = RealtimeFolderOf(engine_.settings, market_) + "\\l2mdx.lock";
    Result result = Lock();
    if (result == platform::kWouldBlock && IsLeftBehind()) {
        WriteLogFormat(kLogWarning, "[%s]市场文件的锁已无人使用,由本转码机接管", NamesOf(market_).name);
        // Its holder, should it wake up, sees another file in the place of its own.
        platform::DeleteFile(path_);
        result = Lock();
    }
    if (result == platform::kWouldBlock) {
        TellRefusal();
        return false;
    }
    if (Failed(result) && !std::exchange(hasToldFailure_, true))
        WriteLogFormat(kLogWarning, "[%s]市场文件[%s]无法加锁,错误代码[%d],不能发现其他转码机",
                       NamesOf(market_).name, path_.Text().c_str(), result);
    isRefused_ = false;
    isHeld_ = true;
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
    if (!Failed(result)) result = file_.LockRange(0, 1);
    // Some file servers say so.
    const bool isTaken = file_.IsOpen() && result == platform::kAccessDenied;
    // Between the two steps another transcoder may have made a file of its own.
    if (isTaken || result == platform::kExists || (!Failed(result) && IsLost()))
        result = platform::kWouldBlock;
    if (Failed(result)) file_.Close();
    return result;
}

bool MarketLock::IsLost() const {
    FileInfo ours, present;
    return file_.IsOpen() && !Failed(file_.GetInfo(ours)) && !Failed(platform::GetFileInfo(path_, present)) &&
           ours.inode != present.inode;
}

bool MarketLock::IsLeftBehind() {
    if (engine_.broadcast.MDXMODE != WorkMode::kHotStandby) return false;
    const uint64_t now = platform::PacedMillis();
    FileInfo info;
    platform::GetFileInfo(RealtimePathOf(engine_.settings, market_, "rukinfo"), info);
    if (!isRefused_ || !IsSame(info, std::exchange(marketInfo_, info))) unchangedSince_ = now;
    return now - unchangedSince_ >= kLeftBehindMillis;
}

void MarketLock::TellRefusal() {
    engine_.SetMarketStatus(market_ + 1, "另一转码机正在使用");
    if (std::exchange(isRefused_, true)) return;
    WriteLogFormat(kLogWarning, "[%s]市场文件正由另一转码机使用,保持待机状态", NamesOf(market_).name);
}

}  // namespace transcoder
