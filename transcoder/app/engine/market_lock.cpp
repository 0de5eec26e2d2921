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
constexpr int kLookMillis = 5000;
// A source may be away for a moment, and two transcoders seldom get theirs back at the same time: then the
// holder has another minute.
constexpr int kLackMillis = 2 * common::kMinuteMillis;
constexpr int kWantedLooks = common::kMinuteMillis / kLookMillis;

// The file holds the time of the latest beat. The locks are on bytes behind it, so that all may read it.
constexpr int64_t kBeatOffset = 0;
constexpr int64_t kLockOffset = sizeof(uint64_t);
constexpr int64_t kQuotesOffset = kLockOffset + 1;

// Refused with kWouldBlock.
Result LockByte(platform::File& file, int64_t offset) {
    const Result result = file.LockRange(offset, 1);
    // So some file servers answer for a file that another machine has locked.
    return result == platform::kAccessDenied ? platform::kWouldBlock : result;
}

// A spare has put another one in the place of this one.
bool IsReplaced(const platform::File& file, const platform::Path& path) {
    platform::FileInfo ours, present;
    return file.IsOpen() && !Failed(file.GetInfo(ours)) && !Failed(platform::GetFileInfo(path, present)) &&
           ours.inode != present.inode;
}

}  // namespace

bool MarketLock::Take() {
    if (isHeld_ && !IsLost()) return true;
    if (isHeld_) Release();
    FindPath();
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
    if (!HasQuotes()) LockQuotes();
    return true;
}

void MarketLock::Release() {
    file_.Close();
    quotes_.Close();
    isHeld_ = false;
    wantedLooks_ = 0;
    lookDueAt_ = 0;
}

void MarketLock::FindPath() { path_ = RealtimeFolderOf(engine_.settings, market_) + "\\l2mdx.lock"; }

// Refused with kWouldBlock; any other failure says that there are no locks here.
Result MarketLock::Lock() {
    Result result = file_.Open(path_, platform::Access::kReadWrite);
    if (result == platform::kNotFound) result = file_.Create(path_);
    if (!Failed(result)) result = LockByte(file_, kLockOffset);
    // Between the two steps another transcoder may have made a file of its own.
    if (result == platform::kExists || (!Failed(result) && IsLost())) result = platform::kWouldBlock;
    if (Failed(result)) file_.Close();
    return result;
}

bool MarketLock::IsLost() const { return IsReplaced(file_, path_); }

bool MarketLock::IsLeftBehind() {
    if (engine_.broadcast.MDXMODE != WorkMode::kHotStandby) return false;
    const uint64_t now = platform::PacedMillis();
    uint64_t beat = 0;
    platform::File file;
    file.Open(path_, platform::Access::kRead);
    file.ReadAt(kBeatOffset, common::MutableRecordBytes(beat));
    const bool hasBeaten = std::exchange(holdersBeat_, beat) != beat;
    // A partner that is heard may be making the market's files, in a folder that answers slowly.
    if (!isRefused_ || hasBeaten || engine_.state.isPartnerHeard) unchangedSince_ = now;
    return now - unchangedSince_ >= kLeftBehindMillis;
}

void MarketLock::Beat() {
    const uint64_t now = platform::PacedMillis();
    if (!file_.IsOpen() || now < beatDueAt_) return;
    beatDueAt_ = now + kBeatMillis;
    file_.WriteAt(kBeatOffset, common::RecordBytes(now));
}

void MarketLock::TellQuotes(bool hasQuotes) {
    const uint64_t now = platform::PacedMillis();
    if (hasQuotes) quotedAt_ = now;
    if (now < lookDueAt_) return;
    lookDueAt_ = now + kLookMillis;
    const bool lacksQuotes = now - quotedAt_ >= kLackMillis;
    if (lacksQuotes || IsReplaced(quotes_, path_)) quotes_.Close();
    if (hasQuotes && !HasQuotes()) LockQuotes();
    wantedLooks_ = isHeld_ && lacksQuotes && HasOtherQuotes() ? wantedLooks_ + 1 : 0;
}

bool MarketLock::IsWanted() const { return wantedLooks_ >= kWantedLooks; }

SoleQuotes MarketLock::GetSoleQuotes() const {
    if (wantedLooks_ > 0) return SoleQuotes::kNone;
    if (isHeld_ && file_.IsOpen()) return SoleQuotes::kAtWork;
    return HasQuotes() ? SoleQuotes::kReady : SoleQuotes::kNone;
}

bool MarketLock::HasOtherQuotes() {
    if (HasQuotes()) return false;
    const bool isTaken = LockQuotes() == platform::kWouldBlock;
    quotes_.Close();
    return isTaken;
}

// Nobody can tell where there are no locks.
Result MarketLock::LockQuotes() {
    FindPath();
    Result result = quotes_.Open(path_, platform::Access::kReadWrite);
    if (!Failed(result)) result = LockByte(quotes_, kQuotesOffset);
    if (Failed(result)) quotes_.Close();
    return result;
}

void MarketLock::TellRefusal() {
    engine_.SetMarketStatus(market_ + 1, "另一转码机正在使用");
    if (std::exchange(isRefused_, true)) return;
    WriteLogFormat(kLogWarning, "[%s]市场文件正由另一转码机使用,保持待机状态", NamesOf(market_).name);
}

}  // namespace transcoder
