#include "sample/gateway/snapshots.h"

#include <cmath>

#include "common/wire/gateway_messages.h"
#include "sample/relay/made_records.h"

namespace sample {

using common::BigEndian;
using common::BinaryMessageWriter;
using common::GatewayEntryKind;

namespace {

// The gateway's numbers have implied decimals.
constexpr int64_t kHundredths = 100;
constexpr int64_t kTenThousandths = 10'000;
constexpr int64_t kMillionthsOfPrice = 1000;
constexpr int64_t kTenThousandthsOfPrice = 10;
// A fund's value and a repo's mean rate are told in steps of so many to the unit of their price.
constexpr int64_t kValueSteps = 100;
// Stands for an upper limit where there is none, and with a lower one of a single step.
constexpr int64_t kNoLimit = 999'999'999'999'900;

constexpr int kQueuedOrders = 3;
constexpr int kWaysToTradeBonds = 5;

// Their volume and amount come with the totals of the same shares only.
constexpr std::string_view kIndexesByTotals[] = {"399001", "399002", "399003", "399006"};

// The letter of the phase; behind it "1" tells that a security is suspended.
const char* PhaseTextOf(Phase phase) {
    switch (phase) {
        case Phase::kBeforeCall:
            return "S0";
        case Phase::kOpeningCall:
            return "O0";
        case Phase::kTrading:
            return "T0";
        case Phase::kClosingCall:
            return "C0";
        case Phase::kClosed:
            return "E0";
        default:
            return "B0";
    }
}

struct Stream {
    uint32_t type;
    const char* number;
    uint16_t channel;
};

Stream StreamOf(Kind kind) {
    switch (kind) {
        case Kind::kIndex:
            return {common::kIndexSnapshot, "900", 10};
        case Kind::kTotals:
            return {common::kVolumeStatistics, "910", 10};
        case Kind::kRepo:
            return {common::kBondSnapshot, "020", 1061};
        case Kind::kBond:
            return {common::kBondSnapshot, "410", 1071};
        default:
            return {common::kStockSnapshot, "010", 1011};
    }
}

common::GatewaySnapshot MakeHead(const MadeDay& day, size_t place, int second) {
    const Security& security = day.GetListing()[place];
    const Quote& quote = day.GetQuotes()[place];
    common::GatewaySnapshot head{};
    head.time = MakeTimeStamp(day, second);
    const Stream stream = StreamOf(security.kind);
    head.channel = stream.channel;
    common::SetBlankFilled(head.stream, stream.number);
    common::SetBlankFilled(head.code, security.code);
    common::SetBlankFilled(head.codeSource, "102");
    common::SetBlankFilled(head.phase, PhaseTextOf(PhaseAt(second, security.kind)));
    if (security.isSuspended) head.phase[1] = '1';
    head.prevClose = security.prevClose * kTenThousandthsOfPrice;
    if (std::ranges::find(kIndexesByTotals, security.code) != std::end(kIndexesByTotals)) return head;
    head.tradeCount = quote.trades;
    head.volume = quote.volume * kHundredths;
    head.amount = std::llround(quote.amount * kTenThousandths);
    return head;
}

struct StockEntry {
    common::GatewayStockEntry record{};
    std::vector<int64_t> orders{};
};
using StockEntries = std::vector<StockEntry>;

void PutValue(StockEntries& entries, GatewayEntryKind kind, int64_t value) {
    StockEntry& entry = entries.emplace_back();
    entry.record.kind = kind;
    entry.record.price = value;
}

void PutPrice(StockEntries& entries, GatewayEntryKind kind, int price) {
    PutValue(entries, kind, price * kMillionthsOfPrice);
}

void PutLevels(StockEntries& entries, GatewayEntryKind kind, const std::array<Level, 5>& levels, int lot,
               bool isOfCall) {
    for (size_t i = 0; i < levels.size(); ++i) {
        if (levels[i].volume == 0) continue;
        PutPrice(entries, kind, levels[i].price);
        StockEntry& entry = entries.back();
        entry.record.volume = levels[i].volume * kHundredths;
        entry.record.level = static_cast<uint16_t>(i + 1);
        // Only the best price tells its orders.
        if (i == 0 && !isOfCall) entry.orders = SplitVolume(levels[i].volume, kQueuedOrders, lot);
        entry.record.orders = entry.orders.size();
        entry.record.queuedOrders = static_cast<uint32_t>(entry.orders.size());
    }
}

// What there is from the first trade on.
void PutTrades(StockEntries& entries, const Security& security, const Quote& quote) {
    if (quote.last == 0) return;
    PutPrice(entries, GatewayEntryKind::kLast, quote.last);
    // Where bonds can be traded in several ways, the volume tells the last one's: that of the book.
    if (StreamOf(security.kind).type == common::kBondSnapshot) entries.back().record.volume = 1;
    PutPrice(entries, GatewayEntryKind::kOpen, quote.open);
    PutPrice(entries, GatewayEntryKind::kHigh, quote.high);
    PutPrice(entries, GatewayEntryKind::kLow, quote.low);
    PutPrice(entries, GatewayEntryKind::kLastChange, quote.last - security.prevClose);
}

void PutLimits(StockEntries& entries, const Security& security) {
    const bool hasLimits = StreamOf(security.kind).type == common::kStockSnapshot;
    const PriceLimits limits = LimitsOf(security);
    PutValue(entries, GatewayEntryKind::kUpperLimit, hasLimits ? limits.up * kMillionthsOfPrice : kNoLimit);
    PutPrice(entries, GatewayEntryKind::kLowerLimit, hasLimits ? limits.down : security.PriceStep());
}

void PutMeanRate(StockEntries& entries, const Security& repo, const Quote& quote) {
    constexpr double kBasisPoint = 10;
    constexpr int64_t kMillionths = 1'000'000;
    PutPrice(entries, GatewayEntryKind::kPrevRate, repo.prevClose);
    if (quote.last == 0) return;
    PutValue(entries, GatewayEntryKind::kRate,
             std::llround(quote.average * kValueSteps) * kMillionthsOfPrice / kValueSteps);
    PutValue(entries, GatewayEntryKind::kRateChange,
             std::llround((quote.average - repo.prevClose) / kBasisPoint) * kMillionths);
}

// Behind the entries of a bond or a repo.
void PutBondTotals(const common::GatewaySnapshot& head, BinaryMessageWriter& message) {
    message.Put(BigEndian(uint32_t{kWaysToTradeBonds}));
    for (uint8_t kind = 1; kind <= kWaysToTradeBonds; ++kind) {
        common::GatewayBondPhase phase{.phase = {}, .kind = kind};
        std::ranges::copy(head.phase, phase.phase);
        message.Put(phase);
    }
    message.Put(common::GatewayBondTotals{head.volume, head.amount});
}

GatewayBytes MakeStockSnapshot(const common::GatewaySnapshot& head, const Security& security,
                               const Quote& quote) {
    StockEntries entries;
    PutLevels(entries, GatewayEntryKind::kBid, quote.bids, security.Lot(), quote.IsOfCall());
    PutLevels(entries, GatewayEntryKind::kAsk, quote.asks, security.Lot(), quote.IsOfCall());
    PutTrades(entries, security, quote);
    PutLimits(entries, security);
    if (security.kind == Kind::kFund)
        PutValue(entries, GatewayEntryKind::kNetValue,
                 std::llround(quote.value * kValueSteps) * kMillionthsOfPrice / kValueSteps);
    if (security.kind == Kind::kRepo) PutMeanRate(entries, security, quote);

    const uint32_t type = StreamOf(security.kind).type;
    BinaryMessageWriter message(type);
    message.Put(head);
    message.Put(BigEndian(static_cast<uint32_t>(entries.size())));
    for (const StockEntry& entry : entries) {
        message.Put(entry.record);
        for (const int64_t volume : entry.orders) message.Put(BigEndian(volume * kHundredths));
    }
    if (type == common::kBondSnapshot) PutBondTotals(head, message);
    return message.Finish();
}

GatewayBytes MakeIndexSnapshot(const common::GatewaySnapshot& head, const Security& security,
                               const Quote& quote) {
    std::vector<std::pair<GatewayEntryKind, int>> values = {
        {GatewayEntryKind::kIndexPrevClose, security.prevClose}};
    if (quote.last != 0)
        values.insert(values.end(), {{GatewayEntryKind::kIndexValue, quote.last},
                                     {GatewayEntryKind::kIndexOpen, quote.open},
                                     {GatewayEntryKind::kIndexHigh, quote.high},
                                     {GatewayEntryKind::kIndexLow, quote.low}});
    BinaryMessageWriter message(common::kIndexSnapshot);
    message.Put(head);
    message.Put(BigEndian(static_cast<uint32_t>(values.size())));
    for (const auto& [kind, value] : values)
        message.Put(common::GatewayIndexEntry{BigEndian(kind), BigEndian(value * kMillionthsOfPrice)});
    return message.Finish();
}

GatewayBytes MakeVolumeStatistics(const common::GatewaySnapshot& head, const Security& security) {
    BinaryMessageWriter message(common::kVolumeStatistics);
    message.Put(head);
    message.Put(BigEndian(static_cast<uint32_t>(security.members.size())));
    return message.Finish();
}

}  // namespace

int64_t MakeTimeStamp(const MadeDay& day, int second) {
    constexpr int64_t kDate = 1'000'000'000, kSecond = 1000;
    return day.GetDate() * kDate + day.TimeAt(second).Time6() * kSecond;
}

GatewayBytes MakeTimeMessage(const MadeDay& day, int second) {
    BinaryMessageWriter message(common::kSecurityStatus);
    message.Put(BigEndian(MakeTimeStamp(day, second)));
    return message.Finish();
}

GatewayBytes MakeSnapshot(const MadeDay& day, size_t place, int second) {
    const Security& security = day.GetListing()[place];
    const Quote& quote = day.GetQuotes()[place];
    const common::GatewaySnapshot head = MakeHead(day, place, second);
    switch (security.kind) {
        case Kind::kIndex:
            return MakeIndexSnapshot(head, security, quote);
        case Kind::kTotals:
            return MakeVolumeStatistics(head, security);
        default:
            return MakeStockSnapshot(head, security, quote);
    }
}

bool TellTheSame(common::Bytes a, common::Bytes b) {
    constexpr size_t kTimeEnd = sizeof(common::GatewayHead) + sizeof(common::GatewaySnapshot::time);
    const auto tellsOf = [](common::Bytes message) {
        return message.subspan(kTimeEnd, message.size() - kTimeEnd - sizeof(common::GatewayChecksum));
    };
    return a.size() == b.size() && std::ranges::equal(tellsOf(a), tellsOf(b));
}

}  // namespace sample
