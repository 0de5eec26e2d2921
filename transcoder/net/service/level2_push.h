// Sends what changes in the markets' Level-2 data to the terminals on the push port, at once and unasked. Any
// thread may push.
#pragma once

#include <atomic>

#include "transcoder/net/service/queries.h"
#include "transcoder/net/service/service_port.h"

namespace transcoder {

class Level2Push final : public Level2Pushes {
public:
    Level2Push(const ServiceSources& sources, ServicePort& port) : sources_(sources), port_(port) {}

    void PushSnapshot(const L2SnapshotRecord& stock);
    void PushTrades(int market, std::string_view code, const ContractTick& tick) override;
    void PushTickOrders(int market, std::string_view code, const Level2OrderRecord& order) override;
    void PushOrderQueue(int market, std::string_view code, const OrderQueues& queues) override;
    void PushOrderRanking(const ReportRow<RankingItem>& row) override;
    void PushCancels(const ReportRow<CancelItem>& row) override;
    void PushCumulativeCancels(const ReportRow<CancelSumItem>& row) override;

private:
    uint16_t NextId();
    template <class Body>
    void Push(int market, common::ServiceFunction function, const Body& body);
    template <class Item>
    void PushRow(const ReportRow<Item>& row, common::ServiceFunction function, const char* what);
    void RepeatBroadcast(int market, std::string_view code);

    const ServiceSources sources_;
    ServicePort& port_;
    std::atomic<uint16_t> lastId_ = 40000;
};

}  // namespace transcoder
