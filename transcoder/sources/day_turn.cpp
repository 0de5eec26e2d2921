#include "transcoder/sources/day_turn.h"

#include "platform/clock.h"

namespace transcoder {

namespace {

// More than an exchange's program takes to write all records once.
constexpr int kRoundMillis = 10'000;
// And than a copy takes.
constexpr int kCopyMillis = 60'000;
// Who hasn't looked for so long, as over night, finds another day that began long ago.
constexpr int kAwayMillis = 60'000;
// HHMMSS: before it nothing trades, wherever the file's securities are from.
constexpr int kFirstTrade = 92'000;

}  // namespace

void DayTurn::NoteLook() {
    const uint64_t now = platform::PacedMillis();
    if (now > std::exchange(lookedAt_, now) + kAwayMillis) date_ = heldSince_ = 0;
}

bool DayTurn::Take(int date, bool isPart, bool hasTraded, const platform::FileInfo& info) {
    // The number of one that has gone may be given anew.
    const std::pair file(info.inode, info.created);
    const bool isReplaced = date_ != 0 && file != file_;
    // Early in the morning the rows themselves tell it. Later on nobody knows, but that a day which began
    // between two looks may have begun just now.
    const common::CalendarTime now = platform::WallTime();
    const bool isEarly = date == now.Date8() && now.Time6() < kFirstTrade;
    const bool mayBeOld = date != date_ && !isReplaced && (isEarly ? hasTraded : date_ != 0);
    if (isPart || mayBeOld) {
        if (heldSince_ == 0) heldSince_ = lookedAt_;
        if (lookedAt_ < heldSince_ + (isPart ? kCopyMillis : kRoundMillis)) return false;
    }
    date_ = date;
    file_ = file;
    heldSince_ = 0;
    return true;
}

}  // namespace transcoder
