// One session of a market, from its opening to its close: pass by pass it takes what has changed in the
// source, ends the minutes, and forwards announcements. For the market's thread.
#pragma once

#include <cstdint>

#include "transcoder/app/engine/alert_pace.h"

namespace transcoder {

class Session {
public:
    // The market has been initialised.
    explicit Session(const MarketRun& run);

    void Pass(const common::CalendarTime& now);
    int GetFlushCount() const { return flushCount_; }
    // The quotes of the day's last trades aren't due yet, or the market has closed without some, and no more
    // of them have come since.
    bool AwaitsLastQuotes() const { return lastQuotes_ == closedWith_; }
    // A pass has taken them all: the sources may go.
    bool HasLastQuotes() const { return lastQuotes_ == LastQuotes::kAll; }
    // The market has closed without some. Once more have come, the flushes count from the start.
    void AwaitLastQuotes() { closedWith_ = lastQuotes_; }

private:
    // Which of them are in. The exchange's files may have some that the market's source lacks.
    enum class LastQuotes { kNotDue, kNone, kWithoutFiles, kAll };

    // In each pass, before it takes the quotes; with the minute that the market's data have reached.
    void FollowLastQuotes(int minute, const common::CalendarTime& now, const CQuoteDriver* source);
    // Those that the sources have told by now, of all securities that have traded.
    LastQuotes FindLastQuotes(const common::CalendarTime& now, const CQuoteDriver* source) const;
    // They fill in what another source lacks. Null in library mode.
    const CQuoteDriver* ExchangeFiles() const;
    // Whether the source lacks a security that has traded, and the files went before its last quote was due.
    bool MissesFiles(const CQuoteDriver& source, const CQuoteDriver& files) const;
    // False for a source that is away, for a file that has stood still since before the close, and for a
    // table that is emptied for the next day.
    bool IsUpToDate(const CQuoteDriver& source, const common::CalendarTime& now) const;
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
    void TakeHkAdditions(CQuoteDriver& source);
    void Apply(int index, const QuoteRecord& quote);
    void CountRecord();
    void BroadcastAgain();

    void TakeIndexMessages();
    void TakeNews();
    void BroadcastNotice(uint8_t notice);

    void FetchAtOpen(int minute, const common::CalendarTime& now);
    void FetchAtClose(int minute, const common::CalendarTime& now);

    const MarketRun& run_;
    const EngineSettings& settings_ = run_.engine.settings;
    AlertPace alerts_{run_};
    int flushCount_ = 0;
    LastQuotes lastQuotes_ = LastQuotes::kNotDue;
    // Not due: the market hasn't closed yet.
    LastQuotes closedWith_ = LastQuotes::kNotDue;
    // The minute of the latest pass in which the exchange's files were up to date.
    int filesUntil_ = 0;
    // In this pass.
    int processed_ = 0;
    bool hasWalked_ = false;
    int nextBroadcast_ = 0;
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
