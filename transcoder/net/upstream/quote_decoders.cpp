#include "transcoder/net/upstream/quote_decoders.h"

#include <algorithm>
#include <span>

#include "common/wire/upstream_records.h"
#include "transcoder/base/log.h"
#include "transcoder/net/upstream/level2_details.h"
#include "transcoder/net/upstream/take_record.h"

namespace transcoder {
namespace {

using enum common::UpstreamFunction;

enum class Subject { kAny, kIndex, kStock };
enum class Push { kNone, kQuiet, kShown };

// What becomes of the records of a message.
struct Rule {
    // The securities that the records may be of.
    Subject subject = Subject::kAny;
    // What is logged for a record of any other security, which then ends the message. Without a text the
    // record is skipped.
    const char* warning = nullptr;
    // Whether a Level-2 client's terminals get the quote, and whether the operator sees it.
    Push push = Push::kNone;
    // Whether a login has asked for the records. All others come by themselves, as pushes.
    bool isAsked = false;
};

constexpr Rule kIndexes1{Subject::kIndex, "处理Level1指数数据异常"};
constexpr Rule kIndexes2{Subject::kIndex, "处理Level2指数数据异常"};
constexpr Rule kStocks1{Subject::kStock, "处理Level1实时数据异常"};
constexpr Rule kStocks2{Subject::kStock, "处理Level2实时数据异常", Push::kShown};
constexpr Rule kStockTable2{kStocks2.subject, kStocks2.warning, kStocks2.push, true};
constexpr Rule kClosePrices{Subject::kAny, "处理收盘价数据发生错误", Push::kQuiet};
constexpr Rule kPrefixTable{Subject::kAny, "处理Level2前缀数据异常"};
constexpr Rule kAuctions{.push = Push::kQuiet};
constexpr Rule kMarks{};

bool IsMeant(Subject subject, const QuoteRecord& quote) {
    return subject == Subject::kAny || (subject == Subject::kIndex) == (quote.category == 0);
}

void PushQuote(const UpstreamTables& tables, const Rule& rule, int position, const QuoteRecord& quote) {
    if (!tables.level2 || rule.push == Push::kNone) return;
    if (Level2Slot* const slot = tables.level2->Slot(position)) slot->snapshot.Update(quote, rule.isAsked);
    if (rule.isAsked) tables.level2->TakeBestPrices(position, quote);
    if (rule.push == Push::kShown)
        tables.host.SetMarketQuote(kDriverStateText, quote.Code(), quote.Name(), "L2快照数据到");
}

template <class Record>
bool Apply(const UpstreamTables& tables, const Rule& rule, const Record& record) {
    bool isMeant = false;
    QuoteRecord updated;
    tables.quotes.Update(record.security, [&](QuoteRecord& quote) {
        isMeant = IsMeant(rule.subject, quote);
        if (!isMeant) return 0;
        updated = quote;
        TakeRecord(record, updated);
        if (!IsPossibleVolume(updated.volume, quote)) {
            updated = quote;
            return 0;
        }
        quote = updated;
        return kDriverMark;
    });
    if (isMeant) PushQuote(tables, rule, record.security, updated);
    if (isMeant || !rule.warning) return true;
    WriteLogFormat(kLogWarning, "%s,商品序号[%d],总商品数[%d]", rule.warning, record.security,
                   tables.quotes.Count());
    return false;
}

template <class Record, const Rule& kRule>
bool TakeBlock(const UpstreamTables& tables, common::Bytes data) {
    common::FieldReader block(data);
    for (Record record{}; block.Read(record);)
        if (!Apply(tables, kRule, record)) return false;
    return true;
}

// What is no whole record at the end doesn't count.
template <class Record, const Rule& kRule>
bool TakeRecords(const UpstreamTables& tables, common::Bytes data) {
    for (common::ByteReader reader(data); reader.Left() >= sizeof(Record);)
        if (!Apply(tables, kRule, reader.Read<Record>())) return false;
    return true;
}

template <auto kTake>
bool TakeDetails(const UpstreamTables& tables, common::Bytes data) {
    kTake(tables, data);
    return true;
}

constexpr bool kHasPages = true;

constexpr QuoteDecoder kLevel1Decoders[] = {
    {kSnapshotPushL1, TakeBlock<common::UpstreamSnapshotL1, kStocks1>},
    {kSnapshotsL1, TakeBlock<common::UpstreamSnapshotL1, kStocks1>},
    {kStocksL1, TakeBlock<common::UpstreamSnapshotL1, kStocks1>, kHasPages},
    {kIndexPushL1, TakeBlock<common::UpstreamIndexL1, kIndexes1>},
    {kIndexesL1, TakeBlock<common::UpstreamIndexL1, kIndexes1>},
    {kStatusPush, TakeRecords<common::UpstreamStatus, kMarks>},
    {kClosePricePush, TakeBlock<common::UpstreamClosePrice, kClosePrices>}};

constexpr QuoteDecoder kLevel2Decoders[] = {
    {kTickPush, TakeDetails<TakeTicks>},
    {kOrderQueuePush, TakeDetails<TakeOrderQueues>},
    {kSnapshotPushL2, TakeBlock<common::UpstreamSnapshotL2, kStocks2>},
    {kSnapshotsL2, TakeBlock<common::UpstreamSnapshotL2, kStockTable2>},
    {kStocksL2, TakeRecords<common::UpstreamStockL2, kStockTable2>, kHasPages},
    {kIndexPushL2, TakeBlock<common::UpstreamIndexL2, kIndexes2>},
    {kIndexesL2, TakeBlock<common::UpstreamIndexL2, kIndexes2>},
    {kTradeRankingPush, TakeDetails<TakeTradeRankings>},
    {kCancelRankingPush, TakeDetails<TakeCancelRankings>},
    {kCancelSumPush, TakeDetails<TakeCancelSums>},
    {kSinglePricePush, TakeBlock<common::UpstreamSinglePrice, kAuctions>},
    {kPrefixes, TakeRecords<common::UpstreamPrefix, kPrefixTable>, kHasPages},
    {kPrefixPush, TakeBlock<common::UpstreamPrefixText, kMarks>},
    {kClosePricePush, TakeBlock<common::UpstreamClosePrice, kClosePrices>}};

}  // namespace

const QuoteDecoder* FindQuoteDecoder(common::UpstreamFunction function, bool isLevel2) {
    const std::span<const QuoteDecoder> decoders =
        isLevel2 ? std::span<const QuoteDecoder>(kLevel2Decoders) : kLevel1Decoders;
    const auto found = std::ranges::find(decoders, function, &QuoteDecoder::function);
    return found == decoders.end() ? nullptr : &*found;
}

}  // namespace transcoder
