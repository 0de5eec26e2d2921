#include "transcoder/market/source/quote_driver.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>

#include "platform/files.h"
#include "transcoder/market/test_market.h"

namespace transcoder {
namespace {

using testing::ElementsAre;

TEST(QuoteDriver, HasNothingUnderAnEmptyCode) {
    TestHost host;
    const TestDriver driver(host, {MakeQuote(kShanghai, 1, "600000", "")});
    for (const std::string_view code : {std::string_view(), std::string_view("      ")})
        EXPECT_EQ(driver.FindCodeIndex(code), -1);
}

TEST(QuoteDriver, ReadsTheCdrItemsOfItsMarket) {
    TestHost host;
    TestDriver driver(host, {});
    const auto itemsOf = [&](std::string_view content) {
        driver.ParseCdrFile(content, kShenzhen);
        std::vector<std::string> texts;
        for (const CdrItem& item : driver.GetCdrInfo())
            texts.emplace_back(reinterpret_cast<const char*>(&item), sizeof(item) - sizeof(item.reserved));
        return texts;
    };

    EXPECT_THAT(itemsOf("1,000001,C,1,0\r\n"
                        "0,000002,C,1,0\n"   // another market
                        "1,00003,C,1,0\n"    // five characters
                        "1,000004,B,1,0\r"   // unknown kind
                        "1,000004,CA,1,0\r"  // two kinds
                        "1,000005,c,2,0\n\r"
                        "1,000006,c,0,2\n"
                        "1,000007,c,0\n"
                        "1,000008,c,0,1,\n"
                        "\n"
                        "1,000001,a,0,1,"),
                ElementsAre("000001C10"));
    EXPECT_THAT(itemsOf("1,000001,A,0,1\r1,000001,a,1,1"), ElementsAre("000001A01", "000001a11"));
    // The old items stay.
    EXPECT_THAT(itemsOf(""), ElementsAre("000001A01", "000001a11"));
}

TEST(QuoteDriver, HandsOutTheCodesThatOnlyTheBaseHas) {
    TestHost host;
    QuoteRecord fund = MakeQuote(kShanghai, 1, "519001", "");
    fund.classCode = kNoSecurity;
    TestDriver base(host, {MakeQuote(kShanghai, 1, "600000", ""), MakeQuote(kShanghai, 1, "600001", ""), fund,
                           MakeQuote(kShanghai, 1, "600002", "")});
    TestDriver driver(host, {MakeQuote(kShanghai, 1, "600001", "")});
    const auto codes = [&] {
        std::vector<std::string> all;
        for (std::string code; driver.PopNewCode(code);) all.push_back(code);
        return all;
    };

    EXPECT_EQ(driver.CollectUnknownCodes(kShanghai), -2);
    host.baseDriver = &base;
    base.readiness_.SetCodeTable(kTestDate - 1);
    EXPECT_EQ(driver.CollectUnknownCodes(kShanghai), -2);
    base.readiness_.SetCodeTable(kTestDate);
    EXPECT_EQ(driver.CollectUnknownCodes(kShanghai), 2);
    EXPECT_EQ(driver.CollectUnknownCodes(kShanghai), -1);
    // Codes can be asked for again and again.
    EXPECT_THAT(codes(), ElementsAre("600000", "600002"));
    EXPECT_THAT(codes(), ElementsAre("600000", "600002"));

    driver.quotes_.Replace(
        std::vector{MakeQuote(kShanghai, 1, "600000", ""), MakeQuote(kShanghai, 1, "600001", "")});
    for (TestDriver* source : {&driver, &base}) source->readiness_.SetCodeTable(kTestDate + 1);
    std::string code;
    EXPECT_TRUE(driver.PopNewCode(code));
    EXPECT_EQ(driver.CollectUnknownCodes(kShanghai), 1);
    EXPECT_THAT(codes(), ElementsAre("600002"));

    // It has gone and come back without one.
    driver.quotes_.Replace(std::vector{MakeQuote(kShanghai, 1, "600000", "")});
    EXPECT_EQ(driver.CollectUnknownCodes(kShanghai), 2);
    EXPECT_THAT(codes(), ElementsAre("600001", "600002"));
}

class ConnectProductTest : public testing::Test {
protected:
    ConnectProductTest() : driver_(host_, {}) {
        driver_.hltProducts_.resize(3);
        driver_.hltClosings_.resize(2);
        for (int i = 0; i < 3; ++i) SetText(driver_.hltProducts_[i].code, "65100" + std::to_string(i));
        SetText(driver_.hltClosings_[0].name, "ALPHA");
        SetText(driver_.hltClosings_[1].name, "A name of 20 letters");
    }

    TestHost host_;
    TestDriver driver_;
};

TEST_F(ConnectProductTest, AreFoundFromAHint) {
    HltRecord product;
    for (const int hint : {0, 1, 2}) {
        EXPECT_TRUE(driver_.FindHltInfo("651001", hint, product));
        EXPECT_EQ(std::string_view(product.code, 6), "651001");
    }
    for (const int hint : {-1, 3}) EXPECT_FALSE(driver_.FindHltInfo("651001", hint, product));
    EXPECT_FALSE(driver_.FindHltInfo("651003", 0, product));

    HltClosing closing;
    EXPECT_TRUE(driver_.FindHltCloseInfo("A name of 20 letters and more", 0, closing));
    EXPECT_EQ(std::string_view(closing.name, 20), "A name of 20 letters");
    // Fits both; the hint decides.
    EXPECT_TRUE(driver_.FindHltCloseInfo("A", 1, closing));
    EXPECT_EQ(std::string_view(closing.name, 20), "A name of 20 letters");
    EXPECT_FALSE(driver_.FindHltCloseInfo("ALPHABET", 0, closing));
    // The third product has no closing record; a fourth one isn't there.
    EXPECT_TRUE(driver_.FindHltCloseInfo("ALPHA", 2, closing));
    EXPECT_FALSE(driver_.FindHltCloseInfo("ALPHA", 3, closing));
}

TEST_F(ConnectProductTest, HaveNoMoreClosingRecordsThanProducts) {
    EXPECT_EQ(driver_.GetHltCloseInfo().size(), 2);
    driver_.hltProducts_.resize(1);
    EXPECT_EQ(driver_.GetHltCloseInfo().size(), 1);
    HltClosing closing;
    EXPECT_FALSE(driver_.FindHltCloseInfo("A name of 20 letters", 0, closing));
}

TEST_F(ConnectProductTest, TellTheLanTheirValues) {
    HltValueUpdate update{{'6', '5', '1', '0', '0', '1'}, {0x01020304, -2}};
    EXPECT_TRUE(driver_.SetHltValues(update));
    driver_.BroadcastHltCodes(update);
    driver_.BroadcastAllHltCodes();
    ASSERT_EQ(host_.broadcast.size(), 4);
    EXPECT_EQ(host_.broadcast[0].type, 254);
    const char body[] =
        "\0"
        "651001"
        "\4\3\2\1"
        "\xFE\xFF\xFF\xFF"
        "\0";
    EXPECT_EQ(std::memcmp(host_.broadcast[0].body, body, sizeof(body)), 0);
    EXPECT_EQ(std::memcmp(&host_.broadcast[0], &host_.broadcast[2], sizeof(common::LanBroadcastRecord)), 0);

    update.code[5] = '9';
    EXPECT_FALSE(driver_.SetHltValues(update));
}

}  // namespace
}  // namespace transcoder
