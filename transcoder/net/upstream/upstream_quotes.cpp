/*
 * Turns the data of an upstream server's messages into the tables of quotes. TakeMarket has to
 * come first: it sets the price units and the number of codes by which the code table is then read
 * and checked. Codes gather in codes_ over the messages of a reply and replace the old table only
 * when the reply ends. Other known functions go to a decoder that works on the tables directly.
 */
#include "transcoder/net/upstream/upstream_quotes.h"

#include <algorithm>
#include <utility>

#include "transcoder/base/log.h"
#include "transcoder/market/source/markets.h"
#include "transcoder/market/source/price_units.h"
#include "transcoder/sources/listed_securities.h"

namespace transcoder {
namespace {

constexpr size_t kMostTypes = 32;
// The price unit of a type that comes without one.
constexpr int32_t kMissingUnit = 100;

common::UpstreamFunction CodesOf(uint8_t market) {
    if (market == common::kUpstreamShanghaiL1) return common::UpstreamFunction::kShanghaiCodesL1;
    if (market == common::kUpstreamShenzhenL1) return common::UpstreamFunction::kShenzhenCodesL1;
    return common::UpstreamFunction::kCodesL2;
}

bool HasRoom(const common::ByteReader& data, size_t needed) {
    if (data.Left() >= needed) return true;
    WriteLogFormat(kLogWarning, "处理请求市场信息协议返回错误, 剩于可用长度[%d],下次需要读得的长度[%d]",
                   static_cast<int>(data.Left()), static_cast<int>(needed));
    return false;
}

}  // namespace

std::optional<common::UpstreamMarket> UpstreamQuotes::TakeMarket(common::Bytes data) {
    common::ByteReader reader(data);
    reader.Take(common::kBeforeUpstreamMarkets);
    if (!HasRoom(reader, sizeof(common::UpstreamMarket))) return {};
    while (reader.Left() > sizeof(common::UpstreamMarket)) {
        const auto market = reader.Read<common::UpstreamMarket>();
        if (!HasRoom(reader, market.typeCount * sizeof(common::UpstreamType))) break;
        units_.clear();
        for (int i = 0; i < market.typeCount; ++i) {
            const int32_t unit = reader.Read<common::UpstreamType>().priceUnit;
            // A type beyond the 32nd is read but not kept, so that the next market still starts at
            // the right place. Of 40 types, the codes with types 32 to 39 later get kMilliUnit in
            // MakeQuote.
            if (units_.size() < kMostTypes) units_.push_back(unit == 0 ? kMissingUnit : unit);
        }
        if (market.market != market_) continue;
        announcedCodes_ = market.codeCount;
        // Drops what a reply that broke off has left, so that the count begins at 0.
        codes_ = {};
        codeCount_ = 0;
        return market;
    }
    return {};
}

TakenMessage UpstreamQuotes::Take(const UpstreamMessage& message) {
    if (message.function == CodesOf(market_)) return {TakeCodes(message)};
    const QuoteDecoder* const decoder = FindQuoteDecoder(message.function, tables_.level2 != nullptr);
    if (!decoder) return {Taken::kUnknown};

    common::ByteReader data(message.data);
    // A page starts with two bytes that name the next start, which is returned only with the
    // reply's last message.
    const int nextStart = decoder->hasPages ? data.Read<uint16_t>() : 0;
    if (!decoder->take(tables_, data.Take(data.Left()))) return {Taken::kBad};
    if (!message.EndsReply()) return {Taken::kMore};
    return {Taken::kDone, nextStart};
}

std::optional<common::UpstreamMarketTime> UpstreamQuotes::FindMarketTime(common::Bytes data) const {
    common::FieldReader block(data);
    for (common::UpstreamMarketTime time{}; block.Read(time);)
        if (time.market == market_) return time;
    return {};
}

Taken UpstreamQuotes::TakeCodes(const UpstreamMessage& message) {
    common::ByteReader reader(message.data);
    reader.Take(common::kBeforeUpstreamCodes);
    const auto total = codes_.Count() + static_cast<int>(reader.Left() / sizeof(common::UpstreamCode));
    // Counts over the whole reply: with 1500 announced and 1000 taken, 600 more make 1600, and
    // none of these is added. Fewer than announced are accepted.
    if (total > announcedCodes_) {
        WriteLogFormat(kLogWarning, "处理市场码表数据错误, 本轮返回总商品数[%d],市场信息返回商品数[%d]",
                       total, announcedCodes_);
        return Taken::kBad;
    }
    while (codes_.Count() < total) codes_.Add(MakeQuote(reader.Read<common::UpstreamCode>()));
    codeCount_ = total;
    if (!message.EndsReply()) return Taken::kMore;
    PutCodesInPlace();
    return Taken::kDone;
}

// A code that is none still has its place.
QuoteRecord UpstreamQuotes::MakeQuote(const common::UpstreamCode& code) const {
    QuoteRecord quote{};
    quote.market = market_ == common::kUpstreamShenzhenL1 ? kShenzhen : kShanghai;
    quote.category = code.type == 0 ? 0 : 1;
    quote.classCode = code.type;
    // Leaves the last byte of the zeroed field as the terminator.
    CodeOfField({code.code, sizeof(code.code)}).copy(quote.code, sizeof(quote.code) - 1);
    std::ranges::copy(code.name, quote.name);
    quote.driverUnit = code.type < units_.size() ? units_[code.type] : kMilliUnit;
    if (tables_.level2) {
        // The unit of the prices in Level-2 pages and in the details of trades.
        quote.priceUnit = kMilliUnit;
        // A negative close becomes 0 before the cast, which would make it huge.
        quote.prevClose = PriceInMilli(static_cast<uint32_t>(std::max(+code.prevClose, 0)), quote);
    } else {
        // Open funds have a fourth decimal.
        quote.priceUnit = std::max(+quote.driverUnit, kMilliUnit);
        std::ranges::copy(code.status, quote.status);
    }
    return quote;
}

// A reply without codes leaves the old table. Level 2 takes the codes before the exchange empties
// codes_, and loads its ticks once the new table is in place.
void UpstreamQuotes::PutCodesInPlace() {
    if (codeCount_ == 0) return;
    if (tables_.level2) tables_.level2->TakeCodes(codes_);
    tables_.quotes.Replace(std::exchange(codes_, {}));
    if (tables_.level2) tables_.level2->LoadTicks();
}

}  // namespace transcoder
