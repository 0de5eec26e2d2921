#include "transcoder/market/history/minute_series.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "common/volume.h"
#include "transcoder/base/failure_text.h"
#include "transcoder/base/log.h"

namespace transcoder {

using common::RealtimeLayout;
using common::TickRecord;
using common::TrendRecord;

MinuteSeries::MinuteSeries(const ClosedMarket& market)
    : market_(market),
      isOpen_(market.files.OpenTrendAndTickFiles()),
      tickFileLength_(market.files.GetLength(RealtimeFile::kTick)),
      rows_(market, RealtimeFile::kTrend, &RealtimeLayout::StockTrend) {
    if (!IsOpen()) WriteLogFormat(kLogError, "[%s]市场收盘时无法打开RUKHIS或RUKTRAN文件", market.names.name);
}

std::vector<TrendRecord>& MinuteSeries::BuildMinuteTrend(int position) {
    const RealtimeLayout& layout = market_.layout;
    slots_.assign(layout.trendCount, TrendRecord{});
    ticks_.clear();
    if (layout.IsIndex(position)) {
        market_.files.Read(RealtimeFile::kTrend, layout.IndexTrend(position, 0),
                           common::MutableArrayBytes(slots_));
        return slots_;
    }
    ReadTicks(position);
    const int stock = position - layout.indexCount;
    if (layout.HasSeries(stock))
        ReadOwnSeries(stock);
    else
        TakeTicks(stock);
    return slots_;
}

void MinuteSeries::ReadOwnSeries(int stock) {
    std::vector<uint8_t> series(slots_.size() * common::kSeriesTrendSize);
    market_.files.Read(RealtimeFile::kTrend, market_.layout.SeriesTrend(stock, 0), series);
    for (size_t trend = 0; trend < slots_.size(); ++trend)
        std::memcpy(&slots_[trend], &series[trend * common::kSeriesTrendSize], common::kSeriesTrendSize);
}

void MinuteSeries::TakeTicks(int stock) {
    for (const TickRecord& tick : ticks_) {
        const common::StockTrendRecord book = rows_.At(stock, tick.trendIndex);
        TrendRecord& slot = slots_[tick.trendIndex];
        slot.price = tick.price;
        slot.volume = tick.volume;
        slot.amount = tick.amount;
        slot.bidVolume = book.bidVolume;
        slot.askVolume = book.askVolume;
    }
}

void MinuteSeries::ReadTicks(int position) {
    const RealtimeLayout& layout = market_.layout;
    int64_t cursor = layout.FirstTickBlock(position - layout.indexCount);
    while (ReadTickChunk(position, cursor)) continue;

    // Trades before the open count for it.
    for (TickRecord& tick : ticks_)
        if (static_cast<int16_t>(tick.trendIndex) < 0) tick.trendIndex = 0;
    std::erase_if(ticks_, [&](const TickRecord& tick) {
        // Ticks of Hong Kong's trade list have no totals of the day.
        const bool isListed = market_.market == kHongKong && tick.tradeType != 0;
        // A server that was full has zeros in place of some.
        return isListed || tick.trendIndex >= layout.trendCount || tick.price == 0;
    });
    if (market_.day.lacksTicks[position] || market_.files.HasFailure(RealtimeFile::kTick))
        AddLostTicks(position);
}

// Ticks that found no room in their file, as on a full disk: the last one of each minute stands in memory.
void MinuteSeries::AddLostTicks(int position) {
    const int last = common::TrendCount(market_.PeriodsOf(position)) - 1;
    std::vector<TickRecord> all;
    auto tick = ticks_.begin();
    for (int trend = 0; trend < market_.layout.trendCount; ++trend) {
        while (tick != ticks_.end() && tick->trendIndex <= trend) all.push_back(*tick++);
        TrendRecord minute;
        const double before = all.empty() ? 0 : common::UnpackVolume(all.back().volume);
        if (!market_.day.CopyTrend(position, trend, minute) || common::UnpackVolume(minute.volume) <= before)
            continue;
        TickRecord& lost = all.emplace_back();
        lost.trendIndex = static_cast<uint16_t>(std::min(trend, last));
        lost.price = minute.price;
        lost.volume = minute.volume;
        lost.amount = minute.amount;
    }
    ticks_ = std::move(all);
}

bool MinuteSeries::ReadTickChunk(int position, int64_t& cursor) {
    const RealtimeLayout& layout = market_.layout;
    const int market = market_.market;
    const auto block = static_cast<int>(cursor);
    common::TickBlockHead head;
    const Result result = market_.files.ReadAt(RealtimeFile::kTick, block, common::MutableRecordBytes(head));
    if (Failed(result)) {
        WriteLogFormat(kLogError, "Read Market[%d][%d] TICKHEAD Failed[%s]!", market, position,
                       NumberAndWords(result).c_str());
        market_.files.Open(RealtimeFile::kTick, RealtimeFiles::Missing::kIsFailure);
        return false;
    }
    if (head.count > layout.ticksPerBlock)
        WriteLogFormat(kLogError, "Market[%d][%d] Next[%d] RecNum[%d] Error", market, position, block,
                       head.count);

    const int wanted = std::min<int>(head.count, layout.ticksPerBlock);
    int count = std::min(wanted, layout.ReadableTicks(block, tickFileLength_));
    const size_t before = ticks_.size();
    ticks_.resize(before + count);
    if (!market_.files.Read(RealtimeFile::kTick, block + RealtimeLayout::TickOffset(0),
                            common::MutableArrayBytes(std::span(ticks_).subspan(before))))
        count = 0;
    ticks_.resize(before + count);
    if (count < wanted) {
        constexpr int kTickSize = sizeof(TickRecord);
        WriteLogFormat(kLogError, "Read Market[%d][%d] TickData Failed, [%d]/[%d]!", market, position,
                       count * kTickSize, wanted * kTickSize);
        market_.files.Open(RealtimeFile::kTick, RealtimeFiles::Missing::kIsFailure);
        return false;
    }

    cursor = head.next;
    if (layout.MayFollow(block, cursor)) return true;
    if (cursor >= 0)
        WriteLogFormat(kLogError, "Market[%d][%d] Next[%d] RecNum[%d] lastoffset[%d]!", market, position,
                       head.next, head.count, block);
    return false;
}

}  // namespace transcoder
