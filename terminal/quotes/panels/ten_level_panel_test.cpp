#include "terminal/quotes/panels/ten_level_panel.h"

#include "terminal/quotes/panels/test_panels.h"

namespace terminal {
namespace {

using testing::ElementsAre;

class TenLevelPanelTest : public QuotePanelTest {
protected:
    static constexpr Rect kBook{439, 25, 546, 305};
    static constexpr Rect kFigures{547, 25, 637, 305};
    static constexpr Rect kTotals{1, 320, 390, 336};

    TenLevelPanelTest() {
        QuoteEx& quote = service.quote.emplace();
        quote.high = 10410;
        quote.low = 9890;
        quote.last = 10270;
        quote.totalVolume = 2'000'000;
        quote.amount = 20'400'000;
        quote.tradeCount = 777;
        quote.allBids = {10100, 500'000};
        quote.allAsks = {10500, 700'000};
        PutBookAround(10270);
    }

    void PutBookAround(int32_t price) {
        for (int i = 0; i < 10; ++i) {
            service.quote->bids[i] = {price - 10 * (i + 1), 101u + i};
            service.quote->asks[i] = {price + 10 * (i + 1), 201u + i};
        }
    }

    void Draw(DrawLevel level, StockRef stock = kBank, int pictureBottom = 310) {
        PanelCommand command = At(level);
        panel.DrawQuotePanel(command, stock, pictureBottom);
    }

    QuoteSlot& slot = TradeBank(tables);
    MadeService& service = MadeService::In(session);
    TenLevelPanel panel{terminal};
};

TEST_F(TenLevelPanelTest, ShowsTheServicesDayBesideTheRecordsFigures) {
    slot.base.aShares = 100'000'000;
    slot.base.earnings = 5000;
    slot.base.netAssets = 50000;
    Draw(DrawLevel::kFull);
    EXPECT_THAT(service.requests, ElementsAre(StockKey{kShanghai, "600000"}));
    EXPECT_THAT(RowsIn(kBook),
                ElementsAre("10 10.37 210", "9 10.36 209", "8 10.35 208", "7 10.34 207", "6 10.33 206",
                            "5 10.32 205", "4 10.31 204", "3 10.30 203", "2 10.29 202", "卖 10.28 201",
                            "买 10.26 101", "2 10.25 102", "3 10.24 103", "4 10.23 104", "5 10.22 105",
                            "6 10.21 106", "7 10.20 107", "8 10.19 108", "9 10.18 109", "10 10.17 110"));
    EXPECT_THAT(RowsIn(kFigures),
                ElementsAre("成交 10.27", "涨跌 ▲0.27", "幅度 +2.70%", "均价 10.20", "总量 20000", "现量 23",
                            "金额 2040", "总笔 777", "开盘 10.05", "最高 10.41", "最低 9.89", "换手 1.23%",
                            "量比 --", "涨停 11.00", "跌停 9.00", "市盈 20.50", "市净 2.05"));
    EXPECT_THAT(RowsIn(kTotals), ElementsAre("总买 5000 买均 10.10 总卖 7000 卖均 10.50"));
}

TEST_F(TenLevelPanelTest, AsksOnlyForAChange) {
    Draw(DrawLevel::kChanges);
    EXPECT_FALSE(Draws([&] { Draw(DrawLevel::kValues); }));
    EXPECT_EQ(service.requests.size(), 1u);

    PanelCommand command{.turnsPanelPage = true};
    panel.DrawQuotePanel(command, kBank, 310);
    EXPECT_TRUE(command.IsFull());
    EXPECT_EQ(service.requests.size(), 2u);
}

TEST_F(TenLevelPanelTest, WithoutAnAnswerTheRecordsOwnDayStandsThere) {
    Draw(DrawLevel::kFull);
    const Rows answered = RowsIn(kBook);
    for (const DrawLevel level : {DrawLevel::kChanges, DrawLevel::kFull}) {
        service.isConnected = false;
        Draw(level);
        EXPECT_THAT(RowsIn(kBook),
                    ElementsAre("10 -- --", "9 -- --", "8 -- --", "7 -- --", "6 -- --", "5 10.30 214",
                                "4 10.29 213", "3 10.28 212", "2 10.27 211", "卖 10.26 210", "买 10.24 110",
                                "2 10.23 111", "3 10.22 112", "4 10.21 113", "5 10.20 114", "6 -- --",
                                "7 -- --", "8 -- --", "9 -- --", "10 -- --"));
        EXPECT_THAT(RowsIn(kFigures),
                    testing::IsSupersetOf({"成交 10.25", "涨跌 ▲0.25", "幅度 +2.50%", "总量 12345",
                                           "金额 1253", "总笔 --", "最高 10.40", "最低 9.90"}));
        EXPECT_THAT(RowsIn(kTotals), ElementsAre("总买 -- 买均 -- 总卖 -- 卖均 --"));
        service.isConnected = true;
        Draw(DrawLevel::kChanges);
        EXPECT_EQ(RowsIn(kBook), answered);
    }
}

TEST_F(TenLevelPanelTest, AnAuctionShowsTheServicesFirstBid) {
    slot.asks[0].price = slot.bids[0].price;
    service.quote->tradeCount = 0;
    Draw(DrawLevel::kFull);
    EXPECT_THAT(RowsIn(kFigures),
                testing::IsSupersetOf({"涨跌 ▲0.26", "幅度 +2.60%", "总量 101", "总笔 --"}));
}

TEST_F(TenLevelPanelTest, ThePercentageRoundsHalvesAwayFromZero) {
    slot.prevClose = 20000;
    for (const auto& [last, row] : {std::pair(20001, "幅度 +0.01%"), std::pair(19999, "幅度 -0.01%")}) {
        service.quote->last = last;
        Draw(DrawLevel::kFull);
        EXPECT_THAT(RowsIn(kFigures), testing::Contains(row));
    }
}

TEST_F(TenLevelPanelTest, AShenzhenBondHasNarrowLabelsAndItsOwnFigures) {
    const StockRef bond = TradeKind(tables, kShenzhen, common::kBonds);
    tables.ChangeSlot(bond)->record.peRatio = 1230;
    tables.ChangeSlot(bond)->valuation = 1'012'345;
    Draw(DrawLevel::kFull, bond);
    EXPECT_THAT(RowsIn(kBook),
                testing::IsSupersetOf({"+ 10.37 210", "S 10.28 201", "B 10.26 101", "9 10.18 109"}));
    EXPECT_THAT(RowsIn(kFigures),
                testing::IsSupersetOf({"全价 11.50", "涨停 11.00", "利息 1.23", "估值 101.23"}));
}

TEST_F(TenLevelPanelTest, APriceOfAThousandNeitherCoversItsLabelNorLeavesADigitBehind) {
    PutBookAround(1'500'000);
    Draw(DrawLevel::kFull);
    EXPECT_THAT(RowsIn(kBook), testing::IsSupersetOf({"+ 1500.10 210", "B 1499.99 101", "2 1499.98 102"}));

    PutBookAround(999'000);
    Draw(DrawLevel::kChanges);
    EXPECT_THAT(RowsIn(kBook), testing::IsSupersetOf({"10 999.10 210", "买 998.99 101", "2 998.98 102"}));
}

TEST_F(TenLevelPanelTest, LeavesATallPictureAlone) {
    terminal.paint.Fill(kTotals, platform::kBlue);
    const auto totals = screen.GetPicture().Save(kTotals).pixels;
    Draw(DrawLevel::kFull, kBank, 431);
    EXPECT_TRUE(screen.GetPicture().Save(kTotals).pixels == totals);
}

}  // namespace
}  // namespace terminal
