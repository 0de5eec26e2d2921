// The day whose work a market still owes to its history: its close has failed, or the program ended before
// it. No files are made anew over it. For the market's thread, while the market stands by.
#pragma once

#include <cstdint>
#include <optional>

#include "transcoder/app/engine/market_run.h"

namespace transcoder {

class OwedDay {
public:
    static constexpr int kRetryMillis = 10 * common::kMinuteMillis;

    explicit OwedDay(const MarketRun& run) : run_(run) {}

    // The owed day, YYYYMMDD; 0 when there is none. The realtime files are looked at once a day, and after
    // Forget. Nothing while the file server can't tell: then a day's only copy may be there.
    std::optional<int> Find(int today);
    // Whether its work can be done, and the pause behind the latest try is over.
    bool IsDue() const;

    // After the close of the day in memory.
    void TakeClose(bool isDone);
    // A partner may have gone on with the files.
    void Forget();

    enum class Pauses { kKept, kSkipped };
    // Tries the day's work once.
    void Work(Pauses pauses);
    // Before an opening, with the categories loaded: the last try, and if it fails, the files go into a
    // folder of their date. False when they are still in their place. Behind a failure of the file server it
    // wasn't the last one yet.
    bool Settle();

private:
    bool Try(Pauses pauses);
    void Load(const std::string& day);

    const MarketRun& run_;
    int date_ = 0;
    int lookedAt_ = 0;
    bool isInMemory_ = false;
    // The day's work can be done; else its files are only kept.
    bool isWorkable_ = false;
    // The file server has failed a last try.
    bool hasStumbled_ = false;
    // Paced ticks.
    uint64_t dueAt_ = 0;
    uint64_t lookDueAt_ = 0;
};

}  // namespace transcoder
