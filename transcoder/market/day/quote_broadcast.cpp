#include "transcoder/market/day/quote_broadcast.h"

#include <algorithm>

#include "common/calendar.h"

namespace transcoder {

namespace {

uint16_t TrendTime(const MarketContext& context, int category) {
    const common::TradingPeriods& periods = context.categories->kinds[category].periods;
    const uint16_t trendIndex = common::MinuteToTrendIndex(context.clock.Minute(), periods);
    if (trendIndex > 0 || context.market != kHongKong) return trendIndex;
    return static_cast<uint16_t>(context.clock.MinutesSinceOpen());
}

}  // namespace

void BroadcastQuote(const MarketContext& context, int position) {
    const common::NowRecord& now = context.day->Now(position);
    const int category = context.day->Snapshot(position).category;
    common::LanBroadcastRecord record{};
    context.host.BroadcastStamp(record, now.kind);
    record.time = TrendTime(context, category);

    common::LanQuote quote{};
    quote.position = static_cast<uint16_t>(context.day->layout.PlaceInCategory(position, category));
    std::ranges::copy(now.code, quote.code);
    const common::Bytes figures = common::RecordBytes(now).subspan(offsetof(common::NowRecord, prevClose));
    std::ranges::copy(figures.first(sizeof(quote.figures)), quote.figures);
    if (common::HasWideRefValue(now.kind)) quote.refValueHigh = now.name[common::kRefValueHigh];
    if (common::HasWidePeRatio(now.kind)) quote.peRatioHigh = now.name[common::kPeRatioHigh];
    record.SetBody(quote);
    context.host.BroadcastRecord(record);
}

void BroadcastName(const MarketContext& context, int position) {
    const common::NowRecord& now = context.day->Now(position);
    const int category = context.day->Snapshot(position).category;
    common::LanControl control = MakeControl(context.host.state);
    control.notice = common::kLanNewName;
    control.newName.kind = now.kind;
    control.newName.position = static_cast<uint16_t>(context.day->layout.PlaceInCategory(position, category));
    std::ranges::copy(now.code, control.newName.code);
    std::ranges::copy(now.name, control.newName.name);
    common::LanBroadcastRecord record{};
    context.host.BroadcastStamp(record, common::kLanControl);
    record.SetBody(control);
    context.host.BroadcastRecord(record);
}

common::LanControl MakeControl(const EngineState& state) {
    const common::CalendarTime clock = common::TimeOfSeconds(state.tradingClock);
    common::LanControl control{};
    control.date = clock.Date8();
    control.minute = static_cast<uint16_t>(clock.MinuteOfDay() + 1);
    return control;
}

}  // namespace transcoder
