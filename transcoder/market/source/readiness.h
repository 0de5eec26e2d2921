// What a quote source can feed its market with: the dates of its code table and of its quotes. The source's own
// thread writes them, behind all that it has read. Others ask for the date of their market, so that what is
// left of another day never passes for it, however long the thread hung.
#pragma once

#include <atomic>
#include <cstdint>

#include "platform/clock.h"

namespace transcoder {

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
    const int hungMillis_;
    std::atomic<ReadyDates> dates_{};
    // Tick of the latest begin; 0 while the thread is in no call.
    std::atomic<uint64_t> callingSince_ = 0;
};

}  // namespace transcoder
