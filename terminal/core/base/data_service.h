// What the terminal asks of a data service. This class itself stands for none: it has no data.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "platform/ipx.h"

namespace terminal {

struct StockKey {
    int market = 0;
    std::string code;
    bool operator==(const StockKey&) const = default;
};

struct Level {
    int32_t price = 0;
    uint32_t volume = 0;
    bool operator==(const Level&) const = default;
};

// Volumes named total are packed.
struct QuoteEx {
    int32_t high = 0;
    int32_t low = 0;
    int32_t last = 0;
    uint32_t totalVolume = 0;
    float amount = 0;
    std::array<Level, 10> bids{};
    std::array<Level, 10> asks{};
    // The average price and the volume of all orders of a side.
    Level allBids;
    Level allAsks;
    int32_t tradeCount = 0;
};

struct OrderQueue {
    int32_t price = 0;
    int32_t orderCount = 0;
    // Of the first 50 orders at most.
    std::vector<int32_t> volumes;
};

struct OrderQueues {
    OrderQueue bid;
    OrderQueue ask;
};

// A security as a trade left it.
struct TickRecord {
    // Of the trading day.
    int16_t minute = 0;
    int32_t price = 0;
    // Of the day so far; the volume packed.
    uint32_t volume = 0;
    float amount = 0;
    int32_t bid = 0;
    int32_t ask = 0;
    // The day's number of trades; of a future its open interest.
    int32_t tradeValue = 0;
    bool operator==(const TickRecord&) const = default;
};

struct SingleTrades {
    struct Trade {
        // Since 08:00:00.
        uint16_t seconds = 0;
        int32_t price = 0;
        int32_t volume = 0;
    };

    // The position of the first among those of the day.
    int32_t start = 0;
    std::vector<Trade> trades;
};

class DataService {
public:
    // Answers to a login. Any other one grants Level-2 data: bit 0 of Shanghai, bit 1 of Shenzhen. A service
    // whose sources are still starting refuses too, but stays connected.
    static constexpr uint16_t kRefused = 0;
    static constexpr uint16_t kAcceptedWithoutRights = 0x80;
    static constexpr int32_t kNewestTrades = -1;

    virtual ~DataService() = default;

    virtual bool Connect(const platform::IpxAddress&) { return false; }
    virtual void Disconnect() {}
    // Whether it answers requests.
    virtual bool IsConnected() { return false; }

    // The service's answer. Without one the login is kept for KeepLoggedIn.
    virtual std::optional<uint16_t> Login(const std::string& /*user*/, const std::string& /*password*/) {
        return kRefused;
    }
    // Once a pass: while there is no link, goes on with a new login as far as it can without waiting. Gives
    // the service's answer when it has come.
    virtual std::optional<uint16_t> KeepLoggedIn() { return {}; }
    virtual std::optional<QuoteEx> RequestQuoteEx(const StockKey&) { return {}; }
    virtual std::optional<OrderQueues> RequestOrderQueue(const StockKey&) { return {}; }
    virtual std::optional<std::vector<TickRecord>> RequestByCode(const StockKey&, size_t /*atMost*/) {
        return {};
    }
    virtual std::optional<SingleTrades> RequestTicks(const StockKey&, int32_t /*start*/, size_t /*atMost*/) {
        return {};
    }
};

}  // namespace terminal
