/*
 * Builds the tables of a Shenzhen market from a made day, answers frame requests from them and
 * pushes what a step of the day changes. ListSecurities fills the tables once, in the order of the
 * listing; Follow makes the records anew at each step, updates the tables by code and pushes the
 * records that differ. For Level 2, PushDetails also makes up orders, queues and trades from the
 * difference between latest_ and the new quotes. Listing, quotes and latest_ are read by one
 * index, so Follow needs a day with the listing that the market was built from.
 */
#include "sample/relay/made_market.h"

#include <algorithm>

#include "common/wire/frames.h"
#include "sample/relay/made_records.h"

namespace sample {

using common::QuoteItem;
using common::ShenzhenL2Item;

namespace {

constexpr uint8_t kServedState = 1;
// Both the most parts that a best level is split into and the room in QueueItem, so the volumes
// can't outgrow their array.
constexpr int kQueuedOrders = 3;

// Shenzhen's items of both levels have the same numbers.
static_assert(static_cast<int>(QuoteItem::kStock) == static_cast<int>(ShenzhenL2Item::kStock));

#pragma pack(push, 1)
// Packed, so that the volumes follow the head without a gap. Those that a short queue doesn't use
// stay zero.
struct QueueItem {
    common::OrderQueueRecord head{};
    // Of 64 bits each.
    uint8_t volumes[kQueuedOrders * sizeof(int64_t)]{};
};
#pragma pack(pop)

template <class StockRecord>
constexpr bool kIsLevel2 = std::is_same_v<StockRecord, common::StockSnapshotL2Record>;

// Into which a yuan of bond interest is parted.
template <class StockRecord>
constexpr int kInterestParts = kIsLevel2<StockRecord> ? 1000 : 10'000;

// Lets a caller write a record as a plain list of values with its code left empty, which is filled
// in here.
template <class Record>
Record WithCode(const Security& security, Record record) {
    common::SetText(record.code, security.code);
    return record;
}

}  // namespace

// The pools ask the market table for the time through their callbacks, so Follow has to set it
// there before it pushes. Since latest_ begins with the day's present quotes, the first Follow
// tells only the details of what came after them.
template <class StockRecord>
MadeMarket<StockRecord>::MadeMarket(const common::DriverHostBlock& host, const MadeDay& day,
                                    const common::KindFile& kinds)
    : host_(kIsLevel2<StockRecord> ? common::kShenzhenL2Market : common::kShenzhenL1Market, host),
      pushes_(host_, kIsLevel2<StockRecord> ? common::kShenzhenL2Push : common::kQuotePush,
              common::kMaxFrameBody, [this] { return tables_.market.GetMarketTime(); }),
      averagePushes_(host_, common::kRepoPush, common::kMaxFrameBody,
                     [this] { return tables_.market.GetMarketTime(); }),
      latest_(day.GetQuotes()) {
    ListSecurities(day, kinds);
}

template <class StockRecord>
void MadeMarket<StockRecord>::ListSecurities(const MadeDay& day, const common::KindFile& kinds) {
    common::DriverMarketInfo info{};
    info.market = host_.GetMarket();
    info.state = kServedState;
    info.date = day.GetDate();
    info.time = day.TimeAt(day.GetSecond()).Time6();
    info.timeZone = 8;
    // In minutes since midnight: 9:30 is 570 and 15:00 is 900.
    const common::TradingPeriod periods[] = {{9 * 60 + 30, 11 * 60 + 30}, {13 * 60, 15 * 60}};
    std::ranges::copy(periods, info.periods);
    info.periodCount = std::size(periods);

    std::vector<common::DriverMarketType> types;
    for (int i = 0; i < kinds.categoryCounts[kShenzhen]; ++i)
        types.push_back(MakeMarketType(kinds.kinds[kShenzhen][i]));
    for (size_t i = 0; i < day.GetListing().size(); ++i) {
        const Security& security = day.GetListing()[i];
        const Quote& quote = day.GetQuotes()[i];
        if (!security.IsOfShenzhenFeed()) continue;
        common::NameCodeRecord name{};
        // Positions count from 0 over the securities of this feed alone, those skipped above
        // leaving no gap. At the end codeCount is the number of names.
        name.position = info.codeCount++;
        name.type = TypeOf(security, kinds);
        common::SetText(name.code, security.code);
        common::SetText(name.name, security.name);
        common::SetText(name.status, security.Marks());
        tables_.names.Append(name);
        // The type is an index into the kind file's categories; at() throws if it lies beyond
        // their count.
        ++types.at(name.type).codeCount;
        // An index has a name but no place among the stocks, so a position among the names isn't
        // one in the stock table.
        if (security.kind == Kind::kIndex) {
            tables_.indexes.Append(MakeDayRecord(security, quote));
            continue;
        }
        StockRecord record{};
        MakeRecord(security, quote, record);
        tables_.stocks.Append(record);
        // Each stock has its place there, a repo or not.
        tables_.repos.Append(security.kind == Kind::kRepo ? MakeWeightedAverage(security, quote)
                                                          : WithCode<common::RepoWeightRecord>(security, {}));
        if (security.kind == Kind::kBond)
            tables_.bondInterests.Append(
                MakeBondInterest(security, day.GetDate(), kInterestParts<StockRecord>));
        // The reference value is in hundredths of a price's unit, that is 100,000ths of a yuan;
        // ten times that makes millionths.
        if (security.kind == Kind::kFund)
            tables_.fundNavs.Append(WithCode<common::FundNavRecord>(security, {{}, record.refValue * 10}));
    }
    info.typeCount = static_cast<uint8_t>(types.size());
    // Other codes come with another day's.
    std::ranges::copy(common::RecordBytes(day.GetDate()), info.checkCode);
    // Set only after the loop, which counts the codes of the market and of its types.
    tables_.market.Set(info, types);
}

template <class StockRecord>
void MadeMarket<StockRecord>::Follow(const MadeDay& day, uint32_t time) {
    // First of all, because the pools take their time from this table.
    tables_.market.SetMarketTime(time);
    pushes_.PutData(QuoteItem::kMarketStatus,
                    common::MarketStatusRecord{host_.GetMarket(), static_cast<uint32_t>(day.GetDate()), time,
                                               kServedState});
    // The table decides what is news: a record equal to the one it holds for that code isn't
    // pushed.
    const auto update = [](auto& table, auto& pushes, QuoteItem item, const auto& record) {
        if (table.UpdateByCode(record) == driverdata::Change::kChanged) pushes.PutData(item, record);
    };
    for (size_t i = 0; i < latest_.size(); ++i) {
        const Security& security = day.GetListing()[i];
        const Quote& quote = day.GetQuotes()[i];
        if (!security.IsOfShenzhenFeed()) continue;
        if (security.kind == Kind::kIndex) {
            update(tables_.indexes, pushes_, QuoteItem::kIndex, MakeDayRecord(security, quote));
            continue;
        }
        // Nobody trades the totals of a board.
        if (kIsLevel2<StockRecord> && !security.HasMembers()) PushDetails(security, latest_[i], quote, time);
        StockRecord record{};
        MakeRecord(security, quote, record);
        update(tables_.stocks, pushes_, QuoteItem::kStock, record);
        // The average goes through a pool of its own, as its push is of another kind than that of
        // the quotes.
        if (security.kind == Kind::kRepo)
            update(tables_.repos, averagePushes_,
                   kIsLevel2<StockRecord> ? QuoteItem::kRepoWeightL2 : QuoteItem::kRepoWeight,
                   MakeWeightedAverage(security, quote));
    }
    // Only after the loop, since PushDetails compares with the quotes of the step before.
    latest_ = day.GetQuotes();
    pushes_.PushOutOnce();
    averagePushes_.PushOutOnce();
}

// Works from the two quotes alone: a changed best level gives one order and, outside a call, the
// queue at that price; a grown volume gives trades. Orders and trades draw their numbers from the
// same counter, so they form one sequence over all the securities of this market.
template <class StockRecord>
void MadeMarket<StockRecord>::PushDetails(const Security& security, const Quote& before, const Quote& now,
                                          uint32_t time) {
    const auto priceOf = [](const Level& level) { return static_cast<uint32_t>(level.price); };
    for (const bool isBuy : {true, false}) {
        const Level& best = (isBuy ? now.bids : now.asks)[0];
        const Level& old = (isBuy ? before.bids : before.asks)[0];
        // An empty side has no order to show, and an unchanged best level brings no new one.
        if (best.volume == 0 || (best.price == old.price && best.volume == old.volume)) continue;
        // A best volume of 1,000 with lots of 100 becomes 300, 300 and 400. The last part, 400, is
        // pushed as the newly come order, and the three together as the queue, so both tell the
        // same story.
        const std::vector<int64_t> volumes = SplitVolume(best.volume, kQueuedOrders, security.Lot());
        pushes_.PutData(
            ShenzhenL2Item::kOrder,
            WithCode<common::TickOrderRecord>(
                security, {{}, isBuy ? 'B' : 'S', ++detailNumber_, time, priceOf(best), volumes.back()}));
        if (now.IsOfCall()) continue;
        // May be below three: 200 in lots of 100 gives only two orders.
        const auto count = static_cast<uint16_t>(volumes.size());
        QueueItem queue{.head = WithCode<common::OrderQueueRecord>(
                            security, {{}, !isBuy, priceOf(best), count, kQueuedOrders})};
        std::ranges::copy(common::ArrayBytes(volumes), queue.volumes);
        pushes_.PutData(ShenzhenL2Item::kOrderQueue, queue);
    }
    if (now.volume == before.volume) return;
    // The parts add up to the volume gained. If it grew by 1,500 in 4 trades with lots of 100,
    // they are 300, 300, 300 and 600. Should the number of trades not have grown, SplitVolume
    // still gives one part.
    for (const int64_t volume :
         SplitVolume(now.volume - before.volume, now.trades - before.trades, security.Lot()))
        pushes_.PutData(
            ShenzhenL2Item::kTrade,
            WithCode<common::TickTradeRecord>(
                security, {{}, 'F', ++detailNumber_, time, static_cast<uint32_t>(now.last), volume}));
}

template <class StockRecord>
bool MadeMarket<StockRecord>::GetMarketInfo(common::DriverMarketInfo& info,
                                            std::vector<common::DriverMarketType>& types) const {
    info = tables_.market.GetBlock();
    types.clear();
    for (size_t i = 0; i < info.typeCount; ++i) types.push_back(*tables_.market.GetCategory(i));
    return true;
}

// The pointer that Find returns goes into the check as it is and is followed only after the check
// has passed. A refused request gets -1 and leaves the result untouched here.
template <class StockRecord>
int32_t MadeMarket<StockRecord>::GetDataFrameCount(const common::DriverFrameRequest& request,
                                                   common::DriverFrameResult& result) const {
    const driverdata::FrameSource* const source = tables_.Find(request.dataKind);
    if (CheckFrameRequest(request, source) != driverdata::FrameRefusal::kNone) return -1;
    return CountFrames(*source, host_.GetBlock(), request, result);
}

// Makes the same check again instead of relying on an earlier GetDataFrameCount.
template <class StockRecord>
int32_t MadeMarket<StockRecord>::GetOneDataFrame(const common::DriverFrameRequest& request,
                                                 const common::DriverFrameResult& result) const {
    const driverdata::FrameSource* const source = tables_.Find(request.dataKind);
    if (CheckFrameRequest(request, source) != driverdata::FrameRefusal::kNone) return -1;
    return CopyFrame(*source, host_.GetBlock(), request, result);
}

// The members are defined in this source file, so other files can link only with the two kinds of
// market instantiated here.
template class MadeMarket<common::StockSnapshotL1Record>;
template class MadeMarket<common::StockSnapshotL2Record>;

}  // namespace sample
