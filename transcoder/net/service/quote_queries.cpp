#include "platform/threads.h"
#include "transcoder/base/log.h"
#include "transcoder/market/source/merge_steps.h"
#include "transcoder/net/service/log_codes.h"
#include "transcoder/net/service/queries.h"
#include "transcoder/net/service/records.h"

namespace transcoder {

namespace {

constexpr size_t kQuotesInPart = 37;
constexpr size_t kQueuesInPart = 19;

// Logs that the market's source isn't.
bool IsReady(const ServiceSources& sources, int market, const char* consequence) {
    if (sources.HasQuotes(market)) return true;
    WriteLogLimited(kLogError, kNotReadyCode, consequence);
    return false;
}

// What a market has published of its day.
struct PublishedDay {
    PublishedDay(const ServiceSources& sources, int market) {
        const CMarketData* const data = sources.host.GetMarket(market);
        if (!data) return;
        kinds = data->GetKindTable();
        day = data->GetDay();
        if (sources.host.state.standsBy[market]) source = &sources.Find(market)->Quotes();
    }
    bool Copy(std::string_view code, L2SnapshotRecord& stock) const {
        return day && kinds && Copy(day->FindStock(code), stock);
    }
    bool Copy(int position, L2SnapshotRecord& stock) const {
        if (!day->CopySnapshot(position, stock)) return false;
        QuoteRecord quote;
        if (source && source->GetStockByCode(stock.Code(), quote))
            MergeQuote(quote, kinds->TradingUnit(stock.category), stock);
        return true;
    }

    std::shared_ptr<const CategoryTable> kinds;
    std::shared_ptr<const MarketDay> day;
    // While another transcoder has the market: it brings no quotes into the day here.
    const CQuoteDriver* source = nullptr;
};

template <class Make>
int32_t AnswerOneQuote(const ServiceSources& sources, const PublishedDay& published,
                       const common::ServiceSecurity& asked, const char* notReady, Make make, Reply& reply) {
    L2SnapshotRecord stock;
    if (!published.Copy(CodeOf(asked), stock)) return common::kServiceNoSecurity;
    const int levels = IsReady(sources, asked.market, notReady) ? kLevelCount : kLevelsWhileNotReady;
    reply.AddSingle(make(stock, *published.kinds, levels));
    return kAnswered;
}

int32_t AnswerAllQuotes(const PublishedDay& published, Reply& reply) {
    std::vector<common::Level2QuoteRecord> records;
    L2SnapshotRecord stock;
    const int count = published.day && published.kinds ? published.day->layout.Count() : 0;
    records.reserve(count);
    for (int i = 0; i < count && !platform::StopRequested() && published.Copy(i, stock); ++i)
        records.push_back(MakeQuoteRecord(stock, *published.kinds));
    if (records.empty()) return common::kServiceNothingThere;
    reply.AddParts({}, std::span<const common::Level2QuoteRecord>(records), kQuotesInPart);
    return kAnswered;
}

// While the source is away, others go on trading: what waited then tells nothing of now.
OrderQueues QueuesOf(const Level2Slot& slot, bool isReady) {
    return isReady ? slot.queue.Held() : OrderQueues{};
}

int32_t AnswerAllQueues(const Level2Set& set, bool isReady, Reply& reply) {
    std::vector<common::Level2QueueRecord> records;
    for (int i = 0; i < set.Count() && !platform::StopRequested(); ++i)
        records.push_back(MakeQueueRecord(set.Slot(i)->Code(), QueuesOf(*set.Slot(i), isReady)));
    if (records.empty()) return common::kServiceNothingThere;
    reply.AddParts({}, std::span<const common::Level2QueueRecord>(records), kQueuesInPart);
    return kAnswered;
}

}  // namespace

int32_t AnswerQuote(const ServiceSources& sources, common::Bytes body, Reply& reply) {
    const auto asked = ReadPadded<common::ServiceSecurity>(body);
    if (!sources.Find(asked.market)) return common::kServiceNoMarket;
    return AnswerOneQuote(sources, PublishedDay(sources, asked.market), asked,
                          "Do11_1 DriverNotReady answer 5 items", MakeQuoteBlock, reply);
}

int32_t AnswerQuotes(const ServiceSources& sources, common::Bytes body, Reply& reply) {
    const auto asked = ReadPadded<common::ServiceSecurity>(body);
    if (!sources.Find(asked.market)) return common::kServiceNoMarket;
    const PublishedDay published(sources, asked.market);
    if (CodeOf(asked).empty()) return AnswerAllQuotes(published, reply);
    return AnswerOneQuote(sources, published, asked, "Do12_1 DriverNotReady answer 5 items", MakeQuoteRecord,
                          reply);
}

int32_t AnswerOrderQueue(const ServiceSources& sources, common::Bytes body, Reply& reply) {
    const auto asked = ReadPadded<common::ServiceSecurity>(body);
    const Level2Source* const source = sources.Find(asked.market);
    if (!source) return common::kServiceNoMarket;
    const auto held = FindHeld(*source, CodeOf(asked));
    if (!held) return common::kServiceNoSecurity;
    const OrderQueues queues =
        QueuesOf(held->Slot(), IsReady(sources, asked.market, "Do11_2 DriverNotReady return 0"));

    std::vector<uint8_t> block;
    for (const QueueSide& queue : {queues.buy, queues.sell}) {
        const common::OrderQueueSide side = MakeQueueSide(queue);
        const size_t volumes = std::min<size_t>(side.orders, common::kQueueVolumes);
        const common::Bytes bytes = common::RecordBytes(side).first(
            offsetof(common::OrderQueueSide, volumes) + volumes * sizeof(side.volumes[0]));
        block.insert(block.end(), bytes.begin(), bytes.end());
    }
    reply.AddSingle(common::Bytes(block));
    return kAnswered;
}

int32_t AnswerOrderQueues(const ServiceSources& sources, common::Bytes body, Reply& reply) {
    const auto asked = ReadPadded<common::ServiceSecurity>(body);
    const Level2Source* const source = sources.Find(asked.market);
    if (!source) return common::kServiceNoMarket;
    if (source->Quotes().GetStockCount() < 1) return common::kServiceNothingThere;
    const bool isReady = IsReady(sources, asked.market, "Do12_2 DriverNotReady return 0");
    if (CodeOf(asked).empty()) return AnswerAllQueues(*source->GetLevel2(), isReady, reply);
    const auto held = FindHeld(*source, CodeOf(asked));
    if (!held) return common::kServiceNoSecurity;
    reply.AddSingle(MakeQueueRecord(CodeOf(asked), QueuesOf(held->Slot(), isReady)));
    return kAnswered;
}

}  // namespace transcoder
