#include "terminal/info/security/security_pages.h"

#include "terminal/info/security/test_security.h"

namespace terminal {
namespace {

TEST_F(SecurityPages, ATypedNumberLeadsToTheOthersOfItsKind) {
    const std::tuple<ScreenCode, StockRef, const char*, ScreenCode> cases[] = {
        {kTradeDetailsCode, kBank, "F2", kPriceTableCode},
        {kTradeDetailsCode, kBank, "F10", kCompanyTextCode},
        {kTradeDetailsCode, kBank, "F1", kTradeDetailsCode},
        {kPriceTableCode, kBank, "01 Enter", kTradeDetailsCode},
        {kPriceTableCode, kBank, "Shift+F1", kCompanyFactsCode},
        {kStockPeriodReportCode, kBank, "F2", kShareChangesCode},
        {kStockPeriodReportCode, kBank, "F2 F1", kStockPeriodReportCode},
        {kCompanyFactsCode, kBank, "F2", kPriceTableCode},
        {kCompanyTextCode, kBank, "F1", kTradeDetailsCode},
        {kCompanyTextCode, kBank, "Enter", kStockPicturesCode},
        {kIndexMinutesCode, kShanghaiIndex, "F2", kIndexFiveMinutesCode},
        {kIndexFiveMinutesCode, kShanghaiIndex, "F1", kIndexMinutesCode},
        {kIndexMinutesCode, kShanghaiIndex, "Shift+F1", kIndexMinutesCode},
        {kCompanyTextCode, kShanghaiIndex, "F2", kIndexFiveMinutesCode},
    };
    for (const auto& [code, stock, keys, next] : cases) {
        Open(code, stock, 5);
        Press(keys);
        EXPECT_EQ(context.code, next) << std::hex << code << ' ' << keys;
        EXPECT_EQ(context.item, next == kStockPicturesCode ? 0 : 5);
    }
}

TEST_F(SecurityPages, AreOneDetourHoweverManyAreVisited) {
    Open(kTradeDetailsCode, kBank);
    Press("F2 F10 Shift+F1 Esc");
    EXPECT_EQ(context.code, kRealtimeCode);
    Press("Esc");
    EXPECT_EQ(context.code, kListCode);
}

TEST_F(SecurityPages, TheFourPicturesHaveTheListBehindThem) {
    Open(kCompanyTextCode, kBank);
    Press("Enter");
    ASSERT_EQ(context.wayBack.size(), 1u);
    EXPECT_EQ(context.wayBack[0].code, kListCode);
}

}  // namespace
}  // namespace terminal
