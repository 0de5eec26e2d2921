#include "terminal/screens.h"

#include <set>

#include "common/datatree/alert_file.h"
#include "terminal/core/base/test_dbf.h"
#include "terminal/core/menus/test_keys.h"
#include "terminal/info/viewer/test_news.h"

namespace terminal {
namespace {

using ScreensTest = KeysTest;

TEST_F(ScreensTest, CodesLeadToEachListedScreenAndToNoOther) {
    BringReports();
    std::set<ScreenId> wanted;
    for (ScreenCode item = 0; item <= 0xFFFF; ++item)
        for (const ScreenCode code : {item << 16, item << 16 | 0x0100})
            if (const auto id = FindScreen(terminal, code)) wanted.insert(*id);
    std::set<ScreenId> listed;
    for (const ScreenEntry& entry : ListScreens(terminal)) EXPECT_TRUE(listed.insert(entry.id).second);
    EXPECT_EQ(listed, wanted);
}

TEST_F(ScreensTest, WhatWasOpenedWithoutTheSharedFolderIsReadWhenThatIsBack) {
    using ::testing::HasSubstr;
    constexpr StockRef kFund(kShanghai, common::kShanghaiFunds, 1);
    std::vector<MadeCategory> shanghai(common::kShanghaiFunds + 1);
    shanghai[0].securities = {"000001 上证指数"};
    shanghai[1].securities = {"600000 样本银行"};
    shanghai[kFund.category].securities = {"510050 样本ETF"};
    MakeMarket(tables, kShanghai, shanghai);
    SetScreens(ListScreens(terminal));
    BringReports();
    terminal.reportMenu = {{"评级", "一周评级", 7}};
    terminal.side.providers = {{"DEVIRO", "甲"}};
    terminal.configuration.captions.screening = {"行情"};

    const std::string realtime = DataPath("REALTIME\\SHASE\\");
    const std::string company =
        BuildHistoryFilePath(kShanghai, "600000", HistoryFile::kCompanyText, "DEVIRO");
    common::AlertRecord trade{};
    common::SetText(trade.alert.text, "大单买入");
    PutIndex(realtime + "SHMSG1.IDX", {MakeNews({.title = "公告"})});
    PutFile(realtime + "SHMSG2.TXT", "其它");
    PutFile(realtime + "510050.TXT", "申购清单");
    PutFile(DataPath("REALTIME\\GZLX.TXT"), "国债");
    PutRecord(BuildMarketFilePath(kShanghai, MarketFile::kAlerts), 0, trade);
    PutFile(realtime + "NEWS.TXT", "全文");
    PutIndex(company, {MakeNews({.title = "概况"})});
    PutFile(std::string(platform::FolderPart(company)) + "NEWS.TXT", "公司");
    PutFile(DataPath("ZADA\\HDBB\\HBT0007.TXT"), "评级,1,PJ,14,4\n");
    PutFile(DataPath("ZADA\\HDBB\\HBD0007.DBF"), MakeDbf({"PJ"}, {{"买入"}}));
    PutFile(OwnConfigPath("SELSTK.INI"), "[行情]\r\n13,0,股价高于#元,5\r\n");
    const struct {
        ScreenCode code;
        StockRef stock;
        const char* text;
    } cases[] = {
        {0x07010000, kBank, "公告"}, {0x07050000, kBank, "其它"},     {0x07080000, kBank, "大单买入"},
        {0x070B0000, kBank, "国债"}, {0x0A010000, kBank, "股价高于"}, {0x0D010000, kBank, "买入"},
        {0x52080000, kBank, "公司"}, {0x53090000, kFund, "申购清单"}, {0x540A0000, kBank, "全文"}};
    const auto rename = [](const char* from, const char* to) {
        for (const char* const folder : {"SYSDATA", "SYSCFG"})
            std::filesystem::rename(std::string(from) + folder, std::string(to) + folder);
    };
    std::filesystem::create_directory("away");
    for (const auto& [code, stock, text] : cases) {
        SCOPED_TRACE(text);
        rename("../../", "away/");
        context.stock = stock;
        JumpToScreen(terminal, code);
        Pass(kNoKey);
        Pass(kNoKey);
        EXPECT_THAT(screen.Text(), ::testing::Not(HasSubstr(text)));
        rename("away/", "../../");
        clock.Advance(10'000);
        Pass(kNoKey);
        EXPECT_THAT(screen.Text(), HasSubstr(text));
    }
}

TEST_F(ScreensTest, OwnListsAndAlarmsThatTheStartWentWithoutAreReadWhenTheyAreBack) {
    SetScreens(ListScreens(terminal));
    const std::pair<std::string, std::string> files[] = {
        {OwnUserPath(session.user, "ZXG.INI"), "[]\n0,600000\n"},
        {OwnUserPath(session.user, "ALARM.DAT"), std::string(sizeof(common::AlarmCondition), '\0')}};
    // Can't be read.
    for (const auto& file : files) platform::CreateFolders(file.first);
    terminal.ownTables.Load();
    context.list = CustomListNumber(kSelfSelectedKind, 0);
    JumpToScreen(terminal, 0x02FF0000);
    const auto textLater = [&] {
        clock.Advance(60'000);
        Pass(kNoKey);
        return screen.Text();
    };
    Pass(kNoKey);
    EXPECT_THAT(textLater(), ::testing::Not(::testing::HasSubstr("样本银行")));
    for (const auto& [path, content] : files) {
        platform::RemoveFolder(path);
        PutFile(path, content);
    }
    EXPECT_THAT(textLater(), ::testing::HasSubstr("样本银行"));
    EXPECT_EQ(terminal.alarms.Conditions().size(), 1u);
}

}  // namespace
}  // namespace terminal
