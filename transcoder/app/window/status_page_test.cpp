/*
 * Checks the status page in two ways: through a test engine, whose state is changed before each
 * Refresh and read back from the controls, and through WorkStateText and SourceText, which are
 * called with plain values. The page tests go through several stages on one page, so they also
 * show that old texts and colours are replaced.
 */
#include "transcoder/app/window/status_page.h"

#include "transcoder/app/window/test_page.h"

namespace transcoder {
namespace {

TEST(StatusPage, ShowsMarketsAndSources) {
    platform::TestOperator person;
    Factories factories = MadeFactories();
    // The adapter has to be among the factories before the engine is built from them; it is what
    // later shows as "Level2" for Shenzhen.
    AddMadeSource(factories, Source::kSzL2Adapter, kShenzhen);
    TestEngine test("SzDrvMode=0", factories);
    CStatusPage page(*test.engine);
    page.Refresh(0);
    // The engine isn't open yet, so there are no figures to show, up to the last one of the third
    // market.
    EXPECT_THAT(Texts(page, {1001, 1002, 1003, 1004, 1012}), Each("----"));
    EXPECT_THAT(Texts(page, {1013, 1016, 1022, 1018, 1019, 1017, 1088}),
                ElementsAre("全转码", "未就绪", "未就绪", "行情未到", "行情未到", "0", "统计中"));

    test.Open();
    // Position 0 is the leading index, the one snapshot whose values reach the page.
    test.Market(kShenzhen).GetDay()->ChangeSnapshot(0, [](L2SnapshotRecord& index) {
        index.last = 987654;
        index.volume = 512'345'678'900;
        index.amount = 123'456'789;
    });
    page.Refresh(1500);
    EXPECT_THAT(Texts(page, {1005, 1006, 1007, 1008}),
                ElementsAre(" 987.654", "5123456789", "12345.68", "4"));
    // Shanghai's index is still zero and gives dashes, yet its codes are already counted.
    EXPECT_THAT(Texts(page, {1001, 1004, 1015}), ElementsAre("----", "3", "1天1小时0分钟"));
    EXPECT_THAT(Texts(page, {1016, 1022, 1018, 1019}), ElementsAre("未就绪", "就绪", "读库", "Level2"));

    // Shenzhen's day stays in memory with the values set above, so the dashes below come from the
    // flag alone. Shanghai must keep its texts.
    test.engine->state.standsBy[kShenzhen] = true;
    page.Refresh(1500);
    EXPECT_THAT(Texts(page, {1005, 1006, 1007, 1008, 1022}), Each("----"));
    EXPECT_THAT(Texts(page, {1004, 1018, 1019}), ElementsAre("3", "读库", "另一转码机"));
}

TEST(StatusPage, TooManyFilesAreRed) {
    platform::TestOperator person;
    TestEngine test;
    CStatusPage page(*test.engine);
    platform::ReplaceFile("netdrv.ini", "[path]\nSHMSG=news\n");
    platform::CreateFolder("news");
    const platform::Folder folder("news");
    // The loop includes 2000 and so makes 2001 files, one more than the page accepts.
    for (int i = 0; i <= 2000; ++i) platform::AppendToFile(folder.File(std::to_string(i)), "");
    for (const int count : {2001, 2000}) {
        // The count on the page comes from the timer, so a request and a pass are needed to see
        // the deleted file gone.
        test.engine->msgTimer.RequestPruning();
        test.engine->msgTimer.Pass();
        page.Refresh(0);
        EXPECT_EQ(page.GetText(1088), std::to_string(count));
        EXPECT_EQ(person.GetTextColour(page, 1088) == 0xFF0000, count == 2001);
        // Removes one file after the first round, which brings the second to exactly 2000 and must
        // clear the red.
        platform::DeleteFile(folder.File("0"));
    }
}

TEST(StatusPage, WorkStates) {
    using enum WorkMode;
    // Each row sets a value that must not matter: the hot standby ignores broadcast and partner,
    // the follower ignores the standby state, and a missing partner outweighs a running broadcast.
    const std::tuple<WorkMode, int, bool, bool, const char*> cases[] = {
        {kHotStandby, kStandbyRunning, false, false, "双机[运行]"},
        {kHotStandby, kStandbyTakeOver, true, true, "双机[监听]"},
        {kFollower, kStandbyRunning, true, false, "Duvra[等待]"},
        {kFollower, kStandbyListening, true, true, "Duvra[工作]"},
        {kFollower, kStandbyRunning, false, true, "Duvra[监听]"},
    };
    for (const auto& [mode, standby, broadcasts, hasPartner, text] : cases) {
        EngineState state;
        state.g_nStandbyState = standby;
        state.g_bBroadcastOn = broadcasts;
        EXPECT_STREQ(WorkStateText(mode, state, hasPartner), text);
    }
    // A partner on the same data tree has the markets.
    EngineState state;
    // Both flags are needed, since a single market standing by doesn't alter these texts.
    state.standsBy[kShanghai] = state.standsBy[kShenzhen] = true;
    EXPECT_STREQ(WorkStateText(kHotStandby, state, true), "双机[监听]");
    EXPECT_STREQ(WorkStateText(kFollower, state, true), "Duvra[监听]");
}

TEST(StatusPage, Sources) {
    using enum Source;
    // Two different ways lead to the last text: a source whose row has no feeding text, and no
    // source at all.
    const std::pair<std::optional<Source>, const char*> cases[] = {
        {kShL2Client, "level2"}, {kSzL2Adapter, "Level2"}, {kSzL1Adapter, "Level1"},   {kShStream, "流驱动"},
        {kShow2003, "读库"},     {kFileDrv, "行情未到"},   {std::nullopt, "行情未到"},
    };
    for (const auto& [source, text] : cases) EXPECT_STREQ(SourceText(source), text);
}

}  // namespace
}  // namespace transcoder
