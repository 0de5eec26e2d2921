#include "transcoder/net/service/queries.h"

#include <algorithm>

namespace transcoder {

namespace {

using common::kPushFamily;
using common::kTerminalFamily;
using common::ServiceFunction;

struct QueryEntry {
    uint8_t family;
    ServiceFunction function;
    Query answer;
};

constexpr QueryEntry kQueries[] = {
    {kTerminalFamily, ServiceFunction::kQuote, AnswerQuote},
    {kTerminalFamily, ServiceFunction::kOrderQueue, AnswerOrderQueue},
    {kTerminalFamily, ServiceFunction::kTicks, AnswerTicks},
    {kTerminalFamily, ServiceFunction::kCancels, AnswerCancels},
    {kTerminalFamily, ServiceFunction::kTrend, AnswerTrend},
    {kTerminalFamily, ServiceFunction::kOrderRanking, AnswerRankings},
    {kTerminalFamily, ServiceFunction::kCancelRanking, AnswerCancelRankings},
    {kTerminalFamily, ServiceFunction::kCancelSums, AnswerCancelSums},
    {kPushFamily, ServiceFunction::kQuote, AnswerQuotes},
    {kPushFamily, ServiceFunction::kOrderQueue, AnswerOrderQueues},
    {kPushFamily, ServiceFunction::kTicks, AnswerNumberedTicks},
    {kPushFamily, ServiceFunction::kCancels, AnswerCancelRange},
    {kPushFamily, ServiceFunction::kOrders, AnswerOrders},
    {kPushFamily, ServiceFunction::kOrderRanking, AnswerRankings},
    {kPushFamily, ServiceFunction::kCancelRanking, AnswerCancelRankings},
    {kPushFamily, ServiceFunction::kCancelSums, AnswerCancelSums},
};

}  // namespace

Query FindQuery(uint8_t family, ServiceFunction function) {
    const auto found = std::ranges::find_if(kQueries, [&](const QueryEntry& entry) {
        return entry.family == family && entry.function == function;
    });
    return found == std::end(kQueries) ? nullptr : found->answer;
}

std::optional<HeldSecurity> FindHeld(const Level2Source& source, std::string_view code) {
    const HeldSecurity held{source.GetLevel2(), source.Quotes().FindCodeIndex(code)};
    const Level2Slot* const slot = held.set->Slot(held.place);
    if (!slot || slot->Code() != TrimTrailingSpaces(code)) return {};
    return held;
}

}  // namespace transcoder
