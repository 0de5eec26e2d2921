// What a quote source can feed its market with: the dates of its code table and of its quotes, until when it
// has told these, and whether more are coming. The source's own thread writes all of it, behind all that it
// has read, so that what the source has told stays true while the thread hangs. Others ask for the date of
// their market, so that what is left of another day never passes for it.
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

class Readiness {
public:
    // A call that takes longer hangs.
    explicit Readiness(int hungMillis) : hungMillis_(hungMillis) {}

    ReadyDates Dates() const { return dates_; }
    void Set(const ReadyDates& dates) { dates_ = dates; }
    void SetCodeTable(int date) { Set({date, Dates().quotes}); }
    void SetQuotes(int date) { Set({Dates().codeTable, date}); }

    // For the source's thread: all trades of the date up to this minute of the day are in its quotes.
    void TellUntil(int date, int minute) {
        told_ = {date, std::max(minute, 0)};
        followsClock_ = false;
    }
    // For the source's thread: something has come. The source counts as moving for so long, in paced time.
    void Move(int64_t millis = common::kMinuteMillis) {
        movesUntil_ = platform::TickMillis() + std::max(platform::RealMillis(millis), kShortestMoveMillis);
    }
    // For the thread of a source with a connection and without a time of its own: the connection holds. Until
    // it is lost, or the thread hangs, the source moves and has told all but what may still be on its way.
    void FollowClock() {
        const common::CalendarTime now = platform::WallTime();
        if (now.Date8() != Dates().quotes) return;
        told_ = {now.Date8(), std::max(now.MinuteOfDay() - kCallMinutes, 0)};
        followsClock_ = true;
    }
    // 0 when it has told none of that date.
    int ToldUntil(int date) const {
        const common::CalendarTime now = platform::WallTime();
        if (IsConnected() && Dates().quotes == date && now.Date8() == date)
            return std::max(now.MinuteOfDay() - kCallMinutes, 0);
        const Told told = told_;
        return told.date == date ? told.minute : 0;
    }
    bool IsMoving() const {
        return IsConnected() ||
               (Dates().quotes != 0 && IsResponding() && platform::TickMillis() < movesUntil_);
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
    bool IsConnected() const { return followsClock_ && Dates().quotes != 0 && IsResponding(); }

    struct Told {
        int date = 0;
        int minute = 0;
    };
    // A made day may pass faster than the machine can follow.
    static constexpr int64_t kShortestMoveMillis = 2000;

    const int hungMillis_;
    std::atomic<ReadyDates> dates_{};
    std::atomic<Told> told_{};
    std::atomic<bool> followsClock_ = false;
    std::atomic<uint64_t> movesUntil_ = 0;
    // Tick of the latest begin; 0 while the thread is in no call.
    std::atomic<uint64_t> callingSince_ = 0;
};

}  // namespace transcoder
