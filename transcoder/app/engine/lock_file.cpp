#include "transcoder/app/engine/lock_file.h"

#include "platform/clock.h"

namespace transcoder {

using common::MarketLockFile;
using common::MarketLockRow;

namespace {

constexpr int64_t kNewcomer = platform::kBehindAllData + common::kMarketLockNewcomer;

constexpr int64_t LockOfRow(int row) { return platform::kBehindAllData + common::kMarketLockFirstRow + row; }

// On a full disk the others read what was there before.
Result WriteTo(platform::File& file, int64_t offset, common::Bytes record) {
    const Result result = file.WriteAt(offset, record);
    return result == platform::SystemError(ENOSPC) ? common::kSuccess : result;
}

Result WriteRow(platform::File& file, int number, const MarketLockRow& row) {
    return WriteTo(file, offsetof(MarketLockFile, rows) + number * sizeof(row), common::RecordBytes(row));
}

}  // namespace

Result LockFile::Open(const platform::Path& path) {
    if (file_.IsOpen() && IsInPlace()) return common::kSuccess;
    Close();
    path_ = path;
    Result result = file_.Open(path_, platform::Access::kReadWrite);
    if (result == platform::kNotFound) result = file_.Create(path_);
    // Another transcoder was quicker.
    return result == platform::kExists ? file_.Open(path_, platform::Access::kReadWrite) : result;
}

void LockFile::Close() {
    file_.Close();
    row_ = -1;
}

// Without an answer from there nothing is known against ours.
bool LockFile::IsInPlace() const {
    platform::File present;
    platform::FileInfo ours, theirs;
    return Failed(present.Open(path_, platform::Access::kRead)) || Failed(present.GetInfo(theirs)) ||
           (!Failed(file_.GetInfo(ours)) && ours.inode == theirs.inode);
}

Result LockFile::LockMarket() {
    const Result result = file_.LockRange(offsetof(MarketLockFile, holder), 1);
    return Failed(result) || IsInPlace() ? result : platform::kWouldBlock;
}

// Moved away first: a file server keeps the name of a deleted file while somebody has it open.
Result LockFile::Replace() {
    const platform::Path old = path_.Text() + '.' + std::to_string(platform::WallMillis());
    Result result = platform::RenameFile(path_, old);
    if (Failed(result)) return result;
    platform::DeleteFile(old);
    Close();
    result = Open(path_);
    return Failed(result) ? result : LockMarket();
}

Result LockFile::Write(const MarketLockRow& row) {
    const uint64_t beat = row.beat;
    const Result result = row.hasMarket ? WriteTo(file_, 0, common::RecordBytes(beat)) : common::kSuccess;
    if (Failed(result)) return result;
    return row_ < 0 ? FindRow(row) : WriteRow(file_, row_, row);
}

// One at a time, and written before it is locked: nobody reads what a dead one has left there.
Result LockFile::FindRow(const MarketLockRow& row) {
    const Result result = file_.LockRange(kNewcomer, 1);
    if (Failed(result)) return result == platform::kWouldBlock ? common::kSuccess : result;
    for (int i = 0; row_ < 0 && i < common::kMarketLockRows; ++i)
        if (!Failed(AskRow(i)) && !Failed(WriteRow(file_, i, row)) &&
            !Failed(file_.LockRange(LockOfRow(i), 1)))
            row_ = i;
    return file_.UnlockRange(kNewcomer, 1);
}

// Opened for each look: so a file server gives what others have written. Not read as one: in between lies the
// market's lock.
Result LockFile::ReadFrom(const platform::Path& path, MarketLockFile& content) {
    constexpr size_t kRows = offsetof(MarketLockFile, rows);
    const common::MutableBytes bytes = common::MutableRecordBytes(content);
    platform::File present;
    Result result = present.Open(path, platform::Access::kReadWrite);
    // A program of before has made a shorter one.
    if (!Failed(result) && present.GetLength() < std::ssize(bytes))
        result = present.SetLength(std::ssize(bytes));
    if (!Failed(result)) result = present.ReadAt(0, bytes.first(sizeof(content.beat)));
    if (!Failed(result)) result = present.ReadAt(kRows, bytes.subspan(kRows));
    return result == platform::kAccessDenied ? platform::kWouldBlock : result;
}

Result LockFile::AskRow(int row) const { return file_.AskRange(LockOfRow(row), 1); }

}  // namespace transcoder
