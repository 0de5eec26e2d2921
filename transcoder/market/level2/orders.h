// The orders of one security: the latest ones that were given, and those that wait at the best prices. The
// source's thread alone adds and clears; any thread may take what is Held, which is a copy.
#pragma once

#include <algorithm>
#include <array>
#include <span>

#include "transcoder/market/level2/details.h"
#include "transcoder/market/level2/on_demand.h"

namespace transcoder {

class HeldOrders {
public:
    static constexpr int kCapacity = 50;

    int GetFirstSeq() const { return added_ - GetCount(); }
    int GetCount() const { return std::min(added_, kCapacity); }
    // Asks for as many orders as fit, from that number on, and gets those of them that are held. The number
    // copied.
    int GetOrders(std::span<Level2OrderRecord> orders, int sequence) const;

private:
    friend class COrderData;

    int added_ = 0;
    // An order lies at its number modulo the size.
    std::array<Level2OrderRecord, kCapacity> ring_{};
};

class COrderData {
public:
    explicit COrderData(const PushTarget& target) : target_(target) {}

    HeldOrders Held() const { return held_.Copy(); }

    // Numbers the order, from 0 on, and stores it; in Shenzhen it is pushed. False without memory.
    bool AddOrder(Level2OrderRecord order);

private:
    const PushTarget& target_;
    OnDemand<HeldOrders> held_;
};

class COrderQueue {
public:
    explicit COrderQueue(const PushTarget& target) : target_(target) {}

    OrderQueues Held() const { return held_.Copy(); }

    // Replaces one side and pushes both. Volumes that don't fit are left out, missing ones are 0.
    void SetQueue(Side side, int32_t price, double orders, std::span<const double> volumes);
    // Forgets a side whose best price is another one by now.
    void KeepAt(const BothSides<uint32_t>& prices);

private:
    const PushTarget& target_;
    OnDemand<OrderQueues> held_;
};

}  // namespace transcoder
