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
// A fund's value is told in steps of so many to the unit of its price.
constexpr int64_t kValueSteps = 100;

constexpr int kQueuedOrders = 3;

// Their volume and amount come with the totals of the same shares only.
constexpr std::string_view kIndexesByTotals[] = {"399001", "399002", "399003", "399005", "399006"};

// The letter of the phase; behind it "1" would tell that a security is suspended.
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

common::GatewaySnapshot MakeHead(const MadeDay& day, size_t place, int second, std::string_view stream) {
    const Security& security = day.GetListing()[place];
    const Quote& quote = day.GetQuotes()[place];
    common::GatewaySnapshot head{};
    head.time = MakeTimeStamp(day, second);
    head.channel = 1;
    common::SetBlankFilled(head.stream, stream);
    common::SetBlankFilled(head.code, security.code);
    common::SetBlankFilled(head.codeSource, "102");
    common::SetBlankFilled(head.phase, PhaseTextOf(PhaseAt(second, security.kind)));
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

void PutLevels(StockEntries& entries, GatewayEntryKind kind, const std::array<Level, 5>& levels, int lot) {
    for (size_t i = 0; i < levels.size(); ++i) {
        if (levels[i].volume == 0) continue;
        PutPrice(entries, kind, levels[i].price);
        StockEntry& entry = entries.back();
        entry.record.volume = levels[i].volume * kHundredths;
        entry.record.level = static_cast<uint16_t>(i + 1);
        // Only the best price tells its orders.
        if (i == 0) entry.orders = SplitVolume(levels[i].volume, kQueuedOrders, lot);
        entry.record.orders = entry.orders.size();
        entry.record.queuedOrders = static_cast<uint32_t>(entry.orders.size());
    }
}

GatewayBytes MakeStockSnapshot(const common::GatewaySnapshot& head, const Security& security,
                               const Quote& quote) {
    StockEntries entries;
    PutLevels(entries, GatewayEntryKind::kBid, quote.bids, security.Lot());
    PutLevels(entries, GatewayEntryKind::kAsk, quote.asks, security.Lot());
    PutPrice(entries, GatewayEntryKind::kLast, quote.last);
    PutPrice(entries, GatewayEntryKind::kOpen, quote.open);
    PutPrice(entries, GatewayEntryKind::kHigh, quote.high);
    PutPrice(entries, GatewayEntryKind::kLow, quote.low);
    if (security.kind == Kind::kFund)
        PutValue(entries, GatewayEntryKind::kNetValue,
                 std::llround(quote.value * kValueSteps) * kMillionthsOfPrice / kValueSteps);
    if (security.kind == Kind::kRepo) {
        const common::RepoWeightRecord average = MakeWeightedAverage(security, quote);
        PutValue(entries, GatewayEntryKind::kRate, average.rate);
        PutValue(entries, GatewayEntryKind::kRateChange, average.rateChange);
        PutValue(entries, GatewayEntryKind::kPrevRate, average.prevRate);
        PutValue(entries, GatewayEntryKind::kLastChange, average.lastChange);
    }

    BinaryMessageWriter message(common::kStockSnapshot);
    message.Put(head);
    message.Put(BigEndian(static_cast<uint32_t>(entries.size())));
    for (const StockEntry& entry : entries) {
        message.Put(entry.record);
        for (const int64_t volume : entry.orders) message.Put(BigEndian(volume * kHundredths));
    }
    return message.Finish();
}

GatewayBytes MakeIndexSnapshot(const common::GatewaySnapshot& head, const Security& security,
                               const Quote& quote) {
    const std::pair<GatewayEntryKind, int> values[] = {
        {GatewayEntryKind::kIndexValue, quote.last},
        {GatewayEntryKind::kIndexPrevClose, security.prevClose},
        {GatewayEntryKind::kIndexOpen, quote.open},
        {GatewayEntryKind::kIndexHigh, quote.high},
        {GatewayEntryKind::kIndexLow, quote.low}};
    BinaryMessageWriter message(common::kIndexSnapshot);
    message.Put(head);
    message.Put(BigEndian(static_cast<uint32_t>(std::size(values))));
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
    switch (security.kind) {
        case Kind::kIndex:
            return MakeIndexSnapshot(MakeHead(day, place, second, "900"), security, quote);
        case Kind::kTotals:
            return MakeVolumeStatistics(MakeHead(day, place, second, "910"), security);
        default:
            return MakeStockSnapshot(MakeHead(day, place, second, "010"), security, quote);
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
