#include "transcoder/market/day/side_files.h"

#include <algorithm>
#include <utility>

#include "common/calendar.h"
#include "platform/clock.h"
#include "transcoder/base/log.h"
#include "transcoder/market/source/market_names.h"

namespace transcoder {

namespace {

// In a day that is played fast a busy machine needs more than the minute.
constexpr int64_t kLeastMillis = 2000;

}  // namespace

int64_t SideFiles::OpeningMillis() {
    return std::max(platform::RealMillis(common::kMinuteMillis), kLeastMillis);
}

SideFiles::~SideFiles() {
    for (const auto& reader : readers_) reader->thread.RequestStop();
}

void SideFiles::Begin(int date) {
    const bool isSameDay = std::exchange(date_, date) == date;
    for (const auto& reader : readers_) {
        reader->before = isSameDay ? reader->file.Get() : nullptr;
        reader->file.Publish(nullptr);
    }
}

void SideFiles::Add(const std::string& name, const std::string& path, Read read) {
    if (path.empty()) return;
    Reader& reader = ReaderOf(name);
    const auto file = std::make_shared<File>(path, std::move(read));
    if (reader.before && reader.before->path == path) file->latest.Publish(reader.before->latest.Get());
    reader.file.Publish(file);
}

SideFiles::Reader& SideFiles::ReaderOf(const std::string& name) {
    const auto known = std::ranges::find(readers_, name, [](const auto& reader) { return reader->name; });
    if (known != readers_.end()) return **known;
    Reader& reader = *readers_.emplace_back(std::make_unique<Reader>(name));
    reader.thread.Start(name, [this, &reader] { Run(reader); });
    return reader;
}

void SideFiles::Look() {
    for (const auto& reader : readers_) {
        if (!reader->file || reader->file->isAsked.exchange(true)) continue;
        reader->file->askedAt = platform::TickMillis();
        reader->asked.Set();
    }
}

void SideFiles::Await(int64_t millis, const std::function<bool()>& goesOn) {
    // The ticks of a test's clock may stand still.
    int64_t left = std::max(millis, kLeastMillis);
    while (left > 0 && IsAwaited(millis) && !platform::StopRequested() && (!goesOn || goesOn()))
        if (answered_.Wait(kMomentMillis) == platform::WaitResult::kTimeout) left -= kMomentMillis;
}

bool SideFiles::IsAwaited(int64_t millis) const {
    const uint64_t now = platform::TickMillis();
    return std::ranges::any_of(readers_, [&](const auto& reader) {
        return reader->file && reader->file->isAsked && reader->hungOn != date_ &&
               now < reader->file->askedAt + millis;
    });
}

void SideFiles::TellHung() {
    const uint64_t now = platform::TickMillis();
    for (const auto& reader : readers_)
        if (reader->file && reader->file->isAsked && now >= reader->file->askedAt + OpeningMillis() &&
            reader->hungOn.exchange(date_) != date_)
            WriteLogFormat(kLogError, "[%s库]文件[%s]没有响应,不再等待", NamesOf(market_).name,
                           reader->file->path.c_str());
}

SideFiles::News SideFiles::StoreNew(int securities) {
    TellHung();
    News news = News::kNone;
    for (const auto& reader : readers_) {
        if (!reader->file) continue;
        File& file = *reader->file;
        std::shared_ptr<const Store> latest = file.latest.Get();
        if (!latest || (latest == file.stored && securities == file.securities)) continue;
        (*latest)();
        news = std::max(news, file.stored ? News::kMore : News::kFirst);
        file.stored = std::move(latest);
        file.securities = securities;
    }
    return news;
}

void SideFiles::Run(Reader& reader) {
    while (!platform::StopRequested()) {
        if (reader.asked.Wait(platform::kForever) != platform::WaitResult::kSignalled) continue;
        // After a hang this is another day's.
        const std::shared_ptr<File> file = reader.file.Get();
        if (!file) continue;
        if (Store store = file->read()) file->latest.Publish(std::make_shared<const Store>(std::move(store)));
        if (reader.hungOn.exchange(0) != 0)
            WriteLogFormat(kLogSystem, "[%s库]文件[%s]恢复响应", NamesOf(market_).name, file->path.c_str());
        file->isAsked = false;
        answered_.Set();
    }
}

}  // namespace transcoder
