// The data service of the transcoder, asked over the network. Without an answer a request takes two seconds,
// a wait of the screen, or ten when the answer has begun to come, and costs the link; until KeepLoggedIn has
// made a new one, requests fail at once.
//
// The service lets a user in once, and ends both links when he comes a second time. A terminal that finds
// itself logged in already was cut off, and the link is its own dead one: it repeats the login. But where the
// service itself had ended the link, another terminal has taken the place, and this one gives it up.
#pragma once

#include "common/wire/data_service.h"
#include "terminal/core/base/data_service.h"
#include "terminal/core/service/service_link.h"

namespace terminal {

class KNetIO : public DataService {
public:
    using OrderRanking = common::RankingBlocks<common::OrderRankingItem>;
    using CancelRanking = common::RankingBlocks<common::CancelRankingItem>;
    using CancelSums = common::RankingBlocks<common::CumulativeCancelItem>;

    explicit KNetIO(platform::Screen& screen) : link_(screen) {}

    bool Connect(const platform::IpxAddress& server) override;
    // Until the next Connect.
    void Disconnect() override;
    bool IsConnected() override;

    std::optional<uint16_t> Login(const std::string& user, const std::string& password) override;
    // At most every 30 s. A link that is idle is asked for a sign of life.
    std::optional<uint16_t> KeepLoggedIn() override;
    std::optional<QuoteEx> RequestQuoteEx(const StockKey& key) override;
    std::optional<OrderQueues> RequestOrderQueue(const StockKey& key) override;
    // Not every service has them. Such a one is asked once on each link.
    std::optional<std::vector<TickRecord>> RequestByCode(const StockKey& key, size_t atMost) override;
    std::optional<SingleTrades> RequestTicks(const StockKey& key, int32_t start, size_t atMost) override;

    // Only Shanghai has these. Rows count from 0 to 15.
    std::optional<std::vector<common::CancelDetailItem>> RequestCancels(const StockKey& key);
    std::optional<OrderRanking> RequestOrderRanking(uint8_t row);
    std::optional<CancelRanking> RequestCancelRanking(uint8_t row);
    std::optional<CancelSums> RequestCancelSums(uint8_t row);

private:
    enum class Stage { kLoggedOut, kConnecting, kLoggingIn, kLoggedIn };

    template <class Item>
    struct List {
        // The position of the first item among all that there are.
        int32_t start;
        std::vector<Item> items;
    };

    template <class Item>
    std::optional<List<Item>> AskList(common::ServiceFunction function, const StockKey& key, int32_t start,
                                      size_t atMost);
    ServiceReply Ask(common::ServiceFunction function, common::Bytes body, const PartForm& form = {});
    ServiceReply AskRow(common::ServiceFunction function, uint8_t row);

    void BeginLink();
    void SendLogin();
    std::optional<uint16_t> Advance(bool waits);
    std::optional<uint16_t> TakeLoginReply(const ServiceReply& reply);
    void WatchLink();
    void LoseLink();
    void LogOut();

    ServiceLink link_;
    platform::IpxAddress server_;
    std::optional<common::ServiceLogin> login_;

    Stage stage_ = Stage::kLoggedOut;
    platform::Deadline stageEnd_{0};
    // On the clock of TickMillis.
    uint64_t nextLogin_ = 0;
    uint64_t nextSign_ = 0;
    bool awaitsSign_ = false;
    bool isRepeated_ = false;
    // The service ended the last link that was logged in, and can't be counting a dead one since.
    bool wasEnded_ = false;
    bool hasDayTrades_ = true;
};

}  // namespace terminal
