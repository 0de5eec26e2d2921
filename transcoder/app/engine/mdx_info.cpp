#include "transcoder/app/engine/mdx_info.h"

#include <utility>

#include "common/datatree/mdx_info.h"
#include "common/datatree/operation_file.h"
#include "common/packed_date.h"
#include "common/wire/lan_scrambler.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/threads.h"
#include "transcoder/base/failure_text.h"
#include "transcoder/base/log.h"
#include "transcoder/market/day/realtime_files.h"

namespace transcoder {

namespace {

constexpr uint16_t kLowestPort = 0x4000;
constexpr uint16_t kHighestPort = 0x4FFF;

constexpr int kAttempts = 10;
constexpr int kRetryMillis = 200;
constexpr int kPauseMillis = 10000;

int TradingDateOf(const MarketHost& host) {
    if (const int64_t seconds = host.state.tradingClock; seconds != 0)
        return common::TimeOfSeconds(seconds).Date8();
    const int date = ReadDateOfFiles(host.settings, kShanghai);
    uint16_t year, month, day;
    return common::SplitDate(date, year, month, day) ? date : platform::WallTime().Date8();
}

std::string PathOf(const MarketHost& host) { return host.settings.DATA + "\\" + common::kMdxInfoPath; }

// The verb is that of the log line. A stop request ends the attempts.
template <class Action>
Result KeepTrying(const MarketHost& host, const char* verb, Action action) {
    const std::string path = PathOf(host);
    Result result = action(path);
    for (int made = 1; Failed(result) && made < kAttempts && platform::Sleep(kRetryMillis); ++made)
        result = action(path);
    if (Failed(result))
        WriteLogFormat(kLogError, "%s文件[%s]失败,错误代码[%s]", verb, path.c_str(),
                       NumberAndWords(result).c_str());
    return result;
}

}  // namespace

uint16_t GetBroadcastPort() {
    MFile file;
    uint16_t port = 0;
    const bool isRead =
        !Failed(file.Open(common::kOperationFile, kFileRead | kFileShared)) &&
        !Failed(file.ReadAt(offsetof(common::OperationFile, broadcastPort), &port, sizeof(port)));
    return isRead && port >= kLowestPort && port <= kHighestPort ? port : common::kDefaultBroadcastPort;
}

bool MdxInfoFile::Exists() const { return platform::Exists(PathOf(host_)); }

bool MdxInfoFile::Delete() {
    const std::scoped_lock hold(lock_);
    bool wasThere = true;
    KeepTrying(host_, "删除", [&](const std::string& path) {
        const Result result = platform::DeleteFile(path);
        wasThere = result != platform::kNotFound;
        return wasThere ? result : common::kSuccess;
    });
    Owe();
    return wasThere;
}

void MdxInfoFile::Write() {
    std::unique_lock hold(lock_);
    const Result result = KeepTrying(host_, "写", [this](const std::string& path) { return Replace(path); });
    Settle(result, std::move(hold));
}

void MdxInfoFile::Owe() {
    const uint64_t now = platform::PacedMillis();
    patienceEndsAt_ = now + kPatienceMinutes * common::kMinuteMillis;
    dueAt_ = now;
}

bool MdxInfoFile::IsDue(bool areFilesReady) const {
    const uint64_t now = platform::PacedMillis();
    return now >= dueAt_ && (areFilesReady || now >= patienceEndsAt_);
}

void MdxInfoFile::WriteOwed() {
    std::unique_lock hold(lock_);
    // Another market's thread may have done so.
    if (platform::PacedMillis() < dueAt_) return;
    const auto replace = [this](const std::string& path) { return Replace(path); };
    const Result result = hasFailed_ ? replace(PathOf(host_)) : KeepTrying(host_, "写", replace);
    Settle(result, std::move(hold));
}

Result MdxInfoFile::Replace(const std::string& path) const {
    const common::MdxInfo info{.date = TradingDateOf(host_), .broadcastPort = port_};
    return platform::ReplaceFile(path, common::RecordText(info));
}

void MdxInfoFile::Settle(Result result, std::unique_lock<std::mutex> hold) {
    const bool hadFailed = std::exchange(hasFailed_, Failed(result));
    dueAt_ = hasFailed_ ? platform::PacedMillis() + kPauseMillis : kNotOwed;
    hold.unlock();
    if (Failed(result))
        host_.ShowStatusText("mdxinfo.dat写入失败,终端不能启动");
    else if (hadFailed)
        host_.ShowStatusText("mdxinfo.dat已写入,终端可以启动");
}

}  // namespace transcoder
