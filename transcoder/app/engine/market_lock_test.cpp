#include "transcoder/app/engine/market_lock.h"

#include <gmock/gmock.h>
#include <sys/stat.h>

#include "platform/test_account.h"
#include "transcoder/app/engine/test_engine.h"

namespace transcoder {
namespace {

constexpr const char* kLockFile = "sysdata\\realtime\\Shase\\l2mdx.lock";

TEST(MarketLock, OneTranscoderHasAMarket) {
    TestEngine test;
    MarketLock first(*test.engine, kShanghai), second(*test.engine, kShanghai);
    MarketLock elsewhere(*test.engine, kShenzhen);
    EXPECT_TRUE(first.Take());
    EXPECT_TRUE(first.Take());
    EXPECT_TRUE(elsewhere.Take());
    for (int i = 0; i < 3; ++i) {
        second.Look(true);
        EXPECT_TRUE(second.IsTaken());
        EXPECT_FALSE(second.MayTake() || second.Take());
        test.clock.Advance(5 * common::kMinuteMillis);
    }
    first.Release();
    second.Look(true);
    EXPECT_TRUE(second.MayTake() && second.Take());
}

// Also a first one, beside a first one that hangs or is dead.
TEST(MarketLock, IsGotPastWhenItsHolderStandsStill) {
    for (const char* mode : {"MDXMODE=0", "MDXMODE=1"}) {
        TestEngine test(mode);
        // With a stamp of its own.
        test.clock.Advance(1000);
        CDataEngine another(test.window, {}, MadeFactories());
        MarketLock hung(*test.engine, kShanghai), next(another, kShanghai), third(another, kShanghai);
        ASSERT_TRUE(hung.Take());
        const auto lastsFor = [&](int seconds) {
            for (int passed = 0; passed < seconds; passed += 20) {
                next.Look(true);
                if (next.Take()) return false;
                test.clock.Advance(20000);
            }
            return true;
        };
        EXPECT_TRUE(lastsFor(100));
        another.state.isPartnerHeard = true;
        EXPECT_TRUE(lastsFor(300));
        another.state.isPartnerHeard = false;
        hung.Beat();
        EXPECT_TRUE(lastsFor(120));

        next.Look(true);
        EXPECT_TRUE(next.Take());
        hung.Look(true);
        next.Look(true);
        EXPECT_FALSE(next.IsLost());
        EXPECT_FALSE(third.Take());

        // The hung one still has the lock, but nobody waits for it once more.
        next.Leave();
        test.clock.Advance(1000);
        CDataEngine restarted(test.window, {}, MadeFactories());
        MarketLock successor(restarted, kShanghai);
        for (int i = 0; i < 15; ++i) {
            successor.Look(true);
            test.clock.Advance(1000);
        }
        EXPECT_TRUE(successor.MayTake() && successor.Take());
        hung.Look(true);
        EXPECT_TRUE(hung.IsLost());
        EXPECT_FALSE(hung.Take());
    }
}

// As that of somebody who once started the program by hand.
TEST(MarketLock, AFileOfAnotherAccountIsReplacedUnlessItIsInUse) {
    TestEngine test;
    if (geteuid() != 0) GTEST_SKIP() << "Needs another account.";
    ASSERT_EQ(chmod(".", 0755) + chown("sysdata/realtime/Shase", platform::kOfficeAccount, -1), 0);
    MarketLock foreign(*test.engine, kShanghai), ours(*test.engine, kShanghai);
    ASSERT_TRUE(foreign.Take());
    ASSERT_EQ(chmod("sysdata/realtime/Shase/l2mdx.lock", 0644), 0);
    EXPECT_FALSE(platform::AskAsOffice([&] { return ours.Take(); }));
    foreign.Leave();
    EXPECT_TRUE(platform::AskAsOffice([&] { return ours.Take(); }));
    EXPECT_FALSE(foreign.Take());
}

TEST(MarketLock, ASpareOpensAMarketWhoseFolderWasDeletedOvernight) {
    TestEngine test("MDXMODE=1");
    MarketLock spare(*test.engine, kShanghai);
    const auto look = [&] {
        for (int i = 0; i < 20; ++i) {
            spare.Look(true);
            test.clock.Advance(1000);
        }
        return spare.MayTake();
    };
    EXPECT_TRUE(look());
    std::filesystem::remove_all("sysdata/realtime");
    EXPECT_TRUE(look());
    EXPECT_TRUE(platform::Exists(kLockFile)) << "for the others";
    // It isn't mounted.
    std::filesystem::remove_all("sysdata");
    EXPECT_FALSE(look());
}

TEST(MarketLock, SaysOnceThatTheDaysFilesAreGone) {
    TestEngine test;
    // Overnight, and the opening makes new ones.
    std::filesystem::remove_all("sysdata");
    test.Open();
    EXPECT_THAT(test.Log('e'), ::testing::Not(::testing::HasSubstr("已被删除")));
    std::filesystem::remove_all("sysdata/realtime/Shase");
    test.RunUntil(platform::WallTime().Hhmm() + 2);
    const std::string log = test.Log('e');
    EXPECT_THAT(log, ::testing::HasSubstr("[上海]市场今日文件已被删除"));
    EXPECT_EQ(log.find("已被删除"), log.rfind("已被删除"));
}

// Two transcoders of the same folder, of which the second one isn't heard.
TEST(MarketLock, TellsTheOthersOfItsQuotesWhileItIsAtWork) {
    TestEngine test;
    MarketLock holder(*test.engine, kShanghai);
    auto other = std::make_unique<MarketLock>(*test.engine, kShanghai);
    ASSERT_TRUE(holder.Take());
    const auto isLeft = [&](int seconds, bool holdersQuotes, std::optional<bool> othersQuotes) {
        for (int passed = 0; passed < seconds && !holder.MustLeave(); ++passed) {
            test.clock.Advance(1000);
            holder.Look(holdersQuotes);
            if (othersQuotes) other->Look(*othersQuotes);
        }
        return holder.MustLeave();
    };
    EXPECT_FALSE(isLeft(300, true, true));
    EXPECT_FALSE(isLeft(115, false, true));
    EXPECT_TRUE(isLeft(10, false, true));
    // It hangs.
    test.clock.Advance(1000);
    holder.Look(false);
    for (int i = 0; i < 13; ++i) {
        test.clock.Advance(10'000);
        holder.Look(false);
    }
    EXPECT_FALSE(holder.MustLeave());
    EXPECT_TRUE(isLeft(2, false, true));
    // Its program ends.
    other.reset();
    test.clock.Advance(1000);
    holder.Look(false);
    EXPECT_FALSE(holder.MustLeave());
}

TEST(MarketLock, TheWindowNamesAnotherTranscoderWhileThatHasTheMarket) {
    TestEngine test("MDXMODE=2");
    test.JumpTo(5, 916);
    test.RunUntil(917);
    EXPECT_EQ(test.engine->stateTexts.Get(1), "待机状态");
    MarketLock other(*test.engine, kShanghai);
    ASSERT_TRUE(other.Take());
    test.RunUntil(918);
    EXPECT_EQ(test.engine->stateTexts.Get(1), "另一转码机正在使用");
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
