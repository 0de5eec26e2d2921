#include <gtest/gtest.h>

#include <thread>

#include "platform/test_hung_file.h"
#include "transcoder/app/engine/test_engine.h"
#include "transcoder/sources/client_mktdt.h"

namespace transcoder {
namespace {

// Shanghai gets its quotes from a stream, while the exchange's file hangs. It has started again within the
// day, so that it has a code table without that file.
struct HungSource : testing::Test {
    HungSource() {
        AddMadeSource(test.factories, Source::kShStream, kShanghai);
        test.Restart();
        test.Open();

        PutFile("zvdrv.ini", "[Path]\nMKTDT=mktdt03.txt\n");
        hung.emplace("mktdt03.txt");
        test.factories[Source::kMktdt] = [](CDataEngine& engine) {
            return std::make_unique<CClientMktdt>(engine);
        };
        test.Restart();
        test.RunUntil(945);
    }

    TestEngine test;
    std::optional<platform::HungFile> hung;
};

TEST_F(HungSource, AnotherOneFeedsItsMarketAndTheAlarmTellsOnlyOfWhatIsMissed) {
    ASSERT_EQ(test.Market(kShanghai).state, MarketState::kTrading);
    test.Made(Source::kShStream).Trade("600000", 10500);
    test.Pass(kShanghai);
    EXPECT_EQ(+test.Stock(kShanghai, "600000").last, 10500u);
    EXPECT_EQ(test.engine->drivers.NotReadyText(kShanghai), "");
    test.Made(Source::kShStream).isEnabled_ = false;
    EXPECT_EQ(test.engine->drivers.NotReadyText(kShanghai), " 上海MKTDT行情未就绪 ");
}

TEST_F(HungSource, ItsTranscoderLeavesTheMarketsToAnotherOneWhenItIsEnded) {
    MarketLock other(*test.engine, kShanghai);
    ASSERT_FALSE(other.Take());
    std::atomic<bool> hasEnded = false;
    std::thread end([&] {
        test.engine->Shutdown();
        hasEnded = true;
    });
    EXPECT_TRUE(platform::Eventually([&] { return other.Take(); }));
    EXPECT_FALSE(hasEnded);
    hung.reset();
    end.join();
}

}  // namespace
}  // namespace transcoder
