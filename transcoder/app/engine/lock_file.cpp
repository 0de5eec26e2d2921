#include "transcoder/app/engine/lock_file.h"

#include <utility>

#include "platform/clock.h"

namespace transcoder {

using common::MarketLockRow;
using common::MarketLockTable;

namespace {

constexpr int64_t kNewcomer = platform::kBehindAllData;
constexpr int64_t kReaders = kNewcomer + 100;

constexpr int64_t LockOfRow(int row) { return kNewcomer + 1 + row; }

}  // namespace

Result LockFile::Open(const std::string& path) {
    if (file_.IsOpen()) return common::kSuccess;
    path_ = path;
    Result result = OpenOrMake();
    if (result == platform::kAccessDenied) {
        result = SetAside();
        if (!Failed(result)) result = OpenOrMake();
    }
    // It is new, or of a program of before.
    constexpr int64_t kLength = common::kMarketLockRows + int64_t{sizeof(MarketLockTable)};
    if (!Failed(result) && file_.GetLength() < kLength) result = file_.SetLength(kLength);
    if (Failed(result)) Close();
    return result;
}

Result LockFile::OpenAnew(const std::string& path) {
    LockFile present;
    const Result result = present.Open(path);
    if (Failed(result)) return result;
    // First, for a file server may take the locks of both.
    Close();
    *this = std::move(present);
    return result;
}

Result LockFile::OpenOrMake() {
    Result result = file_.Open(path_, platform::Access::kReadWrite);
    if (result == platform::kNotFound) {
        MakeFolder();
        result = file_.Create(path_);
    }
    // Another transcoder was quicker.
    return result == platform::kExists ? file_.Open(path_, platform::Access::kReadWrite) : result;
}

// Somebody may have deleted it while the market was closed. For the lock alone no whole tree is made: without
// "sysdata" it isn't mounted.
void LockFile::MakeFolder() const {
    const std::string_view folder = platform::FolderPart(path_.Text());
    const std::string_view realtime = platform::FolderPart(folder.substr(0, folder.size() - 1));
    platform::CreateFolder(std::string(realtime));
    platform::CreateFolder(std::string(folder));
}

// Another account has made it, as that of somebody who once started the program by hand. One that still has
// the market keeps it.
Result LockFile::SetAside() const {
    platform::File foreign;
    Result result = foreign.Open(path_, platform::Access::kRead);
    if (!Failed(result)) result = foreign.AskRange(common::kMarketLockHolder, 1);
    if (Failed(result)) return result;
    // Moved away first: a file server keeps the name of a deleted file while somebody has it open.
    const platform::Path old = path_.Text() + '.' + std::to_string(platform::WallMillis());
    result = platform::RenameFile(path_, old);
    if (!Failed(result)) platform::DeleteFile(old);
    return result;
}

void LockFile::Close() {
    file_.Close();
    hasMarket_ = false;
    row_ = -1;
}

Result LockFile::LockMarket() {
    if (hasMarket_) return common::kSuccess;
    const Result result = file_.LockRange(common::kMarketLockHolder, 1);
    hasMarket_ = !Failed(result);
    return result;
}

void LockFile::UnlockMarket() {
    if (std::exchange(hasMarket_, false)) file_.UnlockRange(common::kMarketLockHolder, 1);
}

Result LockFile::GetPast(const MarketLockRow& row) {
    const MarketLockRow hung = table_.taker;
    Result result = file_.LockRange(kNewcomer, 1);
    if (Failed(result)) return result;
    result = Read();
    if (!Failed(result)) result = table_.taker.IsOfRun(hung) ? NoteTaker(row) : Result{platform::kWouldBlock};
    file_.UnlockRange(kNewcomer, 1);
    return result;
}

Result LockFile::NoteTaker(const MarketLockRow& row) { return WriteThrough(common::kMarketLockTaker, row); }

Result LockFile::Write(const MarketLockRow& row) {
    return row_ < 0 ? FindRow(row) : WriteThrough(common::kMarketLockRows + row_ * int64_t{sizeof(row)}, row);
}

// Other machines see it once the file server has it.
Result LockFile::WriteThrough(int64_t offset, const MarketLockRow& row) {
    const Result result = file_.WriteAt(offset, common::RecordBytes(row));
    const bool isShared = file_.GetServer() != platform::File::Server::kNone;
    return Failed(result) || !isShared ? result : file_.Flush();
}

// One at a time. The row is written before it is locked: nobody reads what a dead one has left there.
Result LockFile::FindRow(const MarketLockRow& row) {
    Result result = file_.LockRange(kNewcomer, 1);
    if (Failed(result)) return result == platform::kWouldBlock ? common::kSuccess : result;
    for (int i = 0; row_ < 0 && i < std::ssize(table_.rows); ++i) {
        const Result asked = AskRow(i);
        if (asked != platform::kWouldBlock) result = asked;
        if (Failed(asked)) continue;
        row_ = i;
        result = Write(row);
        if (!Failed(result)) result = file_.LockRange(LockOfRow(i), 1);
        if (Failed(result)) row_ = -1;
    }
    file_.UnlockRange(kNewcomer, 1);
    return result;
}

// By a handle that only reads: for some file servers two that write are one, and to close it takes the locks
// of both.
Result LockFile::ReadPresent() {
    platform::File present;
    platform::FileInfo ours, theirs;
    Result result = present.Open(path_, platform::Access::kRead);
    isGone_ = result == platform::kNotFound;
    if (isGone_) return common::kSuccess;
    if (!Failed(result)) result = ReadTable(present, table_);
    if (!Failed(result)) result = present.GetInfo(theirs);
    isInPlace_ = !Failed(result) && !Failed(file_.GetInfo(ours)) && ours.inode == theirs.inode;
    return result;
}

Result LockFile::Read() {
    table_ = {};
    isInPlace_ = false;
    return readResult_ = ReadPresent();
}

// Without the lock the system may give what it has kept.
Result LockFile::ReadTable(platform::File& file, MarketLockTable& table) {
    file.ShareRange(kReaders, 1);
    return file.ReadAt(common::kMarketLockRows, common::MutableRecordBytes(table));
}

Result LockFile::AskRow(int row) const { return file_.AskRange(LockOfRow(row), 1); }

}  // namespace transcoder
