#include "terminal/core/tables/past_days.h"

#include <set>

#include "common/datatree/trend_file.h"
#include "terminal/core/base/fields.h"

namespace terminal {
namespace {

std::string RealtimeFolder(int market) { return DataPath("REALTIME\\") + MarketDirectory(market); }

std::string BackupPath(int market, int32_t date, const char* name) {
    return RealtimeFolder(market) + common::Format("%08d.DAT\\%s", date, name) + MarketExtension(market);
}

std::optional<int> TrendCountOn(int market, int32_t date) {
    const auto info = ReadInfoFile(BackupPath(market, date, "RUKINFO"));
    if (!info) return {};
    return int{info->trendCount};
}

BackupDates ListDates(const std::string& pattern, int32_t today) {
    constexpr int32_t kEarliestDate = 20000101;
    constexpr size_t kDateLength = 8;
    std::vector<platform::FolderEntry> entries;
    ListSharedFolder(pattern, entries);
    std::set<int32_t, std::greater<>> found;
    for (const platform::FolderEntry& entry : entries) {
        const int32_t date = common::ParseInt(entry.name.substr(0, kDateLength));
        if (date >= kEarliestDate && date < today) found.insert(date);
    }
    BackupDates dates{};
    std::copy_n(found.begin(), std::min(found.size(), dates.size()), dates.begin());
    return dates;
}

}  // namespace

BackupDates ListBackupDates(const QuoteTables& tables, int market) {
    BackupDates dates = ListDates(RealtimeFolder(market) + "*.DAT", tables.Market(market).date);
    if (market != kHongKong) return dates;
    for (int32_t& date : dates)
        if (date != 0 && TrendCountOn(market, date) != tables.Market(market).trendCount) date = 0;
    return dates;
}

BackupDates ListNewsDates(const QuoteTables& tables) {
    const int market = tables.IsEnabled(kShanghai) ? kShanghai : kShenzhen;
    return ListDates(DataPath("NEWS\\*.TXT"), tables.Market(market).date);
}

std::optional<PastDayInfo> ReadPastDayInfo(const QuoteTables& tables, const SideData& side, StockRef stock,
                                           int dayNumber) {
    const std::string& code = tables.QuoteOf(stock).code;
    if (code.empty() || dayNumber < 1 || dayNumber > std::ssize(BackupDates())) return {};
    const int32_t date = side.backupDates[stock.market][dayNumber - 1];
    const auto file = date != 0 ? RecordFile::Open(BackupPath(stock.market, date, "RUKNOW")) : std::nullopt;
    if (!file) return {};

    const auto records = file->ReadAllRecords<common::NowRecord>();
    const auto found = std::ranges::find_if(
        records, [&](const common::NowRecord& record) { return CodeIn(record.code) == code; });
    if (found == records.end()) return {};
    return PastDayInfo{date, static_cast<int>(found - records.begin()),
                       static_cast<int32_t>(found->prevClose), static_cast<int32_t>(found->high),
                       static_cast<int32_t>(found->low)};
}

std::optional<PastDay> ReadPastDayTrend(const QuoteTables& tables, const SideData& side, StockRef stock,
                                        int dayNumber) {
    const auto info = ReadPastDayInfo(tables, side, stock, dayNumber);
    if (!info) return {};
    const auto file = RecordFile::Open(BackupPath(stock.market, info->date, "RUKHIS"));
    if (!file) return {};

    // The series were shorter before the repos began to trade longer.
    common::RealtimeLayout layout = LayoutOf(tables, stock.market);
    layout.trendCount = TrendCountOn(stock.market, info->date).value_or(layout.trendCount);
    const bool isFuture = stock.market == kFutures;
    const size_t recordSize = isFuture ? common::kFuturesTrendSize : sizeof(common::TrendRecord);
    const int64_t offset = isFuture ? int64_t{info->position} * layout.trendCount * common::kFuturesTrendSize
                                    : layout.BackupTrends(info->position);
    Trend trend = ReadSeries(*file, offset, layout.trendCount, recordSize, stock);
    trend.resize(tables.Category(stock).trendCount);
    return PastDay{*info, std::move(trend)};
}

}  // namespace terminal
