// The steps by which a quote is merged into what is known of its security. The market and the holders of the
// Level-2 sources put them together, each in its own way and on its own thread: all they touch is handed in.
#pragma once

#include <cstdint>
#include <string_view>

#include "transcoder/market/source/markets.h"
#include "transcoder/market/source/snapshot_record.h"

namespace transcoder {

// Brings the prices to the unit of their security: sources may have another one. Where either is unknown they
// stay as they are.
void RescaleQuotePrices(int32_t priceUnit, QuoteRecord& quote);

// Shenzhen's totals of whole boards, which come as securities.
inline bool IsBoardTotal(int market, std::string_view code) {
    return market == kShenzhen && code.starts_with("395");
}

// What feeds count the volume of a stock in: of those totals as of an index.
inline int FeedUnit(int market, std::string_view code) { return IsBoardTotal(market, code) ? kIndexUnit : 1; }
// What makes a source's amount that of the market, where an index counts hundreds: Hong Kong's feed does so
// already.
inline int AmountUnit(int market, int category) { return category || market == kHongKong ? 1 : kIndexUnit; }

// Previous close and limits of these codes are settled once a day, not by quotes.
bool IsSettledDaily(const L2SnapshotRecord& stock);

// Whether a Shanghai quote has no price although the security has traded: it says nothing then.
bool LacksPrice(const QuoteRecord& quote, const L2SnapshotRecord& stock);

// In Shanghai and Shenzhen the open stands in for a missing previous close, and one yuan where none is known.
void TakePrevClose(const QuoteRecord& quote, uint32_t oneYuan, L2SnapshotRecord& stock);
void TakePrices(const QuoteRecord& quote, L2SnapshotRecord& stock);
// Weighted prices, totals of the book, number of trades and ratios.
void TakeTotals(const QuoteRecord& quote, L2SnapshotRecord& stock);
// Whether a volume of the day is lower than another one. After a restart the one known is that of the files,
// which round the large ones.
bool IsLowerVolume(double volume, double other);
// Volume and amount of the day. False when the quote's volume is lower than the one known: its book is old.
bool TakeVolume(const QuoteRecord& quote, L2SnapshotRecord& stock);
// So many of the levels, volumes in lots, and the reference value that belongs to them.
void TakeBook(const QuoteRecord& quote, int lot, int levels, L2SnapshotRecord& stock);

// All of that for a source that has ten levels. False for a quote that says nothing, or is older.
bool MergeQuote(QuoteRecord quote, int lot, L2SnapshotRecord& stock);

// Whose missing previous close is taken from the day's own prices.
enum class PrevCloseFill { kOnlyHongKong, kEverywhere };
void FillMissingPrices(PrevCloseFill fill, L2SnapshotRecord& stock);

// What the update added to the stored record's volume, as terminals see it, and to an index's amount. False
// without a trade, as the exchange's closing price may come: then the latest one stays.
bool TakeLatestTrade(const L2SnapshotRecord& stored, L2SnapshotRecord& stock);
// Before the first trading minute equal best prices are those of the opening call, not of a trade.
bool IsOpeningCall(const L2SnapshotRecord& stock);
// Leaves of an update only its two best levels.
void ReduceToBook(const L2SnapshotRecord& stored, L2SnapshotRecord& stock);

// The share of a trade that counts as bought, 0, 1 or a half: by its price against the middle of the best
// prices, which may be rounded down to a whole price.
enum class Middle { kExact, kRoundedDown };
double BoughtShare(uint32_t price, uint32_t bid, uint32_t ask, Middle middle);
// Splits the latest volume into bought and sold by its BoughtShare.
void AddSideVolume(uint32_t bid, uint32_t ask, Middle middle, L2SnapshotRecord& stock);

}  // namespace transcoder
