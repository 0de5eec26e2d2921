// Two transcoders on one data tree, each with a source of its own: that of the first one stops.
#include <gmock/gmock.h>

#include "common/datatree/history_files.h"
#include "transcoder/app/engine/test_partner.h"

namespace transcoder {
namespace {

class FedPartner : public TestPartner {
public:
    explicit FedPartner(int mode) : TestPartner(mode) { Start(); }
    ~FedPartner() override { engine_.reset(); }

    MadeSource& Source() { return dynamic_cast<MadeSource&>(*engine_->drivers.Get(Source::kMktdt)); }
    void Pass() {
        watch_->CheckIdle(platform::WallTime());
        for (const int market : {kShanghai, kShenzhen}) engine_->GetDataProc(market)->Pass();
    }
    bool HasShanghai() { return engine_->GetMarket(kShanghai)->state != MarketState::kStandby; }

private:
    bool Listens() const override { return true; }
    bool IsHeard() const override { return true; }
};

TEST(StoppedSource, LeavesTheMarketToTheSpareForTheRestOfTheDay) {
    for (const auto& [standsAt, leftBy] : {std::pair(910, 936), {1130, 1306}}) {
        SCOPED_TRACE(standsAt);
        const EngineFolder folder("USE_IPX=0\n[MARKET0]\nENDTIME=1535\n[MARKET1]\nENDTIME=1535");
        platform::ManualClock clock({2024, 3, 5, 9, 10, 0});
        FedPartner first(0), spare(1);
        first.ListenTo(spare);
        spare.ListenTo(first);
        const auto runUntil = [&](int hhmm) {
            while (platform::WallTime().Hhmm() < hhmm) {
                if (platform::WallTime().Hhmm() >= standsAt) first.Source().standsAt = standsAt;
                first.Pass();
                spare.Pass();
                clock.Advance(5000);
            }
        };
        runUntil(standsAt == 910 ? 920 : 1200);
        EXPECT_TRUE(first.HasShanghai());
        for (FedPartner* partner : {&first, &spare}) partner->Source().Trade("000001", 3000000);
        runUntil(leftBy);
        EXPECT_TRUE(spare.HasShanghai());
        spare.Source().Trade("000001", 3100000);
        runUntil(1534);
        EXPECT_TRUE(spare.HasShanghai());
        runUntil(1540);
        const std::string line = ReadWhole("sysdata\\history\\Shase\\day\\000001.day");
        ASSERT_EQ(line.size(), sizeof(common::DayLineRecord));
        EXPECT_EQ(RecordOf<common::DayLineRecord>(line, 0).close, 3100000u);
        EXPECT_THAT(TestLogs::Errors(), ::testing::Not(::testing::HasSubstr("缺少最后行情")));
    }
}

}  // namespace
}  // namespace transcoder
