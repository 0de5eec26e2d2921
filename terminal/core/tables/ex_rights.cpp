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
    std::vector<ExRightsEvent> events;
    for (const WeightRecord& record : file->ReadLastRecords<WeightRecord>(kMostRecords))
        events.push_back(
            {common::PackedToDate(record.date), stock.market == kHongKong ? record.split : 0, record});
    return filter == ExRightsFilter::kAll ? events
                                          : EffectiveEvents(events, tables.Market(stock.market).date);
}

std::vector<ExRightsEvent> EffectiveEvents(std::span<const ExRightsEvent> all, int32_t tradingDate) {
    std::vector<ExRightsEvent> effective;
    for (const ExRightsEvent& event : all)
        if (event.date <= tradingDate && (&event == all.data() || ChangesPrice(event)))
            effective.push_back(event);
    return effective;
}

}  // namespace terminal
