// A quote file that is written in place turns to another day from its head on: what stands further down is
// still of the day before, until all of it has been written again. Nor has a copy all of its rows at once.
#pragma once

#include <utility>

#include "platform/files.h"

namespace transcoder {

class DayTurn {
public:
    // At each look at the file.
    void NoteLook();
    // Takes the file as it was just read: its date, YYYYMMDD, whether rows are missing that nobody has, and
    // whether anything in it has traded. False while those may come, or rows of the day before stand in it.
    bool Take(int date, bool isPart, bool hasTraded, const platform::FileInfo& info);

private:
    // Of what was taken last; 0 when that is long ago.
    int date_ = 0;
    std::pair<uint64_t, int64_t> file_;
    // Paced ticks: of the latest look, and of the first one in the present turn; 0 at other times.
    uint64_t lookedAt_ = 0;
    uint64_t heldSince_ = 0;
};

}  // namespace transcoder
