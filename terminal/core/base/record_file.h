// A file of records, opened for reading, that may be short or still growing. What can't be read is missing or
// zero, and noted for IfAllWasRead. Each operation is a call to the disk, so who reads many records one by
// one does it with a copy in MakeInOneCall.
#pragma once

#include <algorithm>
#include <optional>
#include <span>
#include <vector>

#include "terminal/core/base/paths.h"
#include "terminal/core/base/read_watch.h"

namespace terminal {

class RecordFile {
public:
    static std::optional<RecordFile> Open(const std::string& path);
    // In a folder that was found before.
    static std::optional<RecordFile> Open(const platform::Folder& folder, std::string_view exactName);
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
        const int64_t held = std::clamp<int64_t>((length_ - offset) / int64_t{sizeof(Record)}, 0, count);
        std::vector<Record> records;
        ReadShared(path_, records, [file = file_, offset, held, count](std::vector<Record>& read) {
            read.resize(count);
            return file->ReadAt(offset, common::MutableArrayBytes(std::span(read).first(held)));
        });
        records.resize(count);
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
    static std::optional<RecordFile> Open(const std::string& path,
                                          std::function<platform::Result(platform::File&)> open);

    std::string path_;
    std::shared_ptr<platform::File> file_;
    int64_t length_ = 0;
};

}  // namespace terminal
