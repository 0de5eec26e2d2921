#include "common/text.h"
#include "transcoder/base/log.h"
#include "transcoder/net/service/log_codes.h"
#include "transcoder/net/service/queries.h"

namespace transcoder {

namespace {

constexpr size_t kTicksInPart = 48;
constexpr size_t kNumberedTicksInPart = 583;
constexpr size_t kCancelsInPart = 37;
constexpr size_t kCancelsInLongPart = 627;
constexpr size_t kTrendsInPart = 14;

// Asks for the whole day, also one with longer hours.
constexpr int kUsualLastTrend = 240;

// Positions in what is held.
struct HeldRange {
    int start;
    int count;
};

// The part asked for of a list that holds so many items from the first number on. Without a start the newest
// items are meant. Nothing when the list holds none of those asked for.
std::optional<HeldRange> FindRange(const common::DetailRequestBody& asked, int first, int held) {
    const int64_t count = asked.count == common::kNotGiven ? held : asked.count;
    int64_t start = asked.start;
    if (start == common::kNotGiven) {
        start = std::max<int64_t>(held - count, 0);
    } else {
        if (start < 0 || (asked.count != common::kNotGiven && start + count <= first)) return {};
        start = std::max<int64_t>(start - first, 0);
    }
    const int64_t found = std::min(count, held - start);
    if (found < 1) return {};
    return HeldRange{static_cast<int>(start), static_cast<int>(found)};
}

template <class Item>
int32_t AnswerHeldTicks(const ServiceSources& sources, common::Bytes body, Reply& reply,
                        int (HeldTicks::*get)(std::span<Item>, int) const, size_t atMost) {
    auto asked = ReadPadded<common::DetailRequestBody>(body);
    const Level2Source* const source = sources.Find(asked.security.market);
    if (!source) return common::kServiceNoMarket;
    const auto held = FindHeld(*source, CodeOf(asked.security));
    if (!held) return common::kServiceNoSecurity;
    const HeldTicks ticks = held->Slot().ticks.Held();
    const auto range = FindRange(asked, ticks.GetFirstSeq(), ticks.GetCount());
    if (!range) return common::kServiceNothingThere;

    asked.start = range->start;
    asked.count = range->count;
    // These are shown as the latest ones. Who asks for their numbers too keeps a list of the day, in which
    // they stay true.
    constexpr bool kNeedsReadiness = std::is_same_v<Item, common::TickItem>;
    if (kNeedsReadiness && !sources.HasQuotes(asked.security.market)) {
        WriteLogLimited(kLogError, kNotReadyCode,
                        common::Format("Do11_4 DriverNotReady Ask[%d] return 0", range->count));
        asked.count = 0;
    }
    std::vector<Item> items(asked.count);
    (ticks.*get)(items, range->start);
    reply.AddParts(asked, std::span<const Item>(items), atMost);
    return kAnswered;
}

// Only Shanghai's source has them.
int32_t FindCancels(const ServiceSources& sources, const common::ServiceSecurity& security,
                    std::vector<common::CancelDetailItem>& items) {
    const Level2Source* const source = sources.Find(security.market);
    if (!source || security.market != kShanghai) return common::kServiceNoMarket;
    const auto held = FindHeld(*source, CodeOf(security));
    if (!held) return common::kServiceNoSecurity;
    const CTradeReport& report = held->set->Report();
    const CTradeReport::CancelCount counted = report.CountCancels(held->place);
    items.resize(counted.Total());
    items.resize(report.GetCancels(counted, items, 0));
    for (common::CancelDetailItem& item : items) item.price = source->ScalePrice(item.price, held->place);
    return items.empty() ? common::kServiceNothingThere : kAnswered;
}

}  // namespace

int32_t AnswerTicks(const ServiceSources& sources, common::Bytes body, Reply& reply) {
    return AnswerHeldTicks(sources, body, reply, &HeldTicks::GetTicks, kTicksInPart);
}

int32_t AnswerNumberedTicks(const ServiceSources& sources, common::Bytes body, Reply& reply) {
    return AnswerHeldTicks(sources, body, reply, &HeldTicks::GetTicksWithSeq, kNumberedTicksInPart);
}

int32_t AnswerCancels(const ServiceSources& sources, common::Bytes body, Reply& reply) {
    const auto asked = ReadPadded<common::DetailRequestBody>(body);
    std::vector<common::CancelDetailItem> items;
    if (const int32_t error = FindCancels(sources, asked.security, items)) return error;
    reply.AddParts(asked, std::span<const common::CancelDetailItem>(items), kCancelsInPart);
    return kAnswered;
}

int32_t AnswerCancelRange(const ServiceSources& sources, common::Bytes body, Reply& reply) {
    auto asked = ReadPadded<common::DetailRequestBody>(body);
    std::vector<common::CancelDetailItem> items;
    if (const int32_t error = FindCancels(sources, asked.security, items)) return error;
    const auto range = FindRange(asked, 0, static_cast<int>(items.size()));
    if (!range) return common::kServiceNothingThere;
    asked.start = range->start;
    asked.count = range->count;
    reply.AddParts(asked,
                   std::span<const common::CancelDetailItem>(items).subspan(range->start, range->count),
                   kCancelsInLongPart);
    return kAnswered;
}

int32_t AnswerTrend(const ServiceSources& sources, common::Bytes body, Reply& reply) {
    const auto asked = ReadPadded<common::TrendRequest>(body);
    const int market = asked.security.market;
    const CMarketData* const data = market <= kShenzhen ? sources.host.GetMarket(market) : nullptr;
    if (!data) return common::kServiceNoMarket;
    const std::shared_ptr<const MarketDay> day = data->GetDay();
    const int position = day ? day->FindStock(CodeOf(asked.security)) : -1;
    L2SnapshotRecord stock;
    if (!day || !day->CopySnapshot(position, stock)) return common::kServiceNoSecurity;

    int last = asked.last;
    if (last >= data->Clock().GetTrendCount()) return common::kServiceNothingThere;
    if (stock.category == common::kLongDayCategory && last == kUsualLastTrend)
        last = data->Clock().GetTrendIndex();
    std::vector<common::TrendRecord> records;
    common::TrendRecord record;
    for (int trend = asked.first; trend <= last && day->CopyTrend(position, trend, record); ++trend)
        records.push_back(record);
    if (records.empty()) return common::kServiceNothingThere;
    reply.AddParts(asked, std::span<const common::TrendRecord>(records), kTrendsInPart);
    return kAnswered;
}

// Only Shenzhen's source has them, and fewer than a part takes.
int32_t AnswerOrders(const ServiceSources& sources, common::Bytes body, Reply& reply) {
    auto asked = ReadPadded<common::DetailRequestBody>(body);
    const Level2Source* const source = sources.Find(asked.security.market);
    if (!source || asked.security.market != kShenzhen) return common::kServiceNoMarket;
    const auto held = FindHeld(*source, CodeOf(asked.security));
    if (!held) return common::kServiceNoSecurity;
    const HeldOrders orders = held->Slot().orders.Held();
    const auto range = FindRange(asked, orders.GetFirstSeq(), orders.GetCount());
    if (!range) return common::kServiceNothingThere;
    asked.start = orders.GetFirstSeq() + range->start;
    asked.count = range->count;
    std::vector<common::Level2OrderRecord> found(range->count);
    orders.GetOrders(found, asked.start);
    reply.AddParts(asked, std::span<const common::Level2OrderRecord>(found), found.size());
    return kAnswered;
}

}  // namespace transcoder
