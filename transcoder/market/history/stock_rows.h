// Reads the day's series of single stocks from a realtime file that holds one row of all stocks for each
// minute. It takes a band of neighbours at a time, so that a walk in the order of positions reads little.
#pragma once

#include <algorithm>
#include <vector>

#include "transcoder/market/history/closed_market.h"

namespace transcoder {

template <class Record>
class StockRows {
public:
    using OffsetOf = int64_t (common::RealtimeLayout::*)(int stock, int trend) const;

    // The file is open while this is used.
    StockRows(const ClosedMarket& market, RealtimeFile file, OffsetOf offsetOf)
        : market_(market), file_(file), offsetOf_(offsetOf) {}

    // Zero where the file lacks it.
    Record At(int stock, int trend) {
        if (stock < first_ || stock >= first_ + width_) ReadBand(stock);
        return band_[static_cast<size_t>(trend) * width_ + (stock - first_)];
    }

private:
    static constexpr int kBandWidth = 256;

    void ReadBand(int first) {
        const common::RealtimeLayout& layout = market_.layout;
        first_ = first;
        width_ = std::min(kBandWidth, layout.stockCount - first);
        band_.assign(static_cast<size_t>(layout.trendCount) * width_, Record{});
        for (int trend = 0; trend < layout.trendCount; ++trend)
            market_.files.Read(
                file_, (layout.*offsetOf_)(first, trend),
                common::MutableBytesOf(&band_[static_cast<size_t>(trend) * width_], width_ * sizeof(Record)));
    }

    const ClosedMarket& market_;
    const RealtimeFile file_;
    const OffsetOf offsetOf_;
    int first_ = 0;
    int width_ = 0;
    std::vector<Record> band_;
};

}  // namespace transcoder
