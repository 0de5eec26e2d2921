// Which of several transcoders on one data tree works on a market's files: the one that took the market last,
// as "l2mdx.lock" beside them notes, from before its first change to the end of the day work, or until it
// leaves the market to another one. Only who gets the lock in that file takes it, or gets past one that hangs
// with the lock. There each transcoder also tells the others whether it has quotes for the market; what
// follows from it says market_claim.h.
// Only another transcoder stops one. A failure does so for a while, and only beside a partner:
//
//   the file tells that      who has the market             who wants it
//   it is ours, or free      works                          takes it, if the claims let him
//   another one took it      has lost it                    waits
//   nothing                  works; beside a partner only   asks again; a spare waits for an answer, and so
//                            for some seconds               does who saw another one with it last
//   there are no locks       works                          takes it
//
// For the market's thread.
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

    // True when the files are ours to work on, also from an earlier call. Gets past a lock whose holder
    // hangs, or that was left behind, as a file server does for a dead machine.
    bool Take();
    void Release();
    // At the end: also what the others see of us.
    void Leave();
    bool IsHeld() const { return hold_ != Hold::kNone; }
    // Held, but another transcoder has taken it since: the file server has given it up, or the other one has
    // got past it while this program stood still. It stays so until Release.
    bool IsLost() const { return hold_ == Hold::kLost; }
    // For who has taken the market, before each change of its files and for each quote: a call may have taken
    // so long that a partner has it. False too while that can't be told.
    bool MayWork();

    // Asks the file every second, less often in a folder that answers slowly, and shows the others that we
    // are at work, which a stopped or dead one isn't. To be called all the time.
    void Beat();
    // The same at every pass, with whether our source has quotes for the market. The answers below are those
    // of the latest look.
    void Look(bool hasQuotes);
    // Another one has the market.
    bool IsTaken() const { return told_ == Told::kTaken; }
    // Of our source, as the others are told.
    Supply GetSupply() const { return claim_.supply; }
    // The rule of market_claim.h, with those that are there. A spare that is alone waits for some seconds:
    // the first one may only be starting anew.
    bool MustLeave() const { return IsHeld() && transcoder::MustLeave(claim_, partners_.Claims()); }
    bool MayTake() const;
    // One that isn't a spare is there.
    bool IsFirstThere() const { return partners_.IsFirstThere(); }

private:
    // Noted as who took the market, or without that where there are no locks.
    enum class Hold { kNone, kUnnoted, kNoted, kLost };
    // What the file tells: the rows of the table above.
    enum class Told { kOursOrFree, kTaken, kNothing, kNoLocks };

    Result Lock();
    bool IsUnproven() const;
    Told AskOwner(const common::MarketLockRow& row);
    Told LockAnew(const common::MarketLockRow& row);
    bool IsNotedForAnother(const common::MarketLockRow& row) const;
    Result ShowRow(const common::MarketLockRow& row);
    void Ask(uint64_t now);
    void LookAtPartners(Result result, uint64_t now);
    void Tell(Result failure);
    void TellLostFiles();
    common::MarketLockRow MakeRow(uint64_t now) const;

    CDataEngine& engine_;
    const int market_;
    LockFile file_;
    Hold hold_ = Hold::kNone;
    MarketPartners partners_;
    SupplyWatch supply_;
    MarketClaim claim_;
    // At the latest look.
    Told told_ = Told::kOursOrFree;
    bool hasToldFailure_ = false;
    // At the latest one that told something.
    bool hadPartner_ = false;
    bool wasTaken_ = false;
    // At any look: behind a cut a file server may tell for a while what was before, or nothing of a partner.
    bool hasMetPartner_ = false;
    // All in paced ticks.
    uint64_t askDueAt_ = 0;
    uint64_t provedAt_ = 0;
    // Since when nobody has the market and no first one is there.
    std::optional<uint64_t> vacantSince_;
};

// Whether a transcoder that names itself so in its status works on our data tree.
bool IsOnDataTree(const EngineSettings& settings, uint32_t customerNumber, uint32_t runStamp);

}  // namespace transcoder
