#include "transcoder/sources/listed_securities.h"

#include <algorithm>
#include <cctype>
#include <string>

#include "common/datatree/file_names.h"
#include "common/datatree/name_table.h"
#include "common/datatree/now_record.h"
#include "platform/files.h"
#include "transcoder/market/day/realtime_files.h"
#include "transcoder/market/market_data.h"
#include "transcoder/sources/short_name.h"

namespace transcoder {

std::shared_ptr<const CategoryTable> CategoriesOf(MarketHost& host, int market) {
    const CMarketData* const data = host.GetMarket(market);
    return data ? data->GetKindTable() : nullptr;
}

std::string_view CodeOfField(std::string_view field) {
    const std::string_view code = TrimTrailingSpaces(common::FieldText(field.substr(0, 6)));
    const bool isCode = std::ranges::all_of(code, [](char one) { return one < 0x80 && std::isalnum(one); });
    return isCode ? code : std::string_view();
}

QuoteRecord ListSecurity(const CategoryTable& categories, int category, std::string_view code,
                         std::string_view name) {
    QuoteRecord record{};
    record.market = static_cast<uint8_t>(categories.market);
    record.category = static_cast<uint8_t>(category);
    record.classCode = kNeverQuoted;
    code.copy(record.code, sizeof(record.code) - 1);
    FixShortName(name, record);
    // Where the market puts a security whose category it lacks.
    if (category >= categories.count) category = std::min(kOtherCategory, categories.count - 1);
    record.priceUnit = categories.kinds[category].priceUnit;
    record.unitSize = static_cast<uint16_t>(categories.TradingUnit(category));
    return record;
}

std::vector<QuoteRecord> ReadNameTable(const EngineSettings& settings, const CategoryTable& categories,
                                       std::initializer_list<const char*> names) {
    std::string latest, content;
    int64_t modified = 0;
    for (const char* name : names) {
        const std::string path = HistoryPathOf(settings, categories.market, name);
        platform::FileInfo info;
        if (Failed(platform::GetFileInfo(path, info)) || info.modified < modified) continue;
        modified = info.modified;
        latest = path;
    }
    if (latest.empty() || Failed(platform::ReadFile(latest, content))) return {};
    if (content.size() / sizeof(common::NameRecord) > kMaximumStocks) return {};

    std::vector<QuoteRecord> records;
    for (common::ByteReader reader(common::BytesOf(content)); reader.Left() >= sizeof(common::NameRecord);) {
        const auto entry = reader.Read<common::NameRecord>();
        const int category = common::CategoryOfKind(entry.kind);
        const std::string_view code = CodeOfField(entry.code);
        if (entry.kind != common::KindByte(categories.market, category) || code.empty()) return {};
        records.push_back(ListSecurity(categories, category, code, {entry.name, sizeof(entry.name)}));
    }
    return records;
}

std::map<std::string, uint32_t, std::less<>> ReadClosesBefore(const EngineSettings& settings, int market,
                                                              int date) {
    std::map<std::string, uint32_t, std::less<>> closes;
    std::string content;
    platform::ReadFile(
        settings.DATA + "\\" + common::MarketFilePath(common::kRealtimeTree, market, common::kNowFileName),
        content);
    const bool isBefore = ReadDateOfFiles(settings, market) < date;
    for (common::ByteReader reader(common::BytesOf(content)); reader.Left() >= sizeof(common::NowRecord);) {
        const auto now = reader.Read<common::NowRecord>();
        closes[std::string(CodeOfField(now.code))] = isBefore && now.last != 0 ? now.last : now.prevClose;
    }
    return closes;
}

void PublishStockCount(MarketHost& host, int market, int count) {
    std::atomic<int>& needed = host.state.stocksNeeded[market];
    for (int known = needed; known < count;)
        if (needed.compare_exchange_weak(known, count)) return;
}

}  // namespace transcoder
