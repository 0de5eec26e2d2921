#include "terminal/quotes/panels/tick_rows.h"

#include "common/text.h"
#include "terminal/core/draw/number_text.h"
#include "terminal/core/live/broadcast_notes.h"
#include "terminal/core/tables/quote_figures.h"
#include "terminal/core/tables/tick_figures.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

constexpr int kWan = 10000;

void DrawSideVolume(Painter& paint, Point at, uint32_t packed, int sign, StockRef stock,
                    NumberFormat format) {
    const bool inHundreds = packed > common::kInHundreds;
    const int32_t volume = common::WholeSigned(inHundreds ? packed - common::kInHundreds : packed);
    paint.DrawVolumeSigned(at, Font::k16, sign * volume, stock, inHundreds, format);
}

void DrawRow(Terminal& terminal, StockRef stock, const TickLayout& layout, int y, const TickRecord& tick,
             const TickRecord& before) {
    Painter& paint = terminal.paint;
    const CategoryRecord& category = terminal.tables.Category(stock);
    paint.DrawTimeHHMM({layout.timeX, y}, Font::k16, layout.timeColour, ClockMinuteOf(tick, category.periods),
                       layout.format);

    // Three digits stand closer, and what is in front of them gives way a little.
    const std::string trades = TradesText(TradesIn(terminal.side, stock, tick, before), layout.mostTrades);
    const int shift = trades.size() > 2 ? CellWidth(Font::k16) / 2 : 0;
    const int sideX = layout.sideX - shift;

    // In a narrow row the price lies over the first cells of the volume's field.
    const uint32_t volume = ScaledVolumeDiff(tick.volume, before.volume);
    const auto lots = static_cast<int64_t>(ScaledVolumeToReal(volume) / category.tradingUnit);
    const bool isTooWide = IsCompact(layout.format) && lots >= kWan;
    if (!isTooWide)
        paint.DrawCurrentVolume({layout.volumeX - shift, y}, Font::k16, volume, stock, layout.format);
    const int room = isTooWide ? RoomForLots(terminal, stock, tick.price, lots) : 0;
    paint.DrawPrice({layout.priceX - room, y}, Font::k16, tick.price,
                    terminal.tables.QuoteOf(stock).prevClose, category.priceUnit, stock, layout.format);
    if (isTooWide) DrawNarrowLots(paint, {sideX, y}, lots, room);

    DrawTradeSide(paint, {sideX, y}, tick.price, before.bid, before.ask);
    paint.DrawUpTo({layout.tradesEnd, y}, trades, Font::k16, platform::kLightGrey, Colour::kBackground,
                   shift > 0 ? -1 : 0);
}

}  // namespace

void DrawTicks(Terminal& terminal, StockRef stock, const TickLayout& layout) {
    Painter& paint = terminal.paint;
    const common::NowRecord& record = terminal.tables.Slot(stock).record;
    DrawSideVolume(paint, layout.outsideAt, record.stock.buyVolume, 1, stock, layout.format);
    DrawSideVolume(paint, layout.insideAt, record.stock.sellVolume, -1, stock, layout.format);

    paint.ClearRect(layout.rows);
    const auto ticks = terminal.trades.LoadTodayTrades(stock).value_or(std::span<const TickRecord>());
    int y = layout.rows.top;
    for (size_t i = ticks.size() - std::min(ticks.size(), layout.rowCount); i < ticks.size(); ++i) {
        const TickRecord before = i > 0 ? ticks[i - 1] : DayStart(terminal.tables, stock, ticks[i]);
        if (ticks[i].price != 0) DrawRow(terminal, stock, layout, y, ticks[i], before);
        y += layout.rowHeight;
    }
}

int RoomForLots(const Terminal& terminal, StockRef stock, int32_t price, int64_t lots) {
    constexpr int kPixels = 5;
    if (lots < 100 * kWan || lots >= 1000 * kWan || IsNineLevelKind(stock)) return 0;
    const PriceScale scale{terminal.tables.Category(stock).priceUnit, terminal.paint.DecimalsOf(stock)};
    return PriceText(price, scale, stock, NumberFormat::kCompact).starts_with(' ') ? kPixels : 0;
}

void DrawNarrowLots(Painter& paint, Point end, int64_t lots, int room) {
    const int cells = room > 0 ? 5 : 4;
    paint.DrawUpTo(end, FormatFixedPoint(lots, 1, cells, {.point = false}), Font::k16, Colour::kCurrentVolume,
                   kNoBackground, room > 0 ? -1 : 0);
}

}  // namespace terminal
