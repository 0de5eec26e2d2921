#include "transcoder/net/service/queries.h"
#include "transcoder/net/service/records.h"

namespace transcoder {

namespace {

template <class Item>
int32_t AnswerRow(const ServiceSources& sources, common::Bytes body, Reply& reply,
                  const ReportTable<Item>& (CTradeReport::*table)() const) {
    const auto asked = ReadPadded<common::RankingRequest>(body);
    const Level2Source* const source = sources.Find(asked.market);
    if (!source || asked.market != kShanghai) return common::kServiceNoMarket;
    const auto row = (source->GetLevel2()->Report().*table)().GetRow(asked.row);
    if (!row) return common::kServiceNoSecurity;
    const auto blocks = MakeBlocks(*source, *row);
    if (reply.Family() == common::kPushFamily)
        reply.AddSingle(asked.market, asked.row, blocks);
    else
        reply.AddSingle(blocks);
    return kAnswered;
}

}  // namespace

int32_t AnswerRankings(const ServiceSources& sources, common::Bytes body, Reply& reply) {
    return AnswerRow(sources, body, reply, &CTradeReport::Rankings);
}

int32_t AnswerCancelRankings(const ServiceSources& sources, common::Bytes body, Reply& reply) {
    return AnswerRow(sources, body, reply, &CTradeReport::Cancels);
}

int32_t AnswerCancelSums(const ServiceSources& sources, common::Bytes body, Reply& reply) {
    return AnswerRow(sources, body, reply, &CTradeReport::CancelSums);
}

}  // namespace transcoder
