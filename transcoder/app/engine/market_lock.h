// Which of several transcoders on one data tree works on a market's files: the one that holds the lock
// "l2mdx.lock" beside them, from before its first change to the end of the day work. In the same file each
// transcoder tells the others whether it has quotes for the market; what follows from it says market_claim.h.
// Waits for nobody. For the market's thread.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "common/datatree/market_lock.h"
#include "platform/files.h"
#include "transcoder/app/engine/market_claim.h"
#include "transcoder/market/source/settings.h"

namespace transcoder {

class CDataEngine;

class MarketLock {
public:
    MarketLock(CDataEngine& engine, int market);

    // True when the files are ours, also from an earlier call. A spare gets past a lock whose holder hangs,
    // or that was left behind, as a file server does for a dead machine. A first one gets past a spare's.
    bool Take();
    void Release();
    // At the end: also what the others see of us.
    void Leave();
    bool IsHeld() const { return isHeld_; }
    // Held, but a spare has got past it while this program stood still. To be asked in the midst of a pass
    // too: it asks the file when much time has passed since the last call.
    bool IsLost();
    // Shows the others that we are at work, which a stopped or dead one isn't. To be called all the time.
    void Beat();

    // To be called at every pass: tells the others whether our source has quotes for the market, and looks at
    // them every second, less often in a folder that answers slowly. The answers below are those of the
    // latest look.
    void Look(bool hasQuotes);
    // Another one has the market.
    bool IsTaken() const { return isTaken_; }
    // Of our source, as the others are told.
    Supply GetSupply() const { return claim_.supply; }
    // The rule of market_claim.h, with those that are there. A spare that is alone waits for some seconds:
    // the first one may only be starting anew.
    bool MustLeave() const { return isHeld_ && transcoder::MustLeave(claim_, others_); }
    bool MayTake() const;
    // One that isn't a spare is there.
    bool IsFirstThere() const;

private:
    // What is known of another one's row.
    struct Seen {
        common::MarketLockRow row;
        uint64_t changedAt = 0;
    };

    platform::Result Open();
    platform::Result Lock();
    void FindPath();
    void Meet(uint64_t now);
    void MeetOthers(const common::MarketLockFile& present, uint64_t now);
    void FindRow(platform::File& present);
    bool IsHeldBySpare(const common::MarketLockFile& present) const;
    bool IsHolderAway(const common::MarketLockFile& present, uint64_t now);
    common::MarketLockRow MakeRow(uint64_t now) const;

    CDataEngine& engine_;
    const int market_;
    platform::Path path_;
    // Holds our locks.
    platform::File file_;
    // Ours; below 0 for none.
    int row_ = -1;
    bool isHeld_ = false;
    bool isLost_ = false;
    // By another one; it may hang.
    bool isLocked_ = false;
    bool isTaken_ = false;
    bool hasToldFailure_ = false;

    SupplyWatch supply_;
    MarketClaim claim_;
    std::vector<MarketClaim> others_;
    std::array<Seen, common::kMarketLockRows> seen_{};
    // All in paced ticks. The latest beat of another holder, and since when it is that.
    uint64_t holdersBeat_ = 0;
    uint64_t unchangedSince_ = 0;
    uint64_t beatDueAt_ = 0;
    uint64_t lookDueAt_ = 0;
    uint64_t askedAt_ = 0;
    // Since when nobody has the market and no first one is there.
    std::optional<uint64_t> vacantSince_;
};

// Whether a transcoder that names itself so in its status works on our data tree.
bool IsOnDataTree(const EngineSettings& settings, uint32_t customerNumber, uint32_t runStamp);

}  // namespace transcoder
