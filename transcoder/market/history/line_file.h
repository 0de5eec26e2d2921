// The day line or a minute line of one security: records in the order of their keys. What an interrupted
// write left at the end, zeros or half a record, doesn't count and is overwritten by the next. The caller
// holds the history lock.
#pragma once

#include <span>
#include <vector>

#include "common/datatree/history_files.h"
#include "transcoder/market/day/realtime_files.h"

namespace transcoder {

using common::DayLineRecord;
using Lines = std::vector<DayLineRecord>;

class LineFile {
public:
    enum class Access { kRead, kWriteOrCreate };
    // Writes are reported to the market's files. One that can't be opened has no records and takes none.
    LineFile(RealtimeFiles& reports, platform::Path path, Access access);

    int Count() const { return count_; }
    bool FindDayRecord(int32_t key, DayLineRecord& record);
    // At most so many, oldest first; none when they can't be read.
    Lines ReadLast(int count);

    // The records, at least one, take the place of all with keys from their first to their last. False when
    // they aren't in the file; those of other days then are as they were.
    bool InsertDayDataRecords(std::span<const DayLineRecord> records);
    // Drops all but the last so many. False when that was due and failed.
    bool Keep(int64_t count, int writeKind);
    // Behind the changes. When it fails, no part of a new day stays.
    bool Close();

private:
    bool Open(uint32_t mode);
    bool Read(int first, std::span<DayLineRecord> records);
    bool Write(int first, std::span<const DayLineRecord> records, int writeKind);
    bool Cut(int count);
    // The place of the first record whose key is not below this one; negative where the file is damaged.
    int Search(int64_t key);
    bool Rewrite(int first, int end, std::span<const DayLineRecord> records);

    RealtimeFiles& reports_;
    const platform::Path path_;
    // For the log: a line for each security would fill it when there is no room for any.
    const std::string folder_;
    MFile file_;
    int count_ = 0;
    // When it was opened.
    int countBefore_ = 0;
    bool hasLeftovers_ = false;
};

}  // namespace transcoder
