// The relay server of a played data root, in whose folder "relay" it runs. It plays the day that the clock is
// at, with the closes that the exchanges' files tell of the day before.
#include <algorithm>

#include "common/text.h"
#include "platform/clock.h"
#include "platform/console.h"
#include "platform/end_signals.h"
#include "sample/day/exchange_files.h"
#include "sample/day/failure.h"
#include "sample/relay/made_market.h"
#include "sample/relay/made_records.h"
#include "sample/relay/relay_server.h"
#include "sample/upstream/upstream_server.h"

namespace sample {
namespace {

constexpr char kRoot[] = "../";

// Real time.
int RestMillis() {
    constexpr int kShortest = 20, kLongest = 100;
    return static_cast<int>(
        std::clamp<int64_t>(platform::RealMillis(kStepSeconds * 1000), kShortest, kLongest));
}

void Run() {
    const platform::EndSignals signals;
    Listing listing = MakeListing();
    TakePreviousCloses(listing, kRoot);
    const int date = platform::WallTime().Date8();
    MadeDay day(std::move(listing), date);
    const auto now = [] { return platform::WallTime(); };
    day.PlayUntil(now().SecondOfDay());

    const common::KindFile kinds = ReadKindFile(kRoot);
    MadeLevel1 level1(RelayServer::HostBlock(), day, kinds);
    MadeLevel2 level2(RelayServer::HostBlock(), day, kinds);
    RelayServer server(ReadRelayAccess(""));
    server.Add(common::kShenzhenL1Market, common::kLevel1RelayDriver, level1);
    server.Add(common::kShenzhenL2Market, common::kLevel2RelayDriver, level2);
    UpstreamServer upstream(ReadRelayAccess(""));
    for (const uint8_t number :
         {common::kUpstreamShanghaiL1, common::kUpstreamShenzhenL1, common::kUpstreamShanghaiL2})
        upstream.Add({number, day, kinds});
    TellUpstreamPorts(upstream.Start());
    WriteWhole(std::string("./") + kRelayPortFile, std::to_string(server.Start()));

    for (int told = 0; !signals.HasCome(RestMillis());) {
        const common::CalendarTime time = now();
        // The day is over at midnight.
        if (time.Date8() != date || time.SecondOfDay() < told + kStepSeconds) continue;
        told = time.SecondOfDay();
        day.PlayUntil(told);
        level1.Follow(day, time.Time6());
        level2.Follow(day, time.Time6());
        upstream.Follow(day, told);
    }
}

}  // namespace
}  // namespace sample

int main() {
    try {
        sample::Run();
        return EXIT_SUCCESS;
    } catch (const std::exception& failure) {
        platform::Print(std::string(failure.what()) + '\n');
        return EXIT_FAILURE;
    }
}
