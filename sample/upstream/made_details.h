// What happens between two quotes of Shanghai's made day, as Level 2 tells it: single trades, the orders at
// the best prices, and the rankings of orders and of cancellations.
#pragma once

#include <array>
#include <map>

#include "sample/upstream/block_list.h"
#include "sample/upstream/made_blocks.h"

namespace sample {

// Single trades, in blocks that tell what has changed from one to the next.
class TickBlocks {
public:
    struct Tick {
        uint32_t sequence;
        // HHMMSS.
        uint32_t time;
        // Thousandths.
        uint32_t price;
        int64_t volume;
    };

    // No time of the ticks that follow lies before it.
    void Begin(uint32_t time) { start_ = time; }
    void Add(const UpstreamSecurity& security, const Tick& tick);
    void TakePushes(std::vector<UpstreamPush>& pushes);

private:
    bool Write(const UpstreamSecurity& security, const Tick& tick);

    BlockList blocks_;
    uint32_t start_ = 0;
    uint32_t firstSequence_ = 0;
    uint32_t lastPrice_ = 0;
    int lastPlace_ = 0;
};

class MadeDetails {
public:
    // A step of the day, from one time to the other.
    void Begin(uint32_t from, uint32_t to);
    // The security has its new quote, and had the other before the step.
    void Add(const UpstreamSecurity& security, const common::StockSnapshotL2Record& before);
    // Of the step, with the rankings of all securities.
    void TakePushes(const std::vector<UpstreamSecurity>& securities, std::vector<UpstreamPush>& pushes);

private:
    void AddTrades(const UpstreamSecurity& security, const common::StockSnapshotL2Record& before);
    void AddQueue(const UpstreamSecurity& security, bool isBuy, common::DriverLevel before, int64_t traded);

    uint32_t from_ = 0;
    uint32_t to_ = 0;
    uint32_t sequence_ = 0;
    TickBlocks ticks_;
    BlockList queues_;
    // Of both sides, the buyers' second.
    std::array<std::vector<common::UpstreamCancelRank>, 2> cancels_;
    std::array<std::map<uint16_t, double>, 2> cancelled_;
};

}  // namespace sample
