#include "terminal/core/tables/ex_rights.h"

#include "terminal/core/base/paths.h"
#include "terminal/core/base/record_file.h"

namespace terminal {
namespace {

using common::WeightRecord;

constexpr int64_t kMostRecords = 76;

std::vector<WeightRecord> ReadLastRecords(const std::string& path) {
    constexpr int64_t kRecordBytes = sizeof(WeightRecord);
    const auto file = RecordFile::Open(path);
    if (!file) return {};
    const int64_t older = std::max<int64_t>(file->Length() / kRecordBytes - kMostRecords, 0);
    return file->ReadAllRecords<WeightRecord>(older * kRecordBytes);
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
