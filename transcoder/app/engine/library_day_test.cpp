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

}  // namespace
}  // namespace transcoder
