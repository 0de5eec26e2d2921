// The built program, without a display and on a fast clock, between the exchanges' files and its data tree.
#include <gmock/gmock.h>

#include "common/datatree/history_files.h"
#include "common/datatree/mdx_info.h"
#include "platform/test_program.h"
#include "transcoder/app/engine/test_engine.h"
#include "transcoder/sources/test_exchange.h"

namespace transcoder {
namespace {

using ::testing::HasSubstr;

using platform::Await;

// At this time of 2024-03-05.
platform::TestProgram Program(int hhmm, const char* argument = "", const char* file = L2MDX_FILE) {
    return {{file, argument},
            {platform::MadeClock::From({2024, 3, 5, hhmm / 100, hhmm % 100}, 60).Setting()}};
}

class Transcoder : public ::testing::Test {
protected:
    Transcoder() { PutFile("zvdrv.ini", "[Path]\nMKTDT=mktdt03.txt\nSJSHQ=sjshq.dbf\n"); }

    static void PutQuotes(int time, double price, double volume) {
        PutFile("mktdt03.txt",
                MakeMktdtOf(20240305, time,
                            {MakeMktdt(kMktdtIndex, "000001", "上证指数", 3000, 3001, volume),
                             MakeMktdt(kMktdtShare, "600000", "样本银行", 10, price, volume)}));
        const auto row = [&](const char* security, double last) {
            return common::Format("%s|%g|%g|%g|%g|%g|%g|%g", security, last, last, last, last, last, volume,
                                  last * volume);
        };
        PutFile("sjshq.dbf", MakeTableOf("HQZQDM|HQZQJC|HQZRSP|HQJRKP|HQZGCJ|HQZDCJ|HQZJCJ|HQCJSL|HQCJJE",
                                         {"000000|20240305", row("000002|样本电器", price),
                                          row("399001|深证成指", 9000)}));
    }
    // Both markets' shares have this price, in thousandths.
    static bool ShowsPrice(uint32_t price) {
        return std::ranges::all_of(std::array{"Shase/ruknow.sha", "Sznse/ruknow.szn"}, [&](std::string name) {
            const std::string file = ReadWhole("sysdata/realtime/" + name);
            return file.size() == 2 * sizeof(common::NowRecord) &&
                   RecordOf<common::NowRecord>(file, 1).last == price;
        });
    }
    bool Logs(std::string_view afterMarketName) const {
        const std::string log = folder.Log('s');
        return std::ranges::all_of(std::array{kShanghai, kShenzhen}, [&](int market) {
            return log.find(NamesOf(market).name + std::string(afterMarketName)) != log.npos;
        });
    }
    // In a folder of its own, with or without its library.
    static const char* CopyProgram(bool withLibrary) {
        const std::filesystem::path file = L2MDX_FILE;
        std::filesystem::create_directory("copy");
        std::filesystem::copy(file, "copy");
        if (withLibrary) std::filesystem::copy(file.parent_path() / "Dornavel.so", "copy");
        return "copy/L2MDX";
    }

    const EngineFolder folder;
};

TEST_F(Transcoder, CarriesADayFromTheExchangesFilesToTheHistoryAcrossARestart) {
    auto morning = Program(910);
    ASSERT_TRUE(Await([&] { return Logs("]市场启动行情驱动失败"); })) << folder.Log('e');
    PutQuotes(91500, 10.2, 1000);
    ASSERT_TRUE(Await([&] { return Logs("市场进入盘中状态"); })) << folder.Log('e');
    EXPECT_TRUE(Await([] {
        const std::string info = ReadWhole("sysdata/realtime/mdxinfo.dat");
        return !info.empty() && RecordOf<common::MdxInfo>(info, 0).date == 20240305;
    }));
    PutQuotes(92000, 10.3, 2000);
    EXPECT_TRUE(Await([] { return ShowsPrice(10300); }));
    EXPECT_EQ(morning.End(SIGTERM), 0);

    PutQuotes(150000, 10.4, 3000);
    auto afternoon = Program(1510, "/iszn /iszh");
    ASSERT_TRUE(Await([&] { return Logs("]市场收盘处理完成"); })) << folder.Log('e');
    EXPECT_EQ(afternoon.End(SIGINT), 0);
    EXPECT_THAT(folder.Log('s'), HasSubstr("[上海]市场开始载入RUKNOW"));
    EXPECT_THAT(folder.Log('e'), HasSubstr("[/iszh]无法识别"));
    EXPECT_THAT(folder.Log('s'), ::testing::Not(HasSubstr("[深圳]市场开始载入RUKNOW")));
    EXPECT_THAT(folder.Log('e'), ::testing::Not(HasSubstr("FLOF"))) << "to have no such funds is no error";
    for (const std::string line : {"Shase\\day\\600000.day", "Sznse\\day\\000002.day"})
        EXPECT_EQ(uint32_t{RecordOf<common::DayLineRecord>(ReadWhole("sysdata\\history\\" + line), 0).close},
                  10400u);
}

TEST_F(Transcoder, DoesNotStartWithoutItsProxyLibrary) {
    EXPECT_EQ(Program(900, "", CopyProgram(false)).End(0), EXIT_FAILURE);
    EXPECT_THAT(folder.Log('e'), HasSubstr("动态链接库加载错误(Dornavel.dll)"));
}

TEST_F(Transcoder, DoesNotStartWithSettingsThatItCannotRead) {
    std::filesystem::remove("l2mdx.ini");
    std::filesystem::create_directory("l2mdx.ini");
    EXPECT_EQ(Program(900).End(0), EXIT_FAILURE);
    EXPECT_THAT(folder.Log('e'), HasSubstr("读配置文件[l2mdx.ini]失败"));
}

// What a service's journal gets.
TEST_F(Transcoder, TellsItsConsoleWhatNoLogCanHold) {
    const auto consoleOf = [](const char* argument, const char* file) {
        std::filesystem::remove("console");
        platform::TestProgram({.command = {file, argument}, .environment = {}, .output = "console"}).End(0);
        return common::FromUtf8(ReadWhole("console"));
    };
    EXPECT_THAT(consoleOf("--help", L2MDX_FILE), HasSubstr("/ISHA"));
    // A file stands where the logs' folder should be.
    std::filesystem::remove_all("log");
    PutFile("log", "");
    std::filesystem::remove("l2mdx.ini");
    const std::string console = consoleOf("", CopyProgram(false));
    EXPECT_THAT(console, HasSubstr("l2mdx.ini"));
    EXPECT_THAT(console, HasSubstr("[ERROR]"));
    EXPECT_THAT(console, HasSubstr("Dornavel"));
}

TEST_F(Transcoder, LeavesAReportOfItsCrashAndTellsTheOperator) {
    auto program = Program(900, "", CopyProgram(true));
    ASSERT_TRUE(Await([&] { return folder.Log('s').find("开启转码机") != std::string::npos; }));
    EXPECT_EQ(program.End(SIGABRT), -SIGABRT);
    EXPECT_FALSE(std::filesystem::is_empty("copy/crashdump"));
    EXPECT_TRUE(Await([&] { return folder.Log('e').find("程序异常终止") != std::string::npos; }));
}

}  // namespace
}  // namespace transcoder
