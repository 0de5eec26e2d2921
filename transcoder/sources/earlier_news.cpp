#include "transcoder/sources/earlier_news.h"

#include <algorithm>

#include "common/text.h"
#include "platform/clock.h"
#include "platform/disk_answers.h"
#include "transcoder/announce/message_writer.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/market/announcements.h"
#include "transcoder/market/day/holidays.h"
#include "transcoder/market/files/dated_backups.h"
#include "transcoder/market/market_data.h"

namespace transcoder {

namespace {

using common::MessageIndexItem;

int DateOfBackup(const std::string& path) { return common::ParseInt(platform::FileNamePart(path)); }

int64_t TimeOf(const MessageIndexItem& item) {
    return common::SecondsOf(
        common::CalendarTimeOf(static_cast<int>(item.date), static_cast<int>(item.time)));
}

// The backup of the latest day before this one, or nothing.
std::string FindBackup(const std::string& marketFolder, int today) {
    const std::vector<std::string> all =
        OutdatedBackups(marketFolder + "\\????????.DAT", Backups::kFolders, 0);
    const auto found =
        std::ranges::find_if(all, [today](const std::string& path) { return DateOfBackup(path) < today; });
    return found == all.end() ? "" : *found;
}

EarlierNews FindEarlierNews(MarketHost& host, int market, const std::string& marketFolder) {
    const CMarketData& data = *host.GetMarket(market);
    const common::CalendarTime now = platform::WallTime();
    const auto endOf = [&](int date) {
        return common::SecondsOf(common::CalendarTimeOf(date, data.endTime * 100));
    };
    const std::string backup = FindBackup(marketFolder, now.Date8());
    const int date = backup.empty() ? 0 : DateOfBackup(backup);
    // Then the latest days may have been told elsewhere.
    const bool isSpare = ReadIntegerSetting(kSettingsFile, kMainSection, "MDXMODE", 0) != 0;
    if (backup.empty() || isSpare || !data.settings.ENABLE_DAY) {
        const int latest = GetPrevTradingDay(host.settings.DATA, market, now).Date8();
        if (date < latest) return {.since = endOf(latest)};
    }
    // Another program's list doesn't tell what was told here.
    if (!OwnsChannels(market)) return {.since = endOf(date)};

    EarlierNews news{.until = endOf(date)};
    bool isWhole = true;
    for (int kind = 0; kind < std::ssize(news.texts); ++kind) {
        std::vector<MessageIndexItem> items;
        std::string texts;
        isWhole &= !Failed(ReadChannel(backup, market * kChannelsPerMarket + kind, items, texts));
        for (const MessageIndexItem& item : items) {
            news.texts[kind].insert(std::hash<std::string_view>()(TextOf(item, texts)));
            news.until = std::max(news.until, TimeOf(item));
        }
    }
    // Some of that day may have come late.
    news.since = isWhole ? common::SecondsOf(common::CalendarTimeOf(date)) : news.until;
    return news;
}

}  // namespace

bool EarlierNews::HasTold(int kind, const std::string& text, int64_t fileSeconds) const {
    return fileSeconds <= until && texts[kind].contains(std::hash<std::string_view>()(text));
}

std::optional<EarlierNews> ReadEarlierNews(MarketHost& host, int market) {
    const std::string folder = RealtimeFolderOf(host.settings, market);
    return platform::AskServer(folder + "\\", [&] { return FindEarlierNews(host, market, folder); });
}

}  // namespace transcoder
