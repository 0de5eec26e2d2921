#include "terminal/core/tables/ex_rights.h"

#include "platform/files.h"
#include "terminal/core/base/paths.h"

namespace terminal {
namespace {

using common::WeightRecord;

constexpr int64_t kMostRecords = 76;

std::vector<WeightRecord> ReadLastRecords(const std::string& path) {
    constexpr int64_t kRecordBytes = sizeof(WeightRecord);
    platform::File file;
    if (platform::Failed(file.Open(path, platform::Access::kRead))) return {};
    const int64_t whole = std::max<int64_t>(file.GetLength(), 0) / kRecordBytes;
    std::vector<WeightRecord> records(std::min(whole, kMostRecords));
    const int64_t offset = (whole - std::ssize(records)) * kRecordBytes;
    if (platform::Failed(file.ReadAt(offset, common::MutableArrayBytes(records)))) return {};
    return records;
}

bool ChangesPrice(const ExRightsEvent& event) {
    const WeightRecord& record = event.record;
    return event.factor != 0 || record.bonusShares != 0 || record.rightsShares != 0 ||
           record.rightsPrice != 0 || record.dividend != 0 || record.capitalisationShares > 0;
}

}  // namespace

std::vector<ExRightsEvent> ReadExRightsRecords(const QuoteTables& tables, StockRef stock,
                                               ExRightsFilter filter) {
    const std::vector<WeightRecord> records = ReadLastRecords(
        BuildHistoryFilePath(stock.market, tables.QuoteOf(stock).code, HistoryFile::kExRights));
    std::vector<ExRightsEvent> events;
    for (const WeightRecord& record : records) {
        const ExRightsEvent event{common::PackedToDate(record.date),
                                  stock.market == kHongKong ? record.split : 0, record};
        const bool isEffective = (&record == records.data() || ChangesPrice(event)) &&
                                 event.date <= tables.Market(stock.market).date;
        if (isEffective || filter == ExRightsFilter::kAll) events.push_back(event);
    }
    return events;
}

}  // namespace terminal
