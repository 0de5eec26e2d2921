#include "transcoder/market/level2/store.h"

#include <algorithm>
#include <utility>

#include "common/text.h"
#include "transcoder/base/log.h"
#include "transcoder/market/source/price_units.h"

namespace transcoder {

Level2Store::Level2Store(MarketHost& host, Level2Pushes& pushes, int market, const char* name,
                         const QuoteTable& quotes)
    : host_(host), name_(name), quotes_(quotes), containers_(host, pushes, market) {}

int Level2Store::ScalePrice(int price, int position) const {
    QuoteRecord quote;
    return quotes_.Copy(position, quote) ? PriceInOwnUnit(price, quote) : price;
}

void Level2Store::TakeCodes(const QuoteList& quotes) {
    if (!containers_.Grow(quotes.Count()))
        WriteLogFormat(kLogError, "[%s]逐笔明细分配[%d]对象内存空间失败", name_, quotes.Count());
    containers_.ClearOrdersAndSnapshots();
    const int count = std::min(quotes.Count(), containers_.Capacity());
    for (int i = 0; i < count; ++i) Slot(i)->SetCode(quotes[i].Code());
}

void Level2Store::LoadTicks() {
    if (std::exchange(hasLookedForTicks_, true)) {
        WriteLogFormat(kLogSystem, "[%s]内存中逐笔明细已存在,无需重新加载", name_);
        return;
    }
    host_.SetMarketStatus(kDriverStateText, "初始化逐笔明细");
    maySaveTicks_ = containers_.LoadTickFile([this](std::string_view code) { return quotes_.Find(code); });
    if (maySaveTicks_) WriteLogFormat(kLogSystem, "[%s]加载逐笔明细完成", name_);
}

void Level2Store::SaveTicks() {
    if (!std::exchange(maySaveTicks_, false)) return;
    host_.ShowStatusText(common::Format("保存%s逐笔明细...", name_));
    containers_.SaveTickFile(quotes_.Count());
}

void Level2Store::AddTick(Level2Slot& slot, int32_t time, uint32_t price, double volume) {
    if (!slot.HasOwnTicks()) containers_.RealignTicks();
    slot.ticks.AddTick({time, 0, static_cast<int32_t>(price), volume});
}

}  // namespace transcoder
