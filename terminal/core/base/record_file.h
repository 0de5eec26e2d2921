// A file of records, opened for reading, that may be short or still growing. Its readers do without what they
// can't read. Who keeps what they made asks IfAllWasRead: a folder that is away for a moment isn't empty.
#pragma once

#include <algorithm>
#include <optional>
#include <span>
#include <vector>

#include "platform/clock.h"
#include "platform/files.h"
#include "terminal/core/base/paths.h"

namespace terminal {

class RecordFile {
public:
    // How many reads have gone wrong in this run although the file may be there.
    static int FailedReads() { return failedReads_; }

    static std::optional<RecordFile> Open(const platform::Path& path);
    static std::optional<RecordFile> Open(int market, MarketFile file) {
        return Open(BuildMarketFilePath(market, file));
    }
    // One of thousands in its folder, which is listed only for a file that is missing or oddly spelled.
    static std::optional<RecordFile> Open(int market, std::string_view code, HistoryFile file);

    // When it was opened.
    int64_t Length() const { return length_; }

    // So many records in a row. Those that the file doesn't hold whole are zero.
    template <class Record>
    std::vector<Record> ReadRecords(int64_t offset, int64_t count) const {
        std::vector<Record> records(count);
        const int64_t held = std::clamp<int64_t>((length_ - offset) / int64_t{sizeof(Record)}, 0, count);
        if (platform::Failed(
                file_.ReadAt(offset, common::MutableArrayBytes(std::span(records).first(held))))) {
            records.assign(count, Record{});
            ++failedReads_;
        }
        return records;
    }
    template <class Record>
    Record ReadRecord(int64_t offset) const {
        return ReadRecords<Record>(offset, 1)[0];
    }
    // From the offset to the end.
    template <class Record>
    std::vector<Record> ReadAllRecords(int64_t offset = 0) const {
        return ReadRecords<Record>(offset, std::max<int64_t>(length_ - offset, 0) / int64_t{sizeof(Record)});
    }
    // At most so many, from the end of a file that holds nothing else.
    template <class Record>
    std::vector<Record> ReadLastRecords(int64_t count) const {
        constexpr int64_t kSize = sizeof(Record);
        return ReadAllRecords<Record>(std::max<int64_t>(length_ / kSize - count, 0) * kSize);
    }

private:
    template <class Make>
    friend std::optional<std::invoke_result_t<Make>> IfAllWasRead(Make make);

    inline static int failedReads_ = 0;
    // On the clock of TickMillis.
    inline static uint64_t nextTry_ = 0;

    platform::File file_;
    int64_t length_ = 0;
};

// What the function makes of files. Nothing when one of them may be there but couldn't be read. When that
// took long, nobody tries again for half a minute: a page asks at each change, and its keys would wait.
template <class Make>
std::optional<std::invoke_result_t<Make>> IfAllWasRead(Make make) {
    constexpr uint64_t kLongMillis = 1000;
    constexpr uint64_t kPauseMillis = 30'000;
    const uint64_t begin = platform::TickMillis();
    if (begin < RecordFile::nextTry_) {
        ++RecordFile::failedReads_;
        return {};
    }
    const int failedBefore = RecordFile::FailedReads();
    auto made = make();
    const bool hasFailed = RecordFile::FailedReads() != failedBefore;
    const uint64_t end = platform::TickMillis();
    RecordFile::nextTry_ = hasFailed && end - begin >= kLongMillis ? end + kPauseMillis : 0;
    if (hasFailed) return {};
    return made;
}

}  // namespace terminal
