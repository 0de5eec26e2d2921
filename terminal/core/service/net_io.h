// The data service of the transcoder, asked over the network. A link that breaks is made again by the next
// request, as the last user who was let in. Without an answer a request takes two seconds, and as long again
// when it must reconnect; both are waits of the screen.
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
    bool IsConnected() override { return link_.IsOpen(); }

    uint16_t Login(const std::string& user, const std::string& password) override;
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
    bool OpenLink(int millis);
    ServiceReply AskLogin(const common::ServiceLogin& login);
    bool Reconnect();

    ServiceLink link_;
    platform::IpxAddress server_;
    // Of the last user who was let in.
    std::optional<common::ServiceLogin> login_;
    // On the clock of TickMillis.
    uint64_t nextReconnect_ = 0;
    bool hasDayTrades_ = true;
};

}  // namespace terminal
