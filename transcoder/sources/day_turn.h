// A quote file that is written in place turns to another day from its head on: what stands further down is
// still of the day before, until all of it has been written again.
#pragma once

#include <optional>
#include <utility>

#include "platform/files.h"

namespace transcoder {

class DayTurn {
public:
    // Of the file as it was just read: its date, YYYYMMDD, and whether anything in it has traded, if the
    // reader knows. False while rows of the day before may stand in it.
    bool IsOver(int date, std::optional<bool> hasTraded, const platform::FileInfo& info);
    // The file of before is another one, or nobody has looked at it for long.
    void Forget();

private:
    bool MayHoldOldRows(int date, std::optional<bool> hasTraded) const;

    // Of what was taken last; 0 when that is forgotten.
    int date_ = 0;
    std::pair<uint64_t, int64_t> file_;
    // When the present turn is over at the latest; 0 at other times.
    uint64_t endsAt_ = 0;
};

}  // namespace transcoder
