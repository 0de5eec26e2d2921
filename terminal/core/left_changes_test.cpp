#include "terminal/core/left_changes.h"

#include <random>

#include "platform/test_reports.h"
#include "terminal/core/tables/test_lists.h"
#include "terminal/core/test_terminal.h"

namespace terminal {
namespace {

// Behind the start of a run whose user's folder has gone.
class LeftChangesTest : public TerminalTest {
protected:
    LeftChangesTest() {
        config.maxBars = 500;
        PutFile(OwnUserPath(session.user, "ZXG.INI"), "[]\n0,600519\n");
        for (const std::string& path :
             {OwnUserPath(session.user, "RUKDCFG4.DAT"), OwnConfigPath("RUKDCFG4.DFT")})
            PutFile(path, common::RecordText(config));
        session.user.hasFolder = true;
        folder_ = platform::Path(UserPath(session.user, "")).Real();
        MakeMainland(run.tables);
        run.session.user = session.user;
        Begin(run);
        TakeAway();
    }

    static void Begin(Terminal& begun) {
        TakeLeftChanges(begun);
        ASSERT_TRUE(begun.settings.LoadUserConfig());
        begun.settings.SaveAgain();
        begun.ownTables.Load();
    }
    void TakeAway() const { std::filesystem::rename(folder_, "AWAY"); }
    void BringBack() const { std::filesystem::rename("AWAY", folder_); }
    // As the user's files have it: the codes of the first list, the ceilings of his alarms, and a setting.
    std::string Saved(const User& user) {
        Terminal reader(screen);
        MakeMainland(reader.tables);
        reader.session.user = user;
        Begin(reader);
        std::string saved = ListIn(reader) + ",";
        for (const auto& condition : reader.alarms.Conditions())
            saved += std::to_string(condition.ceiling) + ",";
        return saved + std::to_string(reader.settings.config.maxBars);
    }
    static std::string ListIn(const Terminal& shown) {
        return CodesOf(shown.tables, shown.customLists.List(kSelfSelectedKind, 0).stocks);
    }
    static common::AlarmCondition AlarmAt(int ceiling) {
        common::AlarmCondition condition{};
        condition.ceiling = ceiling;
        return condition;
    }

    const platform::TestReports reports;
    Terminal run{screen};

private:
    std::string folder_;
};

TEST_F(LeftChangesTest, AreSavedWhileAnotherUserIsAtTheTerminal) {
    run.customLists.AddToCustomList(kBank, 0);
    run.alarms.Put(AlarmAt(1));
    run.settings.config.maxBars = 777;
    EXPECT_FALSE(run.settings.WriteUserConfig(ConfigPart::kParameters));
    LeftChanges left = ChangesLeftBy(run);
    SaveLeftChanges(left);
    EXPECT_EQ(left.size(), 1u);

    BringBack();
    // Listed since, so that the tables of that run don't know it.
    PutFile(OwnUserPath(session.user, "ZXG.INI"), "[]\n0,601999\n0,600519\n");
    SaveLeftChanges(left);
    EXPECT_TRUE(left.empty());
    EXPECT_EQ(Saved(session.user), "600519 600000,1,777");
    EXPECT_THAT(ReadWhole(OwnUserPath(session.user, "ZXG.INI")), testing::HasSubstr("0,601999"));
}

TEST_F(LeftChangesTest, MakeTheFirstFilesOfAUser) {
    std::filesystem::remove_all("AWAY/RUKD");
    run.customLists.AddToCustomList(kBank, 3);
    run.alarms.Put(AlarmAt(1));
    run.settings.config.maxBars = 777;
    EXPECT_FALSE(run.settings.WriteUserConfig(ConfigPart::kParameters));
    LeftChanges left = ChangesLeftBy(run);
    BringBack();
    SaveLeftChanges(left);
    EXPECT_TRUE(left.empty());
    EXPECT_THAT(ReadWhole(OwnUserPath(session.user, "ZXG.INI")), testing::HasSubstr("0,600000"));
    EXPECT_EQ(Saved(session.user), ",1,777");
}

// One user's folder comes and goes, and so does he; the other one does the same in one run, with his folder
// always there.
TEST_F(LeftChangesTest, ManyRunsLeaveWhatOneLongRunDoes) {
    BringBack();
    const User users[] = {session.user, {.mode = LoginMode::kNetNode, .name = "OTHER", .hasFolder = true}};
    const auto begin = [&](const User& user, LeftChanges left) {
        auto begun = std::make_unique<Terminal>(screen);
        MakeMainland(begun->tables);
        begun->session.user = user;
        begun->leftChanges = std::move(left);
        Begin(*begun);
        return begun;
    };
    for (unsigned seed = 1; seed <= 20; ++seed) {
        std::mt19937 random(seed);
        const auto draw = [&](int count) { return static_cast<int>(random() % count); };
        for (const User& user : users) {
            PutFile(OwnUserPath(user, "ZXG.INI"), "[]\n0,600519\n0,600001\n");
            PutFile(OwnUserPath(user, "ALARM.DAT"), "");
            PutFile(OwnUserPath(user, "RUKDCFG4.DAT"), common::RecordText(config));
        }
        const auto longRun = begin(users[1], {});
        auto shortRun = begin(users[0], {});
        bool isAway = false;
        for (int step = 0; step < 30; ++step) {
            const StockRef stock(kShanghai, 1, draw(3));
            const int place = draw(3);
            int change = draw(6);
            // He changes what he sees, and a run that began without his folder shows less.
            if (change < 3 && ListIn(*longRun) != ListIn(*shortRun)) change = 6;
            for (Terminal* const changed : {longRun.get(), shortRun.get()}) {
                if (change == 0) changed->customLists.AddToCustomList(stock, 0);
                if (change == 1) changed->customLists.RemoveFromCustomList(stock, 0);
                if (change == 2) changed->customLists.MoveCustomListEntryUp(place, 0);
                if (change == 3) changed->alarms.Put(AlarmAt(place));
                if (change == 4) changed->alarms.Delete(AlarmAt(place));
                if (change != 5) continue;
                changed->settings.config.maxBars = static_cast<int16_t>(600 + step);
                changed->settings.WriteUserConfig(ConfigPart::kParameters);
            }
            if (draw(4) == 0) {
                isAway ? BringBack() : TakeAway();
                isAway = !isAway;
            }
            if (draw(4) != 0) continue;
            LeftChanges left = ChangesLeftBy(*shortRun);
            if (draw(2) == 0) SaveLeftChanges(left);
            shortRun = begin(users[0], std::move(left));
        }
        if (isAway) BringBack();
        LeftChanges left = ChangesLeftBy(*shortRun);
        SaveLeftChanges(left);
        EXPECT_TRUE(left.empty()) << seed;
        EXPECT_EQ(Saved(users[0]), Saved(users[1])) << seed;
    }
}

}  // namespace
}  // namespace terminal
