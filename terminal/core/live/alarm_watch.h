// Tells the user's price alarms that are reached, one at a time. One that is reached while another notice is
// open, or the keyboard locked, is kept and told later.
#pragma once

#include <list>

#include "common/datatree/terminal_files.h"
#include "terminal/core/live/notices.h"
#include "terminal/core/tables/quote_tables.h"

namespace terminal {

struct Terminal;

class AlarmWatch {
public:
    explicit AlarmWatch(Terminal& terminal) : terminal_(terminal) {}

    // With each quote of a security.
    void Check(StockRef stock, const QuoteSlot& slot);
    // At each pass, behind its quotes.
    void TellMissed();

private:
    struct ReachedAlarm {
        common::AlarmCondition condition;
        StockRef stock;
        AlarmReason reason{};
        // When it was told last, counted from 1; 0 while it hasn't been.
        int turn = 0;
    };

    bool CanTell() const;
    void Tell(ReachedAlarm& alarm);

    Terminal& terminal_;
    // New ones come at the end, and references to the others hold.
    std::list<ReachedAlarm> reached_;
    int latestTurn_ = 0;
    // When the next one that was missed may be told.
    uint64_t missedDue_ = 0;
};

}  // namespace terminal
