// A record of the LAN broadcast from its stamp into a scrambled block, and bursts of them to a listener of
// the same machine.
#include <benchmark/benchmark.h>

#include "platform/clock.h"
#include "transcoder/net/broadcast/listener.h"
#include "transcoder/net/broadcast/test_network.h"

namespace {

using namespace transcoder;

// Everything but the system's call: the socket has no destination.
void BM_RecordToQueue(benchmark::State& state) {
    const platform::TestFolder withoutLists;
    TestStation station;
    station.sender.SetBroadcastCaster(TestNetwork::OpenCaster(common::kDefaultBroadcastPort));
    for (auto _ : state) station.SendQuote();
}
BENCHMARK(BM_RecordToQueue);

// A burst ends when the listener has checked its last record. One that loses any shows in "lost", and takes
// the time that is waited for them.
void BM_BurstToListener(benchmark::State& state) {
    constexpr int kBurst = 10000;
    constexpr uint64_t kGiveUpMillis = 200;
    const TestNetwork network;
    TestStation station;
    EngineState spare;
    // Only until the listener has it, so that no second socket gets the datagrams.
    std::optional<TestPort> port(std::in_place);
    port->Share();
    CListener listener({.MDXMODE = WorkMode::kHotStandby, .RunStamp = 1}, spare, port->Number(),
                       [](const common::LanStatus&) { return false; });
    if (!listener.Open()) return state.SkipWithError("no listener");
    station.sender.SetBroadcastCaster(network.OpenCaster(port->Number()));
    port.reset();

    const PartnerWatch& watch = listener.GetWatch();
    for (auto _ : state) {
        const uint64_t all = watch.GetRecordCount() + kBurst;
        for (int i = 0; i < kBurst; ++i) station.SendQuote(i);
        const uint64_t sent = platform::TickMillis();
        while (watch.GetRecordCount() < all && platform::TickMillis() - sent < kGiveUpMillis)
            platform::Yield();
    }
    const auto heard = static_cast<int64_t>(watch.GetRecordCount());
    state.SetItemsProcessed(heard);
    state.counters["lost"] = static_cast<double>(state.iterations() * kBurst - heard);
}
BENCHMARK(BM_BurstToListener)->UseRealTime()->Unit(benchmark::kMillisecond);

// What the system alone takes for the datagrams of so many records: sent to a socket that nobody reads or
// waits for, which is emptied outside the time.
void BM_BareDatagrams(benchmark::State& state) {
    constexpr int kDatagrams = 100;
    const TestNetwork network;
    TestPort port;
    const auto caster = network.OpenCaster(port.Number());
    const common::BroadcastBlock block{};
    for (auto _ : state) {
        for (int i = 0; i < kDatagrams; ++i) caster->Send(common::RecordBytes(block));
        state.PauseTiming();
        for (int i = 0; i < kDatagrams; ++i) port.Receive();
        state.ResumeTiming();
    }
    state.SetItemsProcessed(state.iterations() * kDatagrams * std::ssize(block));
}
BENCHMARK(BM_BareDatagrams)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
