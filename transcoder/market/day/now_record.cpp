#include "transcoder/market/day/now_record.h"

#include <algorithm>

#include "common/volume.h"

namespace transcoder {

namespace {

using common::NowIndexFigures;

// Other records have the status in the place of the name.
bool HasName(const L2SnapshotRecord& stock) { return stock.category == 0 || stock.marketIndex == kHongKong; }

void MakeHead(const L2SnapshotRecord& stock, common::NowRecord& record) {
    record.kind = common::KindByte(stock.marketIndex, stock.category);
    std::ranges::fill(record.code, ' ');
    stock.Code().copy(record.code, sizeof(record.code));
    if (HasName(stock))
        std::copy_n(stock.name, sizeof(record.name), record.name);
    else if (stock.marketIndex == kShanghai && stock.status[0] == '\0')
        std::fill_n(record.name, sizeof(stock.status), ' ');
    else
        std::ranges::copy(stock.status, record.name);
}

uint32_t RoundLots(double volume) { return common::WholeUnits(volume + 0.5); }

void MakeLevels(const PriceLevel* levels, common::NowBestLevel& best, common::NowLevel (&others)[4]) {
    best.price = levels->price;
    best.volume = RoundLots(levels->volume);
    for (common::NowLevel& other : others) {
        ++levels;
        other.price = levels->price;
        other.volume = RoundLots(levels->volume);
    }
}

void UnpackLevels(const common::NowBestLevel& best, const common::NowLevel (&others)[4], PriceLevel* levels) {
    *levels = {best.price, static_cast<double>(best.volume)};
    for (const common::NowLevel& other : others) *++levels = {other.price, static_cast<double>(other.volume)};
}

void MakeStockFigures(const L2SnapshotRecord& stock, common::NowRecord& record) {
    common::NowStockFigures& figures = record.stock;
    MakeLevels(stock.bids, figures.bestBid, figures.bids);
    MakeLevels(stock.asks, figures.bestAsk, figures.asks);
    figures.refValue = static_cast<uint16_t>(stock.refValue);
    if (common::HasWideRefValue(record.kind))
        record.name[common::kRefValueHigh] = static_cast<char>(stock.refValue >> 16);
    figures.buyVolume = common::PackVolume(stock.buyVolume);
    figures.sellVolume = common::PackVolume(stock.sellVolume);
    record.markByte = stock.markByte;
    record.tradeCount = stock.tradeCount;
}

void UnpackStockFigures(const common::NowRecord& record, L2SnapshotRecord& stock) {
    const common::NowStockFigures& figures = record.stock;
    UnpackLevels(figures.bestBid, figures.bids, stock.bids);
    UnpackLevels(figures.bestAsk, figures.asks, stock.asks);
    stock.refValue = figures.refValue;
    if (common::HasWideRefValue(record.kind)) stock.refValue |= record.name[common::kRefValueHigh] << 16;
    stock.buyVolume = common::UnpackVolume(figures.buyVolume);
    stock.sellVolume = common::UnpackVolume(figures.sellVolume);
    stock.markByte = record.markByte;
    stock.tradeCount = record.tradeCount;
}

void MakeIndexFigures(const L2SnapshotRecord& stock, common::NowRecord& record) {
    NowIndexFigures& figures = record.index;
    figures.members = stock.index.members;
    figures.buyVolume = common::PackVolume(stock.buyVolume);
    figures.sellVolume = common::PackVolume(stock.sellVolume);
    std::copy_n(stock.name, sizeof(figures.name), figures.name);
    figures.totalBidVolume = common::PackVolume(stock.totalBidVolume);
    figures.totalAskVolume = common::PackVolume(stock.totalAskVolume);
    record.lastAmount = static_cast<float>(stock.index.lastAmount);
}

void UnpackIndexFigures(const common::NowRecord& record, L2SnapshotRecord& stock) {
    const NowIndexFigures& figures = record.index;
    stock.index.members = figures.members;
    stock.buyVolume = common::UnpackVolume(figures.buyVolume);
    stock.sellVolume = common::UnpackVolume(figures.sellVolume);
    stock.totalBidVolume = common::UnpackVolume(figures.totalBidVolume);
    stock.totalAskVolume = common::UnpackVolume(figures.totalAskVolume);
    stock.index.lastAmount = record.lastAmount;
}

}  // namespace

void MakeNowRecord(const L2SnapshotRecord& stock, common::NowRecord& record) {
    record = {};
    MakeHead(stock, record);
    record.prevClose = stock.prevClose;
    record.open = stock.open;
    record.high = stock.high;
    record.low = stock.low;
    record.last = stock.last;
    record.volume = common::PackVolume(stock.volume);
    record.amount = static_cast<float>(stock.amount);
    record.newsFlag = static_cast<uint16_t>(stock.newsFlag);
    record.peRatio = static_cast<uint16_t>(stock.peRatio);
    if (common::HasWidePeRatio(record.kind))
        record.name[common::kPeRatioHigh] = static_cast<char>(stock.peRatio >> 16);
    record.curVolume = common::PackVolume(stock.curVolume);
    record.flags = stock.flags;
    if (stock.category == 0)
        MakeIndexFigures(stock, record);
    else
        MakeStockFigures(stock, record);
}

void UnpackNowRecord(const common::NowRecord& record, const CategoryTable& categories,
                     L2SnapshotRecord& stock) {
    stock.sourceFlag = 0;
    stock.marketIndex = static_cast<uint8_t>(categories.market);
    stock.category = common::CategoryOfKind(record.kind);
    stock.flags = record.flags;
    const std::string_view code = TrimTrailingSpaces(common::FieldText({record.code, sizeof(record.code)}));
    std::ranges::fill(stock.code, '\0');
    code.copy(stock.code, sizeof(record.code));
    if (HasName(stock))
        std::ranges::copy(record.name, stock.name);
    else
        std::copy_n(record.name, sizeof(stock.status), stock.status);

    stock.prevClose = record.prevClose;
    stock.open = record.open;
    stock.high = record.high;
    stock.low = record.low;
    stock.last = record.last;
    stock.volume = common::UnpackVolume(record.volume);
    stock.amount = record.amount;
    stock.newsFlag = static_cast<int16_t>(record.newsFlag);
    stock.peRatio = record.peRatio;
    if (common::HasWidePeRatio(record.kind)) stock.peRatio |= record.name[common::kPeRatioHigh] << 16;
    stock.curVolume = common::UnpackVolume(record.curVolume);
    if (stock.category == 0) {
        UnpackIndexFigures(record, stock);
        return;
    }
    UnpackStockFigures(record, stock);
    if (stock.category != categories.riskWarning && stock.category != categories.delisting) return;
    const int before = categories.FindByPattern(code);
    if (before != kNoCategory) stock.baseCategory = static_cast<uint8_t>(before);
}

}  // namespace transcoder
