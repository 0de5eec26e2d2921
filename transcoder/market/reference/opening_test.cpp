// The reference data as whole openings bring them to a market, with the quotes that follow.
#include <gmock/gmock.h>

#include "platform/test_hung_file.h"
#include "platform/test_wait.h"
#include "transcoder/market/reference/test_reference.h"
#include "transcoder/market/test_day.h"

namespace transcoder {
namespace {

// The columns of the rows that the fixture puts into the table, in this order.
constexpr const char* kFinancialFields = "STOCK_CODE|ZGB|AG|BG|START_DATE";

std::vector<QuoteRecord> Shanghai() {
    std::vector<QuoteRecord> stocks = {
        MakeQuote(kShanghai, 1, "600000", "浦发银行"), MakeQuote(kShanghai, 1, "600001", "新股"),
        MakeQuote(kShanghai, 2, "900901", "云赛Ｂ股"), MakeQuote(kShanghai, 4, "019655", "国债"),
        MakeQuote(kShanghai, 7, "651001", "旧"),       MakeQuote(kShanghai, 7, "651002", "新")};
    for (QuoteRecord& quote : stocks) {
        // Prices are in thousandths of a yuan, so these limits are 12 and 8 yuan.
        quote.limitUp = 12000;
        quote.limitDown = 8000;
    }
    return stocks;
}

// A Shanghai day with six securities and a table that gives 600001 and 651002 the day's own date
// as listing date. 651001 and 019655 have no row, and 600002 has a row but is not among the day's
// securities.
struct Opening : testing::Test {
    Opening() {
        CreateLogDirectory();
        PutTable("sysdata\\history\\Shase\\SHBASE.DBF", kFinancialFields,
                 {"600000|300|200|100|20240304", "600001|1|1|1|20240305", "600002|1|1|1|20240305",
                  "900901|30.5|20|10|19920221", "651002|1|1|1|20240305"});
    }
    // The reference is into the current day's data, so it is fetched anew for each check.
    const L2SnapshotRecord& Stock(std::string_view code) {
        const MarketDay& securities = *day.Data().GetDay();
        return securities.Snapshot(securities.FindStock(code));
    }
    // Read from the file and not from memory, so a record that was changed but not written shows
    // up as old.
    common::NowExtra Extra(std::string_view code) {
        return RecordOf<common::NowExtra>(day.File("ruknowex"), Stock(code).position);
    }
    // In the file: the upper and the lower price limit of each security, in whole yuan.
    std::string Limits() {
        std::string limits;
        for (const char* code : {"600000", "600001", "651001", "651002"})
            limits += common::Format("%u-%u ", Extra(code).limitUp / 1000, Extra(code).limitDown / 1000);
        return limits;
    }

    TradingDay day{kShanghai, Shanghai()};
};

TEST_F(Opening, CapitalAndValuationsReachTheirSecurities) {
    // A bond, a share and a code the day does not have: only the bond may take its valuation.
    for (const char* code : {"019655", "600000", "019999"}) {
        day.Driver().bondValuations.push_back({{}, 101500, {}});
        SetText(day.Driver().bondValuations.back().code, code);
    }
    // The second round opens the same day again, and the figures have to be there as after the
    // first.
    for (const int minute : {930, 931}) {
        ASSERT_TRUE(day.Open());
        day.Trade(minute);
        // The A share takes 200 from AG, while the B share below takes 10 from BG and not 20 from
        // AG.
        EXPECT_EQ(float{Stock("600000").floatShares}, 200);
        EXPECT_EQ(float{Stock("900901").floatShares}, 10);
        EXPECT_EQ(float{Stock("900901").totalShares}, 30.5);
        EXPECT_EQ(uint32_t{Stock("900901").listingDate}, 19920221u);
        EXPECT_EQ(uint32_t{Extra("019655").bondValuation}, 101500u);
        EXPECT_EQ(uint32_t{Extra("600000").bondValuation}, 0u);
    }
}

TEST_F(Opening, ThereAreNoLimitsOnTheListingDay) {
    // One opening with the step for the 651 securities after it, then quotes, which must not bring
    // back limits that were cleared.
    const auto openAndTrade = [&](int minute) {
        ASSERT_TRUE(day.OpenMarket());
        day.Data().Update651Extras();
        day.Trade(minute);
    };
    // The table comes too late for the first start.
    platform::RenameFile("sysdata\\history\\Shase\\shbase.dbf", "late");
    day.Start();
    openAndTrade(930);
    EXPECT_THAT(TestLogs::Errors(), testing::HasSubstr("shbase.dbf] error, reason"));
    // Without the table no listing date is known, so each security keeps its limits.
    EXPECT_EQ(Limits(), "12-8 12-8 12-8 12-8 ");

    platform::RenameFile("late", "sysdata\\history\\Shase\\shbase.dbf");
    day.Start();
    openAndTrade(931);
    EXPECT_FALSE(day.WasFull());
    // Only 600001 and 651002 are listed on this day; 651001 has no row and keeps its limits.
    EXPECT_EQ(Limits(), "12-8 0-0 12-8 0-0 ");
    EXPECT_EQ(uint32_t{Stock("651001").limitDown}, 8000u);
    // LoadFinancialData clears limits in the extra record alone, so this checks that the snapshot
    // has lost its limit as well.
    EXPECT_EQ(uint32_t{Stock("651002").limitDown}, 0u);

    // On the next day the same listing dates lie in the past, and all limits are back.
    day.BeginNext(Shanghai());
    openAndTrade(930);
    EXPECT_EQ(Limits(), "12-8 12-8 12-8 12-8 ");
}

// Each source gets the least input that yields an output, and one opening has to produce all of
// the files.
TEST_F(Opening, EveryFileIsWritten) {
    PutFile("system\\cfg\\ssqd.ini", "[ETF]\nSH=..\n");
    PutFile(".\\500305.etf", "Fundid1=510051\n");
    // The index text bears the date of the previous trading day, 4 March, while the file below
    // bears that of the day itself.
    PutFile(".\\zsbx240304.txt", "000001|上证指数\n");
    PutFile(".\\dbp0305.txt", "600000|002|\n");
    EnterProgramFolder();
    CopySampleSettings();
    // WriteWarrantFile only refills a table that exists, so an empty one has to be there for the
    // warrant to get a row.
    PutTable("sysdata\\history\\Shase\\shqzxx.dbf", "QZ_CODE", {});
    TestDriver& driver = day.Driver();
    driver.cdrItems_.resize(1);
    driver.hltProducts_.resize(1);
    driver.warrants.resize(1);
    ASSERT_TRUE(day.Open());

    EXPECT_EQ(ReadRows("sysdata\\history\\Shase\\keyindex.dbf").size(), 1u);
    EXPECT_EQ(ReadRows("sysdata\\history\\Shase\\shqzxx.dbf").size(), 1u);
    EXPECT_EQ(Stock("600000").status[1], 'S');
    EXPECT_THAT(ReadWhole("sysdata\\realtime\\gzlx.txt"), testing::StartsWith("上证"));
    EXPECT_THAT(day.File("cdrcx"), testing::StartsWith(HeadOf(1)));
    EXPECT_TRUE(day.Files().contains("510051.TXT"));
    // The product made by resize has a blank code, and so has this update, so they match.
    day.Data().SetHltValues({{}, {0, 0x42424242}});
    // 295 bytes before the values and 4 of the first value, which is zero, make 299; "BBBB"
    // completes the record of 303.
    EXPECT_EQ(day.File("cpxx"), HeadOf(1) + std::string(299, '\0') + "BBBB");
}

TEST_F(Opening, WhatHangsComesWhenItsFolderIsBack) {
    // The three sources share one folder, yet each file is made to hang alone.
    PutFile(".\\netdrv.ini", "[Path]\nShDBPPath=in\nKeyIndexPath=in\nJWGZLX_PATH=in\n");
    constexpr const char* kKeyIndexes = "sysdata\\history\\Shase\\keyindex.dbf";
    constexpr const char* kPage = "sysdata\\realtime\\gzlx.txt";
    // A source file, its content and the sign by which its data can be seen to have arrived.
    struct Case {
        const char* file;
        const char* text;
        std::function<bool()> hasCome;
    };
    const Case cases[] = {
        {"in/dbp0305.txt", "600000|002|\n", [&] { return Stock("600000").status[1] == 'S'; }},
        {"in/zsbx240304.txt", "000001|上证指数\n", [&] { return platform::Exists(kKeyIndexes); }},
        {"in/gzlx.txt", "prepared", [&] { return ReadWhole(kPage) == "prepared"; }},
    };
    for (const Case& late : cases) {
        for (const Case& other : cases) PutFile(other.file, other.text);
        // The sign for the key indexes is that the table exists, so the one from the round before
        // has to go.
        platform::DeleteFile(kKeyIndexes);
        {
            const platform::HungFile hung(late.file);
            ASSERT_TRUE(day.Open());
            day.Trade(930);
            // The opening has to succeed despite the hung file, with the data of the two others in
            // place and only the late one missing.
            for (const Case& one : cases) EXPECT_EQ(one.hasCome(), &one != &late) << late.file << one.file;
        }
        PutFile(late.file, late.text);
        const auto allHaveCome = [&] {
            // Each try moves the manual clock on by ten minutes and trades, so a retry that waits
            // for time to pass gets its chance without a real delay.
            platform::ManualClock::Pass(10 * common::kMinuteMillis);
            day.Trade(931);
            return std::ranges::all_of(cases, [](const Case& one) { return one.hasCome(); });
        };
        EXPECT_TRUE(platform::Eventually(allHaveCome)) << late.file;
    }
}

}  // namespace
}  // namespace transcoder
