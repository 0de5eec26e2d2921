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
    // Until some minutes behind the last trades that the end time allows for: it may be their own end.
    bool AwaitsResults(const common::CalendarTime& now) const { return now.MinuteOfDay() < ResultsMinute(); }
    // Whether the day's last quotes are in: the market's source had the last word in the latest pass, or
    // until the results of the last trades were due. Hong Kong's feed tells nothing twice.
    bool HasLastQuotes() const;
    // From now on only the flushes since the source has the last word count.
    void AwaitQuotes() {
        awaitsQuotes_ = true;
        flushCount_ = 0;
    }

private:
    int ResultsMinute() const;
    // Of a ready source: whether nothing that it should have told by now is missing, and its table isn't
    // emptied for the next day.
    bool HasLastWord(const CQuoteDriver& source, const common::CalendarTime& now) const;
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
    bool hasQuotes_ = false;
    bool awaitsQuotes_ = false;
    // The minute of the latest pass with quotes.
    int quotedUntil_ = 0;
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
