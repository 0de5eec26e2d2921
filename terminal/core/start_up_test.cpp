#include "terminal/core/start_up.h"

#include <gmock/gmock.h>

#include <climits>
#include <random>

#include "platform/screen/test_screen.h"
#include "platform/test_file_server.h"
#include "platform/test_reports.h"
#include "platform/test_wait.h"
#include "terminal/core/base/test_dbf.h"
#include "terminal/core/tables/test_data_tree.h"
#include "terminal/core/tables/test_lists.h"

namespace terminal {
namespace {

using ::testing::HasSubstr;
using ::testing::Not;

// Notes where the data service is looked for.
struct NotedService : DataService {
    explicit NotedService(std::string& itsAddress) : address(itsAddress) {}
    bool Connect(const platform::IpxAddress& gateway) override {
        address = std::to_string(platform::CarrierAddress(gateway).port);
        return false;
    }
    std::string& address;
};

// An office with a file of each kind that a start reads, and a user who has been there before.
class StartUpTest : public ::testing::Test {
protected:
    StartUpTest() {
        std::filesystem::copy(platform::Path(SAMPLE_ROOT "/SYSCFG").Real(), "../../SYSCFG",
                              std::filesystem::copy_options::recursive);
        WriteMainland();
        WriteMdxInfo();
        PutFile(ConfigPath("SITE.INI"), "[SITE]\nProductTitle=样本\n");
        PutFile(ConfigPath("HYBK.INI"), "[银行板块]\n0,600000\n");
        PutFile(ConfigPath("L2.INI"), "[Gateway]\nNet=7F000001\nNode=000000000001\nSocket=9000\n");
        PutFile(DataPath("ZADA\\ZXMENU.INI"), "[资讯]\n早报,A.TXT\n");
        PutFile(BuildMarketFilePath(kShanghai, MarketFile::kBaseTable),
                MakeDbf({"STOCK_CODE", "AG"}, {{"600000", "1234"}}));
        PutFile(OwnUserPath(user, "ZXG.INI"), "[]\n0,600519\n1,000002\n");
        PutFile(OwnUserPath(user, "ALARM.DAT"), std::string(2 * sizeof(common::AlarmCondition), '\0'));
        common::UserConfig config{};
        config.maxBars = 777;
        config.colours[1] = 7;
        PutFile(OwnUserPath(user, "RUKDCFG4.DAT"), common::RecordText(config));
    }

    static bool Stay(Terminal&) { return true; }

    StartError BeginIn(Terminal& terminal, const Login& login = Stay, Start start = Start::kAnew) {
        {
            const DiskNeed need([](const std::string&, int) {});
            EXPECT_TRUE(terminal.fonts.LoadFonts(SAMPLE_ROOT "/SYSCFG/FONT/", 7));
        }
        terminal.session.user = user;
        Switches switches;
        switches.receives = false;
        return InitTerminal(terminal, start, switches, login, {});
    }

    // What the terminal knows when it begins anew.
    std::string Begin(const Login& login = Stay, Start start = Start::kAnew) {
        Terminal terminal(screen);
        std::string gateway;
        terminal.session.service = std::make_unique<NotedService>(gateway);
        const StartError error = BeginIn(terminal, login, start);
        if (error != StartError::kNone) return StartupErrorText(error);

        std::string known = terminal.session.site.productTitle + ' ' + gateway;
        for (const int market : {kShanghai, kShenzhen})
            known += ' ' + std::to_string(terminal.tables.Stocks(market).size());
        for (const int kind : {kSelfSelectedKind, 2})
            known += ' ' + CodesOf(terminal.tables, terminal.customLists.List(kind, 0).stocks);
        for (const size_t count :
             {terminal.alarms.Conditions().size(), terminal.infoMenus.dataTree.entries.size(),
              terminal.configuration.hotKeys.size(), size_t{terminal.side.hasBaseFigures}})
            known += ' ' + std::to_string(count);
        return known + ' ' + std::to_string(terminal.settings.config.maxBars);
    }

    bool Shows(std::string_view text) { return screen.Text().find(text) != std::string::npos; }

    const TestRoot root;
    platform::ManualClock clock{{2024, 3, 5, 10, 0, 0}};
    platform::TestScreen screen;
    platform::TestReports reports;
    const User user{.mode = LoginMode::kNetNode, .name = "NODE", .hasFolder = true};
};

TEST_F(StartUpTest, ATerminalThatBeginsAnewWaitsForWhatIsOnlyAwayForAMoment) {
    const std::string whole = Begin();
    ASSERT_THAT(whole, HasSubstr("600519 000002"));
    const std::string cases[] = {
        ConfigPath("SITE.INI"),
        ConfigPath("HYBK.INI"),
        ConfigPath("L2.INI"),
        OwnConfigPath("MENUS.INI"),
        OwnConfigPath("HOTKEY.INI"),
        DataPath("ZADA\\ZXMENU.INI"),
        BuildMarketFilePath(kShenzhen, MarketFile::kInfo),
        BuildMarketFilePath(kShenzhen, MarketFile::kNow),
        BuildMarketFilePath(kShanghai, MarketFile::kBaseTable),
        OwnUserPath(user, "RUKDCFG4.DAT"),
        OwnUserPath(user, "ZXG.INI"),
        OwnUserPath(user, "ALARM.DAT"),
        UserPath(user, ""),
        RootPath("SYSCFG"),
        RootPath("SYSDATA"),
    };
    for (const std::string& path : cases) {
        const std::string real = platform::Path(path).Real();
        const bool isFolder = std::filesystem::is_directory(real);
        std::filesystem::rename(real, "aside");
        // Can't be read.
        if (!isFolder) std::filesystem::create_directory(real);
        int waits = 0;
        screen.onWait = [&] {
            if (!Shows("正在做初始化")) return;
            // Meant for the page that was shown.
            screen.Press(platform::kEsc);
            if (++waits != 2) return;
            if (!isFolder) std::filesystem::remove(real);
            std::filesystem::rename("aside", real);
        };
        EXPECT_EQ(Begin(), whole) << path;
        EXPECT_EQ(waits, 2) << path;
    }
}

// However short or long: a page goes on without an answer after 0.4 s.
TEST_F(StartUpTest, AServerThatStumblesCostsAStartNothing) {
    using platform::TestFileServer;
    const std::string places[] = {"/", "SYSCFG", "SYSDATA", "USER", "SHASE", "RUKINFO", "SITE.INI", "QSMENU"};
    const std::string whole = Begin();
    for (unsigned seed = 1; seed <= 24; ++seed) {
        std::mt19937 random(seed);
        const auto draw = [&](int count) { return static_cast<int>(random() % count); };
        const int place = draw(std::size(places));
        // A file that fails alone is damaged.
        const bool fails = place < 5 && draw(2) == 0;
        const auto mood = fails ? TestFileServer::Mood::kFails : TestFileServer::Mood::kSilent;
        const Start start = draw(2) == 0 ? Start::kFirst : Start::kAnew;
        const TestFileServer healthy(places[place], mood, INT_MAX, 0);
        Begin(Stay, start);
        const TestFileServer stumbling(places[place], mood, 1 + draw(healthy.CountCalls()), 1 + draw(800));
        EXPECT_EQ(Begin(Stay, start), whole) << seed << " " << places[place] << " " << fails;
    }
}

TEST_F(StartUpTest, NewsWhoseServerIsAwayComeByThemselvesLater) {
    using platform::TestFileServer;
    PutFile(ConfigPath("QSMENU.INI"), "公告,A.TXT\n");
    // The folder above, which answers, is asked for each spelling.
    std::filesystem::rename(platform::Path(DataPath("ZADA")).Real(),
                            platform::Path(DataPath("")).Real() + "/zada");
    std::optional<TestFileServer> news;
    news.emplace("zada", TestFileServer::Mood::kFails, 1, INT_MAX);
    Terminal terminal(screen);
    ASSERT_EQ(BeginIn(terminal), StartError::kNone);
    const auto& entries = terminal.infoMenus.dataTree.entries;
    EXPECT_TRUE(entries.empty());
    EXPECT_FALSE(terminal.infoMenus.broker.entries.empty()) << "another server has it";

    news.reset();
    terminal.dispatcher.SetScreens({});
    EXPECT_TRUE(platform::Eventually([&] {
        clock.Advance(100);
        terminal.dispatcher.RunPage();
        return !entries.empty();
    }));
}

TEST_F(StartUpTest, NewsThatTheUserMayNotReadAreNeitherAwaitedNorDamaged) {
    using platform::TestFileServer;
    const TestFileServer news("ZADA", TestFileServer::Mood::kRefuses, 1, INT_MAX);
    std::string shown;
    screen.onWait = [&] { shown += screen.Text(); };
    Terminal terminal(screen);
    ASSERT_EQ(BeginIn(terminal), StartError::kNone);
    EXPECT_THAT(shown, Not(AnyOf(HasSubstr("正在做初始化"), HasSubstr("Damaged files"))));
    EXPECT_TRUE(terminal.infoMenus.areIncomplete) << "they may be allowed later";
}

TEST_F(StartUpTest, ALoginThatFailedIsTriedAgainInItsMode) {
    int tries = 0;
    const std::string whole = Begin();
    EXPECT_EQ(Begin([&](Terminal& terminal) {
                  EXPECT_EQ(terminal.session.user.mode, user.mode);
                  if (++tries == 1) terminal.session.user = {};
                  return tries == 2;
              }),
              whole);
}

TEST_F(StartUpTest, AFileThatStaysBrokenIsNamedAndKeepsNobodyOut) {
    const std::string whole = Begin();
    const std::string path = OwnUserPath(user, "ZXG.INI");
    std::filesystem::remove(platform::Path(path).Real());
    platform::CreateFolder(path);
    std::string shown;
    screen.onWait = [&] { shown += screen.Text(); };
    const uint64_t begin = platform::TickMillis();
    EXPECT_THAT(Begin(), AllOf(HasSubstr("样本 9000 "), Not(HasSubstr("600519"))));
    EXPECT_THAT(shown, HasSubstr("Damaged files:\n" + path));
    EXPECT_LE(platform::TickMillis() - begin, 40'000u);
}

TEST_F(StartUpTest, WhatTheTerminalNeedsIsWaitedForUntilTheUserGivesUp) {
    platform::DeleteFile(BuildMarketFilePath(kShenzhen, MarketFile::kNow));
    // Slow once, in a later try.
    const platform::TestFileServer server("/", platform::TestFileServer::Mood::kSilent, 2000, 50);
    int waits = 0;
    screen.onWait = [&] {
        const bool isOffered = Shows("要退出系统请按ESC键");
        EXPECT_TRUE(isOffered || waits < 5) << "it went away after " << waits;
        if (isOffered && ++waits == 100) screen.Press(platform::kEsc);
    };
    EXPECT_EQ(Begin(), StartupErrorText(StartError::kGivenUp));
    EXPECT_EQ(waits, 100);
}

}  // namespace
}  // namespace terminal
