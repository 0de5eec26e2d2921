// Passes what the Level-2 containers tell on to the data service; nobody hears it while there is none. The
// containers are made before the service, and need somebody to tell.
#pragma once

#include "transcoder/market/level2/details.h"

namespace transcoder {

class Level2Relay : public Level2Pushes {
public:
    // Null for none. For the time before the sources' threads start, and after they have ended.
    void SetTarget(Level2Pushes* target) { target_ = target; }

    void PushTrades(int market, std::string_view code, const ContractTick& tick) override {
        if (target_) target_->PushTrades(market, code, tick);
    }
    void PushTickOrders(int market, std::string_view code, const Level2OrderRecord& order) override {
        if (target_) target_->PushTickOrders(market, code, order);
    }
    void PushOrderQueue(int market, std::string_view code, const OrderQueues& queues) override {
        if (target_) target_->PushOrderQueue(market, code, queues);
    }
    void PushOrderRanking(const ReportRow<RankingItem>& row) override {
        if (target_) target_->PushOrderRanking(row);
    }
    void PushCancels(const ReportRow<CancelItem>& row) override {
        if (target_) target_->PushCancels(row);
    }
    void PushCumulativeCancels(const ReportRow<CancelSumItem>& row) override {
        if (target_) target_->PushCumulativeCancels(row);
    }

private:
    Level2Pushes* target_ = nullptr;
};

}  // namespace transcoder
