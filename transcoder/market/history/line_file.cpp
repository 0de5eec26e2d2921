#include "transcoder/market/history/line_file.h"

#include <algorithm>

#include "transcoder/base/log.h"

namespace transcoder {

namespace {

// The numbers under which writes are reported.
constexpr int kFirstRecords = 101;
constexpr int kNewRecords = 102;
constexpr int kMovedRecords = 103;
constexpr int kClosing = 0;

constexpr int64_t kRecordSize = sizeof(DayLineRecord);
constexpr uint32_t kWriting = kFileRead | kFileWrite | kFileShared;

}  // namespace

LineFile::LineFile(RealtimeFiles& reports, platform::Path path, Access access)
    : reports_(reports), path_(std::move(path)), folder_(platform::FolderPart(path_.Text())) {
    if (access == Access::kRead)
        Open(kFileRead | kFileShared);
    else if (!Open(kWriting))
        file_.Create(path_);
}

bool LineFile::Open(uint32_t mode) {
    count_ = 0;
    if (Failed(file_.Open(path_, mode))) return false;
    const int64_t length = file_.GetLength();
    if (length < 0) {
        file_.Close();
        return false;
    }
    count_ = static_cast<int>(std::min<int64_t>(length / kRecordSize, INT32_MAX));
    DayLineRecord last;
    while (count_ > 0 && Read(count_ - 1, {&last, 1}) && last.key == 0) --count_;
    countBefore_ = count_;
    hasLeftovers_ = length != count_ * kRecordSize;
    return true;
}

bool LineFile::Close() {
    const Result result = file_.Close();
    if (!Failed(result)) return true;
    reports_.CheckWholeWrite(kClosing, folder_, result, 0);
    const int count = countBefore_;
    if (Open(kWriting) && count_ > count) Cut(count);
    return false;
}

bool LineFile::Read(int first, std::span<DayLineRecord> records) {
    return !Failed(file_.ReadAt(first * kRecordSize, records.data(), records.size_bytes()));
}

bool LineFile::Write(int first, std::span<const DayLineRecord> records, int writeKind) {
    if (!reports_.AreOurs()) return false;
    const Result result = file_.WriteTwiceAt(first * kRecordSize, records.data(), records.size_bytes());
    return reports_.CheckWholeWrite(writeKind, folder_, result, records.size_bytes());
}

bool LineFile::Cut(int count) {
    if (!reports_.AreOurs() || Failed(file_.SetLength(count * kRecordSize))) return false;
    count_ = count;
    hasLeftovers_ = false;
    return true;
}

int LineFile::Search(int64_t key) {
    int low = 0;
    int high = count_;
    // The last one first: a new day belongs behind it.
    for (int probe = high - 1; low < high; probe = low + (high - low) / 2) {
        DayLineRecord record;
        if (!Read(probe, {&record, 1}) || record.key == 0) return -1;
        if (record.key < key)
            low = probe + 1;
        else
            high = probe;
    }
    return low;
}

bool LineFile::FindDayRecord(int32_t key, DayLineRecord& record) {
    const int place = Search(key);
    return place >= 0 && place < count_ && Read(place, {&record, 1}) && record.key == key;
}

Lines LineFile::ReadLast(int count) {
    Lines records(std::min(count, count_));
    if (!Read(count_ - static_cast<int>(records.size()), records)) records.clear();
    return records;
}

bool LineFile::InsertDayDataRecords(std::span<const DayLineRecord> records) {
    if (!file_.IsOpen()) return false;
    if (hasLeftovers_) {
        WriteLogFormat(kLogWarning, "文件[%s]末尾有无效记录,已覆盖", path_.Text().c_str());
        if (!Cut(count_)) return false;
    }
    const int first = Search(records.front().key);
    const int end = first == count_ ? first : Search(int64_t{records.back().key} + 1);
    if (first < 0 || end < first) return false;

    const int count = static_cast<int>(records.size());
    if (end - first == count) return Write(first, records, kNewRecords);
    if (first < count_) return Rewrite(first, end, records);
    if (!Write(first, records, count_ == 0 ? kFirstRecords : kNewRecords)) {
        Cut(count_);
        return false;
    }
    count_ += count;
    return true;
}

// Beside the old file: moved in place, the later days would be lost on a full disk.
bool LineFile::Rewrite(int first, int end, std::span<const DayLineRecord> records) {
    Lines all = ReadLast(count_);
    if (all.empty() || !reports_.AreOurs()) return false;
    all.insert(all.erase(all.begin() + first, all.begin() + end), records.begin(), records.end());
    const std::string_view content = common::TextOf(common::ArrayBytes(all));
    // Some file servers let nobody replace what he has open.
    file_.Close();
    const Result result = platform::ReplaceFile(path_, content);
    return reports_.CheckWholeWrite(kMovedRecords, folder_, result, content.size()) && Open(kWriting);
}

bool LineFile::Keep(int64_t count, int writeKind) {
    if (count_ <= count) return true;
    const Lines kept = ReadLast(static_cast<int>(count));
    return !kept.empty() && Write(0, kept, writeKind) && Cut(static_cast<int>(count));
}

}  // namespace transcoder
