#include "terminal/core/tables/quote_figures.h"

#include "common/volume.h"

namespace terminal {
namespace {

double RatioOfVolume(double volume, const QuoteSlot& slot, int days, int minutes, int position) {
    const double average = AverageVolume(slot, days);
    if (slot.last == 0 || average == 0 || position < 0) return 0;
    return volume * 100 * minutes / (average * (position + 1));
}

// Those under a risk warning or about to be delisted leave their category.
bool IsBShare(StockRef stock, std::string_view code) {
    constexpr int kShanghaiRiskWarning = 12;
    constexpr int kShanghaiDelisting = 13;
    constexpr int kShenzhenDelisting = 14;
    if (stock.category == common::kBShares) return true;
    if (stock.market == kShenzhen) return stock.category == kShenzhenDelisting && code.starts_with("200");
    return stock.market == kShanghai && code.starts_with("900") &&
           (stock.category == kShanghaiRiskWarning || stock.category == kShanghaiDelisting);
}

double TradableShares(StockRef stock, const QuoteSlot& slot) {
    if (stock.market == kHongKong) return slot.base.totalShares;
    return IsBShare(stock, slot.code) ? slot.base.bShares : slot.base.aShares;
}

}  // namespace

double AverageVolume(const QuoteSlot& slot, int days) {
    if (days < 1 || days > HistoryFigures::kDays) return 0;
    return ScaledVolumeToReal(slot.history.averageVolumes[days - 1]);
}

bool IsQuoteMarked(const QuoteTables& tables, StockRef stock) {
    if (stock.market == kHongKong || stock.IsIndex() || (stock.market == kNeeq && stock.category == 1))
        return false;
    const QuoteSlot& slot = tables.Slot(stock);
    return slot.bids[0].price != 0 && slot.bids[0].price == slot.asks[0].price;
}

bool IsIndexLikeKind(StockRef stock) {
    return (stock.market == kShanghai && stock.category == common::kShanghaiFunds) ||
           (stock.market == kShenzhen && stock.category == common::kShenzhenFunds);
}

bool IsMarketActive(const Session& session, const QuoteTables& tables, StockRef stock) {
    if (stock.market == kShanghai && stock.category == tables.ExtraCategory().category) return false;
    return session.HasLevel2(stock.market);
}

int32_t VolumeRatio(const QuoteTables& tables, const common::UserConfig& config, StockRef stock) {
    const QuoteSlot& slot = tables.Slot(stock);
    const CategoryRecord& category = tables.Category(stock);
    return common::WholeSigned(RatioOfVolume(ScaledVolumeToReal(slot.volume), slot, config.volumeAlarmDays,
                                             category.trendCount, category.trendIndex));
}

double VolumeRatioAt(const QuoteTables& tables, const common::UserConfig& config, StockRef stock,
                     std::span<const TrendRecord> trend, int minutes, int position) {
    if (position < 0 || (!trend.empty() && position >= std::ssize(trend))) return 0;
    const double volume = trend.empty() ? 1 : ScaledVolumeToReal(trend[position].volume);
    return RatioOfVolume(volume, tables.Slot(stock), config.volumeAlarmDays, minutes, position);
}

double TurnoverRatio(const QuoteTables& tables, const common::UserConfig& config, StockRef stock) {
    const QuoteSlot& slot = tables.Slot(stock);
    const int earlierDays = config.turnoverDays - 1;
    const double volume = ScaledVolumeToReal(slot.volume) + earlierDays * AverageVolume(slot, earlierDays);
    const double shares = TradableShares(stock, slot);
    return shares == 0 ? 0 : volume / shares;
}

int32_t PriceEarningsRatio(const QuoteTables& tables, StockRef stock) {
    const QuoteSlot& slot = tables.Slot(stock);
    return slot.base.earnings > 0 ? common::WholeSigned(slot.last * 1000.0 / slot.base.earnings) : 0;
}

int64_t TotalOrderVolume(const QuoteTables& tables, StockRef stock, BookSide side) {
    const QuoteSlot& slot = tables.Slot(stock);
    int64_t total = 0;
    for (const Level& level : side == BookSide::kBid ? slot.bids : slot.asks) total += level.volume;
    return stock.market == kHongKong ? total * 100 : total;
}

}  // namespace terminal
