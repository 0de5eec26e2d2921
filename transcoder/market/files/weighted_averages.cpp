#include "transcoder/market/files/weighted_averages.h"

#include <algorithm>

#include "transcoder/base/log.h"
#include "transcoder/market/source/quote_driver.h"

namespace transcoder {

using common::WeightedAverage;

namespace {

// Entries beyond the number that the source announces.
constexpr int kSpareEntries = 100;

// The number under which writes are reported.
constexpr int kAveragesWrite = 220;

void TakeRates(const QuoteRecord& quote, WeightedAverage& entry) {
    entry.rate = quote.averageRate;
    entry.rateChange = quote.averageRateChange;
    entry.prevRate = quote.prevAverageRate;
    entry.lastChange = quote.lastChange;
}

}  // namespace

void WeightedAverages::InitWeightedAverages() {
    if (context_.market != kShenzhen) return;
    entries_.clear();
    codes_.Clear();
    const CQuoteDriver* base = context_.host.GetBaseDriver(context_.market);
    if (!base) {
        WriteLogFormat(kLogSystem, "深圳回购信息取行情失败");
        return;
    }
    if (!base->IsCodeTableReady(context_.clock.Date())) return;
    const int announced = base->GetExtraCount();
    LoadEntries(*base, announced + kSpareEntries);
    if (!OpenFile()) return;
    WriteFile();
    const int count = static_cast<int>(entries_.size());
    if (count != announced)
        WriteLogFormat(kLogSystem, "深圳加权平均实际大小失败传输[%d]---实际[%d]", announced, count);
}

void WeightedAverages::LoadEntries(const CQuoteDriver& base, int limit) {
    QuoteRecord quote;
    for (int i = 0; static_cast<int>(entries_.size()) < limit && base.GetStockByIndex(i, quote); ++i) {
        if (!common::IsShenzhenRepo(quote.Code())) continue;
        WeightedAverage& entry = entries_.emplace_back();
        std::copy_n(quote.code, sizeof(entry.code), entry.code);
        TakeRates(quote, entry);
        entry.isNew = 1;
    }
    codes_.Init(static_cast<uint16_t>(entries_.size()));
    for (size_t i = 0; i < entries_.size(); ++i) codes_.SetCode(static_cast<uint16_t>(i), entries_[i].code);
}

bool WeightedAverages::OpenFile() {
    RealtimeFiles& files = context_.files;
    if (files.IsOpen(RealtimeFile::kAverages)) return true;
    if (!Failed(files.Open(RealtimeFile::kAverages, RealtimeFiles::Missing::kIsCreated))) return true;
    WriteLogFormat(kLogSystem, "深圳加权打开失败[%s][%d]", files.PathOf(RealtimeFile::kAverages).c_str(), 0);
    return false;
}

bool WeightedAverages::WriteFile() {
    const common::Bytes table = common::ArrayBytes(entries_);
    RealtimeFiles& files = context_.files;
    if (!files.SetLength(RealtimeFile::kAverages, 0)) return false;
    if (!table.empty() && !files.Write(RealtimeFile::kAverages, 0, table, kAveragesWrite)) return false;
    WriteLogFormat(kLogSystem, "深圳加权平均个数[%d]", static_cast<int>(entries_.size()));
    return true;
}

bool WeightedAverages::WriteWeightedAverages() {
    if (!OpenFile()) return false;
    // A table that was never built leaves the file as it is.
    return entries_.empty() || WriteFile();
}

bool WeightedAverages::Update(const QuoteRecord& quote) {
    if (!common::IsShenzhenRepo(quote.Code())) return false;
    const int index = codes_.Find(quote.code);
    if (index < 0) return false;
    WeightedAverage& entry = entries_[index];
    if (!entry.isNew && entry.rate == quote.averageRate && entry.lastChange == quote.lastChange) return false;
    TakeRates(quote, entry);
    entry.isNew = 0;
    Broadcast(entry);
    return true;
}

void WeightedAverages::Broadcast(const WeightedAverage& entry) const {
    common::LanWeightedAverage body{};
    body.market = static_cast<uint8_t>(context_.market);
    std::ranges::copy(entry.code, body.code);
    body.rate = entry.rate;
    body.rateChange = entry.rateChange;
    body.prevRate = entry.prevRate;
    body.lastChange = entry.lastChange;
    common::LanBroadcastRecord record{};
    context_.host.BroadcastStamp(record, common::kLanWeightedAverage);
    record.SetBody(body);
    context_.host.BroadcastRecord(record);
}

void WeightedAverages::WriteEntry(std::string_view code) {
    if (!context_.host.settings.UPSZJQPJ) return;
    const int index = codes_.Find(code);
    if (index < 0) return;
    context_.files.Write(RealtimeFile::kAverages, index * int64_t{sizeof(WeightedAverage)},
                         common::RecordBytes(entries_[index]), kAveragesWrite);
}

}  // namespace transcoder
