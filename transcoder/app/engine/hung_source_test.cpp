#include <gtest/gtest.h>

#include "platform/test_hung_file.h"
#include "transcoder/app/engine/test_engine.h"
#include "transcoder/sources/client_mktdt.h"

namespace transcoder {
namespace {

// It starts again within the day, so that it has a code table without the exchange's file.
TEST(HungSource, AnotherOneFeedsItsMarketAndTheAlarmTellsOnlyOfWhatIsMissed) {
    Factories factories = MadeFactories();
    AddMadeSource(factories, Source::kShStream, kShanghai);
    TestEngine test("", factories);
    test.Open();

    PutFile("zvdrv.ini", "[Path]\nMKTDT=mktdt03.txt\n");
    const platform::HungFile hung("mktdt03.txt");
    test.factories[Source::kMktdt] = [](CDataEngine& engine) {
        return std::make_unique<CClientMktdt>(engine);
    };
    test.Restart();
    test.RunUntil(945);
    ASSERT_EQ(test.Market(kShanghai).state, MarketState::kTrading);
    test.Made(Source::kShStream).Trade("600000", 10500);
    test.Pass(kShanghai);
    EXPECT_EQ(+test.Stock(kShanghai, "600000").last, 10500u);
    EXPECT_EQ(test.engine->drivers.NotReadyText(kShanghai, true), "");
    test.Made(Source::kShStream).isEnabled_ = false;
    EXPECT_EQ(test.engine->drivers.NotReadyText(kShanghai, true), " 上海MKTDT行情未就绪 ");
}

}  // namespace
}  // namespace transcoder
