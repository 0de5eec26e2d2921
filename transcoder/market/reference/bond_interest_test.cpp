/*
 * Runs WriteBondInterest for several markets against one page in a test folder and compares the
 * whole text. Each Write makes a new context, so only the page and the host's state last from one
 * call to the next. The page starts as "yesterday", text without a known title, which the first
 * section written must push out.
 */
#include "transcoder/market/reference/bond_interest.h"

#include <gmock/gmock.h>

#include <thread>

#include "transcoder/market/reference/test_reference.h"

namespace transcoder {
namespace {

constexpr const char* kPage = "sysdata\\realtime\\gzlx.txt";
const std::string kShanghaiHead =
    "上证国债利息信息，资料日期：03月05日\r\n"
    "    名称(代码)     计息日期   应计利息(每百元)  利息天数  票面利率\r\n";
const std::string kShanghaiSection =
    kShanghaiHead + "21国债07(019655)  2024,03,05           1.235元        123   3.2500%\r\n\r\n";
const std::string kShenzhenSection =
    "深证国债利息信息，资料日期：03月05日\r\n"
    "    名称(代码)     起息日期   应计利息(每百元)  到期日期   票面利率\r\n"
    "国债2301(102301)  2023,01,15         123.457元 2030,01,15   3.2500%\r\n\r\n";

struct BondPage : testing::Test, platform::TestFolder, TestLogs {
    BondPage() {
        PutFile(kPage, "yesterday");
        // 12346 / 10000 prints as 1.235 and 32500 / 10000 as 3.2500; Shenzhen's rate of 325 is
        // divided by 100 and prints the same.
        drivers[kShanghai].bondInterest = {{"019655", "21国债07", 20240305, 123, 12346, 32500}};
        drivers[kShenzhen].bondInterest = {{"102301", "国债2301", 20230115, 20300115, 1234567, 325}};
    }
    void Write(int market, int date = 20240305, const std::optional<std::string>& prepared = {}) {
        MarketContext context(host, market);
        context.clock.StartDay(date, MakeCategories(market), context.HGDELAYDATE);
        WriteBondInterest(context, &drivers[market], prepared);
    }

    // The drivers are made with the host, so it has to be declared before them.
    TestHost host;
    TestDriver drivers[kMarketCount] = {{host, {}}, {host, {}}, {host, {}}};
};

TEST_F(BondPage, EachMarketReplacesItsSectionAndWhatIsOfAnotherDay) {
    Write(kShenzhen);
    EXPECT_EQ(ReadWhole(kPage), kShenzhenSection);
    // Hong Kong has no section and leaves the page alone, so Shanghai still finds Shenzhen's and
    // goes behind it.
    Write(kHongKong);
    Write(kShanghai);
    EXPECT_EQ(ReadWhole(kPage), kShenzhenSection + kShanghaiSection);

    drivers[kShanghai].bondInterest.clear();
    Write(kShanghai);
    EXPECT_EQ(ReadWhole(kPage), kShenzhenSection + kShanghaiHead + "\r\n");
    // Shanghai's section has the title of the 5th, which a search for the 6th doesn't find, so it
    // goes.
    Write(kShenzhen, 20240306);
    EXPECT_THAT(ReadWhole(kPage), testing::AllOf(testing::HasSubstr("深证国债利息信息，资料日期：03月06日"),
                                                 testing::Not(testing::HasSubstr("03月05日"))));
}

TEST_F(BondPage, MarketsThatOpenTogetherLoseNoSection) {
    for (int day = 0; day < 50; ++day) {
        // Without a fresh page the next round would find both sections in place and write nothing.
        PutFile(kPage, "yesterday");
        std::thread other([&] { Write(kShenzhen); });
        Write(kShanghai);
        other.join();
        ASSERT_THAT(ReadWhole(kPage),
                    testing::AnyOf(kShenzhenSection + kShanghaiSection, kShanghaiSection + kShenzhenSection));
    }
}

TEST_F(BondPage, AFullDiskLeavesNoneAndBothMarketsWriteAgain) {
    {
        const FileSizeLimit limit(0);
        Write(kShanghai);
        Write(kShenzhen);
    }
    EXPECT_FALSE(platform::Exists(kPage));
    // Each market's failure has marked the other one. Shanghai's second write finds its section in
    // the page and leaves it; written anew, it would stand behind Shenzhen's.
    for (const int market : {kShanghai, kShenzhen, kShanghai}) {
        EXPECT_TRUE(host.state.owesReferenceFiles[market]);
        Write(market);
    }
    EXPECT_EQ(ReadWhole(kPage), kShanghaiSection + kShenzhenSection);
}

TEST_F(BondPage, APreparedOneTakesItsPlaceWhenItCan) {
    const std::string prepared(2000, 'x');
    {
        // The 2000 characters don't fit but the section does, so the page gets that instead.
        const FileSizeLimit limit(1000);
        Write(kShenzhen, 20240305, prepared);
    }
    EXPECT_EQ(ReadWhole(kPage), kShenzhenSection);
    EXPECT_THAT(Errors(), testing::HasSubstr("gzlx.txt]失败"));
    Write(kShanghai, 20240305, prepared);
    EXPECT_EQ(ReadWhole(kPage), prepared);
}

}  // namespace
}  // namespace transcoder
