// All Level-2 containers of a market, which its Level-2 source owns: a slot for each record of the source's
// table, and the report. The source's thread alone changes them. Readers Get the set and keep it for a
// request; it stays as it is when a login gives the securities other places, and when the source is gone.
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
#include "transcoder/market/source/quote_list.h"

namespace transcoder {

// What is held of one security, for a day and wherever it stands in the source's table.
struct Level2Slot {
    Level2Slot(MarketHost& host, const PushTarget& whose)
        : target(whose),
          ticks(target, host.settings),
          orders(target),
          queue(target),
          snapshot(host, target.market, target.code) {}

    std::string_view Code() const { return target.code; }

    const PushTarget target;
    CTickData ticks;
    COrderData orders;
    COrderQueue queue;
    CL2Snapshot snapshot;
    // The day's largest volume so far, up to which the ticks of a source without single trades count. Its
    // tables may lag behind its pushes. Negative when nobody knows what the ticks of an earlier run add up
    // to.
    double countedVolume = 0;
};

class Level2Set {
public:
    int Count() const { return static_cast<int>(slots_.size()); }
    // Null outside the set.
    const Level2Slot* Slot(int place) const { return Find(place); }
    const CTradeReport& Report() const { return *report_; }

private:
    friend class Level2Containers;

    Level2Slot* Find(int place) const {
        return place >= 0 && place < Count() ? slots_[place].get() : nullptr;
    }

    // Shared with the sets before and after this one.
    std::vector<std::shared_ptr<Level2Slot>> slots_;
    // With trades of securities that only an earlier table of the day had. A server that begins anew may have
    // but some of them at first.
    std::vector<std::shared_ptr<Level2Slot>> absent_;
    std::shared_ptr<CTradeReport> report_;
};

class Level2Containers {
public:
    // Without slots.
    Level2Containers(MarketHost& host, Level2Pushes& pushes, int market);

    // For any thread; never null.
    std::shared_ptr<const Level2Set> Get() const { return set_.Get(); }

    // All below is for the source's thread, and for another one while that doesn't run.
    Level2Slot* Slot(int place) { return set_->Find(place); }
    CTradeReport& Report() { return *set_->report_; }

    // Gives each record of a new table its slot. What is held follows its security; ticks are taken again if
    // they were saved, and the snapshot holders begin anew. Without memory there are no slots, and it gives
    // false.
    bool TakeCodes(const QuoteList& quotes);
    // Forgets all slots and the report.
    void Clear();

    // Replaces "contract.dat" by the ticks of all slots, whose lists take no more then. Does nothing unless
    // ContractNum is set. A failure is logged and leaves the old file.
    bool SaveTickFile();
    // Gives each security of the file its ticks back, in the slot that its code has now (negative for none).
    // Damage is logged and gives false; what could be read is loaded.
    bool LoadTickFile(const std::function<int(std::string_view code)>& findCodeIndex);

private:
    std::shared_ptr<const Level2Set> Arrange(const QuoteList& quotes) const;
    common::Result WriteTicks(platform::File& file) const;
    common::Result ReadTicks(const platform::File& file,
                             const std::function<int(std::string_view)>& findCodeIndex);

    MarketHost& host_;
    Level2Pushes& pushes_;
    const int market_;
    const std::string path_;
    Published<const Level2Set> set_;
};

}  // namespace transcoder
