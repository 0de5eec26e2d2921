/*
 * Turns a security and its quote into the fixed records that the relay's tables and pushes carry,
 * and maps securities to the categories of the kind file. The stock records of both levels take
 * their limits, volume and reference value from the same helpers, so the two levels agree. Level 2
 * also needs more price levels than a quote has: FillLevels continues them, and Summarize then
 * totals the whole side. The functions keep no state between calls.
 */
#include "sample/relay/made_records.h"

#include <algorithm>
#include <cmath>

#include "sample/data_root/data_root.h"
#include "sample/day/failure.h"
#include "transcoder/market/day/categories.h"
#include "transcoder/sources/shenzhen_tables.h"

namespace sample {

using common::DriverLevel;

namespace {

// Taken from the quote's own array; a side of a Level-2 record has room for twice as many.
constexpr int kMadeLevels = std::tuple_size_v<decltype(Quote::bids)>;

DriverLevel MakeLevel(const Level& level) { return {static_cast<uint32_t>(level.price), level.volume}; }

// Of a fund, in hundredths of the prices' unit.
uint32_t ReferenceValueOf(const Security& security, const Quote& quote) {
    // A fund's value of 1,234.5 in the prices' unit becomes 123,450. Other securities tell 0.
    return security.kind == Kind::kFund ? static_cast<uint32_t>(std::lround(quote.value * 100)) : 0;
}

// The step leads from one level to the next.
void FillLevels(const std::array<Level, kMadeLevels>& made, int step, const PriceLimits& limits,
                DriverLevel (&levels)[2 * kMadeLevels]) {
    std::ranges::transform(made, levels, MakeLevel);
    // If the last made level is empty, the side ends there and nothing is added behind it.
    const int last = made.back().price;
    for (int i = 0; last != 0 && i < kMadeLevels; ++i) {
        // For bids with a step of -10 and a last price of 9,960, the added prices run from 9,950
        // down to 9,910.
        const int price = last + (i + 1) * step;
        // A level beyond the day's limits is left as the caller's record had it, so that record
        // should start out zeroed.
        if (price >= limits.down && price <= limits.up)
            levels[kMadeLevels + i] = MakeLevel({price, made[i].volume});
    }
}

// Gives the average price weighted by volume, and the total volume. 100 at 10,000 and 300 at
// 10,020 make 400 at 10,015. A side without volume gets price 0 instead of a division by zero.
DriverLevel Summarize(const DriverLevel (&levels)[2 * kMadeLevels]) {
    int64_t volume = 0;
    double amount = 0;
    for (const DriverLevel level : levels) {
        if (level.price == 0) continue;
        volume += level.volume;
        amount += static_cast<double>(level.volume) * level.price;
    }
    return {static_cast<uint32_t>(volume > 0 ? std::lround(amount / static_cast<double>(volume)) : 0),
            volume};
}

}  // namespace

// The number of parts is cut to the whole lots there are, and is at least one: 250 in 3 parts with
// lots of 100 becomes 100 and 150. The last part takes the odd rest, so the sum is exact. A volume
// below one lot stays a single part. The lot must not be 0.
std::vector<int64_t> SplitVolume(int64_t volume, int parts, int lot) {
    const int64_t count = std::clamp<int64_t>(parts, 1, std::max<int64_t>(volume / lot, 1));
    std::vector<int64_t> volumes(count, volume / lot / count * lot);
    volumes.back() = volume - (count - 1) * volumes.front();
    return volumes;
}

common::KindFile ReadKindFile(const std::string& root) {
    const std::string path = root + kTranscoderFolder + "cfg/rukkind.cfg";
    common::KindFile kinds{};
    platform::File file;
    Require(file.Open(path, platform::Access::kRead), path);
    // Read straight into the record, whose layout must therefore be that of the file.
    Require(file.ReadAt(0, common::MutableRecordBytes(kinds)), path);
    return kinds;
}

common::DriverMarketType MakeMarketType(const common::KindRecord& kind) {
    common::DriverMarketType type{};
    std::ranges::copy(kind.name, type.name);
    // Matches prices in thousandths of a yuan. The count of codes stays 0 here; whoever lists the
    // securities adds to it.
    type.decimals = 3;
    type.lot = kind.tradingUnit;
    return type;
}

uint8_t TypeOf(const Security& security, const common::KindFile& kinds) {
    // Indexes and B-to-H shares are settled by their kind, before the patterns of the codes are
    // asked.
    if (security.kind == Kind::kIndex) return 0;
    if (security.kind == Kind::kBToHShare) return transcoder::kBtohCategory;
    transcoder::CategoryTable table;
    table.count = kinds.categoryCounts[security.market];
    std::ranges::copy(kinds.kinds[security.market], table.kinds.begin());
    const int category = table.FindByPattern(security.code);
    // A code that fits no pattern falls into the category for others, so the caller gets a number
    // in any case.
    return static_cast<uint8_t>(category == transcoder::kNoCategory ? transcoder::kOtherCategory : category);
}

common::IndexRecord MakeDayRecord(const Security& security, const Quote& quote) {
    common::IndexRecord record{};
    common::SetText(record.code, security.code);
    record.high = quote.high;
    record.open = quote.open;
    record.low = quote.low;
    record.prevClose = security.prevClose;
    record.last = quote.last;
    record.amount = quote.amount;
    record.volume = TellVolume(security, quote);
    return record;
}

void MakeRecord(const Security& security, const Quote& quote, common::StockSnapshotL1Record& record) {
    const PriceLimits limits = LimitsOf(security);
    record.day = MakeDayRecord(security, quote);
    record.tradeCount = quote.trades;
    record.limitUp = limits.up;
    record.limitDown = limits.down;
    std::ranges::transform(quote.bids, record.bids, MakeLevel);
    std::ranges::transform(quote.asks, record.asks, MakeLevel);
    record.refValue = ReferenceValueOf(security, quote);
}

void MakeRecord(const Security& security, const Quote& quote, common::StockSnapshotL2Record& record) {
    const PriceLimits limits = LimitsOf(security);
    common::SetText(record.code, security.code);
    record.high = quote.high;
    record.open = quote.open;
    record.low = quote.low;
    record.last = quote.last;
    record.amount = quote.amount;
    record.volume = TellVolume(security, quote);
    record.tradeCount = quote.trades;
    FillLevels(quote.bids, -security.PriceStep(), limits, record.bids);
    FillLevels(quote.asks, security.PriceStep(), limits, record.asks);
    // Only after both sides are filled, because the totals include the added levels.
    record.allBids = Summarize(record.bids);
    record.allAsks = Summarize(record.asks);
    record.refValue = ReferenceValueOf(security, quote);
    record.prevClose = security.prevClose;
    record.limitUp = limits.up;
    record.limitDown = limits.down;
}

common::RepoWeightRecord MakeWeightedAverage(const Security& repo, const Quote& quote) {
    // Thousandths of a per cent.
    constexpr int kBasisPoint = 10;
    common::RepoWeightRecord record{};
    common::SetText(record.code, repo.code);
    record.prevRate = repo.prevClose;
    // Before the first trade only the previous rate is told; the changes would otherwise show a
    // fall to zero.
    if (quote.last == 0) return record;
    record.rate = static_cast<uint32_t>(std::lround(quote.average));
    // From 1,800 to an average of 1,850 is a change of 5 basis points.
    record.rateChange = std::lround((quote.average - repo.prevClose) / kBasisPoint);
    // The factor 1.0 keeps the division from cutting off the fraction: 56 thousandths give 5.6 and
    // round to 6.
    record.lastChange = std::lround(1.0 * (quote.last - repo.prevClose) / kBasisPoint);
    return record;
}

common::BondInterestRecord MakeBondInterest(const Security& bond, int date, int parts) {
    const BondTerms terms = TermsOf(bond);
    common::BondInterestRecord record{};
    common::SetText(record.code, bond.code);
    record.firstDate = terms.firstDate;
    record.maturityDate = terms.lastDate;
    // With 1,000 parts, interest of 1.234 yuan becomes 1,234 and a coupon of 0.03 becomes 30; with
    // 10,000 parts both are ten times that.
    record.interest = static_cast<uint32_t>(std::lround(terms.InterestAt(date) * parts));
    record.couponRate = static_cast<uint32_t>(std::lround(terms.coupon * parts));
    return record;
}

}  // namespace sample
