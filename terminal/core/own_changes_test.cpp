// What a user changes at two terminals, whose ways to his folder come and go.
#include <cstdlib>
#include <random>
#include <set>

#include "platform/test_reports.h"
#include "platform/test_wait.h"
#include "terminal/core/tables/test_lists.h"
#include "terminal/core/test_terminal.h"

namespace terminal {
namespace {

constexpr StockRef kStocks[] = {{kShanghai, 1, 0}, {kShanghai, 1, 1}, {kShanghai, 1, 2}, {kShenzhen, 1, 1}};

common::AlarmCondition AlarmAt(int ceiling) {
    common::AlarmCondition condition{};
    condition.ceiling = ceiling;
    return condition;
}

class OwnChangesTest : public TerminalTest {
protected:
    struct Place {
        explicit Place(std::string itsLink) : link(std::move(itsLink)) {}

        void TakeAway() {
            if (isThere) std::filesystem::rename(link, link + "-AWAY");
            isThere = false;
        }
        void BringBack() {
            if (!isThere) std::filesystem::rename(link + "-AWAY", link);
            isThere = true;
        }

        const std::string link;
        bool isThere = true;
        std::shared_ptr<OwnFiles> files = std::make_shared<OwnFiles>();
        std::unique_ptr<Terminal> run;
    };

    OwnChangesTest() {
        std::filesystem::create_directories("FILES/RUKD");
        platform::CreateFolders(RootPath("USER2"));
        for (const char* name : {"A", "B", "C"}) {
            places.emplace_back(platform::Path(RootPath("USER2")).Real() + "/" + name);
            std::filesystem::create_directory_symlink(std::filesystem::absolute("FILES"), places.back().link);
        }
        config.maxBars = 500;
        config.turnoverDays = 1;
    }
    ~OwnChangesTest() override {
        for (Place& place : places) place.BringBack();
    }

    void Begin(Place& place) {
        place.run = std::make_unique<Terminal>(screen);
        Terminal& run = *place.run;
        MakeMainland(run.tables);
        run.session.user = {
            .mode = LoginMode::kNetNode, .name = place.link.substr(place.link.size() - 1), .hasFolder = true};
        run.session.ownFiles = place.files;
        place.files->BeginRun();
        const DiskNeed need([](const std::string&, int) {});
        ASSERT_TRUE(run.settings.LoadUserConfig());
        run.ownTables.Load();
    }
    void BeginAnew() {
        for (const char* name : {"ZXG.INI", "ALARM.DAT"}) PutFile(std::string("FILES/RUKD/") + name, "");
        PutFile("FILES/RUKD/RUKDCFG4.DAT", common::RecordText(config));
        for (Place& place : places) Begin(place);
    }
    void ChangeWithoutShanghai(Place& place, StockRef stock) {
        Begin(place);
        MakeMarket(place.run->tables, kShanghai, {{"上证指数"}, {"上证Ａ股", {""}}});
        CustomLists& lists = place.run->customLists;
        lists.Reload(kSelfSelectedKind);
        if (lists.AddToCustomList(stock, 2) == ListChange::kUnchanged) lists.RemoveFromCustomList(stock, 2);
    }
    // Each file was written so much earlier.
    void Pass(int seconds) {
        clock.Advance(seconds * 1000);
        for (const std::string name : {"ZXG.INI", "ALARM.DAT", "RUKDCFG4.DAT"}) {
            const std::string file = "FILES/RUKD/" + name;
            std::filesystem::last_write_time(
                file, std::filesystem::last_write_time(file) - std::chrono::seconds(seconds));
        }
    }
    static bool IsSaved(Place& place) {
        place.files->SaveNow();
        return platform::Eventually([&] { return !place.files->IsSaving(0); });
    }
    static std::string ListIn(const Place& place, int list) {
        return CodesOf(place.run->tables, place.run->customLists.List(kSelfSelectedKind, list).stocks);
    }

    const platform::TestReports reports;
    std::vector<Place> places;
};

// Each terminal has a list, alarms and a setting that are changed there alone. A third one writes the same
// file, and knows less. Whatever happens on the way, the files end with all that was done at either.
TEST_F(OwnChangesTest, AllAreSavedWhateverComesAndGoes) {
    const char* const draws = std::getenv("DRAWS");
    for (unsigned seed = 1; seed <= (draws ? std::stoul(draws) : 24); ++seed) {
        SCOPED_TRACE(seed);
        std::mt19937 random(seed);
        const auto draw = [&](int count) { return static_cast<int>(random() % count); };
        // Some find all writes slow.
        for (Place& place : places) place.files = std::make_shared<OwnFiles>(draw(2) * 800);
        BeginAnew();
        std::vector<StockRef> lists[2];
        std::set<int> ceilings;
        int settings[2] = {config.maxBars, config.turnoverDays};
        for (int step = 0; step < 40; ++step) {
            const int who = draw(2);
            Place& place = places[who];
            Terminal& run = *place.run;
            std::vector<StockRef>& list = lists[who];
            const StockRef stock = kStocks[draw(4)];
            const auto at = std::ranges::find(list, stock);
            const int ceiling = 2 * draw(3) + who;
            switch (draw(8)) {
                case 0:
                case 1:
                    run.customLists.AddToCustomList(stock, who);
                    if (at == list.end()) list.push_back(stock);
                    break;
                case 2:
                    run.customLists.RemoveFromCustomList(stock, who);
                    if (at != list.end()) list.erase(at);
                    break;
                case 3:
                    if (list.size() < 2) break;
                    run.customLists.MoveCustomListEntryUp(1, who);
                    std::swap(list[0], list[1]);
                    break;
                case 4:
                    run.customLists.ReplaceCustomList(std::vector{stock}, who);
                    list = {stock};
                    break;
                case 5:
                    run.alarms.Put(AlarmAt(ceiling));
                    ceilings.insert(ceiling);
                    break;
                case 6:
                    run.alarms.Delete(AlarmAt(ceiling));
                    ceilings.erase(ceiling);
                    break;
                default:
                    (who == 0 ? run.settings.config.maxBars : run.settings.config.turnoverDays) =
                        static_cast<int16_t>(settings[who] = who == 0 ? 600 + step : 1 + step % 6);
                    run.settings.WriteUserConfig(ConfigPart::kParameters);
            }
            EXPECT_EQ(ListIn(place, who), CodesOf(run.tables, list));
            if (draw(8) == 0) ChangeWithoutShanghai(places[2], kStocks[3]);
            if (draw(4) == 0) place.isThere ? place.TakeAway() : place.BringBack();
            if (draw(4) == 0) Pass(5);
            // A start waits for the user's folder.
            if (place.isThere && draw(4) == 0) Begin(place);
        }
        for (Place& place : places) {
            place.BringBack();
            EXPECT_TRUE(IsSaved(place));
        }
        Begin(places[2]);
        const Terminal& reader = *places[2].run;
        std::set<int> saved;
        for (const auto& condition : reader.alarms.Conditions()) saved.insert(int{condition.ceiling});
        EXPECT_EQ(saved, ceilings);
        for (const int who : {0, 1}) EXPECT_EQ(ListIn(places[2], who), CodesOf(reader.tables, lists[who]));
        EXPECT_EQ(reader.settings.config.maxBars, settings[0]);
        EXPECT_EQ(reader.settings.config.turnoverDays, settings[1]);
        if (HasFailure()) return;
    }
}

TEST_F(OwnChangesTest, TheLaterOneOfTwoTerminalsStays) {
    for (const bool isLater : {true, false}) {
        BeginAnew();
        Place& late = places[0];
        const Terminal& other = *places[1].run;
        const auto change = [](Terminal& run, StockRef stock, int bars) {
            run.customLists.ReplaceCustomList(std::vector{stock}, 0);
            run.settings.config.maxBars = static_cast<int16_t>(bars);
            run.settings.WriteUserConfig(ConfigPart::kParameters);
        };
        late.TakeAway();
        if (!isLater) change(*places[1].run, kWine, 700);
        Pass(10);
        change(*late.run, kBank, 600);
        Pass(10);
        if (isLater) change(*places[1].run, kWine, 700);
        Pass(10);
        late.BringBack();
        EXPECT_TRUE(IsSaved(late));
        Begin(places[2]);
        EXPECT_EQ(ListIn(places[2], 0), isLater ? "600519" : "600000");
        EXPECT_EQ(places[2].run->settings.config.maxBars, isLater ? 700 : 600);
        EXPECT_EQ(other.session.ownFiles->IsSaving(0), false);
    }
}

}  // namespace
}  // namespace terminal
