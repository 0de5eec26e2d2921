#include "terminal/core/tables/ex_rights.h"

#include "terminal/core/base/paths.h"
#include "terminal/core/base/record_file.h"

namespace terminal {
namespace {

using common::WeightRecord;

constexpr int64_t kMostRecords = 76;

bool ChangesPrice(const ExRightsEvent& event) {
    const WeightRecord& record = event.record;
    return event.factor != 0 || record.bonusShares != 0 || record.rightsShares != 0 ||
           record.rightsPrice != 0 || record.dividend != 0 || record.capitalisationShares > 0;
}

}  // namespace

std::vector<ExRightsEvent> ReadExRightsRecords(const QuoteTables& tables, StockRef stock,
                                               ExRightsFilter filter) {
    const auto file = RecordFile::Open(stock.market, tables.QuoteOf(stock).code, HistoryFile::kExRights);
    if (!file) return {};
    const auto records = file->ReadLastRecords<WeightRecord>(kMostRecords);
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
