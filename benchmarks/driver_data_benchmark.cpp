// What a feed driver does with each changed quote of a market of 30,000 securities, and with a day's tables.
#include <benchmark/benchmark.h>

#include "PublicLibrary/DriverData/market_tables.h"
#include "PublicLibrary/DriverData/push_pool.h"
#include "common/text.h"

namespace {

using namespace driverdata;

constexpr int kSecurities = 30000;

std::vector<common::StockSnapshotL1Record> MakeStocks() {
    std::vector<common::StockSnapshotL1Record> stocks(kSecurities);
    for (int i = 0; i < kSecurities; ++i) common::SetText(stocks[i].day.code, common::Format("%06d", i * 10));
    return stocks;
}

void BM_UpdateAndPush(benchmark::State& state) {
    std::vector<common::StockSnapshotL1Record> stocks = MakeStocks();
    MarketTables<common::StockSnapshotL1Record> tables;
    tables.stocks.Append(stocks);
    common::DriverHostBlock block{};
    block.maxFrameSize = 8000;
    block.receive = [](uint8_t, uint8_t, const void*, uint16_t, uint8_t, uint16_t, uint8_t) {};
    DriverHost host(common::kShenzhenL1Market);
    host.SetBlock(block);
    MPushPool pool(host, common::kQuotePush, 8000, [&] { return tables.market.GetMarketTime(); });

    int next = 0;
    for (auto _ : state) {
        next = (next + 7) % kSecurities;
        ++stocks[next].tradeCount;
        if (tables.stocks.UpdateByCode(stocks[next]) == Change::kChanged)
            pool.PutData(common::QuoteItem::kStock, stocks[next]);
    }
}
BENCHMARK(BM_UpdateAndPush);

void BM_LoadStocksByCode(benchmark::State& state) {
    const std::vector<common::StockSnapshotL1Record> stocks = MakeStocks();
    for (auto _ : state) {
        MarketTables<common::StockSnapshotL1Record> tables;
        for (const common::StockSnapshotL1Record& stock : stocks) tables.stocks.AppendIfAbsent(stock);
    }
}
BENCHMARK(BM_LoadStocksByCode)->Unit(benchmark::kMillisecond);

}  // namespace
