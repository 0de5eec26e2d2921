// The data service with four terminals on its push port: what a push costs the source's thread, and how long
// another terminal waits for its ten levels while 100,000 trades a second reach all four.
#include <benchmark/benchmark.h>

#include <atomic>
#include <chrono>
#include <thread>

#include "platform/test_wait.h"
#include "transcoder/net/service/test_data_service.h"

namespace {

using namespace transcoder;
using Clock = std::chrono::steady_clock;

// Four listeners log in to the push port, each with a thread that adds up the bytes it receives,
// while a benchmark pushes trades or snapshots through the service's unit. The first two
// benchmarks time the push call alone. The third lets a thread of its own push at a fixed pace and
// times the questions of a fifth terminal; afterwards it compares each listener's bytes with the
// number of trades pushed.
constexpr int kListeners = 4;

// Counts what comes, and reads nothing else of it.
class Listener {
public:
    Listener(const TestDataService& service, int number)
        : terminal_(service.LoggedIn(("user" + std::to_string(number)).c_str(), service.port + 1)),
          thread_([this] {
              std::vector<uint8_t> buffer(1 << 20);
              common::Result size;
              // Zero ends the thread, while a negative result, such as a timeout, only leads to
              // another look at isOver_.
              while ((size = platform::Receive(terminal_->Socket(), buffer)) != 0 && !isOver_)
                  if (size > 0) bytes += size;
          }) {
        // Without a limit, a thread with nothing to receive would never see isOver_, and the
        // destructor would hang in join.
        platform::SetReceiveTimeout(terminal_->Socket(), 100);
    }
    ~Listener() {
        isOver_ = true;
        thread_.join();
    }

    std::atomic<size_t> bytes = 0;

private:
    std::atomic<bool> isOver_ = false;
    std::unique_ptr<TestTerminal> terminal_;
    // Declared last, so that the terminal, the counter and the flag exist when the thread starts
    // to use them.
    std::thread thread_;
};

struct ListenedService : TestDataService {
    ListenedService() {
        for (int i = 1; i <= kListeners; ++i) listeners.push_back(std::make_unique<Listener>(*this, i));
    }
    // Also what the queues held; those that lost something never get there.
    bool HaveAll(size_t bytes) const {
        // The sum must match exactly: bytes beyond the expected ones fail the check just as
        // missing ones do.
        return platform::Eventually([&] {
            return std::ranges::all_of(listeners, [&](const auto& one) { return one->bytes == bytes; });
        });
    }

    std::vector<std::unique_ptr<Listener>> listeners;
};

constexpr size_t kTradeBytes = sizeof(PushFrame<common::TradePush>);

void PushTrade(benchmark::State& state) {
    ListenedService service;
    Level2Pushes& pushes = service.unit->GetLevel2Pushes();
    int count = 0;
    for (auto _ : state) pushes.PushTrades(kShanghai, "600000", {93001, count++, 10010, 300});
}
BENCHMARK(PushTrade);

void PushSnapshot(benchmark::State& state) {
    ListenedService service;
    const std::shared_ptr<MarketDay> day = service.market.day.Data().GetDay();
    L2SnapshotRecord stock;
    day->CopySnapshot(day->FindStock("600000"), stock);
    for (auto _ : state) service.unit->PushSnapshot(stock);
}
BENCHMARK(PushSnapshot);

void QuoteBesideBusyPushes(benchmark::State& state) {
    ListenedService service;
    const auto terminal = service.LoggedIn("user9");
    std::atomic<bool> isOver = false;
    // Needs no atomic, as the main thread reads it only after the join.
    size_t trades = 0;
    std::thread source([&] {
        Level2Pushes& pushes = service.unit->GetLevel2Pushes();
        const auto start = Clock::now();
        while (!isOver) {
            // One trade is due every 10 microseconds, counted from the start. If a sleep lasts 1
            // ms instead of 0.1, the next round pushes about 100 trades at once, and the average
            // pace holds.
            const auto due = static_cast<size_t>((Clock::now() - start) / std::chrono::microseconds(10));
            for (; trades < due; ++trades)
                pushes.PushTrades(kShanghai, "600000", {93001, static_cast<int>(trades), 10010, 300});
            std::this_thread::sleep_for(std::chrono::microseconds(100));
        }
    });
    for (auto _ : state)
        if (TestDataService::AskQuote(*terminal) != common::kSingleReply) state.SkipWithError("no answer");
    // The source stops first, so that the number of trades is final when the listeners' bytes are
    // compared with it.
    isOver = true;
    source.join();
    if (!service.HaveAll(trades * kTradeBytes)) state.SkipWithError("trades were lost");
    state.counters["trades"] = static_cast<double>(trades);
}
BENCHMARK(QuoteBesideBusyPushes)->UseRealTime()->MinTime(5);

}  // namespace
