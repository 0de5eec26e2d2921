#include "transcoder/app/engine/data_engine.h"

#include <gmock/gmock.h>

#include "transcoder/app/engine/test_engine.h"
#include "transcoder/market/level2/test_level2.h"

namespace transcoder {
namespace {

using ::testing::Contains;

class MadeService : public DataService {
public:
    MadeService(std::string& events, bool canStart) : events_(events), canStart_(canStart) {
        pushes_.onPush = [this] { events_ += "level2 "; };
    }
    bool Start(bool overSpx) override {
        events_ += overSpx ? "spx " : "tcp ";
        return canStart_;
    }
    void Stop() override { events_ += "service "; }
    int GetPort() const override { return 8008; }
    int GetOnlineUserCount() const override { return 3; }
    void PushSnapshot(const L2SnapshotRecord& stock) override {
        if (stock.last == 10500) events_ += "push ";
    }
    Level2Pushes& GetLevel2Pushes() override { return pushes_; }

private:
    std::string& events_;
    const bool canStart_;
    TestPushes pushes_;
};

TEST(DataEngine, StartsItsDataServiceAndPushesToIt) {
    for (const auto& [settings, canStart, expected] :
         {std::tuple("", true, "spx push level2 service "),
          {"[Service]\nTCPSPX=0", false, "tcp push level2 service "}}) {
        std::string events;
        Factories factories = MadeFactories();
        factories.dataService = [&events, can = canStart](CDataEngine&) {
            return std::make_unique<MadeService>(events, can);
        };
        TestEngine test(settings, factories);
        test.engine->StartDataService();
        EXPECT_EQ(test.window.statusTexts.back() == "已经启动数据服务", canStart);
        EXPECT_EQ(test.engine->GetServicePort(), 8008);
        test.Open();
        test.Made(Source::kMktdt).Trade("600000", 10500);
        test.PassAll();
        Level2Containers containers(*test.engine, test.engine->level2Pushes, kShanghai);
        containers.TakeCodes(ListOf({"600000"}));
        containers.Slot(0)->ticks.AddTick({93000, 0, 10500, 100});
        for (int i = 0; i < 2; ++i) test.engine->Shutdown();
        containers.Slot(0)->ticks.AddTick({93001, 0, 10500, 100});
        EXPECT_EQ(events, expected);
    }
}

// Takes its time in the market's thread, and notes a stop that comes meanwhile.
class SlowSource : public MadeSource {
public:
    SlowSource(MarketHost& host, std::atomic<bool>& isStarting, std::string& events)
        : MadeSource(host, kShanghai, MakeSecurities(kShanghai)), isStarting_(isStarting), events_(events) {}
    bool Start() override {
        isStarting_ = true;
        while (platform::SleepReal(1000)) continue;
        isStarting_ = false;
        return MadeSource::Start();
    }
    bool Stop() override {
        events_ += isStarting_ ? "stopped under the market " : "stopped ";
        return true;
    }

private:
    std::atomic<bool>& isStarting_;
    std::string& events_;
};

TEST(DataEngine, RunsItsMarketsInThreadsAndEndsThoseBeforeTheirSources) {
    // At any hour of any day.
    const EngineFolder folder(
        "EnableHk=1\n[MARKET0]\nSTARTTIME=0\n[MARKET1]\nENDTIME=2400\n"
        "[MARKET2]\nSTARTTIME=0\nENDTIME=2400");
    std::atomic<bool> isStarting = false;
    std::string events;
    Factories factories = MadeFactories();
    factories[Source::kMktdt] = [&](CDataEngine& engine) {
        return std::make_unique<SlowSource>(engine, isStarting, events);
    };
    TestWindow window;
    CDataEngine engine(window, {.g_bTestMode = true}, factories);
    engine.Init();
    const auto isRunning = [&] {
        return isStarting && engine.GetMarket(kShenzhen)->state == MarketState::kTrading &&
               engine.GetMarket(kHongKong)->state == MarketState::kTrading;
    };
    EXPECT_TRUE(platform::Eventually(isRunning));

    engine.Shutdown();
    EXPECT_EQ(events, "stopped ");
    EXPECT_THAT(window.statusTexts, Contains("停止港股驱动"));
    // The opening that the stop cut short has made nothing.
    EXPECT_FALSE(platform::Exists("sysdata\\realtime\\Shase\\rukinfo.sha"));
    EXPECT_EQ(engine.GetMarket(kShanghai), nullptr);
}

}  // namespace
}  // namespace transcoder
