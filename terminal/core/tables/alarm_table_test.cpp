#include "terminal/core/tables/alarm_table.h"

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

class AlarmTableTest : public ::testing::Test {
protected:
    AlarmTableTest() {
        MakeMainland(tables);
        MakeMarket(tables, kHongKong, {{"指数"}, {"主板", {"00005"}}});
        session.user.mode = LoginMode::kRegistered;
        session.user.name = "WANG";
        platform::CreateFolders(UserPath(session.user, ""));
        session.user.hasFolder = true;
    }

    // The places of the conditions for Shenzhen's two A shares and the one in Hong Kong.
    std::vector<int> Places() const {
        return {tables.Stocks(kShenzhen)[0].alarmIndex, tables.Stocks(kShenzhen)[1].alarmIndex,
                tables.Stocks(kHongKong)[0].alarmIndex};
    }
    // As another terminal of the user, or the next run, reads them.
    size_t CountInFile() {
        Session own;
        own.user = session.user;
        AlarmTable other(own, tables);
        other.Load();
        return other.Conditions().size();
    }
    std::string Path() const { return BuildSystemFilePath(SystemFile::kAlarms, session.user); }

    const TestRoot root;
    Session session;
    QuoteTables tables;
    AlarmTable alarms{session, tables};
    const AlarmCondition second = AlarmOf(AlarmCondition::kAnyMarket, "000002");
    const AlarmCondition hongKong = AlarmOf(kHongKong, "00005");
};

TEST_F(AlarmTableTest, TellsEachStockThePlaceOfItsCondition) {
    alarms.Load();
    for (const AlarmCondition& alarm : {AlarmOf(kShanghai, "000001"), second, AlarmOf(9, "600000"), hongKong})
        alarms.Put(alarm);
    EXPECT_EQ(Places(), (std::vector{-1, 1, 3}));
    alarms.Put(AlarmOf(kShenzhen, "000001"), second);
    EXPECT_EQ(Places(), (std::vector{1, -1, 3}));
    alarms.Delete(AlarmOf(kShanghai, "000001"));
    EXPECT_EQ(Places(), (std::vector{0, -1, 2}));
    EXPECT_EQ(CountInFile(), 3u);
}

TEST_F(AlarmTableTest, ReadsWholeRecordsUpToTheLimitAndTakesNoMore) {
    for (const auto& [bytes, count] : {std::pair{127, 1u}, {201 * 64, 200u}}) {
        PutFile(Path(), std::string(bytes, '\0'));
        alarms.Load();
        EXPECT_EQ(alarms.Conditions().size(), count);
    }
    alarms.Put(second);
    EXPECT_EQ(alarms.Conditions().size(), 200u);
}

TEST_F(AlarmTableTest, KeepsAChangeThatCannotBeSavedForTheRun) {
    alarms.Load();
    alarms.Put(second);
    {
        const platform::FileSizeLimit limit(100);
        alarms.Put(hongKong);
    }
    EXPECT_TRUE(alarms.HasUnsavedChanges());
    EXPECT_EQ(CountInFile(), 1u);
    alarms.Load();
    EXPECT_EQ(Places(), (std::vector{-1, 0, 1}));

    alarms.Delete(second);
    EXPECT_FALSE(alarms.HasUnsavedChanges());
    EXPECT_EQ(CountInFile(), 1u);
    PutFile(Path(), "");
    alarms.Load();
    EXPECT_TRUE(alarms.Conditions().empty());
}

TEST_F(AlarmTableTest, MakesNoChangeTwice) {
    alarms.Put(hongKong);
    {
        const platform::FileSizeLimit limit(10);
        alarms.Put(second);
        alarms.Put(AlarmOf(kShanghai, "600000"), hongKong);
    }
    const std::vector<AlarmCondition> changed = alarms.Conditions();
    PutFile(Path(), std::string(common::TextOf(common::ArrayBytes(changed))));
    alarms.Load();
    EXPECT_EQ(alarms.Conditions(), changed) << "the server took them, and its answer was lost";
    alarms.Put(second, changed[0]);
    EXPECT_THAT(alarms.Conditions(), ::testing::ElementsAre(second)) << "two became the same";
}

TEST_F(AlarmTableTest, KeepsWhatTheUserDoesAtAnotherTerminal) {
    alarms.Put(hongKong);
    Session own;
    own.user = session.user;
    AlarmTable other(own, tables);
    other.Load();
    alarms.Load();
    alarms.Put(second);
    other.Put(AlarmOf(kShanghai, "600000"));
    alarms.Delete(hongKong);
    other.Put(AlarmOf(kShenzhen, "000001"), second);
    EXPECT_THAT(other.Conditions(),
                ::testing::ElementsAre(AlarmOf(kShenzhen, "000001"), AlarmOf(kShanghai, "600000")));
    EXPECT_EQ(CountInFile(), 2u);
}

TEST_F(AlarmTableTest, AlarmsThatAreAwayForAMomentStay) {
    alarms.Put(hongKong);
    const std::string folder = platform::Path(RootPath("USER2")).Real();
    std::filesystem::rename(folder, "AWAY");
    alarms.Load();
    alarms.Put(second);
    EXPECT_TRUE(alarms.HasUnsavedChanges());
    EXPECT_EQ(alarms.Conditions().size(), 2u);
    EXPECT_FALSE(platform::Exists(RootPath("USER2")));

    std::filesystem::rename("AWAY", folder);
    alarms.Put(AlarmOf(kShanghai, "600000"));
    EXPECT_FALSE(alarms.HasUnsavedChanges());
    EXPECT_EQ(CountInFile(), 3u);
}

TEST_F(AlarmTableTest, WritesNothingForAGuestOrOverAFileThatItCannotRead) {
    session.user.mode = LoginMode::kAnonymous;
    alarms.Load();
    alarms.Put(second);
    EXPECT_TRUE(alarms.HasUnsavedChanges());
    EXPECT_EQ(CountInFile(), 0u);

    session.user.mode = LoginMode::kRegistered;
    platform::CreateFolders(Path());
    AlarmTable unread(session, tables);
    unread.Load();
    unread.Put(second);
    EXPECT_TRUE(unread.HasUnsavedChanges());
    EXPECT_EQ(unread.Conditions().size(), 1u);
}

}  // namespace
}  // namespace terminal
