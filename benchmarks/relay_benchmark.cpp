// Single trades and orders from the relay server over the driver korvelax to the containers of the
// transcoder's Level-2 source, at the pace of a market that has so many thousands a second, and a hundredth
// of that in snapshots, which travel in the same pushes. "late" is how long the last push took.
#include <benchmark/benchmark.h>

#include <thread>

#include "Korvel/Base/RealTime/test_driver.h"
#include "platform/test_wait.h"
#include "sample/relay/made_market.h"
#include "sample/relay/made_records.h"
#include "sample/relay/relay_server.h"
#include "transcoder/drivers/shenzhen_level2.h"
#include "transcoder/market/level2/test_level2.h"
#include "transcoder/market/reference/test_reference.h"
#include "transcoder/market/test_day.h"

namespace {

using common::ShenzhenL2Item;

// Each iteration plays one second of a market in 100 slices of 10 ms, then waits for the tail and
// counts what has arrived. Road builds the whole way in one process: records go from Put into the
// pool, which pushes them through the source's host block to the relay server, and on over the
// driver to the adapter, whose results end in the pushes' containers. Its constructor returns only
// after the adapter is logged in, so no time of the start is measured.
constexpr int kSlicesPerSecond = 100;

struct Road {
    Road() {
        transcoder::CopySampleSettings();
        day.PlayUntil(sample::SecondOfDay(10, 0));
        market = std::make_unique<sample::MadeLevel2>(sample::RelayServer::HostBlock(), day,
                                                      sample::ReadKindFile(SAMPLE_ROOT "/"));
        server.Add(common::kShenzhenL2Market, common::kLevel2RelayDriver, *market);

        std::filesystem::create_symlink(platform::Path(RELAY_DRIVERS "/korvelax.so").Real(), "korvelax.so");
        // What Start returns goes into the driver's settings, so the server has to run before this
        // file is written, and the file has to be there before the adapter starts.
        platform::ReplaceFile("korvelax.ini", relay::TestSettings({server.Start()}));
        platform::ReplaceFile("l2mdx.ini", "[SZL2]\nDll=./korvelax.dll\n");

        data = std::make_unique<transcoder::CMarketData>(host, transcoder::kShenzhen);
        // The host gets bare pointers to the market data and the adapter, which the unique_ptrs of
        // this struct go on owning.
        host.marketData = data.get();
        adapter = std::make_unique<transcoder::TqDrvSzL2>(host, pushes);
        host.quoteDriver = host.baseDriver = adapter.get();
        if (!data->LoadCategories() || !adapter->Start() || !platform::Eventually([&] {
                return adapter->IsWorking() && adapter->IsQuoteReady(platform::WallTime().Date8());
            }))
            throw std::runtime_error("no login");

        // Put takes its codes from this list in turn and divides by its size, so it must not stay
        // empty.
        for (const sample::Security& security : day.GetListing())
            if (security.IsOfShenzhenFeed() && !security.HasMembers()) codes.push_back(security.code);
        source.SetBlock(sample::RelayServer::HostBlock());
    }

    template <class Record>
    void Put(ShenzhenL2Item item, Record record) {
        // The code overwrites the first six bytes of the record, so each type given to Put must
        // begin with its code. The list is used in a circle, starting with its second entry.
        codes[++next % codes.size()].copy(reinterpret_cast<char*>(&record), 6);
        pool.PutData(item, record);
    }
    void PushSlice(int details) {
        // Trades and orders share the details evenly: 1000 of them make 500 of each, and 10
        // snapshots on top. An odd number would lose one to the division.
        for (int i = 0; i < details / 2; ++i) {
            Put(ShenzhenL2Item::kTrade, common::TickTradeRecord{{}, 'F', 1, 100000, 10000, 100});
            Put(ShenzhenL2Item::kOrder, common::TickOrderRecord{{}, 'B', 1, 100000, 10000, 100});
        }
        for (int i = 0; i < details / 100; ++i) {
            common::StockSnapshotL2Record record{};
            record.last = 10000;
            // The running count serves as volume, so that it differs from one snapshot to the
            // next.
            record.volume = static_cast<int64_t>(next);
            Put(ShenzhenL2Item::kStock, record);
        }
        pool.PushOutOnce();
    }
    // Its items are in the containers when the time of a push behind them has come.
    void Settle() {
        // The new time must differ from that of the slices before, or the wait below could end at
        // once. From 100000 it goes to 100001, then 100002, then back to 100001.
        time = time == 100001 ? 100002 : 100001;
        Put(ShenzhenL2Item::kIndex, common::IndexRecord{});
        pool.PushOutOnce();
        while (adapter->MarketTime() != static_cast<int>(time)) std::this_thread::yield();
    }

    const platform::TestFolder folder;
    const transcoder::TestLogs logs;
    sample::MadeDay day{sample::MakeListing(), platform::WallTime().Date8()};
    std::unique_ptr<sample::MadeLevel2> market;
    sample::RelayServer server{{"office", "s3cret", "\x01\x23\x45\x67\x89\xAB\xCD\xEF"}};
    transcoder::TestHost host{{.SzTickMode = true}};
    transcoder::TestPushes pushes;
    std::unique_ptr<transcoder::CMarketData> data;
    // Members are destroyed in reverse, so the adapter goes before the data, the pushes and the
    // host that it was built on.
    std::unique_ptr<transcoder::TqDrvSzL2> adapter;
    std::vector<std::string> codes;
    size_t next = 0;
    uint32_t time = 100000;
    driverdata::DriverHost source{common::kShenzhenL2Market};
    driverdata::MPushPool pool{source, common::kShenzhenL2Push, common::kMaxFrameBody,
                               [this] { return time; }};
};

void BM_Level2Road(benchmark::State& state) {
    using std::chrono::steady_clock;
    Road road;
    // An argument of 100 means 100,000 details a second, which is 1000 in each slice.
    const int details = static_cast<int>(state.range(0)) * 1000 / kSlicesPerSecond;
    double late = 0;
    for (auto _ : state) {
        road.pushes.ticks.clear();
        road.pushes.orders.clear();
        auto due = steady_clock::now();
        for (int i = 0; i < kSlicesPerSecond; ++i) {
            // The due time advances by a fixed 10 ms and not from the moment of waking, so a slice
            // that is late doesn't delay those after it.
            std::this_thread::sleep_until(due += std::chrono::milliseconds(1000 / kSlicesPerSecond));
            road.PushSlice(details);
        }
        const auto last = steady_clock::now();
        road.Settle();
        late = std::max(late, std::chrono::duration<double, std::milli>(steady_clock::now() - last).count());
        // With 1000 details a slice, 100 * 500 = 50,000 trades and as many orders must have come.
        // The containers can be counted here because Settle has waited for a push behind the last
        // slice.
        const size_t expected = size_t{kSlicesPerSecond} * (details / 2);
        if (road.pushes.ticks.size() != expected || road.pushes.orders.size() != expected)
            state.SkipWithError("lost some");
    }
    state.SetItemsProcessed(state.iterations() * kSlicesPerSecond * details);
    state.counters["late_ms"] = late;
}
BENCHMARK(BM_Level2Road)
    ->Arg(100)
    ->Arg(200)
    ->Arg(400)
    ->Iterations(5)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

}  // namespace
