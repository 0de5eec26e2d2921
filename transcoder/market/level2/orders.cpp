#include "transcoder/market/level2/orders.h"

#include "common/datatree/markets.h"
#include "transcoder/base/log.h"

namespace transcoder {

int HeldOrders::GetOrders(std::span<Level2OrderRecord> orders, int sequence) const {
    if (sequence < 0) return 0;
    const int64_t end = std::min<int64_t>(sequence + std::ssize(orders), added_);
    int count = 0;
    for (int number = std::max(sequence, GetFirstSeq()); number < end; ++number)
        orders[count++] = ring_[number % kCapacity];
    return count;
}

bool COrderData::AddOrder(Level2OrderRecord order) {
    const auto add = [&](HeldOrders& held) {
        order.number = held.added_++;
        held.ring_[order.number % HeldOrders::kCapacity] = order;
    };
    if (!held_.Change(add)) {
        WriteLog(kLogError, "COrderData初始化失败");
        return false;
    }
    if (target_.market == common::kShenzhen)
        target_.pushes.PushTickOrders(target_.market, target_.code, order);
    return true;
}

void COrderQueue::SetQueue(Side side, int32_t price, double orders, std::span<const double> volumes) {
    QueueSide queue{price, orders, {}};
    std::copy_n(volumes.begin(), std::min(volumes.size(), queue.volumes.size()), queue.volumes.begin());
    const OrderQueues* const queues = held_.Change([&](OrderQueues& held) { held[side] = queue; });
    if (!queues)
        WriteLog(kLogError, "COrderQueue初始化失败");
    else if (target_.market != common::kHongKong)
        target_.pushes.PushOrderQueue(target_.market, target_.code, *queues);
}

void COrderQueue::KeepAt(const BothSides<uint32_t>& prices) {
    const OrderQueues queues = Held();
    for (const Side side : {Side::kBuy, Side::kSell})
        if (queues[side].price != 0 && queues[side].price != static_cast<int32_t>(prices[side]))
            held_.Change([&](OrderQueues& held) { held[side] = {}; });
}

}  // namespace transcoder
