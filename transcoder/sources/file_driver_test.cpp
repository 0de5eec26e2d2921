#include "transcoder/sources/file_driver.h"

#include <gtest/gtest.h>

#include "transcoder/market/test_day.h"

namespace transcoder {
namespace {

std::vector<QuoteRecord> SecuritiesOf(int market) {
    if (market == kShanghai)
        return {MakeQuote(kShanghai, 0, "000001", "上证指数"), MakeQuote(kShanghai, 1, "600000", "浦发银行"),
                MakeQuote(kShanghai, 1, "600001", "*ST邯钢"), MakeQuote(kShanghai, 4, "010107", "国债")};
    return {MakeQuote(kShenzhen, 0, "399001", "深证成指"), MakeQuote(kShenzhen, 1, "000001", "平安银行"),
            MakeQuote(kShenzhen, 11, "160105", "开放基金"), MakeQuote(kShenzhen, 4, "101301", "国债")};
}

// A market that has opened with a real source, and a file driver for it.
struct StandIn : TradingDay {
    explicit StandIn(int market) : TradingDay(market, SecuritiesOf(market)), file(Host(), market) {
        EXPECT_TRUE(Open());
        Host().marketData = &Data();
    }
    void Restart() {
        Host().quoteDriver = Host().baseDriver = &file;
        Start();
        Host().marketData = &Data();
        ASSERT_TRUE(Data().LoadCategories() && file.Start());
        ASSERT_TRUE(OpenMarket());
    }

    FileDrv file;
};

TEST(FileDriver, OpensTheNextDayWithTheSecuritiesOfTheLastOne) {
    StandIn day(kShenzhen);
    const std::string names = ReadWhole("sysdata/history/Sznse/nametbl.szn");
    day.BeginNext({});
    day.Restart();
    EXPECT_TRUE(day.WasFull());
    EXPECT_EQ(day.file.GetMarketCode(), 3);
    EXPECT_EQ(ReadWhole("sysdata/history/Sznse/nametbl.szn"), names);

    const MarketDay& today = *day.Data().GetDay();
    ASSERT_EQ(today.layout.Count(), 4);
    const L2SnapshotRecord& fund = today.Snapshot(today.FindStock("160105"));
    EXPECT_EQ(int{fund.priceUnit}, 10000);
    EXPECT_EQ(uint32_t{fund.prevClose}, 0u);
    EXPECT_EQ(int{today.Snapshot(today.FindStock("101301")).unitSize}, 10);

    EXPECT_TRUE(day.file.IsWorking());
    // It is a list, and has told no trades.
    EXPECT_LT(day.file.ToldOf(kTestDate).minute, 0);
    day.file.Stop();
    EXPECT_FALSE(day.file.IsCodeTableReady(kTestDate) || day.file.IsQuoteReady(kTestDate));
}

TEST(FileDriver, ItsRecordsHarmNothingThatTheMarketHasReloaded) {
    for (const int market : {kShanghai, kShenzhen}) {
        StandIn day(market);
        const std::vector<QuoteRecord> securities = SecuritiesOf(market);
        // One has traded, one has only a book and a status.
        day.Driver().Quote(securities[1].Code(), [](QuoteRecord& quote) {
            quote.open = quote.last = 10100;
            quote.volume = 500;
            quote.tradeCount = 3;
            SetText(quote.status, "N EF");
        });
        day.Driver().Quote(securities[3].Code(), [](QuoteRecord& quote) {
            quote.bids[0] = {9990, 500};
            SetText(quote.status, "N  F");
        });
        day.SetTime(930);
        day.Take(930);
        day.Close();
        auto before = day.Files();

        day.Restart();
        ASSERT_FALSE(day.WasFull());
        QuoteRecord quote;
        for (int i = 0; day.file.TakeStock(i, quote); ++i) {
            day.Data().MergeLevel2(quote);
            day.Data().UpdateLevel2(quote);
        }
        for (int i = 0; i < 4; ++i) EXPECT_EQ(uint32_t{day.Data().GetDay()->Snapshot(i).prevClose}, 10000u);
        day.Close();
        for (const auto& [name, content] : day.Files()) EXPECT_TRUE(content == before[name]) << name;
    }
}

TEST(FileDriver, TakesOnlyATableOfItsOwnMarket) {
    StandIn day(kShanghai);
    const char* const path = "sysdata/history/Shase/nametbl.sha";
    const std::string good = ReadWhole(path);
    const auto with = [&](size_t offset, char byte) { return std::string(good).replace(offset, 1, 1, byte); };
    std::string tooLong;
    for (int i = 0; i <= kMaximumStocks; ++i) tooLong += good.substr(0, 16);

    for (const std::string& table :
         {std::string(), good.substr(0, 15), with(16, 0x21), with(18, 7), tooLong}) {
        platform::ReplaceFile(path, table);
        EXPECT_FALSE(day.file.Start()) << table.size();
    }
    platform::DeleteFile(path);
    EXPECT_FALSE(day.file.Start());
    EXPECT_FALSE(day.file.IsCodeTableReady(kTestDate));

    // The real source of the market may still come, with more securities.
    platform::ReplaceFile(path, good);
    day.Host().state.stocksNeeded[kShanghai] = 900;
    EXPECT_TRUE(day.file.Start());
    EXPECT_EQ(day.Host().state.stocksNeeded[kShanghai], 900);

    day.Host().marketData = nullptr;
    EXPECT_FALSE(day.file.Start());
    EXPECT_EQ(day.file.GetStockCount(), 4);
}

}  // namespace
}  // namespace transcoder
