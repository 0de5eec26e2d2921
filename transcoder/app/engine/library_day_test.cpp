// Markets that feed drivers' libraries feed, from the opening to the next morning.
#include <gtest/gtest.h>

#include "common/datatree/history_files.h"
#include "platform/test_wait.h"
#include "transcoder/app/engine/test_engine.h"
#include "transcoder/drivers/test_driver/played_driver.h"

namespace transcoder {
namespace {

constexpr const char* kLibrarySettings =
    "ShDrvMode=0\nSzDrvMode=0\nEnableHk=0\n"
    "[ShL1]\nDll=" TEST_DRIVERS
    "/played_shanghail1.so\n"
    "[SZL1]\nDll=" TEST_DRIVERS
    "/played_shenzhenl1.so\n"
    "[TqShL2]\nEnable=0\n[SZL2]\nEnable=0";

struct LibraryDay : testing::Test {
    LibraryDay() : engine(kLibrarySettings) { Play(20240305, 0); }

    void Play(int date, int seconds) {
        shanghai->Play(MakePlayedMarket(kShanghaiL1Role, date, 92500, seconds));
        shenzhen->Play(MakePlayedMarket(kShenzhenL1Role, date, 92500, seconds));
    }
    // Shenzhen's driver begins anew in the session, with a new security in front of the others.
    void RelistShenzhen(int date) {
        PlayedMarket market = MakePlayedMarket(kShenzhenL1Role, date, 100000, 5);
        common::NameCodeRecord added{};
        added.type = 1;
        SetText(added.code, "300001");
        std::string& names = market.tables[common::kNameCodeData].records;
        names.insert(0, common::RecordText(added));
        shenzhen->Play(market);
        shenzhen->Reset();
    }
    // The adapters log in on threads of their own.
    bool BecomesOf(MarketState state) {
        return platform::Eventually([&] {
            engine.PassAll();
            engine.clock.Advance(1000);
            return engine.Market(kShanghai).state == state && engine.Market(kShenzhen).state == state;
        });
    }

    const PlayedDriverLibrary shanghai{TEST_DRIVERS "/played_shanghail1.so"};
    const PlayedDriverLibrary shenzhen{TEST_DRIVERS "/played_shenzhenl1.so"};
    TestEngine engine;
};

uint32_t CloseOf(const char* dayFile) { return RecordOf<common::DayLineRecord>(ReadWhole(dayFile), 0).close; }

TEST_F(LibraryDay, OpensTradesClosesAndGoesOnTheNextMorning) {
    for (int date = 20240305; date <= 20240306; ++date) {
        Play(date, 0);
        engine.JumpTo(date % 100, 915);
        ASSERT_TRUE(BecomesOf(MarketState::kTrading)) << engine.Log('s', date) << engine.Log('e', date);
        engine.JumpTo(date % 100, 935);
        shanghai->Push(common::kQuotePush, MakeQuotePush(kShanghaiL1Role, 93500, 3).Body(), true);
        shenzhen->Push(common::kQuotePush, MakeQuotePush(kShenzhenL1Role, 93500, 4).Body(), false);
        EXPECT_TRUE(engine.IsTradedAt(kShanghai, "600000", 10030));
        EXPECT_TRUE(engine.IsTradedAt(kShenzhen, "000002", 20040));
        EXPECT_EQ(+engine.Stock(kShenzhen, "000002").volume, 400);
        RelistShenzhen(date);
        EXPECT_TRUE(engine.IsTradedAt(kShenzhen, "000002", 20050));
        engine.JumpTo(date % 100, 1515);
        engine.RunUntil(1517);
        // Until midnight Shanghai waits for the quotes of its last trades.
        engine.JumpTo(date % 100, 2359);
        ASSERT_TRUE(BecomesOf(MarketState::kStandby)) << engine.Log('s', date) << engine.Log('e', date);
    }
    EXPECT_EQ(shanghai->TakeCalls(), "begin suspend activate suspend ");
    const std::string days = ReadWhole("sysdata\\history\\Sznse\\day\\000002.day");
    for (int day : {0, 1}) {
        const auto line = RecordOf<common::DayLineRecord>(days, day);
        EXPECT_EQ(line.key, 20240305 + day);
        EXPECT_EQ(line.close, 20050u);
    }
}

// What the closing call brings stands only in the drivers' tables.
TEST_F(LibraryDay, ADriverThatFallsSilentAtTheCloseStillGivesItsClosingPrices) {
    engine.JumpTo(5, 915);
    ASSERT_TRUE(BecomesOf(MarketState::kTrading)) << engine.Log('s') << engine.Log('e');
    engine.JumpTo(5, 1500);
    shanghai->Push(common::kQuotePush, MakeQuotePush(kShanghaiL1Role, 150003, 3).Body(), true);
    shenzhen->Push(common::kQuotePush, MakeQuotePush(kShenzhenL1Role, 150003, 3).Body(), true);
    EXPECT_TRUE(engine.IsTradedAt(kShanghai, "600000", 10030));
    EXPECT_TRUE(engine.IsTradedAt(kShenzhen, "000002", 20030));
    Play(20240305, 5);
    engine.RunUntil(1516);
    EXPECT_EQ(CloseOf("sysdata\\history\\Shase\\day\\600000.day"), 10050u);
    EXPECT_EQ(CloseOf("sysdata\\history\\Sznse\\day\\000002.day"), 20050u);
}

// Shenzhen has two libraries, one of which hangs.
struct HungLibrary : testing::Test {
    HungLibrary() {
        level1->Play(MakePlayedMarket(kShenzhenL1Role, 20240305, 92500, 0));
        level2->Play(MakePlayedMarket(kShenzhenL2Role, 20240305, 92500, 0));
    }
    bool Opens() {
        engine.JumpTo(5, 934);
        return platform::Eventually([&] {
            engine.PassAll();
            engine.clock.Advance(1000);
            return engine.Market(kShenzhen).state == MarketState::kTrading &&
                   engine.engine->state.g_nSourceLevel[kShenzhen] == kLevel2;
        });
    }
    std::string_view Alarm() { return engine.engine->drivers.NotReadyText(kShenzhen); }

    const PlayedDriverLibrary level1{TEST_DRIVERS "/played_shenzhenl1.so"};
    const PlayedDriverLibrary level2{TEST_DRIVERS "/played_shenzhenl2.so"};
    TestEngine engine{"SzDrvMode=0\nEnableHk=0\n[SZL1]\nDll=" TEST_DRIVERS
                      "/played_shenzhenl1.so\n"
                      "[SZL2]\nEnable=1\nDll=" TEST_DRIVERS "/played_shenzhenl2.so"};
};

TEST_F(HungLibrary, GivesItsMarketToTheNextBestUntilItGoesOn) {
    ASSERT_TRUE(Opens()) << engine.Log('s') << engine.Log('e');
    EXPECT_EQ(Alarm(), "");
    level2->HangAt("IsDriverWorking");
    level1->Push(common::kQuotePush, MakeQuotePush(kShenzhenL1Role, 93500, 4).Body(), true);
    EXPECT_TRUE(engine.IsTradedAt(kShenzhen, "000002", 20040));
    EXPECT_EQ(Alarm(), " 深圳L2驱动未就绪 ");
    EXPECT_TRUE(level2->HangAt(""));
    level2->Push(common::kShenzhenL2Push, MakeQuotePush(kShenzhenL2Role, 93500, 5).Body(), true);
    EXPECT_TRUE(engine.IsTradedAt(kShenzhen, "000002", 20050));
}

TEST_F(HungLibrary, KeepsTheMarketFromNeitherQuotesNorClose) {
    ASSERT_TRUE(Opens()) << engine.Log('s') << engine.Log('e');
    level1->HangAt("GetDataFrameCount");
    engine.JumpTo(5, 1502);
    engine.RunUntil(1505);
    level2->Play(MakePlayedMarket(kShenzhenL2Role, 20240305, 150500, 5));
    level2->Push(common::kShenzhenL2Push, MakeQuotePush(kShenzhenL2Role, 150500, 5).Body(), true);
    EXPECT_TRUE(engine.IsTradedAt(kShenzhen, "000002", 20050));
    engine.RunUntil(1516);
    EXPECT_EQ(engine.Market(kShenzhen).state, MarketState::kStandby);
    EXPECT_EQ(CloseOf("sysdata\\history\\Sznse\\day\\000002.day"), 20050u);
    EXPECT_TRUE(level1->HangAt(""));
}

TEST_F(HungLibrary, KeepsNoMarketClosedThatAnotherOneFeeds) {
    level1->HangAt("BeginDriverWork");
    EXPECT_TRUE(Opens()) << engine.Log('s') << engine.Log('e');
    EXPECT_TRUE(level1->HangAt(""));
}

}  // namespace
}  // namespace transcoder
