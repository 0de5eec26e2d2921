// What a quote source can feed its market with: the dates of its code table and of its quotes, up to which
// minute it has told all trades, and whether it goes on. The source's own thread writes all of it, behind all
// that it has read, so that what the source has told stays true while the thread hangs. Others ask for the
// date of their market, so that what is left of another day never passes for it.
#pragma once

#include <algorithm>
#include <atomic>
#include <cstdint>

#include "platform/clock.h"

namespace transcoder {

// The results of a closing call come at most so many minutes behind its end.
constexpr int kCallMinutes = 2;

// YYYYMMDD; 0 for none.
struct ReadyDates {
    int codeTable = 0;
    int quotes = 0;
};

// What a source has told of a day. One value, so that nobody takes the end of a source with less than it
// told.
struct Told {
    // Of the day: up to it all trades are in the source's quotes. Below 0 when it has told nothing.
    int minute = -1;
    // More may come. Else the source has ended, for now or for the day.
    bool goesOn = false;
};

// For a source's thread: when it last heard something new.
class LifeSigns {
public:
    // Nothing for so long, in paced time, and the source has ended.
    void Come(int64_t millis = common::kMinuteMillis) {
        until_ = platform::TickMillis() + std::max(platform::RealMillis(millis), kShortestMillis);
    }
    bool GoOn() const { return platform::TickMillis() < until_; }

private:
    // A made day may pass faster than the machine can follow.
    static constexpr int64_t kShortestMillis = 2000;

    uint64_t until_ = 0;
};

class Readiness {
public:
    // A call that takes longer hangs.
    explicit Readiness(int hungMillis) : hungMillis_(hungMillis) {}

    ReadyDates Dates() const { return dates_; }
    void Set(const ReadyDates& dates) { dates_ = dates; }
    void SetCodeTable(int date) { Set({date, Dates().quotes}); }
    void SetQuotes(int date) { Set({Dates().codeTable, date}); }

    // For the source's thread.
    void Tell(int date, const Told& told) {
        told_ = {date, static_cast<int16_t>(std::max(told.minute, 0)), told.goesOn};
    }
    // For the thread of a source with a connection and without a time of its own: the connection holds, and
    // all but what may still be on its way is told.
    void TellConnected() {
        const common::CalendarTime now = platform::WallTime();
        if (now.Date8() == Dates().quotes) Tell(now.Date8(), {now.MinuteOfDay() - kCallMinutes, true});
    }
    // A source without its quotes, or whose thread hangs, has ended.
    Told ToldOf(int date) const {
        const DatedTold told = told_;
        if (told.date != date) return {};
        return {told.minute, told.goesOn && Dates().quotes == date && IsResponding()};
    }

    // For the source's thread: around each call into somebody else's code, as a library's or a share's. A
    // further begin tells that the thread goes on.
    void BeginCall() { callingSince_ = platform::TickMillis(); }
    void EndCall() { callingSince_ = 0; }
    // False while the thread hangs: the source counts as away.
    bool IsResponding() const {
        const uint64_t since = callingSince_;
        return since == 0 || platform::TickMillis() <= since + hungMillis_;
    }

private:
    struct DatedTold {
        int date = 0;
        int16_t minute = 0;
        bool goesOn = false;
    };

    const int hungMillis_;
    std::atomic<ReadyDates> dates_{};
    std::atomic<DatedTold> told_{};
    // Tick of the latest begin; 0 while the thread is in no call.
    std::atomic<uint64_t> callingSince_ = 0;
};

}  // namespace transcoder
