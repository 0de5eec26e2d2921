#include "v5source/store/snapshot_files.h"

#include <gmock/gmock.h>

#include "PublicLibrary/DriverData/test_host.h"
#include "platform/test_files.h"
#include "platform/test_folder.h"

namespace v5 {
namespace {

constexpr char kFolder[] = "rt/files";
constexpr char kStocks[] = "rt/files/szstockl1.dbf";
constexpr size_t kStockHead = 1057, kStockRow = 433;

// An index, two shares and a repo, without quotes.
std::unique_ptr<DayTables> SmallDay(uint32_t date = 20240305) {
    auto day = std::make_unique<DayTables>();
    common::DriverMarketInfo info{};
    info.date = date;
    info.codeCount = 4;
    day->market.Set(info, {});
    common::IndexRecord index{};
    common::SetText(index.code, "399001");
    day->indexes.Append(index);
    for (const char* code : {"000001", "000002", "131810"}) {
        common::StockSnapshotL1Record stock{};
        common::SetText(stock.day.code, code);
        day->stocks.Append(stock);
        common::RepoWeightRecord repo{};
        common::SetText(repo.code, code);
        day->repos.Append(repo);
    }
    return day;
}

// With another number in each field.
void PutQuotes(DayTables& day) {
    day.indexes.EditByCode("399001", [](common::IndexRecord& index) {
        index = {{}, 9'100'000, 9'000'000, 8'900'000, 8'950'000, 9'050'000, 123456789012.345, 1LL << 62};
        common::SetText(index.code, "399001");
    });
    day.stocks.EditByCode("000002", [](common::StockSnapshotL1Record& stock) {
        stock.day = {{}, 1210, 1200, 1190, 1180, 1205, 98765.125, 8200};
        common::SetText(stock.day.code, "000002");
        stock.tradeCount = 77;
        stock.limitUp = 1298;
        stock.limitDown = 1062;
        for (uint32_t i = 0; i < 5; ++i) {
            stock.bids[i] = {1204 - i, 100 + i};
            stock.asks[i] = {1206 + i, 200 + i};
        }
        // Some are below zero.
        stock.refValue = static_cast<uint32_t>(-250);
    });
    day.repos.EditByCode("131810", [](common::RepoWeightRecord& repo) {
        repo.rate = 18500;
        repo.rateChange = -35;
        repo.prevRate = 18535;
        repo.lastChange = 12;
    });
}

template <class Record>
std::string BytesOfTable(const driverdata::MRecordTable<Record>& table) {
    return std::string(common::TextOf(common::ArrayBytes(table.CopyRange(0, SIZE_MAX))));
}

struct SnapshotFiles : testing::Test {
    bool LoadInto(DayTables& day) { return LoadSnapshots(kFolder, driver, day); }

    const platform::TestFolder folder;
    driverdata::TestHost host;
    const driverdata::DriverHost driver{common::kShenzhenL1Market, host.Block()};
};

TEST_F(SnapshotFiles, BringBackWhatWasSaved) {
    const auto day = SmallDay();
    PutQuotes(*day);
    SaveSnapshots(*day, kFolder, driver);
    const auto later = SmallDay();
    EXPECT_TRUE(LoadInto(*later));
    EXPECT_EQ(host.TakeLog(),
              "1 sendarix: 读取个股快照实时文件!\n1 sendarix: 读取指数实时文件!\n"
              "1 sendarix: 读取回购加权平均利率文件!\n");
    EXPECT_EQ(BytesOfTable(later->stocks), BytesOfTable(day->stocks));
    EXPECT_EQ(BytesOfTable(later->indexes), BytesOfTable(day->indexes));
    EXPECT_EQ(BytesOfTable(later->repos), BytesOfTable(day->repos));
}

TEST_F(SnapshotFiles, HaveARowForEachSecurityOfTheMarket) {
    const auto day = SmallDay();
    PutQuotes(*day);
    SaveSnapshots(*day, kFolder, driver);
    const std::string stocks = platform::ReadWhole(kStocks);
    ASSERT_EQ(stocks.size(), kStockHead + 4 * kStockRow);
    EXPECT_EQ(stocks.substr(0, 12), std::string_view("\x03\x18\x03\x05\x04\0\0\0\x21\x04\xB1\x01", 12));
    EXPECT_EQ(stocks.substr(kStockHead, 17),
              "0000001"
              "0         ");
    EXPECT_EQ(stocks.substr(kStockHead + kStockRow + 57, 36), "98765.125       8200                ");
    EXPECT_EQ(stocks.substr(kStockHead + 3 * kStockRow), std::string(kStockRow, '0'));
    EXPECT_EQ(platform::ReadWhole("rt/files/szindexl1.dbf").size(), 289u + 4 * 93);
    EXPECT_EQ(platform::ReadWhole("rt/files/szhgweightl1.dbf").size(), 193u + 4 * 67);
}

TEST_F(SnapshotFiles, DropDecimalsOfLargeAmounts) {
    const auto day = SmallDay();
    for (const auto& [amount, text] : {std::pair(999999999999.25, "999999999999.2501"),
                                       {1234567890123.25, "1234567890123.251"},
                                       {12345678901234.5, "12345678901234.51"},
                                       {1234567890123456.0, "12345678901234561"},
                                       // The rest of the row isn't written either.
                                       {12345678901234567.0, "00000000000000000"}}) {
        day->stocks.EditByCode("000001", [&](common::StockSnapshotL1Record& stock) {
            stock.day.amount = amount;
            stock.day.volume = 1;
        });
        SaveSnapshots(*day, kFolder, driver);
        EXPECT_EQ(platform::ReadWhole(kStocks).substr(kStockHead + 57, 17), text);
    }
}

TEST_F(SnapshotFiles, OfAnotherDayOrDamagedAreRemoved) {
    const auto spoiled = [&](const std::function<void(std::string&)>& spoil) {
        const auto day = SmallDay();
        PutQuotes(*day);
        SaveSnapshots(*day, kFolder, driver);
        std::string content = platform::ReadWhole(kStocks);
        spoil(content);
        platform::PutFile(kStocks, content);
        const auto later = SmallDay();
        host.TakeLog();
        EXPECT_FALSE(LoadInto(*later));
        EXPECT_THAT(host.TakeLog(),
                    testing::StartsWith("1 sendarix: 个股快照实时文件不是当天文件，清除此文件!\n"));
        EXPECT_EQ(BytesOfTable(later->stocks), BytesOfTable(SmallDay()->stocks));
        EXPECT_NE(BytesOfTable(later->indexes), BytesOfTable(SmallDay()->indexes));
        EXPECT_FALSE(platform::Exists(kStocks));
    };
    spoiled([](std::string& content) { content[3] = 4; });
    spoiled([](std::string& content) { content.pop_back(); });
    spoiled([](std::string& content) { content = "text"; });
    EXPECT_FALSE(LoadInto(*SmallDay()));
    EXPECT_THAT(host.TakeLog(),
                testing::StartsWith("1 sendarix: 个股快照实时文件不存在，从文件读取快照失败!\n"));
}

// A table of the day, but not ours: other columns, and securities that the day doesn't have.
TEST_F(SnapshotFiles, OfOthersChangeNothing) {
    const auto day = SmallDay();
    PutQuotes(*day);
    SaveSnapshots(*day, kFolder, driver);
    std::string content = platform::ReadWhole(kStocks);
    content.replace(kStockHead + kStockRow + 1, 6, "000009");
    platform::PutFile(kStocks, content);
    content = platform::ReadWhole("rt/files/szindexl1.dbf");
    content.replace(64, 4, "HIGH");
    platform::PutFile("rt/files/szindexl1.dbf", content);
    const auto later = SmallDay();
    LoadInto(*later);
    EXPECT_EQ(BytesOfTable(later->stocks), BytesOfTable(SmallDay()->stocks));
    EXPECT_EQ(BytesOfTable(later->indexes), BytesOfTable(SmallDay()->indexes));
}

TEST_F(SnapshotFiles, ThatCannotBeWrittenAreLogged) {
    platform::PutFile("rt", "no folder");
    SaveSnapshots(*SmallDay(), kFolder, driver);
    EXPECT_THAT(host.TakeLog(), testing::StartsWith("2 sendarix: 保存实时文件szstockl1.dbf失败[Err:-"));
}

TEST_F(SnapshotFiles, AreOnlyOfTablesWithRecords) {
    SaveSnapshots(DayTables(), kFolder, driver);
    EXPECT_FALSE(platform::Exists(kStocks));
}

}  // namespace
}  // namespace v5
