// The relay server of a played data root, in whose folder "relay" it runs. Its Level-1 quotes come from the
// source driver there. Of Level 2 it plays the day that the clock is at, with the closes that the exchanges'
// files tell of the day before. Lines of its standard input are commands for the console of that driver.
#include <algorithm>
#include <cstdarg>

#include "common/text.h"
#include "platform/clock.h"
#include "platform/console.h"
#include "platform/end_signals.h"
#include "platform/input_lines.h"
#include "sample/data_root/exchange_files.h"
#include "sample/day/failure.h"
#include "sample/relay/driver_market.h"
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

// What the driver logs stands among what this program prints.
__attribute__((format(printf, 5, 6))) void PrintLog(uint8_t level, uint16_t /*marketWord*/, uint8_t /*flag*/,
                                                    const char* source, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const std::string text = common::FormatList(format, arguments);
    va_end(arguments);
    platform::Print(common::Format("%06d %d %s: %s\n", platform::WallTime().Time6(), level, source,
                                   std::string(common::TrimRight(text)).c_str()));
}

void PrintAnswer(int32_t /*command*/, const char* text) {
    platform::Print(text + std::string(std::string_view(text).ends_with('\n') ? "" : "\n"));
}

void Run() {
    platform::InputLines commands;
    const platform::EndSignals signals;
    Listing listing = MakeListing();
    TakePreviousCloses(listing, kRoot);
    const int date = platform::WallTime().Date8();
    MadeDay day(std::move(listing), date);
    const auto now = [] { return platform::WallTime(); };
    day.PlayUntil(now().SecondOfDay());

    const common::KindFile kinds = ReadKindFile(kRoot);
    const DriverMarket level1("./sendarix.dll");
    MadeLevel2 level2(RelayServer::HostBlock(), day, kinds);
    RelayServer server(ReadRelayAccess(""));
    server.Add(common::kShenzhenL1Market, common::kLevel1RelayDriver, level1);
    server.Add(common::kShenzhenL2Market, common::kLevel2RelayDriver, level2);
    UpstreamServer upstream(ReadRelayAccess(""));
    for (const uint8_t number :
         {common::kUpstreamShanghaiL1, common::kUpstreamShenzhenL1, common::kUpstreamShanghaiL2})
        upstream.Add({number, day, kinds});
    TellUpstreamPorts(upstream.Start());
    const uint16_t port = server.Start();
    common::DriverHostBlock host = RelayServer::HostBlock();
    host.log = PrintLog;
    host.consolePart = host.consoleAnswer = PrintAnswer;
    const DriverMarket::Work work(level1, host);
    WriteWhole(std::string("./") + kRelayPortFile, std::to_string(port));

    for (int told = 0; !signals.HasCome(RestMillis());) {
        while (const auto line = commands.Take()) level1.RunCommand(*line);
        const common::CalendarTime time = now();
        // The day is over at midnight.
        if (time.Date8() != date || time.SecondOfDay() < told + kStepSeconds) continue;
        told = time.SecondOfDay();
        day.PlayUntil(told);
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
