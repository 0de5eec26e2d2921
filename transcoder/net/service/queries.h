// What logged-in terminals may ask. Each query takes the request's body and adds its parts to the reply, or
// gives one of the errors of common/wire/data_service.h and adds nothing.
#pragma once

#include <array>
#include <optional>

#include "transcoder/market/level2/source.h"
#include "transcoder/market/market_data.h"
#include "transcoder/net/service/reply.h"

namespace transcoder {

constexpr int32_t kAnswered = 0;

// Where the answers come from.
struct ServiceSources {
    MarketHost& host;
    // Of Shanghai and Shenzhen; null for none.
    std::array<Level2Source*, 2> level2;

    // Null for any other market too.
    Level2Source* Find(int market) const {
        return market >= 0 && market < static_cast<int>(level2.size()) ? level2[market] : nullptr;
    }
    // Whether that source has the quotes of the market's day.
    bool HasQuotes(int market) const {
        const CMarketData* const data = host.GetMarket(market);
        return data && Find(market)->Quotes().IsQuoteReady(data->Clock().Date());
    }
};

using Query = int32_t (*)(const ServiceSources& sources, common::Bytes body, Reply& reply);

// Null when nobody answers it.
Query FindQuery(uint8_t family, common::ServiceFunction function);

int32_t AnswerQuote(const ServiceSources& sources, common::Bytes body, Reply& reply);
int32_t AnswerQuotes(const ServiceSources& sources, common::Bytes body, Reply& reply);
int32_t AnswerOrderQueue(const ServiceSources& sources, common::Bytes body, Reply& reply);
int32_t AnswerOrderQueues(const ServiceSources& sources, common::Bytes body, Reply& reply);
int32_t AnswerTicks(const ServiceSources& sources, common::Bytes body, Reply& reply);
int32_t AnswerNumberedTicks(const ServiceSources& sources, common::Bytes body, Reply& reply);
int32_t AnswerCancels(const ServiceSources& sources, common::Bytes body, Reply& reply);
int32_t AnswerCancelRange(const ServiceSources& sources, common::Bytes body, Reply& reply);
int32_t AnswerTrend(const ServiceSources& sources, common::Bytes body, Reply& reply);
int32_t AnswerOrders(const ServiceSources& sources, common::Bytes body, Reply& reply);
// In the records of the family that asks.
int32_t AnswerRankings(const ServiceSources& sources, common::Bytes body, Reply& reply);
int32_t AnswerCancelRankings(const ServiceSources& sources, common::Bytes body, Reply& reply);
int32_t AnswerCancelSums(const ServiceSources& sources, common::Bytes body, Reply& reply);

inline std::string_view CodeOf(const common::ServiceSecurity& security) {
    return common::FieldText({security.code, sizeof(security.code) - 1});
}

// What a source holds of a security, and the place at which the set has it.
struct HeldSecurity {
    std::shared_ptr<const Level2Set> set;
    int place;

    const Level2Slot& Slot() const { return *set->Slot(place); }
};
// Nothing when the source lacks the security, and while a login is giving it another place.
std::optional<HeldSecurity> FindHeld(const Level2Source& source, std::string_view code);

}  // namespace transcoder
