#include "transcoder/app/engine/lock_file.h"

#include "platform/clock.h"

namespace transcoder {

using common::MarketLockRow;
using common::MarketLockRows;

namespace {

constexpr int64_t kNewcomer = platform::kBehindAllData;

constexpr int64_t LockOfRow(int row) { return kNewcomer + 1 + row; }

}  // namespace

Result LockFile::Open(const std::string& path) {
    if (file_.IsOpen() && !Failed(AskPlace())) return common::kSuccess;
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
Result LockFile::AskPlace() const {
    platform::File present;
    platform::FileInfo ours, theirs;
    const Result result = file_.GetInfo(ours);
    if (Failed(result) || Failed(present.Open(path_, platform::Access::kRead)) ||
        Failed(present.GetInfo(theirs)))
        return result;
    return ours.inode == theirs.inode ? common::kSuccess : platform::kWouldBlock;
}

Result LockFile::LockMarket() {
    const Result result = file_.LockRange(common::kMarketLockHolder, 1);
    return Failed(result) ? result : AskPlace();
}

Result LockFile::AskTaker(const MarketLockRow& row) const {
    MarketLockRow taker;
    const Result result = file_.ReadAt(common::kMarketLockTaker, common::MutableRecordBytes(taker));
    if (Failed(result)) return result;
    const bool isSame = taker.customerNumber == row.customerNumber && taker.runStamp == row.runStamp;
    return isSame ? common::kSuccess : platform::kWouldBlock;
}

// Moved away first: a file server keeps the name of a deleted file while somebody has it open.
Result LockFile::Replace() {
    const std::string path = path_.Text();
    const platform::Path old = path + '.' + std::to_string(platform::WallMillis());
    Result result = platform::RenameFile(path_, old);
    if (Failed(result)) return result;
    platform::DeleteFile(old);
    Close();
    result = Open(path);
    return Failed(result) ? result : LockMarket();
}

Result LockFile::Write(const MarketLockRow& row) { return row_ < 0 ? FindRow(row) : WriteAndLock(row_, row); }

// One at a time.
Result LockFile::FindRow(const MarketLockRow& row) {
    const Result result = file_.LockRange(kNewcomer, 1);
    if (Failed(result)) return result == platform::kWouldBlock ? common::kSuccess : result;
    for (int i = 0; row_ < 0 && i < std::ssize(MarketLockRows()); ++i)
        if (!Failed(AskRow(i)) && !Failed(WriteAndLock(i, row))) row_ = i;
    return file_.UnlockRange(kNewcomer, 1);
}

// In this order: nobody reads what a dead one has left there, and a file server gets what is written before
// it is asked for a lock.
Result LockFile::WriteAndLock(int number, const MarketLockRow& row) {
    const Result result =
        file_.WriteAt(common::kMarketLockRows + number * sizeof(row), common::RecordBytes(row));
    return Failed(result) ? result : file_.LockRange(LockOfRow(number), 1);
}

// Opened for each look: so a file server gives what others have written.
Result LockFile::ReadFrom(const platform::Path& path, MarketLockRows& rows) {
    platform::File present;
    Result result = present.Open(path, platform::Access::kReadWrite);
    constexpr int64_t kLength = common::kMarketLockTaker + sizeof(MarketLockRow);
    // It is new, or of a program of before.
    if (!Failed(result) && present.GetLength() < kLength) result = present.SetLength(kLength);
    if (!Failed(result)) result = present.ReadAt(common::kMarketLockRows, common::MutableRecordBytes(rows));
    return result == platform::kAccessDenied ? platform::kWouldBlock : result;
}

Result LockFile::AskRow(int row) const { return file_.AskRange(LockOfRow(row), 1); }

}  // namespace transcoder
