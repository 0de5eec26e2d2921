#include "transcoder/app/engine/market_lock.h"

#include <algorithm>
#include <utility>

#include "platform/clock.h"
#include "transcoder/app/engine/data_engine.h"
#include "transcoder/base/failure_text.h"
#include "transcoder/base/log.h"

namespace transcoder {

namespace {

using common::MarketLockFile;
using common::MarketLockRow;

constexpr int kBeatMillis = 20000;
constexpr int kHungMillis = 2 * common::kMinuteMillis;
constexpr uint64_t kLookMillis = 1000;
// A look takes at most one part in so many of the thread's time.
constexpr uint64_t kLookShare = 10;

constexpr int64_t OffsetOfRow(int row) {
    return offsetof(MarketLockFile, rows) + row * sizeof(MarketLockRow);
}

// Refused with kWouldBlock.
Result LockByte(platform::File& file, int64_t offset) {
    const Result result = file.LockRange(offset, 1);
    // So some file servers answer for a file that another machine has locked.
    return result == platform::kAccessDenied ? platform::kWouldBlock : result;
}

bool IsSameFile(const platform::File& ours, const platform::File& present) {
    platform::FileInfo a, b;
    return Failed(ours.GetInfo(a)) || Failed(present.GetInfo(b)) || a.inode == b.inode;
}

// A spare has put another one in the place of this one.
bool IsReplaced(const platform::File& file, const platform::Path& path) {
    platform::File present;
    return file.IsOpen() && !Failed(present.Open(path, platform::Access::kRead)) &&
           !IsSameFile(file, present);
}

// A program of before has made a shorter one.
Result Read(platform::File& file, MarketLockFile& content) {
    if (file.GetLength() < int64_t{sizeof(content)}) file.SetLength(sizeof(content));
    return file.ReadAt(0, common::MutableRecordBytes(content));
}

std::string PathOf(const EngineSettings& settings, int market) {
    return RealtimeFolderOf(settings, market) + "\\l2mdx.lock";
}

}  // namespace

MarketLock::MarketLock(CDataEngine& engine, int market) : engine_(engine), market_(market) {
    claim_.isSpare = engine.broadcast.MDXMODE != WorkMode::kSingle;
}

bool MarketLock::Take() {
    if (isHeld_ && !IsReplaced(file_, path_)) return true;
    if (isHeld_) Leave();
    Result result = Lock();
    MarketLockFile content;
    if (result == platform::kWouldBlock && !Failed(Read(file_, content)) &&
        IsHolderAway(content, platform::PacedMillis())) {
        // Its holder, should it wake up, sees another file in the place of its own.
        platform::DeleteFile(path_);
        Leave();
        result = Lock();
        if (!Failed(result))
            WriteLogFormat(kLogWarning, "[%s]市场文件的锁已无人使用,由本转码机接管", NamesOf(market_).name);
    }
    isTaken_ = result == platform::kWouldBlock;
    if (isTaken_) return false;
    if (Failed(result) && !std::exchange(hasToldFailure_, true))
        WriteLogFormat(kLogWarning, "[%s]市场文件[%s]无法加锁,错误代码[%s],不能发现其他转码机",
                       NamesOf(market_).name, path_.Text().c_str(), NumberAndWords(result).c_str());
    isHeld_ = true;
    askedAt_ = platform::PacedMillis();
    beatDueAt_ = 0;
    return true;
}

void MarketLock::Release() {
    if (isLost_) return Leave();
    if (std::exchange(isHeld_, false) && file_.IsOpen())
        file_.UnlockRange(offsetof(MarketLockFile, holder), 1);
}

void MarketLock::Leave() {
    file_.Close();
    row_ = -1;
    isHeld_ = isLost_ = false;
    lookDueAt_ = 0;
}

void MarketLock::FindPath() { path_ = PathOf(engine_.settings, market_); }

// The file that is there now. Our locks are gone with one that isn't any more.
Result MarketLock::Open() {
    if (file_.IsOpen() && !IsReplaced(file_, path_)) return common::kSuccess;
    Leave();
    FindPath();
    const Result result = file_.Open(path_, platform::Access::kReadWrite);
    return result == platform::kNotFound ? file_.Create(path_) : result;
}

// Refused with kWouldBlock; any other failure says that there are no locks here.
Result MarketLock::Lock() {
    Result result = Open();
    if (!Failed(result)) result = LockByte(file_, offsetof(MarketLockFile, holder));
    // Between the two steps another transcoder may have made a file of its own.
    const bool isLate = result == platform::kExists || (!Failed(result) && IsReplaced(file_, path_));
    if (isLate || (Failed(result) && result != platform::kWouldBlock)) Leave();
    return isLate ? Result{platform::kWouldBlock} : result;
}

void MarketLock::Beat() {
    const uint64_t now = platform::PacedMillis();
    if (!file_.IsOpen() || now < beatDueAt_) return;
    beatDueAt_ = now + kBeatMillis;
    if (isHeld_) file_.WriteAt(offsetof(MarketLockFile, beat), common::RecordBytes(now));
    if (row_ >= 0) file_.WriteAt(OffsetOfRow(row_), common::RecordBytes(MakeRow(now)));
}

bool MarketLock::IsLost() {
    const uint64_t now = platform::PacedMillis();
    if (isHeld_ && now - std::exchange(askedAt_, now) >= kHungMillis / 2) isLost_ |= IsReplaced(file_, path_);
    return isLost_;
}

void MarketLock::Look(bool hasQuotes) {
    const uint64_t now = platform::PacedMillis();
    supply_.Tell(hasQuotes, now);
    claim_.supply = supply_.At(now);
    if (now < lookDueAt_) return;
    Meet(now);
    const uint64_t end = platform::PacedMillis();
    lookDueAt_ = end + std::max(kLookMillis, (end - now) * kLookShare);
}

void MarketLock::Meet(uint64_t now) {
    if (!vacantSince_) vacantSince_ = now;
    // Opened for each look: so a file server gives what others have written, and gives them what we write.
    platform::File present;
    MarketLockFile content;
    if (!file_.IsOpen() || Failed(present.Open(path_, platform::Access::kReadWrite)) ||
        !IsSameFile(file_, present)) {
        isLost_ = isHeld_ && present.IsOpen();
        if (isHeld_ || Failed(Open()) || Failed(present.Open(path_, platform::Access::kReadWrite))) return;
    }
    if (Failed(Read(present, content))) return;
    MeetOthers(content, now);
    if (row_ < 0)
        FindRow(present);
    else
        present.WriteAt(OffsetOfRow(row_), common::RecordBytes(MakeRow(now)));
}

void MarketLock::MeetOthers(const MarketLockFile& present, uint64_t now) {
    others_.clear();
    for (int i = 0; i < common::kMarketLockRows; ++i) {
        const MarketLockRow& row = present.rows[i];
        if (i == row_ || row.runStamp == 0) continue;
        Seen& seen = seen_[i];
        if (seen.row.beat != row.beat || seen.row.runStamp != row.runStamp) seen = {row, now};
        if (now - seen.changedAt < kHungMillis && file_.IsRangeLocked(OffsetOfRow(i), 1))
            others_.push_back({row.isSpare != 0, static_cast<Supply>(row.supply)});
    }
    const bool isLocked = !isHeld_ && file_.IsRangeLocked(offsetof(MarketLockFile, holder), 1);
    if (!isLocked) isLocked_ = false;
    isTaken_ = isLocked && !IsHolderAway(present, now);
    if (isTaken_ || IsFirstThere()) vacantSince_.reset();
}

// One at a time, and written before it is locked: nobody reads what a dead one has left there.
void MarketLock::FindRow(platform::File& present) {
    if (Failed(LockByte(file_, offsetof(MarketLockFile, newcomer)))) return;
    for (int i = 0; row_ < 0 && i < common::kMarketLockRows; ++i) {
        if (file_.IsRangeLocked(OffsetOfRow(i), 1)) continue;
        present.WriteAt(OffsetOfRow(i), common::RecordBytes(MakeRow(platform::PacedMillis())));
        if (!Failed(LockByte(file_, OffsetOfRow(i)))) row_ = i;
    }
    file_.UnlockRange(offsetof(MarketLockFile, newcomer), 1);
}

MarketLockRow MarketLock::MakeRow(uint64_t now) const {
    MarketLockRow row;
    row.customerNumber = engine_.broadcast.CustomerNumber;
    row.runStamp = engine_.broadcast.RunStamp;
    row.isSpare = claim_.isSpare;
    row.supply = static_cast<uint8_t>(supply_.At(now));
    row.hasMarket = isHeld_;
    row.beat = now;
    return row;
}

// Where a first one hangs, another first one is there by mistake.
bool MarketLock::IsHeldBySpare(const MarketLockFile& present) const {
    for (int i = 0; i < common::kMarketLockRows; ++i) {
        const MarketLockRow& row = present.rows[i];
        if (i != row_ && row.hasMarket && row.isSpare && file_.IsRangeLocked(OffsetOfRow(i), 1)) return true;
    }
    return false;
}

// One that is heard may be making the market's files, in a folder that answers slowly.
bool MarketLock::IsHolderAway(const MarketLockFile& present, uint64_t now) {
    const bool hasBeaten = std::exchange(holdersBeat_, present.beat) != present.beat;
    if (!std::exchange(isLocked_, true) || hasBeaten || engine_.state.isPartnerHeard) unchangedSince_ = now;
    return now - unchangedSince_ >= kHungMillis && (claim_.isSpare || IsHeldBySpare(present));
}

bool MarketLock::IsFirstThere() const {
    return std::ranges::any_of(others_, [](const MarketClaim& other) { return !other.isSpare; });
}

bool MarketLock::MayTake() const {
    if (isTaken_) return false;
    const bool mayStartAnew =
        claim_.isSpare && vacantSince_ &&
        platform::PacedMillis() - *vacantSince_ < 1000u * SilenceSecondsOf(engine_.broadcast);
    return !mayStartAnew && transcoder::MayTake(claim_, others_);
}

bool IsOnDataTree(const EngineSettings& settings, uint32_t customerNumber, uint32_t runStamp) {
    for (int market = 0; market < settings.MarketCount(); ++market) {
        platform::File file;
        MarketLockFile content;
        if (Failed(file.Open(PathOf(settings, market), platform::Access::kRead)) ||
            Failed(file.ReadAt(0, common::MutableRecordBytes(content))))
            continue;
        for (const MarketLockRow& row : content.rows)
            if (row.customerNumber == customerNumber && row.runStamp == runStamp) return true;
    }
    return false;
}

}  // namespace transcoder
