#include "transcoder/market/reference/daily_limits.h"

#include "transcoder/market/source/merge_steps.h"
#include "transcoder/market/source/quote_driver.h"

namespace transcoder {

void Update651Extras(MarketContext& context, RealtimeWriter& writer) {
    if (context.market != kShanghai) return;
    const CQuoteDriver* base = context.host.GetBaseDriver(context.market);
    if (!base) return;
    MarketDay& day = *context.day;
    const auto today = static_cast<uint32_t>(context.clock.Date());
    QuoteRecord quote;
    for (int i = 0; context.pacing.Step(i) && base->GetStockByIndex(i, quote); ++i) {
        const int position = day.FindStock(quote.Code());
        if (position < 0 || !IsSettledDaily(day.Snapshot(position))) continue;
        if (day.Snapshot(position).listingDate == today) continue;
        day.ChangeSnapshot(position, [&](L2SnapshotRecord& stock) {
            stock.limitUp = quote.limitUp;
            stock.limitDown = quote.limitDown;
        });
        day.extras[position].limitUp = quote.limitUp;
        day.extras[position].limitDown = quote.limitDown;
        writer.WriteExtraRecord(position);
    }
}

}  // namespace transcoder
