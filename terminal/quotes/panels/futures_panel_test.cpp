#include "terminal/quotes/panels/futures_panel.h"

#include "terminal/quotes/panels/test_panels.h"

namespace terminal {
namespace {

class FuturesPanelTest : public QuotePanelTest {
protected:
    void Draw(DrawLevel level) { panel.DrawFuturesPanel(At(level), future); }

    const StockRef future = TradeFuture(terminal);
    QuoteSlot& slot = *tables.ChangeSlot(future);
    FuturesPanel panel{terminal};
};

TEST_F(FuturesPanelTest, ShowsBothPagesWithAllVolumesInLots) {
    terminal.side.tradingUnits = {1, 5};
    slot.amount *= 5;
    Draw(DrawLevel::kFull);
    EXPECT_THAT(
        RowsIn({455, 28, 637, 262}),
        testing::ElementsAre("卖出 10.26 210", "买入 10.24 110", "结算 10.10 开平 --", "开仓 6672 平仓 5672",
                             "持仓 9000 仓差 1000", "成交 10.25 均价 10.15", "涨跌 ▲0.25 昨结 10.00",
                             "幅度 +2.50% 开盘 10.05", "总量 12345 最高 10.40", "现量 23 最低 9.90",
                             "委比 -30.86% 量比 --", "金额 6265 涨停 11.00", "委差 100 跌停 9.00"));
}

TEST_F(FuturesPanelTest, TellsHowTheOpenInterestMovedSinceItWasLastDrawn) {
    Draw(DrawLevel::kFull);
    SetOpenInterest(slot, 903'000);
    EXPECT_FALSE(Draws([&] { Draw(DrawLevel::kChanges); }));

    for (const char* row : {"结算 10.10 开平 30", "结算 10.10 开平 --"}) {
        slot.changed = kAllChanged;
        Draw(DrawLevel::kChanges);
        EXPECT_EQ(RowAt(66), row);
    }
}

}  // namespace
}  // namespace terminal
