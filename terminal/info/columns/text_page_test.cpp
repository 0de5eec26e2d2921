#include "terminal/info/columns/text_page.h"

#include "terminal/info/columns/test_info_pages.h"

namespace terminal {
namespace {

constexpr ScreenCode kOperation = 0x0B0A0000;

class TextPageTest : public InfoPagesTest {
protected:
    TextPageTest() {
        terminal.configuration.captions.tools.assign(9, "");
        terminal.configuration.captions.tools.insert(terminal.configuration.captions.tools.end(),
                                                     {"操作说明", "新增功能说明"});
    }
};

TEST_F(TextPageTest, EveryCodeHasItsTitleAndItsFile) {
    terminal.reportMenu = {{"评级", "", 7}, {"持仓", "", 12}};
    const std::tuple<ScreenCode, int, const char*, std::string> cases[] = {
        {kOperation, 0, "操作说明", RootPath("SYSCFG\\HELP\\RUKOPER.HLP")},
        {0x0B0B0000, 0, "新增功能说明", RootPath("SYSCFG\\HELP\\NEWFUNC.HLP")},
        {0x0D000000, 0, "股市风云榜", OwnConfigPath("NONEJW.TXT")},
        {0x0D030000, 0, "股市风云榜", OwnConfigPath("NONEJW.TXT")},
        {0x11040000, 0, "Zelvorin期货专栏", OwnConfigPath("GZQHAD.TXT")},
        {0x12000000, 0, "委托系统", OwnConfigPath("WTAD.TXT")},
        {0x7D0B0000, 12, "持仓报表说明", DataPath("ZADA\\HDBB\\HBH0012.TXT")}};
    const auto expect = [&](ScreenCode code, int item, const char* title, const std::string& path) {
        PutFile(path, "in " + path);
        context = {};
        GoToScreen(terminal, code);
        context.item = item;
        Pass(kNoKey);
        EXPECT_EQ(Title(), title);
        EXPECT_EQ(Lines(), "in " + path);
    };
    for (const auto& [code, item, title, path] : cases) expect(code, item, title, path);
    Start(0x10020000);
    EXPECT_EQ(Lines(), "无本栏资料！") << "without the market";

    SetText(config.provider, "DEVIRO");
    expect(0x0D000000, 0, "股市风云榜", OwnConfigPath("FYBAD.TXT"));
    AddMarket(kHongKong, 2);
    expect(0x10020000, 0, "汇率与额度", DataPath("REALTIME\\HKSE\\ExchAmt.TXT"));
    expect(0x10030000, 0, "休市日历", DataPath("REALTIME\\HKSE\\HOLIDAY.TXT"));
}

TEST_F(TextPageTest, TakesCommandsOnlyOnHongKongsPages) {
    PutFile(RootPath("SYSCFG\\HELP\\RUKOPER.HLP"), NumberedLines(21));
    AddMarket(kHongKong, 2);
    Start(kOperation);
    Press("71 Enter F6 PgDn");
    EXPECT_EQ(context.code, kOperation);
    EXPECT_EQ(Lines(), "L20");
    EXPECT_TRUE(terminal.popups.IsEmpty());
    Press("Esc");
    EXPECT_EQ(context.code, MakeCode(kToolsGroup));
    Start(0x10030000);
    Press("71 Enter");
    EXPECT_EQ(context.code, MakeCode(kAnnouncementGroup, 1));
}

}  // namespace
}  // namespace terminal
