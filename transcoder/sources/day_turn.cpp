#include "transcoder/sources/day_turn.h"

#include "platform/clock.h"

namespace transcoder {

namespace {

// More than an exchange's program takes to write all records once.
constexpr int kRoundMillis = 10'000;
// HHMMSS: before it nothing trades, wherever the file's securities are from.
constexpr int kFirstTrade = 92'000;

}  // namespace

bool DayTurn::IsOver(int date, std::optional<bool> hasTraded, const platform::FileInfo& info) {
    // The number of one that has gone may be given anew.
    const std::pair file(info.inode, info.created);
    const bool isReplaced = std::exchange(file_, file) != file && date_ != 0;
    const uint64_t now = platform::PacedMillis();
    if (date != date_ && !isReplaced && MayHoldOldRows(date, hasTraded)) {
        if (endsAt_ == 0) endsAt_ = now + kRoundMillis;
        if (now < endsAt_) return false;
    }
    date_ = date;
    endsAt_ = 0;
    return true;
}

void DayTurn::Forget() {
    date_ = 0;
    endsAt_ = 0;
}

// Early in the morning the rows themselves tell it. Later on nobody knows, but that a day which began between
// two looks may have begun just now.
bool DayTurn::MayHoldOldRows(int date, std::optional<bool> hasTraded) const {
    const common::CalendarTime now = platform::WallTime();
    if (hasTraded && date == now.Date8() && now.Time6() < kFirstTrade) return *hasTraded;
    return date_ != 0;
}

}  // namespace transcoder
