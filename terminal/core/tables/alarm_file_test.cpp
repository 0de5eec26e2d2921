#include "terminal/core/tables/alarm_file.h"

#include <gmock/gmock.h>

#include "platform/test_size_limit.h"
#include "terminal/core/tables/test_data_tree.h"

namespace terminal {
namespace {

using common::AlarmCondition;

AlarmCondition AlarmOf(int market, std::string_view code) {
    AlarmCondition alarm{};
    SetText(alarm.code, code);
    alarm.market = static_cast<uint8_t>(market);
    return alarm;
}

class AlarmFile : public ::testing::Test {
protected:
    AlarmFile() {
        MakeMainland(tables);
        MakeMarket(tables, kHongKong, {{"指数"}, {"主板", {"00005"}}});
        platform::CreateFolders(OwnUserPath(user, ""));
    }

    int AlarmIndex(int market, int index) const { return tables.Stocks(market)[index].alarmIndex; }

    const TestRoot root;
    User user{.mode = LoginMode::kRegistered, .name = "WANG"};
    QuoteTables tables;
};

TEST_F(AlarmFile, TellsEachStockItsConditionAnewAtEveryLoading) {
    const std::vector alarms = {AlarmOf(kShanghai, "000001"), AlarmOf(AlarmCondition::kAnyMarket, "000002"),
                                AlarmOf(kHongKong, "00005"), AlarmOf(9, "600000")};
    ASSERT_TRUE(SaveAlarms(user, alarms));
    EXPECT_EQ(LoadAlarms(user, tables).size(), 4u);
    EXPECT_EQ(AlarmIndex(kShenzhen, 1), 1);
    EXPECT_EQ(AlarmIndex(kHongKong, 0), 2);
    EXPECT_EQ(AlarmIndex(kShanghai, 0), QuoteSlot::kNone);
    EXPECT_EQ(AlarmIndex(kShenzhen, 0), QuoteSlot::kNone);

    ASSERT_TRUE(SaveAlarms(user, std::span(alarms).subspan(2, 1)));
    LoadAlarms(user, tables);
    EXPECT_EQ(AlarmIndex(kShenzhen, 1), QuoteSlot::kNone);
    EXPECT_EQ(AlarmIndex(kHongKong, 0), 0);
}

TEST_F(AlarmFile, ReadsWholeRecordsUpToTheLimit) {
    EXPECT_TRUE(LoadAlarms(user, tables).empty());
    for (const auto& [bytes, count] : {std::pair{127, 1u}, {201 * 64, 200u}}) {
        PutFile(BuildSystemFilePath(SystemFile::kAlarms, user), std::string(bytes, '\0'));
        EXPECT_EQ(LoadAlarms(user, tables).size(), count);
    }
}

TEST_F(AlarmFile, StaysAsItWasAfterAFailureAndForAGuest) {
    ASSERT_TRUE(SaveAlarms(user, std::vector<AlarmCondition>(1)));
    {
        const platform::FileSizeLimit limit(150);
        EXPECT_FALSE(SaveAlarms(user, std::vector<AlarmCondition>(3)));
    }
    user.mode = LoginMode::kAnonymous;
    EXPECT_TRUE(SaveAlarms(user, {}));
    EXPECT_EQ(LoadAlarms(user, tables).size(), 1u);
}

}  // namespace
}  // namespace terminal
