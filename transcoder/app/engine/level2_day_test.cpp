// Markets that the Level-2 libraries feed.
#include <gtest/gtest.h>

#include "platform/test_wait.h"
#include "transcoder/app/engine/test_engine.h"
#include "transcoder/drivers/level2_adapter.h"
#include "transcoder/drivers/test_driver/played_driver.h"

namespace transcoder {
namespace {

struct Level2Day : testing::Test {
    Level2Day() {
        shanghai->Play(MakePlayedMarket(kShanghaiL2Role, 20240305, 93400, 0));
        shenzhen->Play(MakePlayedMarket(kShenzhenL2Role, 20240305, 93400, 0));
    }

    const PlayedDriverLibrary shanghai{TEST_DRIVERS "/played_shanghail2.so"};
    const PlayedDriverLibrary shenzhen{TEST_DRIVERS "/played_shenzhenl2.so"};
    // Shenzhen has its securities from the exchange's files.
    TestEngine engine{
        "ShDrvMode=0\nSzDrvMode=1\nEnableHk=0\n[ShL1]\nEnable=0\n"
        "[TqShL2]\nEnable=1\nDll=" TEST_DRIVERS
        "/played_shanghail2.so\n"
        "[SZL2]\nEnable=1\nDll=" TEST_DRIVERS "/played_shenzhenl2.so"};
};

TEST_F(Level2Day, BothMarketsOpenAndTakeTheirQuotes) {
    engine.JumpTo(5, 934);
    ASSERT_TRUE(platform::Eventually([&] {
        engine.PassAll();
        engine.clock.Advance(1000);
        return engine.Market(kShanghai).state == MarketState::kTrading &&
               engine.Market(kShenzhen).state == MarketState::kTrading &&
               engine.engine->drivers.Get(Source::kSzL2Adapter)->IsQuoteReady(kTestDate);
    })) << engine.Log('s')
        << engine.Log('e');
    shanghai->Push(common::kShanghaiL2Push, MakeQuotePush(kShanghaiL2Role, 93500, 3).Body(), true);
    shenzhen->Push(common::kShenzhenL2Push, MakeQuotePush(kShenzhenL2Role, 93500, 4).Body(), true);
    EXPECT_TRUE(engine.IsTradedAt(kShanghai, "600000", 10030));
    EXPECT_TRUE(engine.IsTradedAt(kShenzhen, "000002", 20040));
    EXPECT_EQ(engine.engine->state.g_nSourceLevel[kShenzhen], kLevel2);

    const auto& adapter =
        dynamic_cast<const Level2Adapter&>(*engine.engine->drivers.Get(Source::kSzL2Adapter));
    const std::shared_ptr<const Level2Set> set = adapter.GetLevel2();
    // The tick follows its quote.
    EXPECT_TRUE(platform::Eventually(
        [&] { return set->Slot(adapter.FindCodeIndex("000002"))->ticks.Held().GetCount() == 1; }));
}

TEST_F(Level2Day, TerminalsGetWhatTheDriversGive) {
    for (const char* file : {"cfg\\shl2user.ini", "cfg\\szl2user.ini"})
        platform::ReplaceFile(file, "node,pw\n");
    engine.clock.Advance(60'000);
    engine.engine->StartDataService();
    engine.JumpTo(5, 934);
    ASSERT_TRUE(platform::Eventually([&] {
        engine.PassAll();
        engine.clock.Advance(1000);
        return engine.Market(kShanghai).state == MarketState::kTrading &&
               engine.engine->drivers.Get(Source::kShL2Adapter)->IsQuoteReady(kTestDate);
    })) << engine.Log('e');

    TestTerminal terminal(engine.engine->GetServicePort());
    TestTerminal listener(engine.engine->GetServicePort() + 1);
    for (TestTerminal* each : {&terminal, &listener}) {
        each->LogIn("node", "pw");
        EXPECT_EQ(each->ReceiveLogin(), 3);
    }
    shanghai->Push(common::kShanghaiL2Push, MakeQuotePush(kShanghaiL2Role, 93500, 3).Body(), true);
    ASSERT_TRUE(engine.IsTradedAt(kShanghai, "600000", 10030));
    const common::ServiceSecurity share{common::kServiceShanghai, "600000"};
    terminal.Ask(common::kTerminalFamily, common::ServiceFunction::kQuote, share);
    const ReceivedPart answer = terminal.Receive().value();
    const auto quote = common::ByteReader(common::BytesOf(answer.body)).Read<common::Level2QuoteBlock>();
    EXPECT_EQ(int32_t{quote.last}, 10030);
    EXPECT_EQ(int32_t{quote.levels[9].bidPrice}, 9930);

    // Until the share's own; the snapshots of other securities may come first.
    common::Level2QuoteRecord pushed{};
    while (common::FieldText(pushed.security.code) != "600000" || pushed.quote.last != 10030)
        pushed = common::ByteReader(common::BytesOf(listener.Receive().value().body))
                     .Read<common::Level2QuoteRecord>();
    EXPECT_EQ(int32_t{pushed.quote.levels[9].askPrice}, 10130);
}

TEST_F(Level2Day, TerminalsGetTenLevelsWhileAnotherTranscoderHasTheMarket) {
    for (const char* file : {"cfg\\shl2user.ini", "cfg\\szl2user.ini"})
        platform::ReplaceFile(file, "node,pw\n");
    engine.clock.Advance(60'000);
    engine.engine->StartDataService();
    MarketLock other(*engine.engine, kShanghai);
    ASSERT_TRUE(other.Take());
    engine.JumpTo(5, 934);
    ASSERT_TRUE(platform::Eventually([&] {
        engine.PassAll();
        engine.clock.Advance(1000);
        return engine.engine->drivers.HasQuotes(kShanghai);
    }));
    TestTerminal terminal(engine.engine->GetServicePort());
    terminal.LogIn("node", "pw");
    EXPECT_EQ(terminal.ReceiveLogin(), 3);
    const common::ServiceSecurity share{common::kServiceShanghai, "600000"};
    const auto ask = [&] {
        engine.PassAll();
        engine.clock.Advance(1000);
        terminal.Ask(common::kTerminalFamily, common::ServiceFunction::kQuote, share);
        const ReceivedPart answer = terminal.Receive().value();
        return common::ByteReader(common::BytesOf(answer.body)).Read<common::Level2QuoteBlock>();
    };
    ASSERT_TRUE(platform::Eventually([&] { return ask().last != 0; }));
    shanghai->Push(common::kShanghaiL2Push, MakeQuotePush(kShanghaiL2Role, 93500, 3).Body(), true);
    EXPECT_TRUE(platform::Eventually([&] { return ask().last == 10030; }));
    EXPECT_EQ(int32_t{ask().levels[9].bidPrice}, 9930);
    EXPECT_EQ(engine.Market(kShanghai).state, MarketState::kStandby);

    other.Leave();
    EXPECT_TRUE(platform::Eventually(
        [&] { return ask().last == 10030 && engine.Market(kShanghai).state == MarketState::kTrading; }));
}

TEST(Level2Partner, AListenerLoadsNoTicksOfAnotherDay) {
    TestEngine test("MDXMODE=1");
    const std::string folder = "sysdata\\realtime\\shase";
    platform::CreateFolders(folder);
    platform::ReplaceFile(folder + "\\contract.dat", "yesterday's");
    test.Open();
    EXPECT_EQ(test.Made(Source::kMktdt).calls, "start ");
    EXPECT_FALSE(MFile::Exists(folder + "\\contract.dat"));
}

}  // namespace
}  // namespace transcoder
