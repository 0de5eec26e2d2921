#include "transcoder/market/files/now_files.h"

#include <gtest/gtest.h>

#include "transcoder/market/source/hong_kong_source.h"
#include "transcoder/market/test_market.h"

namespace transcoder {
namespace {

std::string ContentOf(const MarketContext& context, std::string_view name) {
    return ReadWhole(context.files.PathOf(name));
}

void ChangeFile(const MarketContext& context, std::string_view name, std::string_view content) {
    ASSERT_FALSE(Failed(platform::ReplaceFile(context.files.PathOf(name), content)));
}

class ShanghaiNowFiles : public testing::Test {
protected:
    ShanghaiNowFiles() {
        market.host.baseDriver = &driver;
        context.needsFullInit = true;
        EXPECT_TRUE(files.InitNowFiles());
    }

    static std::vector<QuoteRecord> Stocks() {
        return {MakeQuote(kShanghai, 0, "000001", "上证指数"), MakeQuote(kShanghai, 1, "600000", "浦发银行"),
                MakeQuote(kShanghai, 4, "010107", "21国债⑺")};
    }

    TestMarket market{kShanghai, Stocks()};
    TestDriver driver{market.host, Stocks()};
    MarketContext& context = market.context;
    NowFiles files{context};
};

TEST_F(ShanghaiNowFiles, AReloadGoesOnWithTheDay) {
    L2SnapshotRecord stock = context.day->Snapshot(1);
    stock.last = 10100;
    stock.volume = 5000;
    context.day->Store(1, stock);
    files.WriteNow(1, 23);
    context.day->extras[1].limitUp = 11000;
    files.WriteExtra(1, 21);

    // The source has another lot for one security and no longer knows another.
    std::vector<QuoteRecord> stocks = Stocks();
    stocks[1].unitSize = 200;
    stocks.pop_back();
    driver.quotes_.Replace(stocks);
    CategoryTable categories = MakeCategories(kShanghai);
    categories.kinds[4].priceUnit = 10000;
    categories.kinds[4].tradingUnit = 10;
    market.SetCategories(categories);

    market.Restart();
    ASSERT_TRUE(files.InitNowFiles());
    const L2SnapshotRecord& reloaded = context.day->Snapshot(1);
    EXPECT_EQ(reloaded.Code(), "600000");
    EXPECT_EQ(reloaded.Name(), "浦发银行");
    EXPECT_EQ(uint32_t{reloaded.last}, 10100u);
    EXPECT_EQ(double{reloaded.volume}, 5000);
    EXPECT_EQ(int{reloaded.position}, 1);
    EXPECT_EQ(int{reloaded.priceUnit}, 1000);
    EXPECT_EQ(int{reloaded.unitSize}, 200);
    EXPECT_EQ(uint32_t{context.day->extras[1].limitUp}, 11000u);
    EXPECT_EQ(uint32_t{context.day->Now(1).last}, 10100u);
    EXPECT_EQ(context.day->FindStock("600000"), 1);
    const L2SnapshotRecord& unknown = context.day->Snapshot(2);
    EXPECT_EQ(int{unknown.priceUnit}, 10000);
    EXPECT_EQ(int{unknown.unitSize}, 10);
}

TEST_F(ShanghaiNowFiles, AFullInitialisationLeavesNothingOfTheDayBefore) {
    context.files.CloseRealtimeFiles();
    ChangeFile(context, "ruknow", std::string(1000, 'x'));
    ChangeFile(context, "ruknowex", std::string(1000, 'x'));
    ASSERT_TRUE(files.InitNowFiles());
    const std::string records = ContentOf(context, "ruknow");
    ASSERT_EQ(records.size(), 3 * 128u);
    EXPECT_EQ(records.substr(128, 15), std::string_view("\021600000    \0\0\0\0", 15));
    const std::string extras = ContentOf(context, "ruknowex");
    ASSERT_EQ(extras.size(), 3 * 20u);
    EXPECT_EQ(extras.substr(20, 20), std::string("浦发银行") + std::string(12, '\0'));
}

TEST_F(ShanghaiNowFiles, TheDayBeforeIsNotReloadedAfterAFullDisk) {
    {
        const FileSizeLimit limit(100);
        EXPECT_TRUE(files.InitNowFiles());
    }
    EXPECT_EQ(market.host.state.g_TrafficStats.fileWriteErrors, 1);
    market.Restart();
    EXPECT_FALSE(files.InitNowFiles());
}

TEST_F(ShanghaiNowFiles, MissingNamesComeFromTheBaseDriver) {
    std::vector<QuoteRecord> stocks = Stocks();
    stocks[2].classCode = kNoSecurity;
    driver.quotes_.Replace(stocks);
    market.Restart();
    MFile::Delete(context.files.PathOf("ruknowex"));
    ASSERT_TRUE(files.InitNowFiles());
    EXPECT_EQ(context.day->Snapshot(1).Name(), "浦发银行");
    EXPECT_EQ(context.day->Snapshot(2).Name(), "");
    const std::string extras = ContentOf(context, "ruknowex");
    ASSERT_EQ(extras.size(), 3 * 20u);
    EXPECT_EQ(extras.substr(20, 8), "浦发银行");

    driver.readiness_.SetCodeTable(0);
    market.Restart();
    MFile::Delete(context.files.PathOf("ruknowex"));
    ASSERT_TRUE(files.InitNowFiles());
    EXPECT_EQ(ContentOf(context, "ruknowex"), std::string(3 * 20, '\0'));
    EXPECT_EQ(std::string_view(context.day->Now(0).name, 8), "上证指数");
}

TEST_F(ShanghaiNowFiles, FilesThatDontFitTheMarketAreRefused) {
    const std::string records = ContentOf(context, "ruknow");
    const std::string extras = ContentOf(context, "ruknowex");
    const auto withKind = [&](int position, char kind) {
        std::string changed = records;
        changed[position * sizeof(common::NowRecord)] = kind;
        return changed;
    };
    struct Case {
        const char* what;
        std::string records;
        std::string extras;
        bool isAccepted;
    };
    for (const Case& c : {Case{"one record more", records + std::string(128, '\0'), extras, true},
                          {"one record less", records.substr(128), extras, false},
                          {"one name less", records, extras.substr(20), false},
                          {"a category that the market lacks", withKind(2, 0x1F), extras, false},
                          {"an index among the stocks", withKind(1, 0x10), extras, false},
                          {"a stock among the indexes", withKind(0, 0x11), extras, false},
                          {"another market", withKind(1, 0x21), extras, false}}) {
        market.Restart();
        ChangeFile(context, "ruknow", c.records);
        ChangeFile(context, "ruknowex", c.extras);
        EXPECT_EQ(files.InitNowFiles(), c.isAccepted) << c.what;
    }
    market.Restart();
    MFile::Delete(context.files.PathOf("ruknow"));
    EXPECT_FALSE(files.InitNowFiles());
}

class HongKongDriver : public TestDriver, public HongKongSource {
public:
    using TestDriver::TestDriver;

    bool GetHkStaticAdditionByCode(std::string_view code, HkStaticData& item) const override {
        item = {};
        const bool isKnown = hasAdditions && code == "00700";
        item.data[127] = isKnown ? 's' : 0;
        return isKnown;
    }
    bool GetHkQuoteAdditionByCode(std::string_view code, HkQuoteData& item) const override {
        item = {};
        const bool isKnown = hasAdditions && code == "00700";
        item.data[63] = isKnown ? 'q' : 0;
        return isKnown;
    }
    bool hasAdditions = true;
};

TEST(HongKongNowFiles, HaveBrokerQueuesAndAdditions) {
    const std::vector<QuoteRecord> stocks = {MakeQuote(kHongKong, 0, "HSI", "恒生指数"),
                                             MakeQuote(kHongKong, 1, "00005", "汇丰控股"),
                                             MakeQuote(kHongKong, 1, "00700", "腾讯控股")};
    TestMarket market(kHongKong, stocks);
    MarketContext& context = market.context;
    HongKongDriver driver(market.host, stocks);
    market.host.baseDriver = &driver;
    NowFiles files(context);
    context.needsFullInit = true;
    ASSERT_TRUE(files.InitNowFiles());
    ASSERT_TRUE(files.InitBokFile());
    files.InitHkExtraFiles();

    std::string staticData(3 * 128, '\0');
    staticData.back() = 's';
    EXPECT_EQ(ContentOf(context, "ruknowe2"), staticData);
    EXPECT_TRUE(context.files.IsOpen(RealtimeFile::kHkStatic));
    std::string quoteData(3 * 64, '\0');
    quoteData.back() = 'q';
    EXPECT_EQ(ContentOf(context, "ruknowe3"), quoteData);

    // After a restart the source has none of the additions that came before.
    driver.hasAdditions = false;
    for (const int codeTable : {0, kTestDate}) {
        driver.readiness_.SetCodeTable(codeTable);
        market.Restart();
        ASSERT_TRUE(files.InitNowFiles());
        files.InitHkExtraFiles();
        EXPECT_EQ(ContentOf(context, "ruknowe2"), staticData);
        EXPECT_EQ(ContentOf(context, "ruknowe3"), quoteData);
    }

    // Additions of the day before don't stand in for what a full disk refuses.
    driver.hasAdditions = true;
    context.files.CloseRealtimeFiles();
    context.needsFullInit = true;
    {
        const FileSizeLimit limit(0);
        files.InitHkExtraFiles();
    }
    // What the market does after many failures.
    context.files.OpenRealtimeFiles();
    EXPECT_EQ(ContentOf(context, "ruknowe2") + ContentOf(context, "ruknowe3"), "");
    context.needsFullInit = false;
    files.WriteOwed();
    EXPECT_EQ(ContentOf(context, "ruknowe2"), staticData);
    EXPECT_EQ(ContentOf(context, "ruknowe3"), quoteData);
    EXPECT_TRUE(context.files.IsOpen(RealtimeFile::kHkStatic));

    EXPECT_EQ(ContentOf(context, "rukbok"), std::string(2 * 256, '\0'));
    market.Restart();
    ChangeFile(context, "rukbok", std::string(2 * 256, 'b'));
    EXPECT_TRUE(files.InitBokFile());
    EXPECT_EQ(context.day->brokerQueues[1].flag, 'b');
    ChangeFile(context, "rukbok", std::string(3 * 256, 'b'));
    EXPECT_FALSE(files.InitBokFile());
}

}  // namespace
}  // namespace transcoder
