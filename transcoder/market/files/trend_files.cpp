/*
 * Turns the day's snapshots and trades into minute records, volume records and high-low bars, and
 * carries them from memory to the market's files. InitTrendData comes first: it prepares memory
 * and files and, when the day is being resumed, reads bars back and rebuilds the current records.
 * During a minute the update methods change memory, and records of indexes and of stocks with a
 * series go to disk at once. WriteMinute must run before BeginMinute moves the clock, because the
 * clock gives the position of the rows. Refused rows are kept as copied bytes, refused series
 * records only as the earliest trend position, since the day can supply them again.
 */
#include "transcoder/market/files/trend_files.h"

#include <algorithm>
#include <array>
#include <new>
#include <span>
#include <utility>

#include "common/text.h"
#include "common/volume.h"
#include "transcoder/base/log.h"

namespace transcoder {

using common::MinuteBar;
using common::RealtimeLayout;
using common::TrendRecord;
using common::VolumeRecord;

namespace {

// The numbers under which writes are reported.
constexpr int kNewIndexes = 4;
constexpr int kNewShanghaiSeries = 5;
constexpr int kNewShenzhenSeries = 6;
constexpr int kNewStocks = 7;
constexpr int kClearedIndex = 11;
constexpr int kClearedShanghaiSeries = 12;
constexpr int kClearedShenzhenSeries = 13;
constexpr int kClearedStock = 14;
constexpr int kClearedBars = 15;
constexpr int kMinuteBars = 18;
constexpr int kStockRow = 19;
constexpr int kIndexTrend = 27;
constexpr int kShanghaiSeries = 28;
constexpr int kShenzhenSeries = 29;
// Volume records have no number; a text of their own tells what failed.
constexpr int kVolumes = 0;

// The largest single write while a file is filled with zeros, and the unit in which pacing counts
// progress.
constexpr size_t kPieceSize = 1 << 20;
constexpr int kPauseMillis = 10;
// Those of some minutes: a volume row for each index, and a few for all stocks.
constexpr size_t kMostOwedRows = 5000;

// On a reload the day has them. False when there is no memory.
bool MakeBars(ZeroedVector<MinuteBar>& bars, size_t size) {
    try {
        // Bars of the right size keep their contents; only a change of size replaces the vector.
        if (bars.size() != size) bars = ZeroedVector<MinuteBar>(size);
        return true;
    } catch (const std::bad_alloc&) {
        return false;
    }
}

// A view into the records, not a copy, so they must outlive its use. Both first and count are in
// records, not bytes, and aren't checked against the size. Without records, as when bars got no
// memory, the row is empty.
template <class Records>
common::Bytes RowOf(const Records& records, size_t first, size_t count) {
    if (records.empty()) return {};
    return common::BytesOf(records.data() + first, count * sizeof(records[0]));
}

// A high of 0 marks a bar that has had no price yet. The range must lie within the bars unless
// they are empty.
bool HasBars(const ZeroedVector<MinuteBar>& bars, size_t first, size_t count) {
    return !bars.empty() && std::any_of(bars.begin() + first, bars.begin() + first + count,
                                        [](const MinuteBar& bar) { return bar.high != 0; });
}

// The levels are added unpacked and packed once at the end, so only the total goes through the
// packing.
uint32_t PackLevels(std::span<const PriceLevel> levels) {
    double volume = 0;
    for (const PriceLevel& level : levels) volume += level.volume;
    return common::PackVolume(volume);
}

// In Hong Kong a last price outside the day's low and high isn't taken. With low 100, high 110 and
// last 112, a record at 105 stays at 105, while one still at 0 gets the previous close. Other
// markets take the last price as it is.
void SetPrice(const L2SnapshotRecord& stock, TrendRecord& record) {
    if (stock.marketIndex != kHongKong || (stock.low <= stock.last && stock.last <= stock.high))
        record.price = stock.last;
    else if (record.price == 0)
        record.price = stock.prevClose;
}

// Category 0 gets its total buy and sell volumes and the figures of its members; every other
// category gets the sum of its book levels and the reference value. The index part of the snapshot
// is read only for category 0.
void SetBook(const L2SnapshotRecord& stock, TrendRecord& record) {
    if (stock.category != 0) {
        record.bidVolume = PackLevels(stock.bids);
        record.askVolume = PackLevels(stock.asks);
        record.refValue = static_cast<uint32_t>(stock.refValue);
        return;
    }
    // Whole units here, whereas MakeVolumes packs the same two totals. The two kinds of record
    // therefore can't be copied into each other.
    record.bidVolume = common::WholeUnits(stock.buyVolume);
    record.askVolume = common::WholeUnits(stock.sellVolume);
    record.rising = stock.index.members.rising;
    record.falling = stock.index.members.falling;
    record.averageChange = stock.index.members.averageChange;
    record.riseStrength = stock.index.members.riseStrength;
    record.fallStrength = stock.index.members.fallStrength;
    record.advanceDeclineLine = stock.index.members.advanceDeclineLine;
}

VolumeRecord MakeVolumes(const L2SnapshotRecord& stock) {
    constexpr size_t kBestLevels = 5;
    VolumeRecord record;
    if (stock.category == 0) {
        record.bidVolume = common::PackVolume(stock.buyVolume);
        record.askVolume = common::PackVolume(stock.sellVolume);
    } else {
        // Only the first five levels count here, while SetBook adds up all that the snapshot has.
        record.bidVolume = PackLevels({stock.bids, kBestLevels});
        record.askVolume = PackLevels({stock.asks, kBestLevels});
    }
    record.totalBidVolume = common::PackVolume(stock.totalBidVolume);
    record.totalAskVolume = common::PackVolume(stock.totalAskVolume);
    return record;
}

bool IsEmpty(const VolumeRecord& record) {
    // The OR of the four fields is 0 only when each of them is 0.
    return (record.bidVolume | record.askVolume | record.totalBidVolume | record.totalAskVolume) == 0;
}

// What the bar still lacks begins at the start price.
void AddPrice(MinuteBar& bar, uint32_t start, uint32_t price) {
    // Zero means not yet set. An empty bar with start 1000 and price 990 becomes open 1000, high
    // 1000, low 990; a later price of 1005 only raises the high.
    if (bar.open == 0) bar.open = start;
    if (bar.high == 0) bar.high = start;
    if (bar.low == 0) bar.low = start;
    if (price > bar.high) bar.high = price;
    if (price < bar.low) bar.low = price;
}

}  // namespace

bool TrendFiles::InitTrendData() {
    MarketDay& day = *context_.day;
    const RealtimeLayout& layout = day.layout;
    std::ranges::fill(day.trends, TrendRecord{});
    // Owed rows hold offsets and bytes of the files as they were before. Written after this point,
    // they would put old values into the new day.
    owedRows_.clear();
    firstOwed_.reset();
    if (!day.MakeDayTrends(layout.trendCount))
        WriteLogFormat(kLogError, "[%s]市场重新分配TrendData内存时发生错误", context_.names.name);

    // Each file is made ready, whatever becomes of the others.
    const int seriesKind = context_.market == kShanghai ? kNewShanghaiSeries : kNewShenzhenSeries;
    // The ends are running offsets and show the order in the file: the series of the indexes, then
    // those of single stocks, then the rows of all stocks.
    bool allReady = InitFile(RealtimeFile::kTrend, "rukhisn",
                             {{layout.IndexTrend(layout.indexCount, 0), kNewIndexes},
                              {layout.StockTrend(0, 0), seriesKind},
                              {layout.TrendFileSize(), kNewStocks}});
    // The &= evaluates its right side even after a failure; with && one bad file would keep those
    // after it from being opened.
    allReady &= InitVolumes();
    allReady &= InitBars(RealtimeFile::kIndexBars, "rukhisn2", "HisDataEx", day.indexBars,
                         {layout.IndexBar(0, layout.BarCount()), kNewIndexes});
    allReady &= InitBars(RealtimeFile::kStockBars, "rukhisn3", "StkHisDataEx", day.stockBars,
                         {layout.StockBar(0, layout.BarCount()), kNewStocks});
    // Has to come after InitVolumes, because it fills only the volume records that the file left
    // empty.
    if (!context_.needsFullInit) ResumeRecords();
    return allReady;
}

// A full init cuts the file to length 0 before Complete fills it, so nothing of an earlier day
// remains. Otherwise the existing length is kept and only the missing end is added. The result
// tells whether the file could be opened, cut and measured, not whether all zeros were written.
bool TrendFiles::InitFile(RealtimeFile file, const char* name, std::initializer_list<Section> sections) {
    RealtimeFiles& files = context_.files;
    WriteLogFormat(kLogSystem, "[%s]市场初始化 %s", context_.names.name, name);
    if (Failed(files.Open(file, RealtimeFiles::Missing::kIsCreated)) ||
        (context_.needsFullInit && !files.SetLength(file, 0)) || files.GetLength(file) < 0) {
        WriteLogFormat(kLogWarning, "Open %s Failure", files.PathOf(file).c_str());
        return false;
    }
    if (files.GetLength(file) == 0)
        context_.ShowStateText(common::Format("初始化%s.%s", name, context_.names.extension));
    Complete(file, sections);
    return true;
}

// Writes the zeros, so that the disk has room for the day.
void TrendFiles::Complete(RealtimeFile file, std::initializer_list<Section> sections) {
    static const std::vector<uint8_t> zeros(kPieceSize);
    // The sections must be in ascending order and not empty, as the end of the last one is taken
    // for the size of the file.
    const int64_t size = std::prev(sections.end())->end;
    const int64_t trendCount = context_.day->layout.trendCount;
    int64_t length = context_.files.GetLength(file);
    // Sections that the file already covers are passed over. A piece stops at the end of its
    // section, so that each write has one number: with ends at 1,500,000 and 2,000,000 an empty
    // file gets pieces of 1,048,576 and 451,424 bytes, then 500,000 under the next number.
    for (const auto& [end, writeKind] : sections) {
        while (length < end) {
            const common::Bytes piece(zeros.data(), std::min<size_t>(end - length, kPieceSize));
            // If pacing says stop or a write is refused, the file gets its full length in one step
            // and the remaining pieces are left out.
            if (!context_.pacing.Step(static_cast<int>(length / kPieceSize)) ||
                !context_.files.Write(file, length, piece, writeKind)) {
                // A hole reads as zeros too.
                context_.files.SetLength(file, size);
                return;
            }
            length += piece.size();
            // Progress is shown in trend positions instead of bytes: half of the file with 240
            // positions reads 120/240. The product is formed in 64 bits before the division.
            context_.ShowStateText(common::Format("Init trend data %d/%d",
                                                  static_cast<int>(length * trendCount / size),
                                                  static_cast<int>(trendCount)));
            context_.pacing.Yield(kPauseMillis);
        }
    }
}

// A market without this file counts as ready. The records are zeroed before reading, so what can't
// be read stays empty and ResumeRecords can fill it.
bool TrendFiles::InitVolumes() {
    RealtimeFiles& files = context_.files;
    MarketDay& day = *context_.day;
    const RealtimeLayout& layout = day.layout;
    if (!files.Has(RealtimeFile::kVolume)) return true;
    std::ranges::fill(day.volumes, VolumeRecord{});
    if (!InitFile(
            RealtimeFile::kVolume, "rukvbs",
            {{layout.IndexVolume(layout.indexCount, 0), kNewIndexes}, {layout.VolumeFileSize(), kNewStocks}}))
        return false;
    const int trend = TrendIndex();
    // Each index has a series of its own, so its record of this minute is read singly. The stocks
    // of one minute lie side by side and come in one read.
    for (int i = 0; i < layout.indexCount; ++i)
        files.Read(RealtimeFile::kVolume, layout.IndexVolume(i, trend),
                   common::MutableRecordBytes(day.volumes[i]));
    files.Read(RealtimeFile::kVolume, layout.StockVolume(0, trend),
               common::MutableBytesOf(day.volumes.data() + layout.indexCount,
                                      layout.stockCount * sizeof(VolumeRecord)));
    return true;
}

bool TrendFiles::InitBars(RealtimeFile file, const char* name, const char* table,
                          ZeroedVector<MinuteBar>& bars, Section whole) {
    // The section's end is a byte offset; BarAt turns it into the number of bars. Memory comes
    // before the file, because the read below fills all of it.
    if (!MakeBars(bars, BarAt(whole.end))) {
        WriteLogFormat(kLogError, "Market[%d] init %s error", context_.market, table);
        return false;
    }
    if (!InitFile(file, name, {whole})) return false;
    // After a full init the file holds nothing but zeros, so there is nothing to read back.
    if (!context_.needsFullInit)
        context_.files.Read(file, 0, common::MutableBytesOf(bars.data(), static_cast<size_t>(whole.end)));
    return true;
}

// The periods of category 0 can be longer than those that size the series.
int TrendFiles::StoredTrendIndex() const {
    // With 240 positions a clock at 250 gives 239, so that what comes later still lands in the
    // last position instead of beyond the series.
    return std::min(context_.clock.StoredTrendIndex(), context_.day->layout.trendCount - 1);
}

// Runs ahead of StoredTrendIndex when most securities have closed and the long day still goes on;
// RowTrends relies on that difference.
int TrendFiles::TrendIndex() const {
    return std::min(context_.clock.GetTrendIndex(), context_.day->layout.trendCount - 1);
}

bool TrendFiles::IsLongDay(int position) const {
    return context_.market != kHongKong &&
           context_.day->Snapshot(position).category == common::kLongDayCategory;
}

// Works on the running record, which isn't reset from minute to minute; a price that SetPrice
// turns down therefore leaves the earlier one in place. Volume and amount come from the NowRecord,
// not from the snapshot.
void TrendFiles::TakeTrade(int position) {
    TrendRecord& record = context_.day->trends[position];
    SetPrice(context_.day->Snapshot(position), record);
    record.volume = context_.day->Now(position).volume;
    record.amount = context_.day->Now(position).amount;
}

// After a restart, so that securities without further trades go on in the rows as they stood.
void TrendFiles::ResumeRecords() {
    MarketDay& day = *context_.day;
    for (int i = 0; i < day.layout.Count(); ++i) {
        const L2SnapshotRecord& stock = day.Snapshot(i);
        // Without a last price the record stays zero, which the other methods read as no record.
        if (stock.last == 0) continue;
        TakeTrade(i);
        SetBook(stock, day.trends[i]);
        // Volumes read from the file take precedence; the snapshot only fills the gaps.
        if (!day.volumes.empty() && IsEmpty(day.volumes[i])) day.volumes[i] = MakeVolumes(stock);
    }
}

void TrendFiles::UpdateTrend(int position) {
    MarketDay& day = *context_.day;
    const L2SnapshotRecord& stock = day.Snapshot(position);
    TakeTrade(position);
    TrendRecord& record = day.trends[position];
    // Without a new trade the record keeps the book it had, while the volume record below is
    // renewed at each call.
    if (stock.newTrade) SetBook(stock, record);
    if (!day.volumes.empty()) day.volumes[position] = MakeVolumes(stock);
    day.StoreTrend(position, TrendIndex(), record);
    // After the close the stored position still takes changes, such as the closing call's result.
    // Long-day stocks have moved on to later positions, so their record there is left alone. While
    // both indexes agree, this repeats the same store.
    if (!IsLongDay(position)) day.StoreTrend(position, StoredTrendIndex(), record);
    WriteTrend(position, StoredTrendIndex(), record);
}

bool TrendFiles::HasRecord(int position) const {
    TrendRecord record;
    // A position can exist and still be all zeros, so the price decides.
    return context_.day->CopyTrend(position, StoredTrendIndex(), record) && record.price != 0;
}

// Stocks without a series write nothing here and count as written; they reach the file through
// WriteStockRow. A series holds only the first kSeriesTrendSize bytes of the record, so the order
// of the fields in TrendRecord is part of the file format.
void TrendFiles::WriteTrend(int position, int trend, const TrendRecord& record) {
    const RealtimeLayout& layout = context_.day->layout;
    const int stock = position - layout.indexCount;
    bool isWritten = true;
    if (layout.IsIndex(position))
        isWritten = context_.files.Write(RealtimeFile::kTrend, layout.IndexTrend(position, trend),
                                         common::RecordBytes(record), kIndexTrend);
    else if (layout.HasSeries(stock))
        isWritten = context_.files.Write(RealtimeFile::kTrend, layout.SeriesTrend(stock, trend),
                                         common::RecordBytes(record).first(common::kSeriesTrendSize),
                                         context_.market == kShanghai ? kShanghaiSeries : kShenzhenSeries);
    // Keeps the earliest position: with 57 owed, a refusal at 60 leaves 57, and the retry covers
    // both.
    if (!isWritten) firstOwed_ = std::min(firstOwed_.value_or(trend), trend);
}

// The day still has them.
void TrendFiles::WriteOwedTrends() {
    if (!firstOwed_) return;
    const MarketDay& day = *context_.day;
    const int last = StoredTrendIndex();
    // The mark is taken and emptied first, so that WriteTrend can set it again. A new refusal then
    // stops the inner loop for all remaining positions: starting at 30, a refusal at 32 leaves 32
    // as the mark for the next try. Records that had been written in those minutes are simply
    // written again.
    for (int trend = *std::exchange(firstOwed_, {}); trend <= last; ++trend) {
        for (int position = 0; position < day.layout.Count() && !firstOwed_; ++position) {
            TrendRecord record;
            if (day.CopyTrend(position, trend, record) && record.price != 0)
                WriteTrend(position, trend, record);
        }
    }
}

void TrendFiles::UpdateIndexBar(int position) {
    MarketDay& day = *context_.day;
    if (!day.layout.IsIndex(position) || day.indexBars.empty()) return;
    const int slot = RealtimeLayout::BarOf(StoredTrendIndex());
    MinuteBar& bar = day.indexBars[BarAt(day.layout.IndexBar(position, slot))];
    const uint32_t open = day.Now(position).open;
    const uint32_t last = day.Now(position).last;
    // The opening price can still change during the first bar. What was gathered from another open
    // is dropped, or it would stay in the high and low.
    if (slot == 0 && bar.open != open) bar = {};
    // The first bar starts at the day's open, a later one at the first price seen in it. With open
    // 3000 and last 3010 the first bar gets open 3000, high 3010 and low 3000.
    AddPrice(bar, slot == 0 ? open : last, last);
}

void TrendFiles::UpdateStockMinuteBar(int position, int trendIndex, uint32_t price) {
    MarketDay& day = *context_.day;
    const RealtimeLayout& layout = day.layout;
    // Long-day stocks may use every position, others only those that the clock stores so far, and
    // never more than the series has. The position comes from the trade, not from the clock, so a
    // late trade still reaches its own bar.
    const int count = IsLongDay(position) ? layout.trendCount
                                          : std::min(context_.clock.StoredTrendCount(), layout.trendCount);
    if (layout.IsIndex(position) || trendIndex < 0 || trendIndex >= count || day.stockBars.empty()) return;
    const int slot = RealtimeLayout::BarOf(trendIndex);
    MinuteBar& bar = day.stockBars[BarAt(layout.StockBar(position - layout.indexCount, slot))];
    AddPrice(bar, slot == 0 ? uint32_t{day.Now(position).open} : price, price);
}

void TrendFiles::WriteOwed() {
    WriteOwedRows();
    WriteOwedTrends();
}

void TrendFiles::WriteMinute() {
    // Owed rows go first. After the close the same stored row is written again each minute, and an
    // older copy written afterwards would replace the newer one.
    WriteOwed();
    const MarketDay& day = *context_.day;
    const RealtimeLayout& layout = day.layout;
    const int64_t indexBars = layout.IndexBar(0, RealtimeLayout::BarOf(StoredTrendIndex()));
    WriteRow(RealtimeFile::kIndexBars, indexBars, RowOf(day.indexBars, BarAt(indexBars), layout.indexCount),
             kMinuteBars);
    // Stock bars, stock rows and volumes can be due at two positions, the index bars above only at
    // the stored one.
    for (const int trend : RowTrends()) {
        const int64_t stockBars = layout.StockBar(0, RealtimeLayout::BarOf(trend));
        WriteRow(RealtimeFile::kStockBars, stockBars,
                 RowOf(day.stockBars, BarAt(stockBars), layout.stockCount), kMinuteBars);
        WriteStockRow(trend);
        WriteVbs(trend);
    }
}

bool TrendFiles::WriteRow(RealtimeFile file, int64_t offset, common::Bytes row, int writeKind) {
    if (context_.files.Write(file, offset, row, writeKind)) return true;
    // The bytes are copied, because the row is a view of memory that changes in the next minute.
    // Rows for a file that isn't open, or beyond the limit, are dropped. The result is false even
    // when the row has been kept.
    if (context_.files.IsOpen(file) && owedRows_.size() < kMostOwedRows)
        owedRows_.push_back({file, offset, {row.begin(), row.end()}, writeKind});
    return false;
}

// A file that still refuses one is left alone until the next minute.
void TrendFiles::WriteOwedRows() {
    std::array<bool, kRealtimeFileCount> isRefusing{};
    std::erase_if(owedRows_, [&](const OwedRow& row) {
        bool& refuses = isRefusing[static_cast<size_t>(row.file)];
        // After a file's first refusal the short circuit skips Write for its other rows, while
        // other files go on. Rows that were written leave the list, the rest keep their order.
        refuses = refuses || !context_.files.Write(row.file, row.offset, row.bytes, row.writeKind);
        return !refuses;
    });
}

// Behind the close of most securities the long day goes on, and their last position still changes: the
// closing call's result comes after its minute.
std::vector<int> TrendFiles::RowTrends() const {
    if (TrendIndex() == StoredTrendIndex()) return {TrendIndex()};
    // With the stored position at 239 and the clock's at 250 both rows are due. When they agree,
    // the single entry above prevents a second write of the same row.
    return {StoredTrendIndex(), TrendIndex()};
}

std::vector<RealtimeLayout::Range> TrendFiles::StocksAt(int trend) const {
    const RealtimeLayout& layout = context_.day->layout;
    if (trend == TrendIndex()) return {{0, layout.stockCount}};
    // At the stored position the long-day stocks are left out, or their current values would
    // replace those of that earlier minute. With 100 stocks and the category at 40 to 49 the
    // ranges are {0, 40} and {50, 50}; either can be empty.
    const auto& [first, count] = layout.categories[common::kLongDayCategory];
    return {{0, first}, {first + count, layout.stockCount - first - count}};
}

void TrendFiles::WriteStockRow(int trend) {
    const MarketDay& day = *context_.day;
    std::vector<common::StockTrendRecord> row;
    row.reserve(day.layout.stockCount);
    // The row starts at the first stock, while the trends start with the indexes. Its places
    // therefore match the stock numbers of StocksAt. The values are the current ones, whichever
    // position the row is for.
    for (int i = day.layout.indexCount; i < day.layout.Count(); ++i)
        row.push_back({day.trends[i].price, day.trends[i].bidVolume, day.trends[i].askVolume});
    for (const auto& [first, count] : StocksAt(trend))
        WriteRow(RealtimeFile::kTrend, day.layout.StockTrend(first, trend), RowOf(row, first, count),
                 kStockRow);
}

void TrendFiles::WriteVbs(int trend) {
    // Also covers a market that has no such file.
    if (!context_.files.IsOpen(RealtimeFile::kVolume)) return;
    const MarketDay& day = *context_.day;
    const RealtimeLayout& layout = day.layout;
    // An index's records of successive minutes belong to its own series, so each index needs a
    // write of its own; stocks go out by range.
    for (int i = 0; i < layout.indexCount; ++i)
        if (!WriteRow(RealtimeFile::kVolume, layout.IndexVolume(i, trend), RowOf(day.volumes, i, 1),
                      kVolumes))
            WriteLogFormat(kLogWarning, "[%s]市场写RUKVBS文件指数失败", context_.names.name);
    for (const auto& [first, count] : StocksAt(trend))
        if (!WriteRow(RealtimeFile::kVolume, layout.StockVolume(first, trend),
                      RowOf(day.volumes, layout.indexCount + first, count), kVolumes))
            WriteLogFormat(kLogWarning, "[%s]市场写RUKVBS文件个股失败", context_.names.name);
}

void TrendFiles::BeginMinute(uint16_t minute) {
    // Has to be read before SetMinute, which changes what TrendIndex returns. A clock that stands
    // still or goes back clears nothing, and after a jump only the position reached is cleared,
    // not those passed over.
    const int before = TrendIndex();
    context_.clock.SetMinute(minute);
    if (TrendIndex() > before) ClearMinute(TrendIndex());
}

bool TrendFiles::IsRecordedBehind(uint16_t minute) const {
    // The first bar has the opening call too.
    const int first =
        std::max<int>(common::MinuteToTrendIndex(minute, context_.categories->kinds[0].periods), 1) + 1;
    int recorded = 0;
    for (int trend = first; trend <= TrendIndex(); ++trend) recorded += HasMinute(trend);
    // Strictly more than half: from position 11 to 20 there are ten minutes, so six recorded ones
    // suffice and five don't. If the given minute is the market's own, the comparison is 0 > 0 and
    // the answer is false.
    return recorded * 2 > TrendIndex() + 1 - first;
}

// One bar with a price is enough, of an index or a stock. It looks at memory only, not at the
// files.
bool TrendFiles::HasMinute(int trend) const {
    const MarketDay& day = *context_.day;
    const RealtimeLayout& layout = day.layout;
    const int bar = RealtimeLayout::BarOf(trend);
    return HasBars(day.indexBars, BarAt(layout.IndexBar(0, bar)), layout.indexCount) ||
           HasBars(day.stockBars, BarAt(layout.StockBar(0, bar)), layout.stockCount);
}

// The rows of all stocks are written whole when their minute ends.
void TrendFiles::ClearMinute(int trend) {
    MarketDay& day = *context_.day;
    const RealtimeLayout& layout = day.layout;
    const int bar = RealtimeLayout::BarOf(trend);
    // The first bar has the opening call too.
    if (bar == 0 || !HasMinute(trend)) return;
    const auto clearBars = [&](RealtimeFile file, ZeroedVector<MinuteBar>& bars, int64_t offset, int count) {
        if (bars.empty()) return;
        // Memory and file are zeroed at the same place. If only the file were, AddPrice would go
        // on from the old high and low and WriteMinute would bring them back.
        std::fill_n(bars.begin() + BarAt(offset), count, MinuteBar{});
        WriteZeros(file, offset, count * sizeof(MinuteBar), kClearedBars);
    };
    clearBars(RealtimeFile::kIndexBars, day.indexBars, layout.IndexBar(0, bar), layout.indexCount);
    clearBars(RealtimeFile::kStockBars, day.stockBars, layout.StockBar(0, bar), layout.stockCount);
    for (int i = 0; i < layout.indexCount; ++i)
        WriteZeros(RealtimeFile::kTrend, layout.IndexTrend(i, trend), sizeof(TrendRecord), kClearedIndex);
    const RealtimeLayout::Range series = layout.SeriesStocks();
    // The stocks with a series form one range, but each has its record of this minute in its own
    // series, hence one small write per stock.
    for (int i = 0; i < series.count; ++i)
        WriteZeros(RealtimeFile::kTrend, layout.SeriesTrend(series.first + i, trend),
                   common::kSeriesTrendSize, kClearedStock);
}

void TrendFiles::ClearTrends(int position) {
    const RealtimeLayout& layout = context_.day->layout;
    const size_t count = layout.trendCount;
    ClearBars(position);
    // An index's whole day lies in one run, so a single write clears it, and it has no place in
    // the stock rows.
    if (layout.IsIndex(position))
        return WriteZeros(RealtimeFile::kTrend, layout.IndexTrend(position, 0), count * sizeof(TrendRecord),
                          kClearedIndex);

    const int stock = position - layout.indexCount;
    if (layout.HasSeries(stock))
        WriteZeros(RealtimeFile::kTrend, layout.SeriesTrend(stock, 0), count * common::kSeriesTrendSize,
                   context_.market == kShanghai ? kClearedShanghaiSeries : kClearedShenzhenSeries);
    // In the rows a stock's records lie apart, one in each minute's row. One write across them
    // would wipe its neighbours, so 240 positions take 240 writes.
    for (int trend = 0; trend < layout.trendCount; ++trend)
        WriteZeros(RealtimeFile::kTrend, layout.StockTrend(stock, trend), sizeof(common::StockTrendRecord),
                   kClearedStock);
}

void TrendFiles::ClearBars(int position) {
    MarketDay& day = *context_.day;
    const RealtimeLayout& layout = day.layout;
    const bool isIndex = layout.IsIndex(position);
    ZeroedVector<MinuteBar>& bars = isIndex ? day.indexBars : day.stockBars;
    // Bars are ordered by slot and then by security, so those of one security have to be cleared
    // one by one. Without bars in memory the file isn't touched either.
    for (int slot = 0; slot < layout.BarCount() && !bars.empty(); ++slot) {
        const int64_t offset =
            isIndex ? layout.IndexBar(position, slot) : layout.StockBar(position - layout.indexCount, slot);
        bars[BarAt(offset)] = {};
        WriteZeros(isIndex ? RealtimeFile::kIndexBars : RealtimeFile::kStockBars, offset, sizeof(MinuteBar),
                   kClearedBars);
    }
}

void TrendFiles::WriteZeros(RealtimeFile file, int64_t offset, size_t size, int writeKind) {
    // The vector is value-initialized and so all zeros. The write goes straight to the file and
    // not through WriteRow.
    context_.files.Write(file, offset, std::vector<uint8_t>(size), writeKind);
}

}  // namespace transcoder
