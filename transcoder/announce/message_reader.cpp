#include "transcoder/announce/message_reader.h"

#include <algorithm>

#include "common/datatree/markets.h"
#include "common/text.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/base/log.h"

namespace transcoder {

using common::MessageIndexItem;

namespace {

constexpr size_t kShortestFolder = 3;
constexpr int kPauseMillis = 100;
constexpr int kPassesPerInterval = 100;
// HHMMSS. Most announcements come before the trading begins.
constexpr int kQuickScansUntil = 92900;

// What the watchdog shows of the thread.
enum Progress {
    kBeforePass = 100000,
    kBeforeScan = 100002,
    kReading = 100003,
    kHasRead = 100005,
    kAfterPass = 100006,
};

// One for the threads of both markets.
std::atomic<bool> AnnouncementRunFlag = false;

std::string ReadServiceFolder(int market) {
    if (market != common::kShanghai && market != common::kShenzhen) return {};
    return ReadSetting(".\\NETDRV.INI", "path", market == common::kShanghai ? "JWZX_SHPATH" : "JWZX_SZPATH");
}

int ReadScanInterval() { return ReadIntegerSetting(kSettingsFile, kMainSection, "ScanIntervalMin", 5); }

}  // namespace

int64_t CountMessageItems(MFile& index) {
    common::MessageIndexHeader header;
    if (Failed(index.ReadAt(0, &header, sizeof(header))) || !header.HasMagic()) return 0;
    return common::MessageItemCount(index.GetLength());
}

TZvMsg5::TZvMsg5(int market)
    : market_(market), folder_(ReadServiceFolder(market)), scanInterval_(ReadScanInterval()) {
    if (!IsValid()) WriteLog(kLogSystem, "Tessiro公告未打开");
}

bool TZvMsg5::IsValid() const { return folder_.size() >= kShortestFolder; }

bool TZvMsg5::Start(int number) {
    if (!IsValid()) return false;
    // The last one may still run, or have ended with the other market's.
    thread_.Stop();
    AnnouncementRunFlag = true;
    isScanned_ = false;
    if (Failed(thread_.Start(common::Format("TZvMsg5%d", number), [this] { ThreadProc(); }))) return false;
    WriteLogFormat(kLogSystem, "TZvMsg5%d 启动", market_);
    return true;
}

bool TZvMsg5::Stop() {
    // A market without a service, such as Hong Kong on a half day, closes without the others' threads.
    if (IsValid()) AnnouncementRunFlag = false;
    thread_.Stop();
    WriteLogFormat(kLogSystem, "TZvMsg5%d stop", market_);
    return true;
}

void TZvMsg5::ClearLog() {
    {
        const std::scoped_lock hold(lock_);
        items_.clear();
        itemCount_ = 0;
    }
    copiedCount_ = takenCount_ = 0;
    processed_.clear();
    isScanned_ = false;
    WriteLogFormat(kLogSystem, "TZvMsg5%d 清除日志", market_);
}

std::vector<MessageIndexItem> TZvMsg5::GetBuffer() {
    const std::scoped_lock hold(lock_);
    copiedCount_ = itemCount_;
    return items_;
}

bool TZvMsg5::HasNew() const {
    const std::scoped_lock hold(lock_);
    return itemCount_ != takenCount_;
}

bool TZvMsg5::MarkProcessed(std::string_view title) {
    return processed_.insert(common::ToLower(title)).second;
}

void TZvMsg5::ThreadProc() {
    while (AnnouncementRunFlag && !platform::StopRequested()) {
        thread_.CheckPoint();
        thread_.SetExtraData(kBeforePass);
        Step();
        thread_.SetExtraData(kAfterPass);
        MThread::Sleep(kPauseMillis);
    }
    WriteLogFormat(kLogSystem, "TZvMsg5%d处理线程退出", market_);
}

TZvMsg5::Pass TZvMsg5::Step() {
    if (!IsValid()) return Pass::kInvalid;
    // Set before the scan, so that a ClearLog during it gets one of its own.
    if (!isScanned_.exchange(true)) {
        thread_.SetExtraData(kBeforeScan);
        ScanIndex();
        return Pass::kScanned;
    }
    MThread::Sleep(kPauseMillis);
    const int interval = MDateTime::Now().GetTime6() <= kQuickScansUntil ? 1 : scanInterval_;
    if (++passes_ / kPassesPerInterval >= interval) {
        isScanned_ = false;
        passes_ = 0;
    }
    return Pass::kWaited;
}

void TZvMsg5::ScanIndex() {
    ReadIndexFile(folder_ + (market_ == common::kShanghai ? "\\shmsg1.idx" : "\\szmsg1.idx"));
}

void TZvMsg5::ReadIndexFile(const std::string& path) {
    thread_.SetExtraData(kReading);
    MFile index;
    if (Failed(index.Open(path, kFileRead | kFileShared))) return;
    const int64_t count = CountMessageItems(index);
    if (count == 0) return;
    std::vector<MessageIndexItem> items(std::min<int64_t>(count, common::kMaximumMessages));
    const int64_t offset = common::MessageItemOffset(count - std::ssize(items));
    if (Failed(index.ReadAt(offset, items.data(), items.size() * sizeof(MessageIndexItem)))) return;

    const std::scoped_lock hold(lock_);
    items_.swap(items);
    itemCount_ = count;
    thread_.SetExtraData(kHasRead);
}

}  // namespace transcoder
