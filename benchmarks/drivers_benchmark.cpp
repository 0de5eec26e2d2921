// What an item of a Level-2 push costs from the driver's callback to the containers, with no terminal that
// gets it: Shenzhen's, in a market of 3,000 securities. The argument is how many items come in one push; what
// one alone costs is mostly that the adapter's thread wakes up for it.
#include <benchmark/benchmark.h>

#include "transcoder/drivers/shenzhen_level2.h"
#include "transcoder/drivers/test_level2_adapter.h"

namespace {

using namespace transcoder;
using common::ShenzhenL2Item;

constexpr int kSecurities = 3000;
// At once, so that they fit into the queue.
constexpr int kPushes = 50;

std::string CodeOf(int number) { return common::Format("%06d", 1 + number % kSecurities); }

struct BusyMarket : TestLevel2Adapter<TqDrvSzL2> {
    BusyMarket() : TestLevel2Adapter(kShenzhenL2Role, "played_shenzhenl2.so", "SZL2", {.SzTickMode = true}) {
        PlayedTable names, stocks;
        for (int i = 0; i < kSecurities; ++i) {
            common::NameCodeRecord name{};
            name.type = 1;
            common::SetText(name.code, CodeOf(i));
            names.Add(name);
            stocks.Add(MakeSnapshot(i));
        }
        played.tables[common::kNameCodeData] = names;
        played.tables[common::kStockL2Data] = stocks;
        played.tables[common::kIndexData].records.clear();
        played.tables[common::kIndexData].Add(common::IndexRecord{});
        if (!LogIn()) throw std::runtime_error("no login");
        OpenMarket();
    }

    static common::StockSnapshotL2Record MakeSnapshot(int number) {
        const std::string code = CodeOf(number);
        return MakeL2Record({code.c_str(), "", 1, 10000}, 1 + number / kSecurities);
    }
    // Hands them over as the driver does, and waits until the adapter has applied them.
    void Apply(const std::vector<std::string>& bodies) {
        for (const std::string& body : bodies)
            receive_(common::kMarketDataClass, role.pushKind, body.data(), static_cast<uint16_t>(body.size()),
                     role.market, 0, 0);
        common::ByteReader last(common::BytesOf(bodies.back()));
        const auto time = static_cast<int>(last.Read<uint32_t>());
        while (adapter->MarketTime() != time) continue;
    }

private:
    const common::ReceiveCallback receive_ = FunctionsOf<TqDrvSzL2>::Get().receive;
};

// The time of the last one is another than that of all before.
std::vector<std::string> MakeBodies(int round, int items, std::string (*makeItem)(int number)) {
    static int next = 0;
    std::vector<std::string> bodies;
    for (int i = 0; i < kPushes; ++i) {
        std::string body(common::RecordText(uint32_t{93000} + (i + 1 < kPushes ? 0 : 1 + round % 50)));
        for (int item = 0; item < items; ++item) body += makeItem(next += 7);
        bodies.push_back(body);
    }
    // Its items are applied behind its time.
    bodies.push_back(std::string(common::RecordText(uint32_t{93100} + round % 50)));
    return bodies;
}

void ApplyItemsOfKind(benchmark::State& state, std::string (*makeItem)(int number)) {
    BusyMarket market;
    const auto items = static_cast<int>(state.range(0));
    int round = 0;
    for (auto _ : state) {
        const std::vector<std::string> bodies = MakeBodies(++round, items, makeItem);
        const auto start = std::chrono::steady_clock::now();
        market.Apply(bodies);
        state.SetIterationTime(
            std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        // Their memory stays, so that keeping them costs little.
        market.pushes.ticks.clear();
        market.pushes.orders.clear();
        market.host.pushed.clear();
    }
    state.counters["item"] = {static_cast<double>(items) * kPushes,
                              benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert};
}

void BM_Trade(benchmark::State& state) {
    ApplyItemsOfKind(state, [](int number) {
        return MakePushItem(ShenzhenL2Item::kTrade, WithCode<common::TickTradeRecord>(
                                                        CodeOf(number), {{}, 'F', 1, 93000, 10000, 100}));
    });
}
BENCHMARK(BM_Trade)->Arg(1)->Arg(250)->UseManualTime()->Unit(benchmark::kMicrosecond);

void BM_Order(benchmark::State& state) {
    ApplyItemsOfKind(state, [](int number) {
        return MakePushItem(ShenzhenL2Item::kOrder, WithCode<common::TickOrderRecord>(
                                                        CodeOf(number), {{}, 'B', 1, 93000, 10000, 100}));
    });
}
BENCHMARK(BM_Order)->Arg(1)->Arg(250)->UseManualTime()->Unit(benchmark::kMicrosecond);

void BM_Snapshot(benchmark::State& state) {
    ApplyItemsOfKind(state, [](int number) {
        return MakePushItem(ShenzhenL2Item::kStock, BusyMarket::MakeSnapshot(number));
    });
}
BENCHMARK(BM_Snapshot)->Arg(1)->Arg(20)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace
