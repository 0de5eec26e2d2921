#include "transcoder/market/day/categories.h"

#include <gmock/gmock.h>

#include "platform/clock.h"
#include "transcoder/market/test_market.h"

namespace transcoder {
namespace {

using testing::ElementsAre;

class CategoriesTest : public testing::Test {
protected:
    CategoriesTest() { platform::CreateFolder("cfg"); }

    // Every category trades in the morning and the afternoon.
    static common::KindFile MakeKinds(int count) {
        common::KindFile file{};
        std::ranges::fill(file.categoryCounts, static_cast<uint8_t>(count));
        for (auto& kinds : file.kinds)
            for (common::KindRecord& kind : kinds) {
                kind.periods = {2, {{930, 1130}, {1300, 1500}}};
                std::fill_n(&kind.codePatterns[0][0], sizeof(kind.codePatterns), '*');
            }
        return file;
    }

    static void Write(const char* path, const common::KindFile& file,
                      size_t size = sizeof(common::KindFile)) {
        platform::ReplaceFile(path, common::RecordText(file).substr(0, size));
    }

    std::shared_ptr<CategoryTable> Load(int market) const {
        std::string failure;
        std::shared_ptr<CategoryTable> table = LoadCategories(host_, market, failure);
        EXPECT_NE(failure.empty(), !table);
        return table;
    }
    // 0 when the market can't be opened.
    int CountOf(int market) const {
        const auto table = Load(market);
        return table ? table->count : 0;
    }

    const platform::TestFolder folder_;
    TestHost host_;
};

TEST_F(CategoriesTest, TheDateChoosesTheKindFile) {
    platform::ManualClock clock({2011, 3, 6, 23, 59, 59});
    Write("cfg\\rukkind.cfg", MakeKinds(10));
    Write("cfg\\rukkind1.cfg", MakeKinds(11));
    EXPECT_EQ(CountOf(kShenzhen), 10);

    platform::ReplaceFile("cfg\\hktime.ini", "[timestep]\r\ntime2 = 20110309\r\n");
    EXPECT_EQ(CountOf(kShenzhen), 10);
    clock.Advance(1000);
    EXPECT_EQ(CountOf(kHongKong), 11);
    clock.SetTime({2011, 3, 9});
    EXPECT_EQ(CountOf(kShanghai), 10) << "the default stands in for a missing file";
    EXPECT_EQ(CountOf(kHongKong), 0);
    Write("cfg\\rukkind2.cfg", MakeKinds(12));
    EXPECT_EQ(CountOf(kHongKong), 12);
}

TEST_F(CategoriesTest, RefusesAKindFileThatNoDayCanBeMadeOf) {
    common::KindFile file = MakeKinds(200);
    file.kinds[kShenzhen][3].periods.count = 9;
    const size_t endOfShenzhen = offsetof(common::KindFile, kinds) + 2 * sizeof(file.kinds[0]);
    Write("cfg\\rukkind.cfg", file, endOfShenzhen);
    const auto table = Load(kShenzhen);
    ASSERT_TRUE(table);
    EXPECT_EQ(table->count, kCategoryCount);
    EXPECT_EQ(table->kinds[3].periods.count, 4);
    EXPECT_FALSE(Load(kHongKong));
    Write("cfg\\rukkind.cfg", file, endOfShenzhen - 1);
    EXPECT_FALSE(Load(kShenzhen));

    file.kinds[kShanghai][5].periods.periods[1] = {1500, 1300};
    file.kinds[kShenzhen][0].periods.count = 0;
    file.categoryCounts[kHongKong] = 0;
    Write("cfg\\rukkind.cfg", file);
    for (int market = 0; market < kMarketCount; ++market) EXPECT_FALSE(Load(market)) << market;
}

TEST_F(CategoriesTest, ShenzhenTakesItsDelistingBoardFromTheSecondBlock) {
    common::KindFile file = MakeKinds(12);
    SetText(file.kinds[kShenzhen][9].name, "深证退市");
    SetText(file.kinds[kShenzhen][10].name, "深证ETF");
    SetText(file.kinds[kShenzhen][12].name, "上证退市");
    Write("cfg\\rukkind.cfg", file);
    const auto table = Load(kShenzhen);
    ASSERT_TRUE(table);
    EXPECT_EQ(table->count, 12);
    EXPECT_EQ(table->delisting, 9);
    EXPECT_EQ(table->additionalIndex, kNoCategory);
    EXPECT_EQ(table->FindByName("深证ETF"), 10) << "shorter than the field";
    const common::KindRecord& kind = table->kinds[9];
    EXPECT_EQ(kind.decimals, 2);
    EXPECT_EQ(int{kind.tradingUnit}, 100);
    EXPECT_EQ(int{kind.priceUnit}, 1000);
    EXPECT_EQ(int{kind.periods.periods[0].start}, 570);
    EXPECT_EQ(int{kind.periods.periods[1].end}, 900);
}

TEST_F(CategoriesTest, ShanghaiAddsBoardsWhileThereIsRoom) {
    struct Case {
        int count;
        bool hasPreIssue;
        const char* named14;
        int newCount;
        int additionalIndex;
    };
    const Case cases[] = {
        {14, false, "", 14, 14},        {14, true, "", 15, 15},          {15, true, "", 16, kNoCategory},
        {15, true, "附加指数", 16, 14}, {16, true, "", 16, kNoCategory},
    };
    for (const Case& c : cases) {
        common::KindFile file = MakeKinds(c.count);
        SetText(file.kinds[kShanghai][12].name, "风险警示");
        SetText(file.kinds[kShanghai][13].name, "上证退市");
        if (c.count > 14) SetText(file.kinds[kShanghai][14].name, c.named14);
        file.kinds[kShanghai][4].tradingUnit = 10;
        Write("cfg\\rukkind.cfg", file);
        host_.state.treasuryPreIssueFlag = c.hasPreIssue;
        const auto table = Load(kShanghai);
        ASSERT_TRUE(table);
        EXPECT_EQ(table->count, c.newCount);
        EXPECT_EQ(table->additionalIndex, c.additionalIndex);
        EXPECT_EQ(table->riskWarning, 12);
        EXPECT_EQ(table->delisting, 13);
        if (c.newCount == c.count) continue;
        const common::KindRecord& added = table->kinds[c.count];
        EXPECT_EQ(std::string_view(added.name, sizeof(added.name)), "预 发 行");
        EXPECT_EQ(added.kindCode, c.count + 16);
        EXPECT_EQ(added.decimals, 3);
        EXPECT_EQ(int{added.tradingUnit}, 10);
    }
}

TEST_F(CategoriesTest, CodesBelongToCategoriesOrAreLeftOutByTheirBeginning) {
    common::KindFile file = MakeKinds(3);
    std::string_view("60****000001").copy(file.kinds[kShanghai][1].codePatterns[0], 12);
    Write("cfg\\rukkind.cfg", file);
    std::string rules(512, '*');
    rules.replace(152 + 6, 6, "60****");
    rules.replace(152 + 54, 6, 6, '\0');
    rules.replace(212, 6, "399001");
    platform::ReplaceFile("cfg\\RUKOPRA.CFG", rules);

    const auto shanghai = Load(kShanghai);
    ASSERT_TRUE(shanghai);
    EXPECT_EQ(shanghai->FindByPattern("600000"), 1);
    EXPECT_EQ(shanghai->FindByPattern("000002"), kNoCategory);
    EXPECT_TRUE(shanghai->IsLeftOut("600000"));
    EXPECT_FALSE(shanghai->IsLeftOut("510050"));
    EXPECT_THAT(Load(kShenzhen)->codeRules, ElementsAre("399001"));

    rules.pop_back();
    platform::ReplaceFile("cfg\\RUKOPRA.CFG", rules);
    EXPECT_THAT(Load(kShenzhen)->codeRules, ElementsAre());
}

}  // namespace
}  // namespace transcoder
