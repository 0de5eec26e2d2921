/*
 * Turns the difference between two quotes of a security into Level-2 detail: single trades, order
 * queues, cancellations and rankings. A step is opened by MadeDetails::Begin, takes the changed
 * securities through Add, and is closed by TakePushes, which makes the pushes. The cancellations
 * of a step start anew at Begin, while the sums of cancelled volume and the trades' sequence run
 * on from step to step.
 */
#include "sample/upstream/made_details.h"

#include <algorithm>

#include "sample/relay/made_records.h"

namespace sample {

using common::UpstreamFunction;

namespace {

constexpr int kQueuedOrders = 3;

// A tick behind the flag that tells its kind.
template <class Tick>
struct Flagged {
    Tick tick;

    template <class Coder>
    void Code(Coder& coder) {
        common::UpstreamTickFlag flag{std::is_same_v<Tick, common::UpstreamNextTick>};
        flag.Code(coder);
        tick.Code(coder);
    }
};
using FirstTick = Flagged<common::UpstreamFirstTick>;
using NextTick = Flagged<common::UpstreamNextTick>;

// The volumes carry no mark of their end, so the count in the head has to equal their number, as
// AddQueue makes it.
struct Queue {
    common::UpstreamOrderQueue head;
    std::vector<int64_t> volumes;

    template <class Coder>
    void Code(Coder& coder) {
        head.Code(coder);
        for (const int64_t volume : volumes)
            common::UpstreamOrderVolume{static_cast<double>(volume)}.Code(coder);
    }
};

// The largest first.
template <class Item, class Figure>
void AddRanking(UpstreamFunction function, bool isBuy, std::vector<Item> items, Figure figure,
                std::vector<UpstreamPush>& pushes) {
    std::ranges::sort(items, std::greater(), figure);
    common::UpstreamRanking<Item> ranking{.row = 0, .side = isBuy, .items = {}};
    // Of more items than a row holds the smallest are dropped; with fewer, the rest of the row
    // stays as initialised.
    std::copy_n(items.begin(), std::min(items.size(), std::size(ranking.items)), ranking.items);
    BlockList block;
    block.Add(ranking);
    block.TakeAs(function, pushes);
}

std::vector<common::UpstreamTradeRank> RankOrders(const std::vector<UpstreamSecurity>& securities,
                                                  bool isBuy) {
    std::vector<common::UpstreamTradeRank> ranks;
    for (const UpstreamSecurity& security : securities) {
        const common::DriverLevel all = isBuy ? security.quote.allBids : security.quote.allAsks;
        const common::DriverLevel best = isBuy ? security.quote.bids[0] : security.quote.asks[0];
        const auto volume = static_cast<double>(all.volume);
        if (!security.isIndex && volume > 0)
            ranks.push_back({security.place, volume, static_cast<double>(best.volume),
                             static_cast<float>(volume * all.price / 1000)});
    }
    return ranks;
}

}  // namespace

void TickBlocks::Add(const UpstreamSecurity& security, const Tick& tick) {
    if (Write(security, tick)) return;
    // The failed attempt has already moved lastPrice_ and lastPlace_ to this tick. The second one
    // relies on the new block having no records: it then writes a head again, and the tick with
    // its place and full price.
    blocks_.EndBlock();
    Write(security, tick);
}

bool TickBlocks::Write(const UpstreamSecurity& security, const Tick& tick) {
    const bool isFirst = !blocks_.HasRecords();
    if (isFirst) {
        firstSequence_ = tick.sequence;
        blocks_.Write(common::UpstreamTickHead{tick.sequence, start_});
    }
    const bool isOfSame = !isFirst && security.place == lastPlace_;
    // Figures are told from those in the head: behind a first sequence of 501, 503 is written as
    // 2. Times differ as HHMMSS numbers, not as seconds: 93100 from a start of 93000 is 100.
    const uint32_t sequence = tick.sequence - firstSequence_;
    const uint32_t time = tick.time - start_;
    const uint32_t price = security.PriceOf(tick.price);
    // The unsigned difference wraps and the cast makes it signed: 1233 after 1234 gives -1.
    const auto change = static_cast<int32_t>(price - lastPrice_);
    const auto volume = static_cast<double>(tick.volume);
    lastPrice_ = price;
    lastPlace_ = security.place;
    // A NextTick names no security, so it may follow only a tick of the same one in the same
    // block.
    return isOfSame ? blocks_.Write(NextTick{{sequence, time, change, volume}})
                    : blocks_.Write(FirstTick{{security.place, sequence, time, price, volume}});
}

void TickBlocks::TakePushes(std::vector<UpstreamPush>& pushes) {
    blocks_.TakeAs(UpstreamFunction::kTickPush, pushes);
}

void MadeDetails::Begin(uint32_t from, uint32_t to) {
    from_ = from;
    to_ = to;
    ticks_.Begin(from);
    cancels_ = {};
}

void MadeDetails::Add(const UpstreamSecurity& security, const common::StockSnapshotL2Record& before) {
    AddTrades(security, before);
    // A call has no queues.
    if (security.quote.bids[0].price == security.quote.asks[0].price) return;
    // Both sides are held against all trades of the step, so a volume that these could explain
    // isn't taken for cancelled.
    const int64_t traded = security.quote.volume - before.volume;
    AddQueue(security, true, before.bids[0], traded);
    AddQueue(security, false, before.asks[0], traded);
}

void MadeDetails::AddTrades(const UpstreamSecurity& security, const common::StockSnapshotL2Record& before) {
    const common::StockSnapshotL2Record& now = security.quote;
    if (now.volume == before.volume) return;
    const std::vector<int64_t> volumes = SplitVolume(
        now.volume - before.volume, static_cast<int>(now.tradeCount - before.tradeCount), security.lot);
    // The first trade has the step's beginning and the others its end: three trades from 93000 to
    // 93003 are told at 93000, 93003 and 93003.
    for (size_t i = 0; i < volumes.size(); ++i)
        ticks_.Add(security, {++sequence_, i == 0 ? from_ : to_, now.last, volumes[i]});
}

void MadeDetails::AddQueue(const UpstreamSecurity& security, bool isBuy, common::DriverLevel before,
                           int64_t traded) {
    const common::DriverLevel best = isBuy ? security.quote.bids[0] : security.quote.asks[0];
    // What is gone without a trade was cancelled.
    if (best.price == before.price && best.volume + traded < before.volume) {
        // Of 5000 before, with 3000 left and 1500 traded, 500 were cancelled.
        const auto gone = static_cast<double>(before.volume - best.volume - traded);
        cancels_[isBuy].push_back({security.place, from_, security.PriceOf(best.price), gone});
        cancelled_[isBuy][security.place] += gone;
    }
    if (best.volume == 0 || (best.price == before.price && best.volume == before.volume)) return;
    const std::vector<int64_t> volumes = SplitVolume(best.volume, kQueuedOrders, security.lot);
    // The flag is the reverse of a ranking's side: here true stands for the sellers.
    queues_.Add(
        Queue{{security.place, !isBuy, security.PriceOf(best.price), static_cast<uint16_t>(volumes.size())},
              volumes});
}

void MadeDetails::TakePushes(const std::vector<UpstreamSecurity>& securities,
                             std::vector<UpstreamPush>& pushes) {
    ticks_.TakePushes(pushes);
    queues_.TakeAs(UpstreamFunction::kOrderQueuePush, pushes);
    // Cancel rankings show this step's cancellations, the sums those of all steps so far; orders
    // are ranked afresh from the current quotes.
    for (const bool isBuy : {false, true}) {
        AddRanking(UpstreamFunction::kTradeRankingPush, isBuy, RankOrders(securities, isBuy),
                   &common::UpstreamTradeRank::first, pushes);
        AddRanking(UpstreamFunction::kCancelRankingPush, isBuy, cancels_[isBuy],
                   &common::UpstreamCancelRank::volume, pushes);
        std::vector<common::UpstreamCancelSum> sums;
        for (const auto& [place, volume] : cancelled_[isBuy]) sums.push_back({place, volume});
        AddRanking(UpstreamFunction::kCancelSumPush, isBuy, sums, &common::UpstreamCancelSum::volume, pushes);
    }
}

}  // namespace sample
