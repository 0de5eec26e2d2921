// All Level-2 containers of a market, which its Level-2 source owns: a slot for each record of the source's
// table, and the report. The source's thread alone changes them. Readers Get the set and keep it for a
// request; it stays good when the market grows, and when the source is gone.
#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "transcoder/market/day/published.h"
#include "transcoder/market/level2/orders.h"
#include "transcoder/market/level2/snapshot_holder.h"
#include "transcoder/market/level2/tick_data.h"
#include "transcoder/market/level2/trade_report.h"

namespace transcoder {

struct Level2Slot {
    Level2Slot(MarketHost& host, const PushTarget& target)
        : ticks(target, host.settings), orders(target), queue(target), snapshot(host, target.market) {}

    // Of the security that has the slot from now on. Ticks of another one stay until RealignTicks.
    void SetCode(std::string_view code) {
        snapshot.SetCode(code);
        if (ticks.Code().empty()) ticks.SetCode(code);
    }
    bool HasOwnTicks() const { return ticks.Code() == snapshot.Code(); }

    CTickData ticks;
    COrderData orders;
    COrderQueue queue;
    CL2Snapshot snapshot;
};

class Level2Set {
public:
    int Capacity() const { return static_cast<int>(slots_.size()); }
    // Null outside the set.
    const Level2Slot* Slot(int index) const { return Find(index); }
    const CTradeReport& Report() const { return *report_; }

private:
    friend class Level2Containers;

    Level2Slot* Find(int index) const {
        return index >= 0 && index < Capacity() ? slots_[index].get() : nullptr;
    }

    // Shared with the sets before and after this one.
    std::vector<std::shared_ptr<Level2Slot>> slots_;
    std::shared_ptr<CTradeReport> report_;
};

class Level2Containers {
public:
    // Without slots.
    Level2Containers(MarketHost& host, Level2Pushes& pushes, int market);

    // For any thread; never null.
    std::shared_ptr<const Level2Set> Get() const { return set_.Get(); }

    // All below is for the source's thread, and for another one while that doesn't run.
    int Capacity() const { return set_->Capacity(); }
    Level2Slot* Slot(int index) { return set_->Find(index); }
    CTradeReport& Report() { return *set_->report_; }

    // To so many slots, unless there are more. Those that were there keep all they hold, and take ticks again
    // if they were saved. False without memory; nothing has changed then.
    bool Grow(int capacity);
    // What outlasts a connection: the tick lists, with their codes, and the report.
    void ClearTicksAndReport();
    // Empties the tick lists, each of which is then that of its slot's security.
    void RealignTicks();
    // What every login begins anew: orders, queues and snapshot holders, with their codes.
    void ClearOrdersAndSnapshots();

    // Replaces "contract.dat" by the ticks of the first slots, whose lists take no more then. Does nothing
    // unless ContractNum is set. A failure is logged and leaves the old file.
    bool SaveTickFile(int count);
    // Gives each security of the file its ticks back, in the slot that its code has now (negative for none).
    // Damage is logged and gives false; what could be read is loaded.
    bool LoadTickFile(const std::function<int(std::string_view code)>& findCodeIndex);

private:
    common::Result WriteTicks(platform::File& file, uint32_t count);
    common::Result ReadTicks(const platform::File& file,
                             const std::function<int(std::string_view)>& findCodeIndex);

    MarketHost& host_;
    Level2Pushes& pushes_;
    const int market_;
    const std::string path_;
    Published<const Level2Set> set_;
};

}  // namespace transcoder
