#include "transcoder/market/day/realtime_files.h"

#include "common/calendar.h"
#include "common/text.h"
#include "platform/clock.h"
#include "platform/disk_answers.h"
#include "platform/notices.h"
#include "transcoder/base/close_file.h"
#include "transcoder/base/failure_text.h"
#include "transcoder/base/log.h"

namespace transcoder {

namespace {

constexpr int kFailuresBeforeReopening = 100;
// The number under which is reported what a server refuses only when a file is flushed or closed.
constexpr int kLateWrite = 0;

struct FileKind {
    const char* name;
    const char* handle;
    // In the warning of a slow write; files without such a word are not timed.
    const char* slowWord;
    bool shanghaiAndShenzhen;
    bool hongKong;
    // It is moved away with the other files of an unsound day.
    bool isSetAside;
};

static_assert(kRealtimeFileCount <= FileFlusher::kMostFiles);

constexpr FileKind kFiles[kRealtimeFileCount] = {
    {common::kInfoFileName, "hInfo", "RUKINFO", true, true, true},
    {common::kNowFileName, "hReal", "RUKNOW", true, true, true},
    {common::kNowExtraFileName, "hRealEx", "RUKNOWEX", true, true, true},
    {common::kBrokerFileName, "hRukBok", nullptr, false, true, true},
    {"ruknowe2", "hHkVbAddtion", nullptr, false, true, true},
    {common::kTrendFileName, "hHis", "RUKHIS", true, true, true},
    {"rukvbs", "hHisVbs", nullptr, true, false, true},
    {"rukhisn2", "hHisEx", "RUKHISEX", true, true, true},
    {"rukhisn3", "hStkEx", "RUKHISEX", true, true, true},
    {common::TickFileName(common::kShanghai), "hTick", "RUKTRAN", true, true, true},
    {common::kAlertFileName, "hShortWarn", nullptr, true, true, false},
    {"rukJqpj", "hJqpj", nullptr, true, true, false},
};

const FileKind& KindOf(RealtimeFile file) { return kFiles[static_cast<size_t>(file)]; }

std::string RealtimePathOf(const EngineSettings& settings, int market, std::string_view name) {
    return settings.DATA + "\\" + common::MarketFilePath(common::kRealtimeTree, market, name);
}

}  // namespace

std::string RealtimeRootOf(const EngineSettings& settings) {
    return settings.DATA + "\\" + common::kRealtimeTree;
}

std::string RealtimeFolderOf(const EngineSettings& settings, int market) {
    return settings.DATA + "\\" + common::MarketFolder(common::kRealtimeTree, market);
}

Result ReadDateOfFiles(const EngineSettings& settings, int market, int& date) {
    const std::string path = RealtimePathOf(settings, market, KindOf(RealtimeFile::kInfo).name);
    MFile info;
    int32_t read = 0;
    Result result = info.Open(path, kFileRead | kFileShared);
    if (!Failed(result)) result = info.ReadAt(0, &read, sizeof(read));
    date = Failed(result) ? 0 : read;
    return result;
}

int ReadDateOfFiles(const EngineSettings& settings, int market) {
    int date = 0;
    ReadDateOfFiles(settings, market, date);
    return date;
}

void RealtimeFiles::WatchReads(bool isOn) {
    failuresBefore_.reset();
    if (isOn) failuresBefore_ = platform::CountServerFailures();
}

bool RealtimeFiles::AreOurs() {
    if (failuresBefore_ && platform::CountServerFailures() != *failuresBefore_) return false;
    const FileOwner owner = owner_ ? owner_() : FileOwner::kUs;
    if (owner != FileOwner::kOther) return owner == FileOwner::kUs;
    for (int i = 0; i < kRealtimeFileCount; ++i) Close(static_cast<RealtimeFile>(i));
    return false;
}

bool RealtimeFiles::Has(RealtimeFile file) const {
    return market_ == kHongKong ? KindOf(file).hongKong : KindOf(file).shanghaiAndShenzhen;
}

std::string RealtimeFiles::Folder() const { return RealtimeFolderOf(host_.settings, market_); }

std::string RealtimeFiles::PathOf(std::string_view name) const {
    return RealtimePathOf(host_.settings, market_, name);
}

std::string RealtimeFiles::PathOf(RealtimeFile file) const {
    return PathOf(file == RealtimeFile::kTick ? common::TickFileName(market_) : KindOf(file).name);
}

std::vector<std::string> RealtimeFiles::PathsToSetAside() const {
    std::vector<std::string> paths = {PathOf(kHkQuoteFileName)};
    for (int i = kRealtimeFileCount - 1; i >= 0; --i)
        if (kFiles[i].isSetAside) paths.push_back(PathOf(static_cast<RealtimeFile>(i)));
    return paths;
}

Result RealtimeFiles::Open(RealtimeFile file, Missing missing) {
    Close(file);
    const std::string path = PathOf(file);
    const bool create = missing == Missing::kIsCreated && !MFile::Exists(path);
    if (create) MFile::CreateDirTree(Folder());
    const Result result =
        create ? FileOf(file).Create(path) : FileOf(file).Open(path, kFileRead | kFileWrite | kFileShared);
    isOpen_[static_cast<size_t>(file)] = !Failed(result);
    Follow(file);
    return result;
}

void RealtimeFiles::ReOpen(RealtimeFile file) {
    FileOf(file).ReOpen();
    Follow(file);
}

void RealtimeFiles::Follow(RealtimeFile file) {
    platform::File another;
    if (FileOf(file).GetServer() == platform::File::Server::kNfs) {
        // Keeps nobody out. But a server that gives up the locks of a machine that it can't reach refuses
        // what still comes by their handles: a write that was on its way would hit what another transcoder
        // has written. The whole file, since the client sends more for one that is locked in part.
        FileOf(file).Lock(0, 0);
        another.Open(PathOf(file), platform::Access::kRead);
    }
    flusher_.Follow(static_cast<int>(file), std::move(another));
}

void RealtimeFiles::FlushToShare() {
    for (MFile& file : files_)
        if (file.GetServer() == platform::File::Server::kSmb) file.Flush();
}

// On the flusher's thread too.
void RealtimeFiles::TakeLateFailure(RealtimeFile file, Result failure) {
    hasFailed_[static_cast<size_t>(file)] = true;
    TellFailure(kLateWrite, PathOf(file), failure);
}

bool RealtimeFiles::OpenLogged(RealtimeFile file) {
    if (FileOf(file).IsOpen()) return true;
    const Missing missing = file == RealtimeFile::kAverages ? Missing::kIsCreated : Missing::kIsFailure;
    if (!Failed(Open(file, missing))) return true;
    isOpen_[static_cast<size_t>(file)] = true;
    if (file == RealtimeFile::kTick)
        WriteLogFormat(kLogWarning, "Open Market[%d] hTick failed", market_);
    else
        WriteLogFormat(kLogWarning, "Open %s Failure", PathOf(file).c_str());
    return false;
}

bool RealtimeFiles::OpenRealtimeFiles() {
    bool allOpen = true;
    for (int i = 0; i < kRealtimeFileCount; ++i) {
        const auto file = static_cast<RealtimeFile>(i);
        if (Has(file) && !OpenLogged(file)) allOpen = false;
    }
    return allOpen;
}

void RealtimeFiles::Close(RealtimeFile file) {
    if (!IsOpen(file)) return;
    isOpen_[static_cast<size_t>(file)] = false;
    flusher_.Follow(static_cast<int>(file), {});
    const Result result = FileOf(file).Close();
    if (!Failed(result)) return;
    WriteLogFormat(kLogError, "Market[%d] Close %s error", market_, KindOf(file).handle);
    TakeLateFailure(file, result);
}

void RealtimeFiles::CloseRealtimeFiles() {
    for (int i = 0; i < kRealtimeFileCount; ++i) Close(static_cast<RealtimeFile>(i));
    WriteLogFormat(kLogSystem, "[%s]市场关闭实时数据文件完成", NamesOf(market_).name);
}

bool RealtimeFiles::OpenTrendAndTickFiles() {
    const bool hasTrend = !Failed(Open(RealtimeFile::kTrend, Missing::kIsFailure));
    return !Failed(Open(RealtimeFile::kTick, Missing::kIsFailure)) && hasTrend;
}

void RealtimeFiles::CloseTrendAndTickFiles() {
    Close(RealtimeFile::kTrend);
    Close(RealtimeFile::kTick);
}

bool RealtimeFiles::Write(RealtimeFile file, int64_t offset, common::Bytes record, int writeKind) {
    if (!IsOpen(file)) return false;
    if (record.empty()) return true;
    if (!AreOurs()) {
        hasFailed_[static_cast<size_t>(file)] = true;
        return false;
    }
    MFile& target = FileOf(file);
    if (!target.IsOpen()) ReOpen(file);
    const Result result = target.WriteAt(offset, record.data(), record.size());
    if (Failed(result)) {
        hasFailed_[static_cast<size_t>(file)] = true;
        ReOpen(file);
    }
    CheckWriteTime(file);
    const bool isWritten =
        CheckWholeWrite(writeKind, Failed(result) ? PathOf(file) : "", result, record.size());
    // It may have taken so long that the quote is no longer ours to send.
    return AreOurs() && isWritten;
}

Result RealtimeFiles::ReadAt(RealtimeFile file, int64_t offset, common::MutableBytes record) {
    return FileOf(file).ReadAt(offset, record.data(), record.size());
}

bool RealtimeFiles::SetLength(RealtimeFile file, int64_t length) {
    if (!AreOurs()) return false;
    const Result result = FileOf(file).SetLength(length);
    if (!Failed(result)) return true;
    WriteLogFormat(kLogWarning, "[%s]市场不能设置文件长度[%s], 失败代码[%s]", NamesOf(market_).name,
                   PathOf(file).c_str(), NumberAndWords(result).c_str());
    return false;
}

void RealtimeFiles::Discard(RealtimeFile file) {
    if (!AreOurs()) return;
    Close(file);
    const std::string path = PathOf(file);
    // Its space is freed when the last handle is closed.
    platform::File old;
    old.Open(path, platform::Access::kRead);
    MFile::Delete(path);
    if (old.IsOpen() && MCloseFile::AddHandle({old.Handle(), MCloseHandleRecord::kFile}) >= 0) old.Release();
}

void RealtimeFiles::CheckWriteTime(RealtimeFile file) {
    const uint32_t millis = FileOf(file).GetLastWriteTime();
    // A negative setting is a very long time.
    const uint32_t limit = static_cast<uint32_t>(host_.settings.MaxWriteTimeOut) * 1000;
    if (!KindOf(file).slowWord || millis <= limit) return;
    platform::Beep(1000, 500);
    WriteLogFormat(kLogWarning, "[%s]市场写%s文件耗时为[%d]", NamesOf(market_).name, KindOf(file).slowWord,
                   static_cast<int>(millis));
}

bool RealtimeFiles::CheckWholeWrite(int writeKind, const std::string& path, Result result, size_t size) {
    CheckWriteResult(writeKind, path, Failed(result) ? result : static_cast<Result>(size));
    return !Failed(result);
}

void RealtimeFiles::CheckWriteResult(int writeKind, const std::string& path, Result result) {
    TrafficStats& stats = host_.state.g_TrafficStats;
    ++stats.fileWrites;
    if (result > 0) {
        stats.bytesWritten += result;
        return;
    }
    ++stats.fileWriteErrors;
    ++writeFailures_;
    platform::Beep(1000, 500);
    TellFailure(writeKind, path, result);
    const uint64_t now = platform::PacedMillis();
    if (writeFailures_ <= kFailuresBeforeReopening || now < reopeningDueAt_) return;
    reopeningDueAt_ = now + common::kMinuteMillis;
    WriteLogFormat(kLogWarning, "[%s]市场写文件发生[%d]次,重新打开所有文件", NamesOf(market_).name,
                   writeFailures_);
    writeFailures_ = 0;
    CloseRealtimeFiles();
    OpenRealtimeFiles();
}

void RealtimeFiles::TellFailure(int writeKind, const std::string& path, Result failure) {
    std::unique_lock hold(untoldLock_);
    const uint64_t now = platform::PacedMillis();
    const auto [place, isFirst] = untold_.try_emplace(path);
    Failures& untold = place->second;
    ++untold.count;
    if (!isFirst && now - untold.toldAt < common::kMinuteMillis) return;
    untold.toldAt = now;
    const int count = std::exchange(untold.count, 0);
    hold.unlock();
    const std::string times = count > 1 ? common::Format(", 共[%d]次", count) : "";
    WriteLogFormat(kLogWarning, "[%s]市场写文件[%s]失败, 写文件类型[%d], 失败代码[%s]%s",
                   NamesOf(market_).name, path.c_str(), writeKind, NumberAndWords(failure).c_str(),
                   times.c_str());
}

}  // namespace transcoder
