#include "transcoder/app/engine/market_lock.h"

#include <gmock/gmock.h>

#include "transcoder/app/engine/test_engine.h"

namespace transcoder {
namespace {

constexpr const char* kLockFile = "sysdata\\realtime\\Shase\\l2mdx.lock";

TEST(MarketLock, OneTranscoderHasAMarketAndARefusalIsToldOnce) {
    TestEngine test;
    MarketLock first(*test.engine, kShanghai), second(*test.engine, kShanghai);
    MarketLock elsewhere(*test.engine, kShenzhen);
    EXPECT_TRUE(first.Take());
    EXPECT_TRUE(first.Take());
    EXPECT_TRUE(elsewhere.Take());
    for (int i = 0; i < 3; ++i) {
        EXPECT_FALSE(second.Take());
        test.clock.Advance(5 * common::kMinuteMillis);
    }
    EXPECT_EQ(test.engine->stateTexts.Get(1), "另一转码机正在使用");
    EXPECT_THAT(test.Log('e'), ::testing::EndsWith(" [上海]市场文件正由另一转码机使用,保持待机状态\r\n"));
    const size_t told = test.Log('e').size();

    first.Release();
    EXPECT_TRUE(second.Take());
    EXPECT_EQ(test.Log('e').size(), told);
}

TEST(MarketLock, ASpareGetsPastALockWhoseMarketStandsStill) {
    TestEngine test("MDXMODE=1");
    MarketLock hung(*test.engine, kShanghai), spare(*test.engine, kShanghai), third(*test.engine, kShanghai);
    ASSERT_TRUE(hung.Take());
    const auto lastsFor = [&](int seconds) {
        for (int passed = 0; passed < seconds; passed += 20) {
            if (spare.Take()) return false;
            test.clock.Advance(20000);
        }
        return true;
    };
    EXPECT_TRUE(lastsFor(100));
    test.engine->state.isPartnerHeard = true;
    EXPECT_TRUE(lastsFor(300));
    test.engine->state.isPartnerHeard = false;
    hung.Beat();
    EXPECT_TRUE(lastsFor(120));

    EXPECT_TRUE(spare.Take());
    EXPECT_FALSE(spare.IsLost());
    EXPECT_TRUE(hung.IsLost());
    EXPECT_FALSE(hung.Take());
    EXPECT_FALSE(third.Take());
}

// Writes what it keeps for the next start when it is stopped.
class WritingSource : public MadeSource {
public:
    WritingSource(CDataEngine& engine, bool& isCovered)
        : MadeSource(engine, kShanghai, MakeSecurities(kShanghai)), engine_(engine), isCovered_(isCovered) {}
    bool Stop() override {
        isCovered_ = !MarketLock(engine_, kShanghai).Take();
        return MadeSource::Stop();
    }

private:
    CDataEngine& engine_;
    bool& isCovered_;
};

TEST(MarketLock, CoversWhatASourceWritesAtItsEnd) {
    bool isCovered = false;
    Factories factories = MadeFactories();
    factories[Source::kMktdt] = [&](CDataEngine& engine) {
        return std::make_unique<WritingSource>(engine, isCovered);
    };
    TestEngine test("", factories);
    test.Open();
    test.engine->Shutdown();
    EXPECT_TRUE(isCovered);
}

TEST(MarketLock, AHolderWithoutQuotesIsToldOfOneThatHasThem) {
    TestEngine test;
    MarketLock holder(*test.engine, kShanghai), other(*test.engine, kShanghai);
    ASSERT_TRUE(holder.Take());
    const auto becomesWanted = [&](int seconds, bool holdersQuotes, bool othersQuotes) {
        for (int passed = 0; passed < seconds && !holder.IsWanted(); passed += 5) {
            test.clock.Advance(5000);
            holder.TellQuotes(holdersQuotes);
            other.TellQuotes(othersQuotes);
        }
        return holder.IsWanted();
    };
    EXPECT_FALSE(becomesWanted(600, true, true));
    EXPECT_FALSE(becomesWanted(110, false, true));
    EXPECT_FALSE(becomesWanted(10, true, true));
    EXPECT_FALSE(becomesWanted(600, false, false));
    EXPECT_FALSE(other.HasOtherQuotes());
    // Both get them back, the other one some seconds earlier.
    EXPECT_FALSE(becomesWanted(50, false, true));
    EXPECT_FALSE(becomesWanted(600, true, true));
    EXPECT_TRUE(becomesWanted(190, false, true));

    holder.Release();
    EXPECT_FALSE(holder.IsWanted());
    EXPECT_TRUE(other.Take());
    EXPECT_TRUE(holder.HasOtherQuotes());
}

TEST(MarketLock, WithoutLocksTheMarketOpensAndSaysSoOnce) {
    TestEngine test;
    platform::CreateFolder(kLockFile);
    MarketLock lock(*test.engine, kShanghai);
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(lock.Take());
        EXPECT_FALSE(lock.IsLost());
        lock.Release();
    }
    const std::string log = test.Log('e');
    EXPECT_THAT(log, ::testing::HasSubstr("无法加锁"));
    EXPECT_EQ(log.find("无法加锁"), log.rfind("无法加锁"));
}

}  // namespace
}  // namespace transcoder
