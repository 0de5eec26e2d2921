// For tests: what a panel or a page is shown with.
#pragma once

#include "terminal/core/menus/test_keys.h"
#include "terminal/quotes/panel_command.h"

namespace terminal {

// "600000" in the middle of its day: 10.25 after 10.00, with five levels on each side.
inline QuoteSlot& TradeBank(QuoteTables& tables) {
    QuoteSlot& slot = *tables.ChangeSlot(kBank);
    slot.open = 10050;
    slot.high = 10400;
    slot.low = 9900;
    slot.last = 10250;
    slot.volume = 1'234'500;
    slot.amount = 12'530'175;
    slot.curVolume = 2300;
    for (int level = 0; level < std::ssize(slot.bids); ++level) {
        slot.bids[level] = {10240 - 10 * level, 110u + level};
        slot.asks[level] = {10260 + 10 * level, 210u + level};
    }
    slot.history.limitUp = 11000;
    slot.history.limitDown = 9000;
    slot.changed = kAllChanged;
    return slot;
}

// Gives what it was given, and counts the requests.
class MadeService : public DataService {
public:
    // It belongs to the session.
    static MadeService& In(Session& session) {
        session.service = std::make_unique<MadeService>();
        return static_cast<MadeService&>(*session.service);
    }

    bool IsConnected() override { return isConnected; }
    std::optional<QuoteEx> RequestQuoteEx(const StockKey& key) override { return Answer(key, quote); }
    std::optional<OrderQueues> RequestOrderQueue(const StockKey& key) override { return Answer(key, queues); }
    std::optional<SingleTrades> RequestTicks(const StockKey& key, int32_t, size_t) override {
        return Answer(key, trades);
    }

    bool isConnected = true;
    std::optional<QuoteEx> quote;
    std::optional<OrderQueues> queues;
    std::optional<SingleTrades> trades;
    std::vector<StockKey> requests;

private:
    template <class Reply>
    std::optional<Reply> Answer(const StockKey& key, const std::optional<Reply>& reply) {
        requests.push_back(key);
        return isConnected ? reply : std::nullopt;
    }
};

}  // namespace terminal
