#include "transcoder/market/level2/store.h"

#include <utility>

#include "common/text.h"
#include "platform/clock.h"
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

void Level2Store::BeginDay() {
    const int today = platform::WallTime().Date8();
    if (std::exchange(date_, today) != today) containers_.Clear();
}

void Level2Store::TakeCodes(const QuoteList& quotes) {
    if (!containers_.TakeCodes(quotes))
        WriteLogFormat(kLogError, "[%s]逐笔明细分配[%d]对象内存空间失败", name_, quotes.Count());
}

void Level2Store::TakeBestPrices(int position, const QuoteRecord& quote) {
    if (Level2Slot* const slot = Slot(position))
        slot->queue.KeepAt({quote.bids[0].price, quote.asks[0].price});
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
    containers_.SaveTickFile();
}

}  // namespace transcoder
