// What follows from a security's quote and its side data. A figure that can't be had is 0.
#pragma once

#include <span>

#include "terminal/core/base/session.h"
#include "terminal/core/tables/quote_tables.h"
#include "terminal/core/tables/trends.h"

namespace terminal {

// Whether its best bid is also its best ask, as during an auction.
bool IsQuoteMarked(const QuoteTables& tables, StockRef stock);
// Of the exchange-traded funds, whose trends are kept as those of indexes.
bool IsIndexLikeKind(StockRef stock);
// Whether Level-2 data is shown for it.
bool IsMarketActive(const Session& session, const QuoteTables& tables, StockRef stock);

// Of a day, in shares, over the last one to five days.
double AverageVolume(const QuoteSlot& slot, int days);
// In hundredths: today's volume of a minute against that of the days that the user set.
int32_t VolumeRatio(const QuoteTables& tables, const common::UserConfig& config, StockRef stock);
// The same at a position of a day of so many minutes, with the volume that the trend has there. Without a
// trend it is the factor for a volume.
double VolumeRatioAt(const QuoteTables& tables, const common::UserConfig& config, StockRef stock,
                     std::span<const TrendRecord> trend, int minutes, int position);

// The part of the tradable shares that was traded in the days that the user set; 1 is all.
double TurnoverRatio(const QuoteTables& tables, const common::UserConfig& config, StockRef stock);
// In hundredths.
int32_t PriceEarningsRatio(const QuoteTables& tables, StockRef stock);

enum class BookSide { kBid, kAsk };
// Of the five levels, in lots; a hundred times as much in Hong Kong.
int64_t TotalOrderVolume(const QuoteTables& tables, StockRef stock, BookSide side);

}  // namespace terminal
