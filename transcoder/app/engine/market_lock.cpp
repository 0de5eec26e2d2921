#include "transcoder/app/engine/market_lock.h"

#include <algorithm>
#include <utility>

#include "platform/clock.h"
#include "transcoder/app/engine/data_engine.h"
#include "transcoder/base/failure_text.h"
#include "transcoder/base/log.h"

namespace transcoder {

namespace {

using common::MarketLockRow;

constexpr uint64_t kBeatMillis = 10000;
constexpr uint64_t kProveAgainMillis = 1000;
constexpr uint64_t kLookMillis = 1000;
// A look takes at most one part in so many of the thread's time.
constexpr uint64_t kLookShare = 10;

// With these there are no locks, or no file for them. Any other failure is one of the moment.
bool IsAway(Result result) {
    constexpr int kReasons[] = {ENOLCK, EOPNOTSUPP, ENOSYS,  EINVAL, EACCES,
                                EPERM,  ENOENT,     ENOTDIR, EISDIR, ENOSPC};
    return Failed(result) && std::ranges::none_of(kReasons, [&](int reason) {
               return result == platform::SystemError(reason);
           });
}

std::string PathOf(const EngineSettings& settings, int market) {
    return RealtimeFolderOf(settings, market) + "\\l2mdx.lock";
}

}  // namespace

MarketLock::MarketLock(CDataEngine& engine, int market) : engine_(engine), market_(market) {
    claim_.isSpare = engine.broadcast.MDXMODE != WorkMode::kSingle;
}

bool MarketLock::Take() {
    if (IsHeld()) return !IsLost();
    Result result = Lock();
    if (result == platform::kWouldBlock) {
        LookAtPartners();
        if (!MayGetPast() || Failed(file_.Replace())) return false;
        result = common::kSuccess;
        WriteLogFormat(kLogWarning, "[%s]市场文件的锁已无人使用,由本转码机接管", NamesOf(market_).name);
    }
    if (Failed(result)) Tell(result);
    if (IsAway(result)) return false;
    if (!Failed(result)) result = file_.NoteTaker(MakeRow(platform::PacedMillis()));
    hold_ = Failed(result) ? Hold::kWithoutLocks : Hold::kLocked;
    // So the others know who has it.
    beatDueAt_ = 0;
    return !IsLost();
}

void MarketLock::Release() {
    if (hold_ == Hold::kLost) {
        supply_ = {};
        return Leave();
    }
    if (std::exchange(hold_, Hold::kNone) != Hold::kNone) file_.UnlockMarket();
}

void MarketLock::Leave() {
    file_.Close();
    hold_ = Hold::kNone;
    lookDueAt_ = 0;
}

Result MarketLock::Lock() {
    const Result result = file_.Open(PathOf(engine_.settings, market_));
    return Failed(result) ? result : file_.LockMarket();
}

// A handle that the file server has forgotten has lost its locks, and another one takes its place. That is
// opened first: while the server only stumbles, the lock stays ours.
Result MarketLock::Prove(const MarketLockRow& row) {
    const Result result = ProveOnce(row);
    if (!Failed(result) || result == platform::kWouldBlock) return result;
    LockFile another;
    if (const Result opened = another.Open(PathOf(engine_.settings, market_)); Failed(opened)) return opened;
    file_.Close();
    file_ = std::move(another);
    return ProveOnce(row);
}

// The lock may have been free for a while, so having it isn't enough: nobody may have taken the market since.
Result MarketLock::ProveOnce(const MarketLockRow& row) {
    Result result = file_.Write(row);
    // A full disk takes no lock away.
    if (!Failed(result) || result == platform::SystemError(ENOSPC)) result = file_.LockMarket();
    if (Failed(result)) return result;
    return hold_ == Hold::kWithoutLocks ? file_.NoteTaker(row) : file_.AskTaker(row);
}

void MarketLock::Beat() {
    const uint64_t now = platform::PacedMillis();
    if (now < beatDueAt_ || hold_ == Hold::kLost) return;
    beatDueAt_ = now + kBeatMillis;
    const MarketLockRow row = MakeRow(now);
    if (hold_ == Hold::kNone) {
        // The others don't see us by a handle that fails.
        if (Failed(file_.Write(row))) file_.Close();
        return;
    }
    const Result result = Prove(row);
    if (!Failed(result)) {
        hold_ = Hold::kLocked;
        provedAt_ = now;
    } else if (result == platform::kWouldBlock) {
        hold_ = Hold::kLost;
    } else if (hold_ != Hold::kWithoutLocks) {
        // A partner may have the market soon.
        const bool isLong = now - provedAt_ + 2 * kLookMillis >= 1000u * SilenceSecondsOf(engine_.broadcast);
        hold_ = hadPartner_ && isLong ? Hold::kLost : Hold::kUnproven;
        beatDueAt_ = now + kProveAgainMillis;
    }
}

bool MarketLock::IsLost() {
    if (IsHeld()) Beat();
    return hold_ == Hold::kLost;
}

bool MarketLock::MayWrite(bool hasFailed) {
    if (hasFailed) beatDueAt_ = 0;
    return !IsLost() && hold_ != Hold::kUnproven;
}

void MarketLock::Look(bool hasQuotes) {
    const uint64_t now = platform::PacedMillis();
    supply_.Tell(hasQuotes, now);
    claim_.supply = supply_.At(now);
    if (now < lookDueAt_) return;
    if (!IsHeld()) file_.Open(PathOf(engine_.settings, market_));
    beatDueAt_ = 0;
    Beat();
    LookAtPartners();
    const uint64_t end = platform::PacedMillis();
    lookDueAt_ = end + std::max(kLookMillis, (end - now) * kLookShare);
}

void MarketLock::LookAtPartners() {
    const uint64_t now = platform::PacedMillis();
    const Result result = partners_.Look(file_, engine_.state.isPartnerHeard, now);
    canTell_ = !IsAway(result);
    if (!canTell_) Tell(result);
    if (!Failed(result)) {
        hasToldFailure_ = false;
        hadPartner_ = !partners_.Claims().empty();
    }
    if (!vacantSince_) vacantSince_ = now;
    if (!canTell_ || IsTaken() || IsFirstThere()) vacantSince_.reset();
}

void MarketLock::Tell(Result failure) {
    if (!std::exchange(hasToldFailure_, true))
        WriteLogFormat(kLogWarning, "[%s]市场文件[%s]无法加锁,错误代码[%s],不能发现其他转码机",
                       NamesOf(market_).name, PathOf(engine_.settings, market_).c_str(),
                       NumberAndWords(failure).c_str());
}

MarketLockRow MarketLock::MakeRow(uint64_t now) const {
    MarketLockRow row;
    row.customerNumber = engine_.broadcast.CustomerNumber;
    row.runStamp = engine_.broadcast.RunStamp;
    row.isSpare = claim_.isSpare;
    row.supply = static_cast<uint8_t>(supply_.At(now));
    row.hasMarket = IsHeld();
    row.beat = now;
    return row;
}

// Where a first one hangs, another first one is there by mistake.
bool MarketLock::MayGetPast() const {
    const MarketPartners::Holder holder = partners_.GetHolder();
    return holder == MarketPartners::Holder::kHungSpare ||
           (holder == MarketPartners::Holder::kHungFirst && claim_.isSpare);
}

bool MarketLock::IsTaken() const {
    return partners_.GetHolder() != MarketPartners::Holder::kNobody && !MayGetPast();
}

bool MarketLock::MayTake() const {
    if (!canTell_ || IsTaken()) return false;
    const bool mayStartAnew =
        claim_.isSpare && vacantSince_ &&
        platform::PacedMillis() - *vacantSince_ < 1000u * SilenceSecondsOf(engine_.broadcast);
    return !mayStartAnew && transcoder::MayTake(claim_, partners_.Claims());
}

bool IsOnDataTree(const EngineSettings& settings, uint32_t customerNumber, uint32_t runStamp) {
    for (int market = 0; market < settings.MarketCount(); ++market) {
        common::MarketLockRows rows;
        if (Failed(LockFile::ReadFrom(PathOf(settings, market), rows))) continue;
        for (const MarketLockRow& row : rows)
            if (row.customerNumber == customerNumber && row.runStamp == runStamp) return true;
    }
    return false;
}

}  // namespace transcoder
