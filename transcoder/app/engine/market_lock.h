// Which of several transcoders on one data tree works on a market's files: the one that holds the lock
// "l2mdx.lock" beside them, from before its first change to the end of the day work. In the same file each
// transcoder tells the others whether it has quotes for the market; what follows from it says market_claim.h.
// Waits for nobody. For the market's thread.
#pragma once

#include <cstdint>
#include <optional>

#include "transcoder/app/engine/market_partners.h"
#include "transcoder/market/source/settings.h"

namespace transcoder {

class CDataEngine;

class MarketLock {
public:
    MarketLock(CDataEngine& engine, int market);

    // True when the files are ours, also from an earlier call. A spare gets past a lock whose holder hangs,
    // or that was left behind, as a file server does for a dead machine. A first one gets past a spare's.
    // Where nothing can be locked everybody gets the market.
    bool Take();
    void Release();
    // At the end: also what the others see of us.
    void Leave();
    bool IsHeld() const { return hold_ != Hold::kNone; }
    // Held, but another transcoder has had it since: the file server has given it up, or a spare has got past
    // it while this program stood still. Also when that can't be told for long beside a partner.
    bool IsLost();
    // To be asked before each change of the market's files: behind ten seconds, or a failure, it proves the
    // lock again. False too while the file server doesn't answer that.
    bool MayWrite(bool hasFailed);
    // Shows the others that we are at work, which a stopped or dead one isn't. To be called all the time.
    void Beat();

    // To be called at every pass: tells the others whether our source has quotes for the market, and looks at
    // them every second, less often in a folder that answers slowly. The answers below are those of the
    // latest look.
    void Look(bool hasQuotes);
    // Another one has the market.
    bool IsTaken() const;
    // Of our source, as the others are told.
    Supply GetSupply() const { return claim_.supply; }
    // The rule of market_claim.h, with those that are there. A spare that is alone waits for some seconds:
    // the first one may only be starting anew. Nobody takes a market while it can't be told whose it is.
    bool MustLeave() const { return IsHeld() && transcoder::MustLeave(claim_, partners_.Claims()); }
    bool MayTake() const;
    // One that isn't a spare is there.
    bool IsFirstThere() const { return partners_.IsFirstThere(); }

private:
    enum class Hold { kNone, kLocked, kWithoutLocks, kUnproven, kLost };

    Result Lock();
    Result Prove(const common::MarketLockRow& row);
    Result ProveOnce(const common::MarketLockRow& row);
    void LookAtPartners();
    bool MayGetPast() const;
    void Tell(Result failure);
    common::MarketLockRow MakeRow(uint64_t now) const;

    CDataEngine& engine_;
    const int market_;
    LockFile file_;
    Hold hold_ = Hold::kNone;
    MarketPartners partners_;
    SupplyWatch supply_;
    MarketClaim claim_;
    // Whose the market is.
    bool canTell_ = true;
    bool hasToldFailure_ = false;
    // At the latest look that succeeded.
    bool hadPartner_ = false;
    // All in paced ticks.
    uint64_t beatDueAt_ = 0;
    uint64_t lookDueAt_ = 0;
    uint64_t provedAt_ = 0;
    // Since when nobody has the market and no first one is there.
    std::optional<uint64_t> vacantSince_;
};

// Whether a transcoder that names itself so in its status works on our data tree.
bool IsOnDataTree(const EngineSettings& settings, uint32_t customerNumber, uint32_t runStamp);

}  // namespace transcoder
