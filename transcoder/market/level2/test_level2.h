// For tests: the containers of a market in a temporary folder, and a data service that keeps what is pushed.
#pragma once

#include <functional>
#include <vector>

#include "transcoder/market/level2/containers.h"
#include "transcoder/market/test_market.h"

namespace transcoder {

class TestPushes : public Level2Pushes {
public:
    template <class Item>
    struct Pushed {
        int market;
        std::string code;
        Item item;
    };

    void PushTrades(int market, std::string_view code, const ContractTick& tick) override {
        Keep(ticks, {market, std::string(code), tick});
    }
    void PushTickOrders(int market, std::string_view code, const Level2OrderRecord& order) override {
        Keep(orders, {market, std::string(code), order});
    }
    void PushOrderQueue(int market, std::string_view code, const OrderQueues& both) override {
        Keep(queues, {market, std::string(code), both});
    }
    void PushOrderRanking(const ReportRow<RankingItem>& row) override { Keep(rankings, row); }
    void PushCancels(const ReportRow<CancelItem>& row) override { Keep(cancels, row); }
    void PushCumulativeCancels(const ReportRow<CancelSumItem>& row) override { Keep(cancelSums, row); }

    std::vector<Pushed<ContractTick>> ticks;
    std::vector<Pushed<Level2OrderRecord>> orders;
    std::vector<Pushed<OrderQueues>> queues;
    std::vector<ReportRow<RankingItem>> rankings;
    std::vector<ReportRow<CancelItem>> cancels;
    std::vector<ReportRow<CancelSumItem>> cancelSums;
    std::function<void()> onPush;

private:
    template <class Item>
    void Keep(std::vector<Item>& list, const Item& item) {
        list.push_back(item);
        if (onPush) onPush();
    }
};

inline QuoteList ListOf(std::initializer_list<std::string_view> codes) {
    QuoteList quotes;
    for (const std::string_view code : codes) {
        QuoteRecord quote{};
        code.copy(quote.code, sizeof(quote.code) - 1);
        quotes.Add(quote);
    }
    return quotes;
}

// With the securities "000000" to "000002".
struct TestLevel2 {
    explicit TestLevel2(int market, const EngineSettings& settings = {})
        : host(settings), containers(host, pushes, market) {
        containers.TakeCodes(ListOf({"000000", "000001", "000002"}));
    }

    Level2Slot& Slot(int index) { return *containers.Slot(index); }
    // Each has its number for a price.
    void AddTicks(int index, int count) {
        CTickData& ticks = Slot(index).ticks;
        const HeldTicks held = ticks.Held();
        for (int i = 0; i < count; ++i)
            ticks.AddTick({93000, -1, held.GetFirstSeq() + held.GetCount() + i, 100});
    }

    platform::TestFolder folder;
    TestHost host;
    TestPushes pushes;
    Level2Containers containers;
};

// Whether these are the ticks of AddTicks from one number to below the other.
inline bool AreTicks(const HeldTicks& held, int first, int end) {
    std::vector<common::SeqTickItem> items(end - first + 1);
    if (held.GetFirstSeq() != first || held.GetTicksWithSeq(items, 0) != end - first) return false;
    for (int i = first; i < end; ++i)
        if (items[i - first].sequence != i || items[i - first].tick.price != i) return false;
    return held.GetCount() == end - first;
}

}  // namespace transcoder
