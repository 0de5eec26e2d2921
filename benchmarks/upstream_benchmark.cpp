// Shanghai's Level 2 from an upstream server. First from a message's bytes to the containers, an item at a
// time, with no terminal connected; then from the server to the containers, at the pace of a market that has
// so many thousand trades a second and a twentieth of that in snapshots. "late" is how long the last push
// took.
#include <benchmark/benchmark.h>

#include <thread>

#include "platform/test_wait.h"
#include "sample/relay/made_records.h"
#include "sample/upstream/upstream_server.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/market/level2/test_level2.h"
#include "transcoder/market/test_day.h"
#include "transcoder/net/upstream/upstream_clients.h"

namespace {

using common::UpstreamFunction;

constexpr uint8_t kMarket = common::kUpstreamShanghaiL2;
constexpr int kSlicesPerSecond = 100;

// No terminal is connected.
struct CountedPushes : transcoder::TestPushes {
    void PushTrades(int, std::string_view, const transcoder::ContractTick&) override { ++trades; }

    std::atomic<size_t> trades = 0;
};

std::vector<transcoder::QuoteRecord> QuotesOf(const sample::MadeDay& day) {
    std::vector<transcoder::QuoteRecord> quotes;
    for (const sample::Security& security : day.GetListing())
        if (security.market == sample::kShanghai)
            quotes.push_back(transcoder::MakeQuote(sample::kShanghai, security.kind != sample::Kind::kIndex,
                                                   security.code, security.name, security.prevClose));
    return quotes;
}

// A market in session, and what is pushed of it.
struct Fed {
    Fed() {
        session.Open();
        session.Data().state = transcoder::MarketState::kTrading;
        host.marketData = &session.Data();
    }

    // Takes one stock after the other, which goes on trading.
    sample::UpstreamSecurity NextStock() {
        do next = (next + 1) % market.GetSecurities().size();
        while (market.GetSecurities()[next].isIndex);
        sample::UpstreamSecurity stock = market.GetSecurities()[next];
        stock.quote.volume += ++count * 100;
        return stock;
    }
    std::vector<sample::UpstreamPush> MakeTrades(int size) {
        sample::TickBlocks blocks;
        blocks.Begin(100000);
        for (int i = 0; i < size; ++i) {
            const sample::UpstreamSecurity stock = NextStock();
            blocks.Add(stock, {count, 100001, stock.quote.last + count % 10 * 10, 1000});
        }
        std::vector<sample::UpstreamPush> made;
        blocks.TakePushes(made);
        return made;
    }
    std::vector<sample::UpstreamPush> MakeSnapshots(int size) {
        sample::BlockList blocks;
        for (int i = 0; i < size; ++i) blocks.Add(sample::MakeSnapshotL2(NextStock()));
        std::vector<sample::UpstreamPush> made;
        blocks.TakeAs(UpstreamFunction::kSnapshotPushL2, made);
        return made;
    }

    const sample::MadeDay day = [] {
        sample::MadeDay made(sample::MakeListing(), 20240305);
        made.PlayUntil(sample::SecondOfDay(10, 0));
        return made;
    }();
    const sample::UpstreamMarket market{kMarket, day, sample::ReadKindFile(SAMPLE_ROOT "/")};
    transcoder::TradingDay session{sample::kShanghai, QuotesOf(day)};
    transcoder::TestHost& host = session.Host();
    CountedPushes pushes;
    size_t next = 0;
    uint32_t count = 0;
};

void Take(benchmark::State& state, std::vector<sample::UpstreamPush> (Fed::*make)(int)) {
    constexpr int kItems = 1000;
    Fed fed;
    transcoder::QuoteTable quotes;
    transcoder::Level2Store store(fed.host, fed.pushes, common::kShanghai, "benchmark", quotes);
    transcoder::UpstreamQuotes decoder(fed.host, quotes, kMarket, &store);
    std::string info(common::kBeforeUpstreamMarkets, '\0');
    info += common::RecordText(fed.market.GetInfo());
    info += common::TextOf(common::ArrayBytes(fed.market.GetTypes()));
    decoder.TakeMarket(common::BytesOf(info));
    for (const sample::MessageData& codes : fed.market.Answer(UpstreamFunction::kCodesL2, 0))
        decoder.Take({UpstreamFunction::kCodesL2, 1, common::kFramesInStatus, codes});

    for (auto _ : state) {
        state.PauseTiming();
        const std::vector<sample::UpstreamPush> pushes = (fed.*make)(kItems);
        fed.host.pushed.clear();
        fed.pushes.trades = 0;
        state.ResumeTiming();
        for (const sample::UpstreamPush& push : pushes)
            decoder.Take({push.function, common::kFirstUpstreamPush, common::kFramesInStatus, push.data});
        if (fed.pushes.trades + fed.host.pushed.size() != kItems) state.SkipWithError("lost some");
    }
    state.SetItemsProcessed(state.iterations() * kItems);
    state.counters["each"] = benchmark::Counter(static_cast<double>(state.iterations()) * kItems,
                                                benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}
void BM_TakeTrades(benchmark::State& state) { Take(state, &Fed::MakeTrades); }
void BM_TakeSnapshots(benchmark::State& state) { Take(state, &Fed::MakeSnapshots); }
BENCHMARK(BM_TakeTrades)->Iterations(1000);
BENCHMARK(BM_TakeSnapshots);

void BM_Road(benchmark::State& state) {
    using std::chrono::steady_clock;
    Fed fed;
    sample::UpstreamServer server({"office", "s3cret", ""});
    server.Add(fed.market);
    const sample::UpstreamPorts ports = server.Start();
    platform::ReplaceFile("l2mdx.ini",
                          common::Format("[SHL2]\nSERVERPORT=%d\nPUSHPORT=%d\nUser=office\nPsw=s3cret\n",
                                         ports.requests, ports.pushes));
    transcoder::CShL2Client client(fed.host, fed.pushes, nullptr);
    if (!client.Start() || !platform::Eventually([&] {
            return client.IsWorking() && client.IsQuoteReady(platform::WallTime().Date8());
        }))
        return state.SkipWithError("no login");

    // Behind all that it gets for its registration.
    for (const sample::UpstreamPush& push : fed.MakeTrades(1)) server.Push(kMarket, push);
    platform::Eventually([&] { return fed.pushes.trades == 1; });

    const int trades = static_cast<int>(state.range(0)) * 1000 / kSlicesPerSecond;
    double late = 0;
    for (auto _ : state) {
        fed.pushes.trades = 0;
        fed.host.pushed.clear();
        auto due = steady_clock::now();
        for (int i = 0; i < kSlicesPerSecond; ++i) {
            std::this_thread::sleep_until(due += std::chrono::milliseconds(1000 / kSlicesPerSecond));
            for (const auto& pushes : {fed.MakeSnapshots(trades / 20), fed.MakeTrades(trades)})
                for (const sample::UpstreamPush& push : pushes) server.Push(kMarket, push);
        }
        const auto last = steady_clock::now();
        const size_t expected = size_t{kSlicesPerSecond} * trades;
        if (!platform::Eventually([&] { return fed.pushes.trades == expected; }) ||
            fed.host.pushed.size() != expected / 20)
            state.SkipWithError("lost some");
        late = std::max(late, std::chrono::duration<double, std::milli>(steady_clock::now() - last).count());
    }
    state.SetItemsProcessed(state.iterations() * kSlicesPerSecond * trades);
    state.counters["late_ms"] = late;
}
BENCHMARK(BM_Road)->Arg(100)->Arg(400)->Iterations(5)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
