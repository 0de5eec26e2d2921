#include "transcoder/market/level2/store.h"

#include <utility>

#include "common/datatree/markets.h"
#include "common/text.h"
#include "platform/clock.h"
#include "transcoder/base/log.h"
#include "transcoder/market/source/price_units.h"

namespace transcoder {
namespace {

// Shenzhen's queues always have thousandths, Shanghai's the quote's own unit.
uint32_t PriceInQueue(uint32_t price, const QuoteRecord& quote) {
    if (quote.market != common::kShenzhen || quote.priceUnit <= 0) return price;
    return static_cast<uint32_t>(uint64_t{price} * kMilliUnit / static_cast<uint64_t>(quote.priceUnit));
}

}  // namespace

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
        slot->queue.KeepAt(
            {PriceInQueue(quote.bids[0].price, quote), PriceInQueue(quote.asks[0].price, quote)});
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
