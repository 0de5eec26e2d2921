#include "transcoder/app/engine/market_lock.h"

#include <algorithm>
#include <utility>

#include "platform/clock.h"
#include "platform/disk_answers.h"
#include "transcoder/app/engine/data_engine.h"
#include "transcoder/base/failure_text.h"
#include "transcoder/base/log.h"

namespace transcoder {

namespace {

using common::MarketLockRow;

constexpr uint64_t kAskMillis = 1000;
// To ask takes at most one part in so many of the thread's time, but for a very slow server.
constexpr uint64_t kAskShare = 10;
constexpr uint64_t kLongestAskMillis = 5000;
// Of who has the market and has never met a partner, which would wait for a sign. One may have come while
// the server failed.
constexpr uint64_t kLongestAloneMillis = common::kMinuteMillis;

// The server doesn't answer.
constexpr Result kNoAnswer = platform::kTimedOut;

std::string PathOf(const EngineSettings& settings, int market) {
    return RealtimeFolderOf(settings, market) + "\\l2mdx.lock";
}

// Any failure but kNoAnswer and kWouldBlock is the file's own.
template <class Ask>
Result AskFile(const std::string& path, Ask ask) {
    return platform::AskServer(path, ask).value_or(kNoAnswer);
}

}  // namespace

MarketLock::MarketLock(CDataEngine& engine, int market) : engine_(engine), market_(market) {
    claim_.isSpare = engine.broadcast.MDXMODE != WorkMode::kSingle;
}

bool MarketLock::Take() {
    if (IsHeld()) return MayWork();
    const uint64_t now = platform::PacedMillis();
    MarketLockRow row = MakeRow(now);
    row.hasMarket = true;
    Result result = Lock();
    if (result == platform::kWouldBlock) {
        if (partners_.GetHolder() != MarketPartners::Holder::kHung || Failed(file_.GetPast(row)))
            return false;
        result = common::kSuccess;
        WriteLogFormat(kLogWarning, "[%s]市场文件的锁已无人使用,由本转码机接管", NamesOf(market_).name);
    } else if (Failed(result)) {
        Tell(result);
        if (result == kNoAnswer) return false;
    } else {
        result = file_.NoteTaker(row);
    }
    hold_ = Failed(result) ? Hold::kUnnoted : Hold::kNoted;
    provedAt_ = now;
    // So the others know who has it.
    askDueAt_ = 0;
    return true;
}

void MarketLock::Release() {
    if (IsLost()) {
        supply_ = {};
        return Leave();
    }
    if (std::exchange(hold_, Hold::kNone) == Hold::kNone || !file_.IsOpen()) return;
    file_.Write(MakeRow(platform::PacedMillis()));
    file_.UnlockMarket();
}

void MarketLock::Leave() {
    file_.Close();
    hold_ = Hold::kNone;
    askDueAt_ = 0;
}

// Of the file that is there now.
Result MarketLock::Lock() {
    const std::string path = PathOf(engine_.settings, market_);
    return AskFile(path, [&] {
        Result result = file_.Open(path);
        if (!Failed(result)) result = file_.LockMarket();
        if (!Failed(result)) result = file_.Read();
        if (Failed(result) || file_.IsInPlace()) return result;
        // Another one has just put its own there.
        file_.Close();
        return platform::kWouldBlock;
    });
}

bool MarketLock::IsUnproven() const {
    // Somewhat before a partner would take a market that nobody has.
    constexpr uint64_t kLeastMillis = kLongestAskMillis + kAskMillis;
    const uint64_t partnersMillis = 1000u * SilenceSecondsOf(engine_.broadcast);
    return platform::PacedMillis() - provedAt_ + 2 * kAskMillis >=
           std::max(partnersMillis, kLeastMillis + 2 * kAskMillis);
}

bool MarketLock::MayWork() {
    Beat();
    return !IsLost() && !(IsHeld() && hadPartner_ && IsUnproven());
}

void MarketLock::Beat() {
    if (platform::PacedMillis() < askDueAt_ || IsLost()) return;
    uint64_t begin = 0, end = 0;
    do {
        begin = platform::PacedMillis();
        Ask(begin);
        end = platform::PacedMillis();
        // Who hung meanwhile may have been got past since it read the file.
    } while (end - begin >= common::kMinuteMillis && !IsLost());
    const bool isAlone = IsHeld() && told_ != Told::kNothing && !hasMetPartner_;
    askDueAt_ = end + std::clamp((end - begin) * kAskShare, kAskMillis,
                                 isAlone ? kLongestAloneMillis : kLongestAskMillis);
}

void MarketLock::Look(bool hasQuotes) {
    const uint64_t now = platform::PacedMillis();
    supply_.Tell(hasQuotes, now);
    claim_.supply = supply_.At(now);
    Beat();
}

void MarketLock::Ask(uint64_t now) {
    const MarketLockRow row = MakeRow(now);
    if (!IsHeld()) return LookAtPartners(ShowRow(row), now);
    told_ = AskOwner(row);
    if (told_ == Told::kTaken) {
        hold_ = Hold::kLost;
        return;
    }
    if (told_ != Told::kNothing) provedAt_ = platform::PacedMillis();
    LookAtPartners(told_ == Told::kNothing ? kNoAnswer : common::kSuccess, now);
}

MarketLock::Told MarketLock::AskOwner(const MarketLockRow& row) {
    const Result read = AskFile(PathOf(engine_.settings, market_), [&] { return file_.Read(); });
    if (read == kNoAnswer) return Told::kNothing;
    if (IsNotedForAnother(row)) return Told::kTaken;
    const bool isShown = hold_ == Hold::kNoted && !Failed(file_.Write(row));
    if (isShown && file_.IsInPlace()) {
        // Left to one that hung until now.
        file_.LockMarket();
        return Told::kOursOrFree;
    }
    const Told told = LockAnew(row);
    // While the server goes on answering nobody can have got past us.
    const bool mayBeTaken = Failed(read) && !isShown && IsUnproven();
    return mayBeTaken && told != Told::kTaken ? Told::kNothing : told;
}

// The server has forgotten our handle, and the lock with it, or the file has gone.
MarketLock::Told MarketLock::LockAnew(const MarketLockRow& row) {
    const std::string path = PathOf(engine_.settings, market_);
    const bool isGone = file_.IsGone();
    Result result = AskFile(path, [&] { return file_.OpenAnew(path); });
    if (isGone && !Failed(result)) TellLostFiles();
    if (!Failed(result)) result = Lock();
    if (result == kNoAnswer) return Told::kNothing;
    // One that we have got past may still have the lock. Who isn't noted knows the next one by that alone.
    const bool isLocked = hold_ == Hold::kUnnoted && result == platform::kWouldBlock;
    if (isLocked || IsNotedForAnother(row)) return Told::kTaken;
    if (!Failed(result)) hold_ = Failed(file_.NoteTaker(row)) ? Hold::kUnnoted : Hold::kNoted;
    return file_.IsOpen() ? Told::kOursOrFree : Told::kNoLocks;
}

bool MarketLock::IsNotedForAnother(const MarketLockRow& row) const {
    const MarketLockRow& taker = file_.Table().taker;
    return hold_ == Hold::kNoted && taker.runStamp != 0 && !taker.IsOfRun(row);
}

// Anew where the server has forgotten our handle, or another file has taken the place of ours.
Result MarketLock::ShowRow(const MarketLockRow& row) {
    if (file_.IsOpen() && !Failed(file_.Read()) && file_.IsInPlace() && !Failed(file_.Write(row)))
        return common::kSuccess;
    const std::string path = PathOf(engine_.settings, market_);
    Result result = AskFile(path, [&] { return file_.OpenAnew(path); });
    if (!Failed(result)) result = file_.Read();
    return Failed(result) ? result : file_.Write(row);
}

void MarketLock::LookAtPartners(Result result, uint64_t now) {
    // The file is another account's, which uses it.
    const bool isAnothers = result == platform::kWouldBlock;
    if (!Failed(result) && file_.IsOpen())
        result = partners_.Look(file_, IsHeld(), engine_.state.isPartnerHeard, now);
    else
        partners_.Clear();

    if (isAnothers || partners_.GetHolder() == MarketPartners::Holder::kAtWork)
        told_ = Told::kTaken;
    else if (!file_.IsOpen() && result != kNoAnswer)
        told_ = Told::kNoLocks;
    else
        // One that was there tells nothing while it can't be reached.
        told_ = Failed(result) ? Told::kNothing : Told::kOursOrFree;

    if (Failed(result) && !IsTaken())
        Tell(result);
    else if (file_.IsOpen())
        hasToldFailure_ = false;
    if (told_ != Told::kNothing) {
        hadPartner_ = !partners_.Claims().empty();
        hasMetPartner_ |= hadPartner_;
        wasTaken_ = IsTaken();
    }
    if (!vacantSince_) vacantSince_ = now;
    if (told_ == Told::kNothing || IsTaken() || IsFirstThere()) vacantSince_.reset();
}

void MarketLock::Tell(Result failure) {
    if (!std::exchange(hasToldFailure_, true))
        WriteLogFormat(kLogWarning, "[%s]市场文件[%s]无法加锁,错误代码[%s],不能发现其他转码机",
                       NamesOf(market_).name, PathOf(engine_.settings, market_).c_str(),
                       NumberAndWords(failure).c_str());
}

// What is written to the other files is lost with them. An opening only hasn't made them yet.
void MarketLock::TellLostFiles() {
    int date = 0;
    const bool isInSession = engine_.GetMarket(market_)->state == MarketState::kTrading;
    if (isInSession && ReadDateOfFiles(engine_.settings, market_, date) == platform::kNotFound)
        WriteLogFormat(kLogError, "[%s]市场今日文件已被删除,行情不再写入[%s]", NamesOf(market_).name,
                       RealtimeFolderOf(engine_.settings, market_).c_str());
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

bool MarketLock::MayTake() const {
    if (IsTaken() || (told_ == Told::kNothing && (claim_.isSpare || wasTaken_))) return false;
    const bool mayStartAnew =
        claim_.isSpare && vacantSince_ &&
        platform::PacedMillis() - *vacantSince_ < 1000u * SilenceSecondsOf(engine_.broadcast);
    return !mayStartAnew && transcoder::MayTake(claim_, partners_.Claims());
}

bool IsOnDataTree(const EngineSettings& settings, uint32_t customerNumber, uint32_t runStamp) {
    for (int market = 0; market < settings.MarketCount(); ++market) {
        platform::File file;
        common::MarketLockTable table;
        if (Failed(file.Open(PathOf(settings, market), platform::Access::kRead)) ||
            Failed(LockFile::ReadTable(file, table)))
            continue;
        const MarketLockRow sought{.customerNumber = customerNumber, .runStamp = runStamp};
        if (std::ranges::any_of(table.rows, [&](const auto& row) { return row.IsOfRun(sought); }))
            return true;
    }
    return false;
}

}  // namespace transcoder
