#include "transcoder/market/files/now_files.h"

#include <algorithm>

#include "common/text.h"
#include "common/volume.h"
#include "transcoder/base/failure_text.h"
#include "transcoder/base/log.h"
#include "transcoder/market/day/code_table.h"
#include "transcoder/market/day/now_record.h"
#include "transcoder/market/source/hong_kong_source.h"
#include "transcoder/market/source/quote_driver.h"

namespace transcoder {

using Missing = RealtimeFiles::Missing;

namespace {

// Numbers of the first writes of a day.
constexpr int kInitialBrokers = 1;
constexpr int kInitialNow = 2;
constexpr int kInitialExtra = 3;
// Static data has none.
constexpr int kHkStatics = 0;

template <class Record>
common::Bytes FirstOf(const std::vector<Record>& records, int count) {
    return common::BytesOf(records.data(), count * sizeof(Record));
}

bool OpenLogged(MarketContext& context, RealtimeFile file, Missing missing) {
    const Result result = context.files.Open(file, missing);
    if (Failed(result))
        WriteLogFormat(kLogWarning, "[%s]市场打开文件[%s]发生错误,代码[%s]", context.names.name,
                       context.files.PathOf(file).c_str(), NumberAndWords(result).c_str());
    return !Failed(result);
}

// A write that fails is reported, and the market opens all the same. Then the file must not pass off what an
// earlier day left in it as today's.
void WriteWhole(RealtimeFiles& files, RealtimeFile file, common::Bytes records, int writeKind) {
    files.SetLength(file, 0);
    files.Write(file, 0, records, writeKind);
}

template <class Record>
void WriteOne(RealtimeFiles& files, RealtimeFile file, int position, const Record& record, int writeKind) {
    files.Write(file, position * int64_t{sizeof(Record)}, common::RecordBytes(record), writeKind);
}

void LogWrongCount(const MarketContext& context, RealtimeFile file, int count, int found) {
    const char* all = file == RealtimeFile::kBrokers ? "" : "总";
    WriteLogFormat(kLogWarning, "[%s]市场读文件[%s]错误,市场%s商品数[%d] 文件%s商品数[%d]",
                   context.names.name, context.files.PathOf(file).c_str(), all, count, all, found);
}

// False, which is logged, when the file doesn't hold so many records. More are accepted, except in "rukbok".
template <class Record>
bool ReadFirst(MarketContext& context, RealtimeFile file, std::vector<Record>& records, int count) {
    const int found = static_cast<int>(context.files.GetLength(file) / int64_t{sizeof(Record)});
    const bool fits = file == RealtimeFile::kBrokers ? found == count : found >= count;
    const common::MutableBytes bytes = common::MutableBytesOf(records.data(), count * sizeof(Record));
    if (fits && context.files.Read(file, 0, bytes)) return true;
    LogWrongCount(context, file, count, found);
    return false;
}

// What the base driver says of a security on the date, YYYYMMDD.
bool FindBaseRecord(const CQuoteDriver* driver, int date, std::string_view code, QuoteRecord& quote) {
    return driver && driver->IsCodeTableReady(date) && driver->GetStockByCode(code, quote) &&
           quote.classCode != kNoSecurity;
}

// One yuan stands in for the previous close that the source didn't have. As in a quote, it makes no day line.
bool IsUnpriced(const L2SnapshotRecord& stock, const CategoryTable& categories) {
    return stock.marketIndex == kShenzhen && stock.category == kOtherCategory &&
           stock.prevClose == categories.kinds[kOtherCategory].priceUnit;
}

// A listed fund has another unit as soon as its source knows its class. That may have come only since the
// file was made, or not yet again; the previous close in the file tells what was known then.
void KeepPriceUnit(const QuoteRecord& quote, L2SnapshotRecord& stock) {
    if (quote.prevClose == 0 || quote.priceUnit == 0) return;
    for (const int unit : {int{quote.priceUnit}, kFlofPriceUnit})
        if (int64_t{quote.prevClose} * unit / quote.priceUnit == stock.prevClose) {
            stock.priceUnit = unit;
            return;
        }
}

// A day that goes on keeps its codes: other threads look them up meanwhile.
void SetCodes(MarketDay& day) {
    const int count = day.layout.Count();
    int known = 0;
    while (known < count && day.FindStock(day.Snapshot(known).Code()) == known) ++known;
    if (known == count) return;
    day.codes.Init(static_cast<uint16_t>(count));
    for (int position = 0; position < count; ++position)
        day.codes.SetCode(static_cast<uint16_t>(position), day.Snapshot(position).Code());
}

}  // namespace

bool NowFiles::InitNowFiles() { return context_.needsFullInit ? CreateNowFiles() : ReloadNowFiles(); }

bool NowFiles::CreateNowFiles() {
    context_.ShowStateText(common::Format("初始化ruknow.%s", context_.names.extension));
    WriteLogFormat(kLogSystem, "[%s]市场初始化 ruknow", context_.names.name);
    MarketDay& day = *context_.day;
    const int count = day.layout.Count();
    for (int position = 0; position < count; ++position) {
        common::NowExtra& extra = day.extras[position];
        extra = {};
        std::copy_n(day.Snapshot(position).name, sizeof(extra.name), extra.name);
    }
    if (!OpenLogged(context_, RealtimeFile::kNow, Missing::kIsCreated)) return false;
    WriteWhole(context_.files, RealtimeFile::kNow, FirstOf(day.AllNow(), count), kInitialNow);
    if (!OpenLogged(context_, RealtimeFile::kNowExtra, Missing::kIsCreated)) return false;
    WriteWhole(context_.files, RealtimeFile::kNowExtra, FirstOf(day.extras, count), kInitialExtra);
    return true;
}

bool NowFiles::ReloadNowFiles() {
    context_.ShowStateText(common::Format("ruknow.%s", context_.names.extension));
    MarketDay& day = *context_.day;
    const int count = day.layout.Count();
    std::vector<common::NowRecord> records(count);
    if (!OpenLogged(context_, RealtimeFile::kNow, Missing::kIsFailure)) return false;
    if (!ReadFirst(context_, RealtimeFile::kNow, records, count)) return false;

    const bool hasExtras = MFile::Exists(context_.files.PathOf(RealtimeFile::kNowExtra));
    if (!hasExtras) {
        WriteLogFormat(kLogWarning, "[%s]市场RUKNOWEX文件不存在,重新创建该文件", context_.names.name);
        std::ranges::fill(day.extras, common::NowExtra{});
    }
    if (!OpenLogged(context_, RealtimeFile::kNowExtra, Missing::kIsCreated)) return false;
    if (hasExtras && !ReadFirst(context_, RealtimeFile::kNowExtra, day.extras, count)) return false;

    if (!RestoreAll(records, hasExtras)) return false;
    if (!hasExtras)
        WriteWhole(context_.files, RealtimeFile::kNowExtra, FirstOf(day.extras, count), kInitialExtra);
    WriteLogFormat(kLogSystem, "[%s]市场读取ruknow初始化", context_.names.name);
    return true;
}

bool NowFiles::RestoreAll(const std::vector<common::NowRecord>& records, bool hasNames) {
    const CQuoteDriver* driver = context_.host.GetBaseDriver(context_.market);
    if (!driver && !hasNames) WriteLogFormat(kLogSystem, "[%s]基础码表信息err!", context_.names.name);
    const int count = static_cast<int>(records.size());
    for (int position = 0; position < count; ++position) {
        const common::NowRecord& record = records[position];
        QuoteRecord quote;
        const bool isKnown =
            FindBaseRecord(driver, context_.clock.Date(), {record.code, sizeof(record.code)}, quote);
        if (isKnown && !hasNames) std::ranges::copy(quote.name, context_.day->extras[position].name);
        if (Restore(position, record, isKnown ? &quote : nullptr)) continue;
        LogWrongCount(context_, RealtimeFile::kNow, count, position);
        return false;
    }
    SetCodes(*context_.day);
    return true;
}

bool NowFiles::Restore(int position, const common::NowRecord& record, const QuoteRecord* quote) {
    const CategoryTable& categories = *context_.categories;
    MarketDay& day = *context_.day;
    L2SnapshotRecord stock = day.Snapshot(position);
    UnpackNowRecord(record, categories, stock);
    const int place = day.layout.PlaceInCategory(position, stock.category);
    const bool isInPlace = place >= 0 && place < day.layout.categories[stock.category].count;
    if (!isInPlace || record.kind != common::KindByte(context_.market, stock.category)) return false;

    stock.position = static_cast<uint16_t>(position);
    // Without "ruknowex" and the source a record may still have one.
    if (day.extras[position].name[0] != '\0') std::ranges::copy(day.extras[position].name, stock.name);
    stock.name[sizeof(common::NowExtra::name)] = '\0';
    if (quote) {
        TakeUnits(context_.market, *quote, stock);
        if (context_.market == kShenzhen) KeepPriceUnit(*quote, stock);
        // The file has a large volume rounded, and the difference would count as a trade.
        if (common::PackVolume(quote->volume) == record.volume) stock.volume = quote->volume;
    } else {
        stock.priceUnit = categories.kinds[stock.category].priceUnit;
        stock.unitSize = static_cast<uint16_t>(categories.TradingUnit(stock.category));
    }
    day.prevCloses[position] = IsUnpriced(stock, categories) ? 0 : stock.prevClose;
    day.Store(position, stock);
    return true;
}

bool NowFiles::InitBokFile() {
    const bool isNew = context_.needsFullInit;
    context_.ShowStateText(
        common::Format("%srukbok.%s", isNew ? "初始化" : "读取", context_.names.extension));
    const Missing missing = isNew ? Missing::kIsCreated : Missing::kIsFailure;
    if (Failed(context_.files.Open(RealtimeFile::kBrokers, missing))) return false;

    std::vector<common::BrokerQueues>& queues = context_.day->brokerQueues;
    const int count = context_.day->layout.stockCount;
    if (!isNew) return ReadFirst(context_, RealtimeFile::kBrokers, queues, count);
    std::ranges::fill(queues, common::BrokerQueues{});
    WriteWhole(context_.files, RealtimeFile::kBrokers, FirstOf(queues, count), kInitialBrokers);
    return true;
}

void NowFiles::InitHkExtraFiles() {
    if (context_.market != kHongKong) return;
    RealtimeFiles& files = context_.files;
    MarketDay& day = *context_.day;
    if (context_.needsFullInit) {
        MFile::Delete(files.PathOf(RealtimeFile::kHkStatic));
        MFile::Delete(files.PathOf(kHkQuoteFileName));
        day.hkStatics.assign(day.hkStatics.size(), {});
    }
    files.Open(RealtimeFile::kHkStatic, Missing::kIsCreated);
    const int count = day.layout.Count();
    // A source that has started again lacks what its feed told before.
    files.Read(RealtimeFile::kHkStatic, 0,
               common::MutableBytesOf(day.hkStatics.data(), count * sizeof(day.hkStatics[0])));
    const HongKongSource* const source = FindHkSource();
    for (int position = 0; position < count && source; ++position) {
        HkStaticData item;
        if (source->GetHkStaticAdditionByCode(day.Snapshot(position).Code(), item))
            std::ranges::copy(item.data, day.hkStatics[position].begin());
    }
    files.Write(RealtimeFile::kHkStatic, 0, FirstOf(day.hkStatics, count), kHkStatics);
    MakeHkQuoteFile();
}

const HongKongSource* NowFiles::FindHkSource() const {
    const CQuoteDriver* const driver = context_.host.GetBaseDriver(context_.market);
    if (!driver || !driver->IsCodeTableReady(context_.clock.Date())) return nullptr;
    return dynamic_cast<const HongKongSource*>(driver);
}

void NowFiles::MakeHkQuoteFile() {
    const HongKongSource* const source = FindHkSource();
    const std::string path = context_.files.PathOf(kHkQuoteFileName);
    if (!source || MFile::Exists(path)) return;
    std::string content;
    for (int position = 0; position < context_.day->layout.Count(); ++position) {
        HkQuoteData item;
        source->GetHkQuoteAdditionByCode(context_.day->Snapshot(position).Code(), item);
        content += common::TextOf(item.data);
    }
    if (Failed(platform::ReplaceFile(path, content)))
        WriteLogFormat(kLogWarning, "[香港]市场 创建文件[%s]错误出错", path.c_str());
}

void NowFiles::WriteNow(int position, int writeKind) {
    WriteOne(context_.files, RealtimeFile::kNow, position, context_.day->Now(position), writeKind);
}

void NowFiles::WriteExtra(int position, int writeKind) {
    WriteOne(context_.files, RealtimeFile::kNowExtra, position, context_.day->extras[position], writeKind);
}

void NowFiles::WriteAllNow(int writeKind) {
    const MarketDay& day = *context_.day;
    context_.files.Write(RealtimeFile::kNow, 0, FirstOf(day.AllNow(), day.layout.Count()), writeKind);
}

void NowFiles::WriteOwed() {
    RealtimeFiles& files = context_.files;
    const MarketDay& day = *context_.day;
    const common::RealtimeLayout& layout = day.layout;
    if (files.TakeFailure(RealtimeFile::kNow)) WriteAllNow(kInitialNow);
    if (files.TakeFailure(RealtimeFile::kNowExtra))
        files.Write(RealtimeFile::kNowExtra, 0, FirstOf(day.extras, layout.Count()), kInitialExtra);
    if (files.TakeFailure(RealtimeFile::kBrokers))
        files.Write(RealtimeFile::kBrokers, 0, FirstOf(day.brokerQueues, layout.stockCount), kInitialBrokers);
    if (files.TakeFailure(RealtimeFile::kHkStatic))
        files.Write(RealtimeFile::kHkStatic, 0, FirstOf(day.hkStatics, layout.Count()), kHkStatics);
    MakeHkQuoteFile();
}

}  // namespace transcoder
