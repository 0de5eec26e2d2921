#include "transcoder/market/day/code_table.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "common/text.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "transcoder/base/log.h"
#include "transcoder/market/test_market.h"

namespace transcoder {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// A market at its opening, with a source that has these securities and room for all of them.
class CodeTableMarket : public TestMarket {
public:
    CodeTableMarket(int market, const std::vector<QuoteRecord>& records, const EngineSettings& settings = {})
        : TestMarket(market, {}, settings), driver(host, records) {
        host.baseDriver = &driver;
        MakeRoom(static_cast<int>(records.size()));
    }

    void MakeRoom(int capacity) {
        context.day.Publish(std::make_shared<MarketDay>(context.market, capacity));
    }

    std::vector<std::string> Codes() const {
        std::vector<std::string> codes;
        for (int i = 0; i < context.day->layout.Count(); ++i)
            codes.emplace_back(context.day->Snapshot(i).Code());
        return codes;
    }

    TestDriver driver;
};

QuoteRecord MakeKeyedIndex(std::string_view code, uint32_t sortKey) {
    QuoteRecord quote = MakeQuote(kShanghai, 0, code, "");
    quote.tradeCount = sortKey;
    return quote;
}

TEST(CodeTable, IndexesStandFirstAndCategoriesTogether) {
    EngineSettings settings;
    settings.ShDrvMode = 0;
    CodeTableMarket shanghai(
        kShanghai,
        {MakeQuote(kShanghai, 2, "900901", ""), MakeKeyedIndex("000005", 0),
         MakeQuote(kShanghai, 1, "600001", ""), MakeKeyedIndex("000004", 3), MakeKeyedIndex("000003", 5),
         MakeQuote(kShanghai, 4, "010107", ""), MakeQuote(kShanghai, 1, "600000 ", ""),
         MakeKeyedIndex("000002", 0), MakeKeyedIndex("000001", 0)},
        settings);
    ASSERT_TRUE(InitCodeTable(shanghai.context));
    EXPECT_THAT(shanghai.Codes(), ElementsAre("000001", "000002", "000005", "000004", "000003", "600000",
                                              "600001", "900901", "010107"));

    const MarketDay& day = *shanghai.context.day;
    using Range = common::RealtimeLayout::Range;
    EXPECT_EQ(day.layout.indexCount, 5);
    EXPECT_EQ(day.layout.stockCount, 4);
    EXPECT_THAT(std::vector(day.layout.categories.begin(), day.layout.categories.begin() + 5),
                ElementsAre(Range{0, 5}, Range{0, 2}, Range{2, 1}, Range{3, 0}, Range{3, 1}));
    for (int i = 0; i < day.layout.Count(); ++i) {
        EXPECT_EQ(int{day.Snapshot(i).position}, i);
        EXPECT_EQ(day.FindStock(day.Snapshot(i).Code()), i);
    }
}

TEST(CodeTable, HongKongHas255IndexesInFallingOrder) {
    std::vector<QuoteRecord> records;
    for (int i = 0; i < 257; ++i) records.push_back(MakeQuote(kHongKong, 0, common::Format("%05d", i), ""));
    CodeTableMarket hongKong(kHongKong, records);
    ASSERT_TRUE(InitCodeTable(hongKong.context));
    const MarketDay& day = *hongKong.context.day;
    EXPECT_EQ(day.layout.indexCount, 255);
    EXPECT_EQ(day.Snapshot(0).Code(), "00254");
    EXPECT_EQ(day.Snapshot(254).Code(), "00000");
    EXPECT_EQ(day.layout.categories[15], (common::RealtimeLayout::Range{0, 2}));
    EXPECT_EQ(day.Snapshot(255).Code(), "00255");
}

TEST(CodeTable, HongKongBeginsWithTheIndexesThatStandForIt) {
    std::vector<QuoteRecord> records;
    for (const char* code : {"GEM", "HSCCI", "HSCEI ", "HSI", "HSTECH", "VHSI"})
        records.push_back(MakeQuote(kHongKong, 0, code, ""));
    records.push_back(MakeQuote(kHongKong, 1, "00700", ""));
    CodeTableMarket hongKong(kHongKong, records);
    ASSERT_TRUE(InitCodeTable(hongKong.context));
    EXPECT_THAT(hongKong.Codes(), ElementsAre("HSI", "HSCEI", "HSTECH", "VHSI", "HSCCI", "GEM", "00700"));
}

TEST(CodeTable, SettlesCategories) {
    enum Mode { kLibrary, kFiles, kFilesWithFixedIncome };
    // Number 12 is free: additional indexes get it when their source has them.
    CategoryTable categories = MakeCategories(kShanghai);
    categories.count = 12;
    categories.riskWarning = 9;
    categories.delisting = 10;
    categories.additionalIndex = 12;
    SetText(categories.kinds[1].codePatterns[0], "60****");
    SetText(categories.kinds[6].codePatterns[9], "1*1***");
    SetText(categories.kinds[8].codePatterns[0], "002***");

    const struct {
        int market;
        Mode mode;
        int category;
        int classCode;
        const char* code;
        const char* name;
        int settled;
        int baseCategory;
    } kCases[] = {
        {kShanghai, kLibrary, 1, 0, "600001", "*ST一", 9, 1},
        {kShanghai, kLibrary, 2, 0, "900901", "退市二", 10, 2},
        {kShanghai, kLibrary, 1, 0, "600001", "ST退市", 10, 9},
        {kShanghai, kLibrary, 3, 0, "500001", "ST基金", 3, 0},
        {kShanghai, kLibrary, 9, 0, "600001", "一", 9, 1},
        {kShanghai, kLibrary, 10, 0, "700001", "一", 10, 0},
        {kShanghai, kLibrary, 12, 0, "950001", "", 12, 0},
        {kShanghai, kLibrary, 13, 0, "600001", "", 7, 0},
        {kShanghai, kFiles, 3, 0, "600001", "ST一", 9, 1},
        {kShanghai, kFiles, 3, 0, "700001", "", 7, 0},
        {kShanghai, kFiles, 8, 0, "600001", "", 8, 0},
        {kShanghai, kFiles, 12, 0, "950001", "", 7, 0},
        {kShenzhen, kLibrary, 1, 1, "159001", "", 10, 0},
        {kShenzhen, kLibrary, 1, 2, "160001", "", 11, 0},
        {kShenzhen, kLibrary, 1, 3, "159001", "", 7, 0},
        {kShenzhen, kLibrary, 1, 9, "159001", "", 3, 0},
        {kShenzhen, kLibrary, 1, 9, "000001", "", 1, 0},
        {kShenzhen, kLibrary, 8, 15, "300001", "", 10, 8},
        {kShenzhen, kLibrary, 4, 15, "300001", "", 4, 0},
        {kShenzhen, kLibrary, 1, 0, "000001", "ST一", 1, 0},
        {kShenzhen, kLibrary, 1, 0, "002001", "", 8, 0},
        {kShenzhen, kLibrary, 1, 15, "002001", "", 10, 8},
        {kShenzhen, kLibrary, 2, 0, "002001", "", 2, 0},
        {kShenzhen, kFiles, 3, 0, "600001", "", 3, 0},
        {kShenzhen, kFiles, 6, 0, "600001", "", 1, 0},
        {kShenzhen, kFiles, 2, 0, "111001", "", 6, 0},
        {kShenzhen, kFilesWithFixedIncome, 2, 0, "111001", "", 5, 0},
        {kShenzhen, kFilesWithFixedIncome, 6, 0, "600001", "", 6, 0},
        {kHongKong, kFiles, 5, 0, "600001", "ST", 5, 0},
    };
    for (const auto& test : kCases) {
        SCOPED_TRACE(common::Format("case %d", static_cast<int>(&test - kCases)));
        EngineSettings settings;
        settings.ShDrvMode = settings.SzDrvMode = test.mode == kLibrary ? 0 : 1;
        settings.Enable_ShFix = test.mode == kFilesWithFixedIncome;
        QuoteRecord quote = MakeQuote(test.market, test.category, test.code, test.name);
        quote.classCode = static_cast<uint16_t>(test.classCode);
        CodeTableMarket opening(test.market, {quote}, settings);
        opening.SetCategories(categories);
        opening.host.state.additionalIndexSwitch = test.mode == kLibrary;
        ASSERT_TRUE(InitCodeTable(opening.context));
        const L2SnapshotRecord& stock = opening.context.day->Snapshot(0);
        EXPECT_EQ(int{stock.category}, test.settled);
        EXPECT_EQ(int{stock.baseCategory}, test.baseCategory);
    }
}

TEST(CodeTable, AllSecuritiesHaveACategoryOfTheMarket) {
    CodeTableMarket hongKong(kHongKong, {MakeQuote(kHongKong, 9, "00001", "")});
    CategoryTable categories = MakeCategories(kHongKong);
    categories.count = 6;
    hongKong.SetCategories(categories);
    ASSERT_TRUE(InitCodeTable(hongKong.context));
    EXPECT_EQ(int{hongKong.context.day->Snapshot(0).category}, 5);
}

TEST(CodeTable, LeavesOutWhatIsNoSecurityOfTheMarket) {
    const platform::ManualClock clock({2024, 3, 5, 9, 0, 0});
    QuoteRecord netValue = MakeQuote(kShanghai, 1, "519001", "");
    netValue.classCode = kNoSecurity;
    CodeTableMarket shanghai(
        kShanghai, {MakeQuote(kShanghai, 1, "600001", ""), netValue, MakeQuote(kShanghai, 1, "700001", ""),
                    MakeQuote(kShanghai, 1, "600002", ""), MakeQuote(kShanghai, 1, "700002", "")});
    CategoryTable categories = MakeCategories(kShanghai);
    categories.codeRules = {"60"};
    shanghai.SetCategories(categories);
    CreateLogDirectory();

    ASSERT_TRUE(InitCodeTable(shanghai.context));
    EXPECT_THAT(shanghai.Codes(), ElementsAre("700001", "700002"));
    EXPECT_THAT(ReadWhole("log\\s240305.log"), HasSubstr("[上海]市场按配置过滤代码过滤商品数为[2]"));

    shanghai.MakeRoom(4);
    ASSERT_TRUE(InitCodeTable(shanghai.context));
    EXPECT_THAT(shanghai.Codes(), ElementsAre("700001"));
}

TEST(CodeTable, KeepsTheOldDayUntilTheSourceIsReady) {
    CodeTableMarket shenzhen(kShenzhen, {MakeQuote(kShenzhen, 1, "000001", "")});
    const std::shared_ptr<MarketDay> before = shenzhen.context.day.Get();

    shenzhen.host.baseDriver = nullptr;
    EXPECT_FALSE(InitCodeTable(shenzhen.context));
    shenzhen.host.baseDriver = &shenzhen.driver;
    shenzhen.driver.readiness_.SetCodeTable(kTestDate - 1);
    EXPECT_FALSE(InitCodeTable(shenzhen.context));
    shenzhen.driver.readiness_.SetCodeTable(kTestDate);
    shenzhen.driver.quotes_.Replace(std::vector<QuoteRecord>(kMaximumStocks + 1));
    EXPECT_FALSE(InitCodeTable(shenzhen.context));
    EXPECT_EQ(shenzhen.context.day.Get(), before);
    EXPECT_EQ(before->layout.Count(), 0);
}

TEST(CodeTable, TakesWhatTheSourceSaysOfASecurity) {
    // This source doesn't fill in its market.
    QuoteRecord quote = MakeQuote(kShanghai, 1, "160001", "八个字节多", 12340);
    quote.classCode = 2;
    quote.unitSize = 10;
    quote.peRatio = -5;
    quote.haltFlag = 1;
    for (const int priceUnit : {0, 1000, 10000}) {
        quote.priceUnit = priceUnit;
        CodeTableMarket shenzhen(kShenzhen, {quote});
        ASSERT_TRUE(InitCodeTable(shenzhen.context));
        const L2SnapshotRecord& stock = shenzhen.context.day->Snapshot(0);
        EXPECT_EQ(int{stock.marketIndex}, kShenzhen);
        EXPECT_EQ(stock.Name(), "八个字节");
        EXPECT_EQ(int{stock.priceUnit}, 10000);
        EXPECT_EQ(uint32_t{stock.prevClose}, priceUnit == 10000 ? 12340u : 123400u);
        EXPECT_EQ(int{stock.unitSize}, 10);
        EXPECT_EQ(int{stock.peRatio}, -5);
        EXPECT_EQ(int{stock.haltFlag}, 0);
    }

    CodeTableMarket shanghai(kShanghai, {quote});
    ASSERT_TRUE(InitCodeTable(shanghai.context));
    const L2SnapshotRecord& stock = shanghai.context.day->Snapshot(0);
    EXPECT_EQ(uint32_t{stock.prevClose}, 12340u);
    EXPECT_EQ(int{stock.haltFlag}, 1);
}

TEST(CodeTable, TellsWhereNoInterestOfABondIsKnown) {
    QuoteRecord bond = MakeQuote(kShenzhen, common::kBonds, "101917", "");
    for (const int interest : {0, 1132}) {
        bond.peRatio = interest;
        CodeTableMarket shenzhen(kShenzhen, {bond, MakeQuote(kShenzhen, 1, "000001", "")});
        ASSERT_TRUE(InitCodeTable(shenzhen.context));
        EXPECT_EQ(int{shenzhen.context.day->Snapshot(0).peRatio}, 0);
        EXPECT_EQ(int{shenzhen.context.day->Snapshot(1).peRatio}, interest == 0 ? 0xFFFF : interest);
    }
}

TEST(NameTable, HasARecordForEachPosition) {
    TestMarket shenzhen(
        kShenzhen, {MakeQuote(kShenzhen, 0, "399001", "深证成指"), MakeQuote(kShenzhen, 3, "184688", "开元A"),
                    MakeQuote(kShenzhen, 3, "18469", "   ")});
    const char* path = "sysdata\\history\\Sznse\\nametbl.szn";
    EXPECT_FALSE(WriteNameTable(shenzhen.context));

    platform::CreateFolders("sysdata\\history\\Sznse");
    platform::ReplaceFile(path, std::string(160, 'x'));
    ASSERT_TRUE(WriteNameTable(shenzhen.context));
    using namespace std::string_literals;
    EXPECT_EQ(ReadWhole(path),
              "\x20"
              "399001深证成指\0"
              "\x23"
              "184688开元A   \0"
              "\x23"
              "18469\0"
              "18469   \0"s);
}

TEST(NameTable, StaysAsItIsForAFileDriver) {
    const TestMarket shanghai(kShanghai, {MakeQuote(kShanghai, 0, "000001", "")}, {.FileDrvMode = 1});
    platform::CreateFolders("sysdata\\history\\Shase");
    EXPECT_TRUE(WriteNameTable(shanghai.context));
    EXPECT_FALSE(platform::Exists("sysdata\\history\\Shase\\nametbl.sha"));
}

}  // namespace
}  // namespace transcoder
