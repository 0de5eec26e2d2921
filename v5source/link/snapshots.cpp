#include "v5source/link/snapshots.h"

namespace v5 {

using common::GatewayEntryKind;

namespace {

constexpr double kMillionth = 0.000001;
constexpr double kTenThousandth = 0.0001;
constexpr int64_t kShare = 100;
constexpr int64_t kHundredShares = 100 * kShare;

int64_t Rounded(int64_t value, int64_t unit) { return value / unit + (value % unit >= unit / 2 ? 1 : 0); }

// 0 for a number that the field can't hold.
uint32_t Whole(double number) {
    return number >= 0 && number <= UINT32_MAX ? static_cast<uint32_t>(number) : 0;
}

// To the nearest unit; the factor is the number of units in a yuan.
uint32_t PriceOf(int64_t price, double part, double factor) {
    return Whole((static_cast<double>(price) * part + 0.5 / factor + kMillionth) * factor);
}

uint32_t Limited(uint32_t price) {
    constexpr uint32_t kMostPrice = 9999000;
    return price > kMostPrice ? 0 : price;
}

char StatusOf(const char (&phase)[2], char before) {
    constexpr std::string_view kTrading = "SOTBCEA";
    if (phase[0] == 'H' || phase[0] == 'V') return 'H';
    if (phase[1] == '1') return 'Y';
    return phase[1] == '0' || kTrading.find(phase[0]) != kTrading.npos ? '.' : before;
}

template <size_t kLevels>
void TakeLevel(const SnapshotEntry& entry, double factor, common::DriverLevel (&levels)[kLevels]) {
    if (entry.level >= 1 && entry.level <= static_cast<int>(kLevels))
        levels[entry.level - 1] = {PriceOf(entry.value, kMillionth, factor), entry.volume / kShare};
}

void TakeEntry(const SnapshotEntry& entry, double factor, common::StockSnapshotL1Record& stock) {
    const auto price = [&] { return Limited(PriceOf(entry.value, kMillionth, factor)); };
    switch (entry.kind) {
        case GatewayEntryKind::kBid:
            return TakeLevel(entry, factor, stock.bids);
        case GatewayEntryKind::kAsk:
            return TakeLevel(entry, factor, stock.asks);
        case GatewayEntryKind::kLast:
            stock.day.last = price();
            break;
        case GatewayEntryKind::kOpen:
            stock.day.open = price();
            break;
        case GatewayEntryKind::kHigh:
            stock.day.high = price();
            break;
        case GatewayEntryKind::kLow:
            stock.day.low = price();
            break;
        case GatewayEntryKind::kNetValue:
            // In hundred-thousandths of a yuan.
            stock.refValue = Whole((static_cast<double>(entry.value) * kTenThousandth + 0.0005) * 1000);
            break;
        default:
            break;
    }
}

common::RepoWeightRecord RepoOf(const Snapshot& snapshot) {
    common::RepoWeightRecord repo{};
    common::SetText(repo.code, snapshot.code);
    for (const SnapshotEntry& entry : snapshot.entries) {
        const auto positive = static_cast<uint32_t>(std::max<int64_t>(entry.value, 0));
        switch (entry.kind) {
            case GatewayEntryKind::kRate:
                repo.rate = positive;
                break;
            case GatewayEntryKind::kRateChange:
                repo.rateChange = entry.value;
                break;
            case GatewayEntryKind::kPrevRate:
                repo.prevRate = positive;
                break;
            case GatewayEntryKind::kLastChange:
                repo.lastChange = entry.value;
                break;
            default:
                break;
        }
    }
    return repo;
}

}  // namespace

void TakeStockSnapshot(const Snapshot& snapshot, const DayTables& day, MProcessIO& store) {
    const auto name = day.names.GetByCode(snapshot.code);
    auto stock = day.stocks.GetByCode(snapshot.code);
    if (!name || !stock) return;
    const double factor = day.categories.PriceFactor(name->type);
    stock->day.prevClose = Limited(PriceOf(snapshot.prevClose, kTenThousandth, factor));
    stock->tradeCount = static_cast<uint32_t>(snapshot.tradeCount);
    stock->day.volume = Rounded(snapshot.volume, kShare);
    stock->day.amount = static_cast<double>(snapshot.amount) * kTenThousandth;
    std::ranges::fill(stock->bids, common::DriverLevel{});
    std::ranges::fill(stock->asks, common::DriverLevel{});
    for (const SnapshotEntry& entry : snapshot.entries) TakeEntry(entry, factor, *stock);
    store.OnStockRecord(*stock);
    if (name->type == day.categories.numbers.repo) store.OnRepoRecord(RepoOf(snapshot));
    store.OnStatus(snapshot.code, StatusOf(snapshot.phase, name->status[0]));
}

void TakeIndexSnapshot(const Snapshot& snapshot, const DayTables& day, MProcessIO& store) {
    auto index = day.indexes.GetByCode(snapshot.code);
    if (!index) return;
    const double factor = day.categories.PriceFactor(0);
    index->volume = Rounded(snapshot.volume, kHundredShares);
    index->amount = static_cast<double>(snapshot.amount) * kTenThousandth;
    bool hasValue = false;
    for (const SnapshotEntry& entry : snapshot.entries) {
        const uint32_t value = PriceOf(entry.value, kMillionth, factor);
        switch (entry.kind) {
            case GatewayEntryKind::kIndexValue:
                index->last = value;
                hasValue = true;
                break;
            case GatewayEntryKind::kIndexPrevClose:
                index->prevClose = value;
                break;
            case GatewayEntryKind::kIndexOpen:
                index->open = value;
                break;
            case GatewayEntryKind::kIndexHigh:
                index->high = value;
                break;
            case GatewayEntryKind::kIndexLow:
                index->low = value;
                break;
            default:
                break;
        }
    }
    store.OnIndexRecord(*index, hasValue);
}

void TakeVolumeStatistics(const Snapshot& snapshot, uint32_t securities, const DayTables& day,
                          MProcessIO& store) {
    const auto name = day.names.GetByCode(snapshot.code);
    auto stock = day.stocks.GetByCode(snapshot.code);
    if (!name || !stock) return;
    stock->tradeCount = static_cast<uint32_t>(snapshot.tradeCount);
    stock->day.volume = Rounded(snapshot.volume, kHundredShares);
    stock->day.amount = static_cast<double>(snapshot.amount) * kTenThousandth;
    // The figure has no other place.
    stock->day.prevClose = Whole(securities * day.categories.PriceFactor(name->type));
    store.OnStockRecord(*stock);
}

}  // namespace v5
