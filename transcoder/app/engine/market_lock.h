// Which of several transcoders on one data tree works on a market's files: the one that holds the lock
// "l2mdx.lock" beside them, from before its first change to the end of the day work. A second lock in that
// file tells which of them has quotes for the market. That may be one that waits for it, and then a holder
// without quotes makes way. Waits for nobody. For the market's thread.
#pragma once

#include <cstdint>

#include "platform/files.h"
#include "transcoder/market/source/engine_state.h"

namespace transcoder {

class CDataEngine;

class MarketLock {
public:
    MarketLock(CDataEngine& engine, int market) : engine_(engine), market_(market) {}

    // True when the files are ours, also from an earlier call. A refusal shows on the window, and once in the
    // log. A spare whose partner is silent gets past a lock that was left behind, as a file server does for a
    // dead machine.
    bool Take();
    void Release();
    bool IsHeld() const { return isHeld_; }
    // Another transcoder had the market when it was last to be taken.
    bool IsRefused() const { return isRefused_; }
    // Held, but a spare has got past it while this program stood still.
    bool IsLost() const;
    // Shows the others that its holder is at work, which a stopped or dead one isn't. To be called all the
    // time.
    void Beat();

    // Whether our source has quotes for the market; to be told at every pass, whoever holds the market. One
    // that has just taken it counts as having them.
    void TellQuotes(bool hasQuotes);
    // Ours is the lock that says so.
    bool HasQuotes() const { return quotes_.IsOpen(); }
    // Asks the file.
    bool HasOtherQuotes();
    // Held without quotes for some minutes, while another transcoder has them.
    bool IsWanted() const;
    // By the locks alone; none where there are no locks.
    SoleQuotes GetSoleQuotes() const;

private:
    platform::Result Lock();
    platform::Result LockQuotes();
    void FindPath();
    bool IsLeftBehind();
    void TellRefusal();

    CDataEngine& engine_;
    const int market_;
    platform::Path path_;
    platform::File file_;
    // Open while the lock that tells of quotes is ours.
    platform::File quotes_;
    bool isHeld_ = false;
    bool isRefused_ = false;
    bool hasToldFailure_ = false;
    // In a row, at each of which another transcoder had the quotes that we lacked.
    int wantedLooks_ = 0;
    // All in paced ticks. While it is refused: the latest beat of its holder, and since when it is that.
    uint64_t holdersBeat_ = 0;
    uint64_t unchangedSince_ = 0;
    uint64_t beatDueAt_ = 0;
    // When our source last had quotes.
    uint64_t quotedAt_ = 0;
    uint64_t lookDueAt_ = 0;
};

}  // namespace transcoder
