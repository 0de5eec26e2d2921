// The built program, without a display and on a fast clock, between the exchanges' files and its data tree.
#include <gmock/gmock.h>

#include "common/datatree/history_files.h"
#include "common/datatree/mdx_info.h"
#include "common/datatree/operation_file.h"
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
        const std::filesystem::path file = platform::Path(L2MDX_FILE).Real();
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

constexpr const char* kFiles = "[Path]\nMKTDT=../mktdt03.txt\nSJSHQ=../sjshq.dbf\n";
constexpr const char* kNoFiles = "[Path]\nMKTDT=../away/mktdt03.txt\nSJSHQ=../away/sjshq.dbf\n";

// Two programs on one data tree, each in a folder of its own.
class TranscoderAndSpare : public Transcoder {
protected:
    TranscoderAndSpare() {
        // They hear each other, and no other test's transcoders.
        common::OperationFile operation{};
        operation.broadcastPort = 0x4001 + getpid() % 0xFFE;
        PutFile("cfg/rukopra.cfg", std::string(common::RecordText(operation)));
        PutFile("cfg/subnets.ini", "[SUBNETS]\n127.255.255.255\n");
        PutQuotes(93000, 10.2, 1000);
        for (const int mode : {0, 1}) {
            const std::string name = kFolders[mode];
            std::filesystem::create_directory(name);
            std::filesystem::copy("cfg", name + "/cfg", std::filesystem::copy_options::recursive);
            MIniFile ini;
            ini.Open("l2mdx.ini");
            ini.WriteString("PATH", "DATA", "..");
            ini.WriteString("SETTING", "MDXMODE", std::to_string(mode));
            ini.WriteString("SETTING", "USE_IPX", "0");
            ini.WriteString("HK", "Port", std::to_string(FindServicePort()));
            ini.WriteString("Service", "Port", std::to_string(FindServicePort() + 2 * mode));
            ini.Close();
            std::filesystem::copy("l2mdx.ini", name);
        }
    }

    // Nobody sends its quotes.
    static void EnableHongKong() {
        for (const std::string folder : kFolders) {
            MIniFile ini;
            ini.Open(folder + "/l2mdx.ini");
            ini.WriteString("SETTING", "EnableHk", "1");
        }
    }
    platform::TestProgram Run(int mode, const char* files) const {
        PutFile(std::string(kFolders[mode]) + "/zvdrv.ini", files);
        return platform::TestProgram(
            {.command = {L2MDX_FILE}, .environment = {clock_.Setting()}, .folder = kFolders[mode]});
    }
    // The texts follow the markets' names.
    static bool AwaitLog(int mode, char kind, const char* text) {
        return Await([&] {
            const std::string log = ReadWhole(common::Format("%s/log/%c240305.log", kFolders[mode], kind));
            return std::ranges::all_of(std::array{"上海", "深圳"}, [&](const std::string& market) {
                return log.find(market + text) != log.npos;
            });
        });
    }
    static bool AwaitSession(int mode) { return AwaitLog(mode, 's', "市场进入盘中状态"); }
    bool AwaitMinutes(int count) const {
        const int64_t end = clock_.PassedMillis() + count * common::kMinuteMillis;
        return Await([&] { return clock_.PassedMillis() >= end; });
    }

private:
    static constexpr const char* kFolders[] = {"first", "spare"};

    const platform::MadeClock clock_ = platform::MadeClock::From({2024, 3, 5, 9, 30}, 120);
};

TEST_F(TranscoderAndSpare, AMarketThatTheSpareOpenedWithoutQuotesGoesBackToWhoHasThem) {
    auto first = Run(0, kFiles);
    ASSERT_TRUE(AwaitSession(0));
    auto spare = Run(1, kNoFiles);
    first.End(SIGTERM);
    ASSERT_TRUE(AwaitSession(1));
    auto returned = Run(0, kFiles);
    PutQuotes(94500, 10.3, 2000);
    EXPECT_TRUE(Await([] { return ShowsPrice(10300); }));
}

TEST_F(TranscoderAndSpare, AMarketStaysWithASpareThatHasQuotes) {
    EnableHongKong();
    auto first = Run(0, kFiles);
    ASSERT_TRUE(AwaitSession(0));
    auto spare = Run(1, kFiles);
    first.End(SIGTERM);
    ASSERT_TRUE(AwaitSession(1));
    auto returned = Run(0, kNoFiles);
    // It has told that it is there: it waits for Hong Kong.
    ASSERT_TRUE(AwaitLog(0, 'e', "]市场文件正由另一转码机使用") && AwaitMinutes(1));
    PutQuotes(94500, 10.3, 2000);
    EXPECT_TRUE(Await([] { return ShowsPrice(10300); }));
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
