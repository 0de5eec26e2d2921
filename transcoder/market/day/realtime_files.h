// The realtime files of a market: one open file of each kind through the trading day, so that the quote road
// rewrites single records in place. Every write is timed and counted; after more than 100 failures all files
// are closed and opened again. On a full disk that, and a line in the log, comes once a minute. Used by the
// market's thread.
#pragma once

#include <array>
#include <atomic>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "common/bytes.h"
#include "transcoder/base/file.h"
#include "transcoder/market/day/file_flusher.h"
#include "transcoder/market/source/host.h"
#include "transcoder/market/source/market_names.h"

namespace transcoder {

enum class RealtimeFile {
    kInfo,
    kNow,
    kNowExtra,
    kBrokers,
    kHkStatic,
    kTrend,
    kVolume,
    kIndexBars,
    kStockBars,
    kTick,
    kAlerts,
    kAverages,
};
constexpr int kRealtimeFileCount = 12;
// What Hong Kong has besides, made at the opening and not kept open.
constexpr char kHkQuoteFileName[] = "ruknowe3";

// "<data root>\sysdata\realtime", and the market's folder in it.
std::string RealtimeRootOf(const EngineSettings& settings);
std::string RealtimeFolderOf(const EngineSettings& settings, int market);
// What the market's "rukinfo" begins with, however the rest is: YYYYMMDD. 0 when it can't be read.
Result ReadDateOfFiles(const EngineSettings& settings, int market, int& date);
int ReadDateOfFiles(const EngineSettings& settings, int market);

// Of a market's files.
enum class FileOwner { kUs, kUnknown, kOther };

class RealtimeFiles {
public:
    RealtimeFiles(MarketHost& host, int market) : host_(host), market_(market) {}

    // Tells whose the market is. Without it, it is ours.
    void SetOwner(std::function<FileOwner()> owner) { owner_ = std::move(owner); }
    // Asked before each change, also by those who write the market's history: a call may have taken so long
    // that another transcoder works on the files. Then they are closed here. While the file server doesn't
    // tell, a write fails, as it mostly would.
    bool AreOurs();
    // While the files of a day that goes on are read: from the first call on that their server fails, what
    // was read may be wrong, and nothing is changed.
    void WatchReads(bool isOn);

    // Whether the market keeps such a file.
    bool Has(RealtimeFile file) const;
    // "<data root>\sysdata\realtime\<directory>", and the path of a file in it with the market's extension.
    std::string Folder() const;
    std::string PathOf(std::string_view name) const;
    std::string PathOf(RealtimeFile file) const;
    // The files that an unsound day takes with it, whether there are such or not. The last one has its date.
    std::vector<std::string> PathsToSetAside() const;
    // The ticks that the market's Level-2 source keeps over a restart.
    std::string ContractPath() const { return Folder() + "\\contract.dat"; }

    enum class Missing { kIsFailure, kIsCreated };
    // Opens it for reading and writing; missing folders of a file to be created are created too.
    Result Open(RealtimeFile file, Missing missing);
    void Close(RealtimeFile file);
    // From its opening to its closing, also while a failed write keeps it from being used.
    bool IsOpen(RealtimeFile file) const { return isOpen_[static_cast<size_t>(file)]; }
    // The set, as after failures. A file that can't be opened is logged and tried again at its next write.
    bool OpenRealtimeFiles();
    void CloseRealtimeFiles();
    // Brings a new day's files to a Samba or Windows server, which asks for what is written later when
    // somebody opens them. Should this machine be cut off before, a spare would find none of the day. An NFS
    // server gets all within a second.
    void FlushToShare();
    // For the history writers while the set is closed.
    bool OpenTrendAndTickFiles();
    void CloseTrendAndTickFiles();

    // Writes the record whole and reports the write under its number. False when it isn't in the file; the
    // file is then reopened for the next try. A file that isn't open takes nothing and reports nothing.
    bool Write(RealtimeFile file, int64_t offset, common::Bytes record, int writeKind);
    // Whether a write to the file has failed since its failure was last taken: then the file lacks something.
    bool HasFailure(RealtimeFile file) const { return hasFailed_[static_cast<size_t>(file)]; }
    bool TakeFailure(RealtimeFile file) { return hasFailed_[static_cast<size_t>(file)].exchange(false); }
    // The whole record or a failure.
    Result ReadAt(RealtimeFile file, int64_t offset, common::MutableBytes record);
    bool Read(RealtimeFile file, int64_t offset, common::MutableBytes record) {
        return !Failed(ReadAt(file, offset, record));
    }
    // Or a failure.
    int64_t GetLength(RealtimeFile file) const { return FileOf(file).GetLength(); }
    // False when it failed, which is logged.
    bool SetLength(RealtimeFile file, int64_t length);

    // Deletes the file. What the system does then for a large one doesn't hold up the market.
    void Discard(RealtimeFile file);

    // For files that their writers open themselves; the log names a failed one by its path. The result is the
    // bytes written, or a failure.
    void CheckWriteResult(int writeKind, const std::string& path, Result result);
    // The same for a write of so many bytes that is whole or fails. False when it failed.
    bool CheckWholeWrite(int writeKind, const std::string& path, Result result, size_t size);

private:
    MFile& FileOf(RealtimeFile file) { return files_[static_cast<size_t>(file)]; }
    const MFile& FileOf(RealtimeFile file) const { return files_[static_cast<size_t>(file)]; }
    bool OpenLogged(RealtimeFile file);
    void ReOpen(RealtimeFile file);
    void Follow(RealtimeFile file);
    void TakeLateFailure(RealtimeFile file, Result failure);
    void CheckWriteTime(RealtimeFile file);
    void TellFailure(int writeKind, const std::string& path, Result failure);

    MarketHost& host_;
    const int market_;
    std::function<FileOwner()> owner_;
    // The server's failures until then, while reads are watched.
    std::optional<uint32_t> failuresBefore_;
    std::array<MFile, kRealtimeFileCount> files_;
    std::array<bool, kRealtimeFileCount> isOpen_{};
    std::array<std::atomic<bool>, kRealtimeFileCount> hasFailed_{};
    int writeFailures_ = 0;
    uint64_t reopeningDueAt_ = 0;
    // Since they were last logged.
    struct Failures {
        uint64_t toldAt = 0;
        int count = 0;
    };
    // Of each file, or of a folder of them. The flusher's thread comes here too.
    std::map<std::string, Failures> untold_;
    std::mutex untoldLock_;
    FileFlusher flusher_{
        [this](int file, Result failure) { TakeLateFailure(static_cast<RealtimeFile>(file), failure); }};
};

}  // namespace transcoder
