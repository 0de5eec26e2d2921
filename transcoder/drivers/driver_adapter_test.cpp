/*
 * Runs the Shanghai and Shenzhen Level1 adapters against a played driver and checks what they log,
 * hold and answer. A test describes a market in played, hands it over with Play and then disturbs
 * the driver: HangAt holds it at a named function until it is called with an empty name, Reset and
 * Push call in from the driver's side, SetWorking changes its answer. The adapter reacts on a
 * thread of its own, so outcomes are awaited with Eventually or Settle before they are read.
 */
#include "transcoder/drivers/driver_adapter.h"

#include <gmock/gmock.h>

#include <functional>
#include <thread>

#include "transcoder/drivers/level1_adapters.h"
#include "transcoder/drivers/test_adapter.h"

namespace transcoder {
namespace {

using testing::HasSubstr;
using testing::Not;

struct Shanghai : TestAdapter<TqDrvShL1> {
    Shanghai() : TestAdapter(kShanghaiL1Role, "played_shanghail1.so", "ShL1") {}
};
struct Shenzhen : TestAdapter<TqDrvSzL1> {
    Shenzhen() : TestAdapter(kShenzhenL1Role, "played_shenzhenl1.so", "SZL1") {}

    // Another table than before, with one security more.
    void Relist() {
        // The code is made from the number of names, so that it is a new one: with three in the
        // table it is 300003. FetchCodeTable skips a code it already has, and the count awaited by
        // HasStocks would not rise.
        common::NameCodeRecord name{};
        SetText(name.code, common::Format("3000%02zu", played.tables[common::kNameCodeData].Count()));
        name.type = 1;
        played.tables[common::kNameCodeData].Add(name);
        driver->Play(played);
    }
    bool HasStocks(int count) {
        return Eventually([&] { return adapter->GetStockCount() == count; }) && IsLoggedIn();
    }
};

// Goes on one character behind the start of each match, so overlapping ones count too: "aa" is
// found twice in "aaa".
int CountOf(const std::string& text, std::string_view part) {
    int count = 0;
    for (size_t at = 0; (at = text.find(part, at)) != text.npos; ++at) ++count;
    return count;
}

TEST(DriverAdapter, RestsAndGoesOnWithTheSameThread) {
    Shanghai test;
    // The first round begins the driver and the second activates it, since Suspend leaves it
    // begun. Start on an adapter that is logged in returns true and adds no call to the list.
    for (const char* const day : {"begin ", "activate "}) {
        ASSERT_TRUE(test.LogIn()) << test.logs.Errors();
        EXPECT_TRUE(test.adapter->Start());
        EXPECT_EQ(test.driver->TakeCalls(), day);
        EXPECT_TRUE(test.adapter->Suspend());
        EXPECT_FALSE(test.adapter->Suspend());
        EXPECT_FALSE(test.adapter->IsWorking());
        EXPECT_EQ(test.driver->TakeCalls(), "suspend ");
    }
    EXPECT_TRUE(test.adapter->Stop());
    EXPECT_EQ(test.adapter->GetStockCount(), 3);
    EXPECT_TRUE(test.adapter->Activate() && test.IsLoggedIn());
    EXPECT_EQ(test.driver->TakeCalls(), "end begin ");
    // One exit in the log, from Stop: the same thread lived through both rests.
    EXPECT_EQ(CountOf(test.logs.SystemLog(), "处理线程退出"), 1);
}

TEST(DriverAdapter, AsksADriverAgainThatRefusesToBegin) {
    Shanghai test;
    test.driver->FailBegins(100);
    EXPECT_FALSE(test.adapter->Start());
    // Nobody waits for it meanwhile.
    EXPECT_TRUE(test.IsLoggedIn()) << test.logs.Errors();
    EXPECT_EQ(CountOf(test.logs.Errors(), "[上海Level1]传输驱动不能启动,重试次数["), 4);
    EXPECT_EQ(CountOf(test.logs.Errors(), "[上海Level1]传输驱动不能启动,请查传输日志或上级传输"), 1);
    EXPECT_TRUE(test.adapter->Start());
}

TEST(DriverAdapter, HasNotStartedWhileItsDriverHangs) {
    Shanghai test;
    ASSERT_TRUE(test.LogIn()) << test.logs.Errors();
    test.driver->HangAt("IsDriverWorking");
    ASSERT_TRUE(Eventually([&] { return platform::Sleep(1000) && !test.adapter->IsWorking(); }));
    EXPECT_TRUE(test.adapter->Suspend());
    // The held call has not come back, so the driver can't be taken up again. After the release it
    // needs a moment, which is why the last Start is repeated.
    EXPECT_FALSE(test.adapter->Start());
    EXPECT_TRUE(test.driver->HangAt(""));
    EXPECT_TRUE(Eventually([&] { return test.adapter->Start(); }));
}

// Terminals see its ten levels until the next trading day.
TEST(DriverAdapter, KeepsItsQuotesWhenItIsToldToRestDuringACall) {
    Shanghai test;
    ASSERT_TRUE(test.LogIn()) << test.logs.Errors();
    test.driver->HangAt("IsDriverWorking");
    ASSERT_TRUE(Eventually([&] { return platform::Sleep(1000) && !test.adapter->IsResponding(); }));
    EXPECT_TRUE(test.adapter->Suspend());
    // Set before the call is let go, so that it comes back with the answer that the driver isn't
    // working. The adapter is already told to rest and must not take this for a failure that costs
    // it its quotes.
    test.driver->SetWorking(false);
    test.driver->HangAt("");
    EXPECT_TRUE(Eventually([&] { return test.driver->TakeCalls().ends_with("suspend "); }));
    EXPECT_TRUE(Eventually([&] { return test.adapter->IsQuoteReady(kTestDate); }));
}

TEST(DriverAdapter, HoldsNobodyUpWhileItsLibraryLoads) {
    Shanghai test;
    // DriverLibrary::Load asks for the version right after binding, so Start is held there on the
    // other thread while this one goes on asking the adapter.
    test.driver->HangAt("GetDllVersion");
    std::thread market([&] { test.adapter->Start(); });
    EXPECT_TRUE(Eventually([&] { return platform::Sleep(1000) && !test.adapter->IsResponding(); }));
    // Without the release Start would not return, and join would wait for ever.
    test.driver->HangAt("");
    market.join();
    EXPECT_TRUE(test.IsLoggedIn()) << test.logs.Errors();
}

TEST(DriverAdapter, DoesNotHangWhileItsDriverAnswersNotYet) {
    Shanghai test;
    // More than there is room for.
    test.played.types.resize(100);
    test.driver->Play(test.played);
    bool isResponding = false;
    // Asked from within the message, at the moment of the failure. Later the answer could come
    // from a state after it.
    test.host.onText = [&](std::string_view text) {
        if (text == "上海Level1登录失败") isResponding = test.adapter->IsResponding();
    };
    EXPECT_TRUE(test.adapter->Start());
    EXPECT_TRUE(Eventually([&] { return CountOf(test.logs.SystemLog(), "登录失败") > 0; }));
    EXPECT_TRUE(test.adapter->Stop());
    EXPECT_TRUE(isResponding);
}

TEST(DriverAdapter, NeedsALibraryWithAllFunctions) {
    Shanghai test;
    const auto start = [&](const std::string& library) {
        MIniFile ini;
        ini.Open(kSettingsFile);
        ini.WriteString("ShL1", "Dll", library);
        ini.Close();
        return TqDrvShL1(test.host).Start();
    };
    EXPECT_FALSE(start("no_such_driver.dll"));
    EXPECT_THAT(test.logs.Errors(), HasSubstr("[上海Level1]驱动缺失"));
    // This one loads but lacks a function that Bind looks up, so Load gets past the first message
    // and fails with the second.
    EXPECT_FALSE(start(OTHER_LIBRARY));
    EXPECT_THAT(test.logs.Errors(), HasSubstr("[上海Level1]驱动接口不匹配"));
}

TEST(DriverAdapter, LogsInAgainAfterAReset) {
    Shenzhen test;
    ASSERT_TRUE(test.LogIn()) << test.logs.Errors();
    test.Relist();
    test.driver->Reset();
    EXPECT_TRUE(test.HasStocks(4));

    // During a login, whose tables may be the old ones.
    bool isFirst = true;
    // The exchange lets the reset through at the first login start only. Otherwise the login that
    // follows it would be reset too, and so on without end.
    test.host.onText = [&](std::string_view text) {
        if (text != "深圳Level1开始登录" || !std::exchange(isFirst, false)) return;
        test.driver->Reset();
    };
    test.driver->Reset();
    // Three successes: the first login, the one after the first reset, and the one that follows
    // the interrupted login, which gives the single failure below.
    EXPECT_TRUE(Eventually([&] { return CountOf(test.logs.SystemLog(), "登录成功") == 3; }));
    EXPECT_EQ(CountOf(test.logs.SystemLog(), "[深圳Level1]登录失败"), 1);
}

TEST(DriverAdapter, KeepsTheOldTableUntilTheNewOneIsWhole) {
    Shenzhen test;
    ASSERT_TRUE(test.LogIn()) << test.logs.Errors();
    // Copied before it is erased, to be put back below. Without it Fetch gets the code table with
    // four names but fails at the stocks, its last step.
    const PlayedTable stocks = test.played.tables[common::kStockL1Data];
    test.played.tables.erase(common::kStockL1Data);
    test.Relist();
    test.driver->Reset();
    EXPECT_TRUE(Eventually([&] { return CountOf(test.logs.Errors(), "[深圳Level1]获取个股数据失败") > 1; }));
    EXPECT_EQ(test.adapter->GetStockCount(), 3);
    EXPECT_EQ(+test.Quote("000001").last, 12000u);
    EXPECT_FALSE(test.adapter->IsWorking());
    test.played.tables[common::kStockL1Data] = stocks;
    test.driver->Play(test.played);
    EXPECT_TRUE(test.HasStocks(4));
}

TEST(DriverAdapter, AppliesAfterTheLoginWhatCameDuringIt) {
    Shanghai test;
    // The push comes as the login starts, ahead of the tables. Put into the old quotes at once, it
    // would be lost when the tables replace them.
    test.host.onText = [&](std::string_view text) {
        if (text == "上海Level1开始登录")
            test.driver->Push(common::kQuotePush, MakeQuotePush(test.role, 93501, 3).Body(), true);
    };
    ASSERT_TRUE(test.LogIn()) << test.logs.Errors();
    test.Settle();
    EXPECT_EQ(+test.Quote("600000").last, 10030u);
}

TEST(DriverAdapter, RefusesADriverOfAnotherDayAndOnceOneThatHasBegunAnew) {
    Shanghai test;
    test.played.info.date = 20240304;
    test.driver->Play(test.played);
    ASSERT_TRUE(test.adapter->Start());
    EXPECT_TRUE(
        Eventually([&] { return CountOf(test.logs.Errors(), "[上海Level1]数据未就绪日期:[20240304]") > 1; }));
    // It may last all day.
    EXPECT_EQ(CountOf(test.logs.SystemLog(), "[上海Level1]登录失败"), 1);

    test.played.info.date = 20240305;
    // With state 0 the day is accepted without a word. State 1 below is refused once with the
    // message about initialised data and accepted at the next try, though nothing has changed in
    // between.
    test.played.info.state = 0;
    test.driver->Play(test.played);
    EXPECT_TRUE(test.IsLoggedIn());
    EXPECT_THAT(test.logs.Errors(), Not(HasSubstr("数据初始化日期")));
    test.driver->SetWorking(false);
    EXPECT_TRUE(Eventually([&] { return !test.adapter->IsWorking(); }));
    test.played.info.state = 1;
    test.driver->Play(test.played);
    test.driver->SetWorking(true);
    EXPECT_TRUE(test.IsLoggedIn());
    EXPECT_EQ(CountOf(test.logs.Errors(), "[上海Level1]数据初始化日期:[20240305]"), 1);
}

// Its volumes are higher, so that today's quotes would count as old.
TEST(DriverAdapter, TakesNothingOfTheDayBefore) {
    Shenzhen test;
    ASSERT_TRUE(test.LogIn()) << test.logs.Errors();
    const PlayedMarket before = MakePlayedMarket(test.role, 20240304, 150000, 14400);
    const auto push = [&] {
        common::MarketStatusRecord status{};
        status.date = before.info.date;
        status.time = 93500;
        PlayedPush figures(93500);
        figures.Add(common::QuoteItem::kMarketStatus, status);
        // Leaves out the first four bytes, the push's own time, since figures already begins with
        // one. The status goes first, so that the date is known before the quotes are reached.
        figures.Append(MakeQuotePush(test.role, 0, 14400).Body().substr(sizeof(uint32_t)));
        test.driver->Push(common::kQuotePush, figures.Body(), false);
    };
    const std::function<void()> turns[] = {
        [&] {
            test.driver->Play(before);
            push();
        },
        // Drivers tell the date only every few seconds.
        [&] {
            test.driver->Play(before);
            // This push carries no date. Its time leaps ahead to 95500, which makes the adapter
            // ask the driver for the date.
            test.driver->Push(common::kQuotePush, MakeQuotePush(test.role, 95500, 14400).Body(), false);
        },
        [&] {
            test.driver->Play(before);
            EXPECT_LT(test.adapter->ReloadIndexAndStocks(), 0);
        },
        // In the middle of a login.
        [&] {
            test.driver->HangAt("GetDataFrameCount");
            test.driver->Reset();
            // Waits until the login is held there. Swapped earlier, the old day could be met at
            // the start of the login and not in its middle.
            EXPECT_TRUE(Eventually([&] { return test.driver->HangAt("GetDataFrameCount"); }));
            test.driver->Play(before);
            test.driver->HangAt("");
        }};
    for (const auto& turn : turns) {
        const int failures = CountOf(test.logs.SystemLog(), "登录失败");
        turn();
        EXPECT_TRUE(Eventually([&] { return CountOf(test.logs.SystemLog(), "登录失败") > failures; }));
        EXPECT_FALSE(test.adapter->IsWorking());
        EXPECT_EQ(+test.Quote("000001").volume, 0);
        test.driver->Play(test.played);
        EXPECT_TRUE(test.IsLoggedIn());
    }
    EXPECT_THAT(test.logs.Errors(), HasSubstr("[深圳Level1]上级传输源头初始化"));
}

// It is asked for that when the time of a push leaps, as behind each break.
TEST(DriverAdapter, IsAwayWhileItsDriverDoesNotTellItsDate) {
    Shenzhen test;
    ASSERT_TRUE(test.LogIn()) << test.logs.Errors();
    const auto pushLate = [&](int seconds) {
        // Gives 94500 for 1 and 95000 for 2, five minutes apart as clock times. It fits up to 3; 4
        // would give 96000, which is no time.
        const uint32_t time = 94000 + seconds * 500;
        test.driver->Push(common::kQuotePush, MakeQuotePush(test.role, time, seconds).Body(), false);
    };
    test.driver->HangAt("GetMarketInfo");
    pushLate(1);
    EXPECT_TRUE(Eventually([&] { return platform::Sleep(1000) && !test.adapter->IsQuoteReady(kTestDate); }));
    test.driver->HangAt("");
    EXPECT_TRUE(test.IsLoggedIn());
    EXPECT_TRUE(Eventually([&] { return test.Quote("000001").volume == 100; }));

    // One that refuses is logged in again, and its tables have what the push had.
    PlayedMarket refusing = test.played;
    refusing.types.resize(100);
    test.driver->Play(refusing);
    pushLate(2);
    EXPECT_TRUE(Eventually([&] { return !test.adapter->IsQuoteReady(kTestDate); }));
    test.driver->Play(MakePlayedMarket(test.role, 20240305, 95500, 2));
    EXPECT_TRUE(test.IsLoggedIn());
    EXPECT_EQ(+test.Quote("000001").volume, 200);
}

TEST(DriverAdapter, ALoginThatHungOvernightBringsNoTableOfTheDayBefore) {
    Shenzhen test;
    test.driver->HangAt("GetDriverStatusInfo");
    test.driver->Play(test.played);
    test.adapter->Start();
    // The clock moves only when the login is held, so that it was begun on the day before.
    ASSERT_TRUE(Eventually([&] { return test.driver->HangAt("GetDriverStatusInfo"); }));
    test.logs.clock.SetTime({2024, 3, 6, 9, 20, 0});
    const PlayedMarket next = MakePlayedMarket(test.role, 20240306, 93500, 1);
    test.driver->Play(next);
    EXPECT_FALSE(test.adapter->IsCodeTableReady(20240306));
    test.driver->HangAt("");
    EXPECT_TRUE(Eventually([&] { return test.adapter->IsCodeTableReady(20240306); }));
    EXPECT_TRUE(test.IsLoggedIn());
    EXPECT_EQ(+test.Quote("000001").volume, 100);
}

// At most once a minute.
TEST(DriverAdapter, FetchesWhatItsFullQueueHasLost) {
    Shenzhen test;
    ASSERT_TRUE(test.LogIn()) << test.logs.Errors();
    PlayedPush filler(93500);
    filler.Append(std::string(common::kMaxFrameBody, '\xFF'));
    // Some 600 KB altogether, handed over while the adapter's thread is held and can take none of
    // it.
    const int pushes = 600 * 1024 / common::kMaxFrameBody;
    for (int seconds = 1; seconds < 3; ++seconds) {
        test.driver->Play(MakePlayedMarket(test.role, 20240305, 93500, seconds));
        test.driver->HangAt("IsDriverWorking");
        ASSERT_TRUE(Eventually([&] { return test.driver->HangAt("IsDriverWorking"); }));
        for (int i = 0; i < pushes; ++i) test.driver->Push(common::kQuotePush, filler.Body(), false);
        test.driver->HangAt("");
        test.Settle();
        EXPECT_EQ(+test.Quote("000001").volume, 100 * (seconds - 1));
        test.driver->HangAt("GetDataFrameCount");
        // Lets the minute pass that has to lie between two such fetches, also for the second
        // round.
        platform::Sleep(60000);
        EXPECT_TRUE(Eventually([&] { return test.driver->HangAt("GetDataFrameCount"); }));
        // No other source takes over for a moment.
        EXPECT_TRUE(test.adapter->IsQuoteReady(kTestDate));
        test.driver->HangAt("");
        EXPECT_TRUE(Eventually([&] { return test.Quote("000001").volume == 100 * seconds; }));
        EXPECT_TRUE(test.IsLoggedIn());
    }
}

TEST(DriverAdapter, FetchesItsTablesForTheMarketsThread) {
    Shenzhen test;
    EXPECT_LT(test.adapter->ReloadIndexAndStocks(), 0);
    ASSERT_TRUE(test.LogIn()) << test.logs.Errors();
    const auto trade = [&](int seconds) {
        test.driver->Play(MakePlayedMarket(test.role, 20240305, 93500, seconds));
    };
    QuoteRecord quote{};
    const auto takeChanges = [&] {
        std::string codes;
        // Walks down from the last position: a change found at 2 makes the next search start at 1,
        // and a negative result ends it. Hence the codes come out in reverse order of the table.
        for (int i = 3; (i = test.adapter->TakeChangedStock(i - 1, quote)) >= 0;)
            codes += std::string(quote.Code()) + ' ';
        return codes;
    };
    EXPECT_EQ(takeChanges(), "000002 000001 399001 ");

    trade(1);
    EXPECT_GT(test.adapter->ReloadIndexAndStocks(), 0);
    EXPECT_EQ(takeChanges(), "000002 000001 399001 ");
    trade(2);
    EXPECT_GT(test.adapter->FetchIndexAndStocks(), 0);
    // The fetch leaves a mark on the index alone, although the stock's figures are new as well, as
    // the volume shows.
    EXPECT_EQ(takeChanges(), "399001 ");
    EXPECT_EQ(+test.Quote("000001").volume, 200);
    EXPECT_LT(test.adapter->FetchWeightedAverages(), 0);
}

TEST(DriverAdapter, TellsOnceOfATimeThatStaysWrong) {
    Shenzhen test;
    ASSERT_TRUE(test.LogIn()) << test.logs.Errors();
    for (int i = 0; i < 3; ++i) test.driver->Push(common::kQuotePush, PlayedPush(0).Body(), false);
    test.Settle();
    EXPECT_EQ(CountOf(test.logs.SystemLog(), "[深圳Level1]驱动新时间["), 1);
}

TEST(DriverAdapter, KeepsTheDriversOwnLog) {
    Shanghai test;
    ASSERT_TRUE(test.LogIn());
    // The name is shl1 with month and day, 0305. The driver's text has been formatted once by
    // then, so its percent sign stands as it is.
    EXPECT_THAT(ReadWhole("log\\shl10305.log"), HasSubstr("[信息]09:20:00 started: 100%\n"));
}

}  // namespace
}  // namespace transcoder
