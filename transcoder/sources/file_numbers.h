// The decimal numbers of the exchanges' files as a quote record holds them. What is negative or no number is
// 0.
#pragma once

#include <cmath>
#include <cstdint>

#include "common/volume.h"
#include "transcoder/market/source/quote_record.h"

namespace transcoder {

constexpr int kFilePriceUnit = 1000;
constexpr int kFileLevelCount = 5;

// Rounded.
inline uint32_t PriceOf(double yuan, int unit = kFilePriceUnit) {
    return common::WholeUnits((yuan + 0.5 / unit) * unit);
}

inline double QuantityOf(double number) { return number > 0 && std::isfinite(number) ? number : 0; }

inline PriceLevel LevelOf(double yuan, double volume) { return {PriceOf(yuan), QuantityOf(volume)}; }

// In yuan.
struct DayPrices {
    double prevClose = 0;
    double open = 0;
    double high = 0;
    double low = 0;
    double last = 0;
};

inline void SetPrices(const DayPrices& prices, QuoteRecord& quote) {
    quote.prevClose = PriceOf(prices.prevClose, quote.priceUnit);
    quote.open = PriceOf(prices.open, quote.priceUnit);
    quote.high = PriceOf(prices.high, quote.priceUnit);
    quote.low = PriceOf(prices.low, quote.priceUnit);
    quote.last = PriceOf(prices.last, quote.priceUnit);
}

// Taken off an index, which has four decimals, the third one is cut. People see two: rounded to three first,
// some would come out too high.
constexpr double kIndexRounding = 0.49 / kFilePriceUnit;

inline void SetIndexPrices(const DayPrices& prices, QuoteRecord& quote) {
    SetPrices({prices.prevClose - kIndexRounding, prices.open - kIndexRounding, prices.high - kIndexRounding,
               prices.low - kIndexRounding, prices.last - kIndexRounding},
              quote);
}

}  // namespace transcoder
