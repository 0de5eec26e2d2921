// For tests: an engine that keeps what it is told, a source that does what the test says, and a small market
// with a day of its own in a temporary folder.
#pragma once

#include <algorithm>
#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/test_files.h"
#include "platform/test_folder.h"
#include "platform/test_size_limit.h"
#include "transcoder/market/day/market_context.h"
#include "transcoder/market/source/quote_driver.h"

namespace transcoder {

using platform::FileSizeLimit;

class TestHost : public MarketHost {
public:
    explicit TestHost(const EngineSettings& engineSettings = {}) : MarketHost(InTestFolder(engineSettings)) {}

    CQuoteDriver* SelectQuoteDriver(int) override { return quoteDriver; }
    CQuoteDriver* GetBaseDriver(int) override { return baseDriver; }
    std::vector<LinkedStock> LoadLinkedStocks(int) override { return linkedStocks; }
    CMarketData* GetMarket(int) override { return marketData; }
    void SetMarketStatus(int, std::string_view text) override {
        texts.emplace_back(text);
        if (onText) onText(text);
    }
    void SetMarketQuote(int, std::string_view, std::string_view, const char*) override {}
    void BroadcastStamp(common::LanBroadcastRecord& record, uint8_t type) override { record.type = type; }
    void BroadcastRecord(const common::LanBroadcastRecord& record) override { broadcast.push_back(record); }
    void BroadcastCodeNotice(const common::LanCodeNotice& notice) override { notices.push_back(notice); }
    void PushSnapshot(const L2SnapshotRecord& stock) override { pushed.push_back(stock); }
    void ShowStatusText(std::string_view text) override { texts.emplace_back(text); }

    CQuoteDriver* quoteDriver = nullptr;
    CQuoteDriver* baseDriver = nullptr;
    CMarketData* marketData = nullptr;
    std::vector<LinkedStock> linkedStocks;
    std::vector<std::string> texts;
    std::function<void(std::string_view)> onText;
    std::vector<common::LanBroadcastRecord> broadcast;
    std::vector<common::LanCodeNotice> notices;
    std::vector<L2SnapshotRecord> pushed;

private:
    static EngineSettings InTestFolder(EngineSettings settings) {
        settings.DATA = ".";
        return settings;
    }
};

using platform::ReadWhole;

// The prices of a stock's ticks, as a reader finds them who knows nothing but the file.
inline std::vector<uint32_t> TickPrices(std::string_view content, const common::RealtimeLayout& layout,
                                        int stock) {
    common::ByteReader file(common::BytesOf(content));
    std::vector<uint32_t> prices;
    int64_t block = layout.FirstTickBlock(stock);
    while (block != common::TickBlockHead::kNone && prices.size() < 1000) {
        file.Seek(block);
        const auto head = file.Read<common::TickBlockHead>();
        for (int i = 0; i < head.count; ++i) prices.push_back(file.Read<common::TickRecord>().price);
        if (!file.Ok()) throw std::runtime_error("the chain leaves the file");
        block = head.next;
    }
    return prices;
}

// Copies a text into a fixed-width field, zeros behind it.
using common::SetText;

inline QuoteRecord MakeQuote(int market, int category, std::string_view code, std::string_view name,
                             uint32_t prevClose = 10000) {
    QuoteRecord quote{};
    quote.changed = 1;
    quote.market = static_cast<uint8_t>(market);
    quote.category = static_cast<uint8_t>(category);
    SetText(quote.code, code);
    SetText(quote.name, name);
    quote.priceUnit = 1000;
    quote.unitSize = 100;
    quote.prevClose = prevClose;
    return quote;
}

// The day of the test markets.
constexpr int kTestDate = 20240305;

class TestDriver : public CQuoteDriver {
public:
    // Ready, with these securities.
    TestDriver(MarketHost& host, std::vector<QuoteRecord> records) : CQuoteDriver(host) {
        quotes_.Replace(std::move(records));
        readiness_.Set({kTestDate, kTestDate});
    }
    using CQuoteDriver::cdrItems_;
    using CQuoteDriver::hltClosings_;
    using CQuoteDriver::hltProducts_;
    using CQuoteDriver::isIndexQuoteReady_;
    using CQuoteDriver::quotes_;
    using CQuoteDriver::readiness_;
    using CQuoteDriver::SetHltValues;

    template <class Change>
    void Quote(std::string_view code, Change change) {
        quotes_.Update(FindCodeIndex(code), [&](QuoteRecord& quote) {
            change(quote);
            return 1;
        });
    }

    std::vector<WarrantRecord> GetWarrants() const override { return warrants; }
    std::vector<WarrantRecord> warrants;
    std::vector<BondInterest> GetBondInterest() const override { return bondInterest; }
    std::vector<BondInterest> bondInterest;
    std::vector<BondValuation> GetBondValuations() const override { return bondValuations; }
    std::vector<BondValuation> bondValuations;
};

// Morning and afternoon, in minutes of the day.
constexpr common::TradingPeriods kTestPeriods = {2, {{570, 690}, {780, 900}}};

// All 16 categories with the same periods, lots of 100 and prices in thousandths, without names and patterns.
inline CategoryTable MakeCategories(int market) {
    CategoryTable table;
    table.market = market;
    table.count = kCategoryCount;
    for (common::KindRecord& kind : table.kinds) {
        kind.periods = kTestPeriods;
        kind.tradingUnit = 100;
        kind.decimals = 2;
        kind.priceUnit = 1000;
        std::fill_n(&kind.codePatterns[0][0], sizeof(kind.codePatterns), '*');
    }
    return table;
}

// A market of the given securities in their order: indexes first, then by category. Its files are yet to be
// made.
class TestMarket {
public:
    TestMarket(int market, const std::vector<QuoteRecord>& stocks, const EngineSettings& settings = {})
        : host(settings), context(host, market) {
        context.pacing.SkipPauses();
        SetCategories(MakeCategories(market));
        auto day = std::make_shared<MarketDay>(market, static_cast<int>(stocks.size()));
        common::RealtimeLayout& layout = day->layout;
        day->codes.Init(static_cast<uint16_t>(stocks.size()));
        for (const QuoteRecord& quote : stocks) {
            L2SnapshotRecord stock{};
            stock.marketIndex = static_cast<uint8_t>(market);
            stock.category = quote.category;
            stock.position = static_cast<uint16_t>(layout.Count());
            SetText(stock.code, quote.Code());
            SetText(stock.name, quote.Name());
            stock.priceUnit = quote.priceUnit;
            stock.unitSize = quote.unitSize;
            stock.prevClose = quote.prevClose;
            day->codes.SetCode(stock.position, stock.code);
            day->Store(stock.position, stock);
            ++layout.categories[stock.category].count;
            ++(stock.category == 0 ? layout.indexCount : layout.stockCount);
        }
        layout.ArrangeCategories();
        layout.trendCount = context.clock.GetTrendCount();
        layout.ticksPerBlock = common::kTicksPerBlock;
        day->date = context.clock.Date();
        context.day.Publish(std::move(day));
    }

    void SetCategories(const CategoryTable& table) {
        context.categories.Publish(std::make_shared<const CategoryTable>(table));
        context.clock.StartDay(kTestDate, table, context.HGDELAYDATE);
    }

    // The program starts again: of the day it knows only what the information file says.
    void Restart() {
        auto day = std::make_shared<MarketDay>(context.market, context.day->Capacity());
        day->layout = context.day->layout;
        context.day.Publish(std::move(day));
        context.files.CloseRealtimeFiles();
        context.needsFullInit = false;
    }

    platform::TestFolder folder;
    TestHost host;
    MarketContext context;
};

}  // namespace transcoder
