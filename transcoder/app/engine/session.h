// One session of a market, from its opening to its close: pass by pass it takes what has changed in the
// source, ends the minutes, and forwards announcements. For the market's thread.
#pragma once

#include <cstdint>
#include <optional>
#include <set>

#include "transcoder/app/engine/alert_pace.h"

namespace transcoder {

// Puts into the error log at which time the exchange's file stands still. False when that is not so.
bool TellStandstill(const MarketRun& run);

class Session {
public:
    // The market has been initialised.
    explicit Session(const MarketRun& run);

    void Pass(const common::CalendarTime& now);
    // Its sources have had their time, and nothing more is to be expected of them for now.
    bool MayClose() const;
    // Passes have taken those of the day's last trades: the sources may go.
    bool HasLastQuotes() const { return lastQuotes_ == LastQuotes::kTaken; }
    // The market has closed without some. Once more have come, the flushes count from the start.
    void AwaitLastQuotes() { closedWith_ = taken_; }

private:
    // Not due yet, or on their way; not to be had, as the sources have ended; all taken.
    enum class LastQuotes { kComing, kMissing, kTaken };

    // Up to which minutes of the day passes have taken all trades, at most that of the last ones: from the
    // market's source, and from the exchange's files, which may have securities that it lacks.
    struct Taken {
        int source = 0;
        int files = 0;
        bool operator==(const Taken&) const = default;
    };

    // Logs when they stop, and when they are back.
    void TellQuotes();
    // In each pass, before it takes the quotes; with the minute that the market's data have reached.
    void FollowLastQuotes(int minute, const common::CalendarTime& now, const CQuoteDriver* source);
    // What this pass takes of a source, behind what earlier ones have taken.
    Told ToldBy(const CQuoteDriver* source, int taken, const common::CalendarTime& now) const;
    // Whether the source lacks a security that has traded, and whose last trades the files haven't told.
    bool MissesFiles(const CQuoteDriver& source, const CQuoteDriver& files) const;
    // The minute of the day that the market's data have reached.
    int FlushMinute(const common::CalendarTime& now, const CQuoteDriver* source);
    // The minute of the source's time, or of the clock's when the source can't be right.
    int BelievedMinute(int sourceTime, const common::CalendarTime& now);
    // The flush minute, or the clock's once the source's time stands still: without trades a driver pushes
    // nothing, and what is due behind the close would never come.
    int DueMinute(const common::CalendarTime& now, const CQuoteDriver* source, int flushMinute);
    void EndMinute(int minute);

    void TakeQuotes(CQuoteDriver& source, int minute);
    void WalkTable(CQuoteDriver& source);
    void TakeStaleIndexes(CQuoteDriver& source);
    void TakeBoardPrices(const CQuoteDriver& source);
    void TakeHkAdditions(CQuoteDriver& source);
    void Apply(int index, const QuoteRecord& quote);
    void CountRecord();
    void BroadcastAgain();

    void TakeIndexMessages();
    void TakeNews();
    void TellNews();

    void FetchAtOpen(int minute, const common::CalendarTime& now);
    void FetchAtClose(int minute, const common::CalendarTime& now);

    const MarketRun& run_;
    const EngineSettings& settings_ = run_.engine.settings;
    AlertPace alerts_{run_};
    int flushCount_ = 0;
    bool hadQuotes_ = false;
    bool hasToldLoss_ = false;
    Taken taken_;
    // Nothing: the market hasn't closed yet.
    std::optional<Taken> closedWith_;
    LastQuotes lastQuotes_ = LastQuotes::kComing;
    // In this pass.
    int processed_ = 0;
    bool hasWalked_ = false;
    bool hasBoardPrices_ = false;
    int nextBroadcast_ = 0;
    // Those that know of this session.
    std::set<const CQuoteDriver*> newsSources_;
    bool hasFetchedAtOpen_ = false;
    bool hasToldTime_ = false;
    int closeFetches_ = 0;
    bool hasToldCloseFetch_ = false;
    int sourceTime_ = 0;
    // Paced ticks.
    uint64_t sourceMovedAt_ = 0;
    uint64_t broadcastDueAt_ = 0;
    uint64_t messagesDueAt_ = 0;
    uint64_t closeFetchedAt_ = 0;
};

}  // namespace transcoder
