#include "transcoder/sources/side_files.h"

#include <algorithm>

#include "common/calendar.h"
#include "transcoder/base/log.h"

namespace transcoder {

namespace {

constexpr int kRestMillis = 1000;
// In a day that is played fast a busy machine needs more than the minute.
constexpr int64_t kLeastPatienceMillis = 2000;

}  // namespace

void SideFiles::Start(const std::string& threadName) {
    thread_.Start(threadName, [this] { Run(); });
}

void SideFiles::Begin(int date) {
    files_ = std::make_shared<Files>();
    if (std::exchange(date_, date) != date) dueAt_ = 0;
}

void SideFiles::Add(const std::string& path, Read read) {
    if (!path.empty()) files_->all.push_back(std::make_unique<File>(path, std::move(read)));
}

bool SideFiles::Look() {
    if (thread_.IsEmpty()) {
        ReadAll(files_);
        return true;
    }
    if (!files_->areRead.exchange(false)) {
        TellHung();
        return false;
    }
    if (dueAt_ == 0 || !reading_.Get()) {
        dueAt_ = platform::TickMillis() +
                 std::max(platform::RealMillis(common::kMinuteMillis), kLeastPatienceMillis);
        hasToldHung_ = false;
    }
    answered_.Reset();
    wanted_.Publish(files_);
    asked_.Set();
    return true;
}

void SideFiles::TellHung() {
    const std::shared_ptr<const std::string> path = reading_.Get();
    if (!path || platform::TickMillis() < dueAt_ || std::exchange(hasToldHung_, true)) return;
    WriteLogFormat(kLogError, "[%s库]文件[%s]没有响应,不再等待", market_, path->c_str());
}

bool SideFiles::StoreNew(const QuoteTable& quotes) {
    bool isFirst = false;
    for (const std::unique_ptr<File>& file : files_->all) {
        std::shared_ptr<const Store> latest = file->latest.Get();
        if (!latest || (latest == file->stored && quotes.Count() == file->securities)) continue;
        (*latest)();
        isFirst |= !file->stored;
        file->stored = std::move(latest);
        file->securities = quotes.Count();
    }
    return isFirst;
}

void SideFiles::Run() {
    while (!platform::StopRequested()) {
        thread_.CheckPoint();
        if (asked_.Wait(kRestMillis) == platform::WaitResult::kSignalled) ReadAll(wanted_.Get());
    }
}

void SideFiles::ReadAll(const std::shared_ptr<Files>& files) {
    for (const std::unique_ptr<File>& file : files->all) {
        thread_.CheckPoint();
        reading_.Publish({files, &file->path});
        if (Store store = file->read()) file->latest.Publish(std::make_shared<const Store>(std::move(store)));
        // After a hang there may be another table.
        if (const auto wanted = wanted_.Get(); platform::StopRequested() || (wanted && wanted != files))
            break;
    }
    reading_.Publish(nullptr);
    files->areRead = true;
    answered_.Set();
}

}  // namespace transcoder
