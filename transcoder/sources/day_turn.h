// A quote file that is written in place turns to another day from its head on: what stands further down is
// still of the day before, until all of it has been written again.
#pragma once

#include <utility>

#include "platform/files.h"

namespace transcoder {

class DayTurn {
public:
    // At each look at the file.
    void NoteLook();
    // Takes the file as it was just read: its date, YYYYMMDD, and whether anything in it has traded. False
    // while rows of the day before may stand in it.
    bool Take(int date, bool hasTraded, const platform::FileInfo& info);

private:
    // Of what was taken last; 0 when that is long ago.
    int date_ = 0;
    std::pair<uint64_t, int64_t> file_;
    // Paced ticks: of the latest look, and when the present turn is over at the latest; 0 at other times.
    uint64_t lookedAt_ = 0;
    uint64_t endsAt_ = 0;
};

}  // namespace transcoder
