/*
 * Puts share counts and listing dates from the market's "base" table into the day's snapshots. One
 * pass over the table hands each record to TakeRecord, which finds the security by its code and
 * passes over codes the day does not have. A listing date equal to the clock's date also clears
 * the limits in the security's extra record, which is then written out at once.
 */
#include "transcoder/market/reference/financial_data.h"

#include "transcoder/base/dbf_table.h"
#include "transcoder/base/failure_text.h"
#include "transcoder/base/log.h"

namespace transcoder {

namespace {

// The table has to stand on the record to take; the caller's loop moves it on with Next().
void TakeRecord(MarketContext& context, RealtimeWriter& writer, const MMemoryDbfFile& table) {
    MarketDay& day = *context.day;
    char code[16];
    if (Failed(table.GetFieldData("STOCK_CODE", code, sizeof(code)))) return;
    const int position = day.FindStock(common::FieldText({code, sizeof(code)}));
    if (position < 0) return;

    const int listingDate = table.GetFieldInt("START_DATE");
    day.ChangeSnapshot(position, [&](L2SnapshotRecord& stock) {
        stock.totalShares = static_cast<float>(table.GetFieldDouble("ZGB"));
        // The category has to be in the snapshot by now, as it chooses the column: with AG 20 and
        // BG 10 a B share gets 10, any other security 20.
        stock.floatShares =
            static_cast<float>(table.GetFieldDouble(stock.category == common::kBShares ? "BG" : "AG"));
        stock.listingDate = static_cast<uint32_t>(listingDate);
    });
    if (listingDate != context.clock.Date()) return;
    day.extras[position].limitUp = 0;
    day.extras[position].limitDown = 0;
    writer.WriteExtraRecord(position);
}

}  // namespace

void LoadFinancialData(MarketContext& context, RealtimeWriter& writer) {
    if (context.market == kHongKong) return;
    WriteLogFormat(kLogSystem, "[%s]市场读取财务数据", context.names.name);
    const std::string path = context.HistoryTablePath("base");
    MMemoryDbfFile table;
    if (const Result result = table.Open(path); Failed(result)) {
        WriteLogFormat(kLogError, "Open [%s] error, reason [%s]", path.c_str(),
                       NumberAndWords(result).c_str());
        return;
    }
    // Step may end the pass early, and the records not reached then leave their securities as they
    // were.
    for (int i = 0; i < table.GetRecordCount() && context.pacing.Step(i); ++i, table.Next())
        TakeRecord(context, writer, table);
}

}  // namespace transcoder
