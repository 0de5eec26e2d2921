#include "transcoder/market/files/tick_file.h"

#include <algorithm>
#include <utility>

#include "common/text.h"
#include "platform/clock.h"
#include "transcoder/base/failure_text.h"
#include "transcoder/base/log.h"

namespace transcoder {

using common::RealtimeLayout;
using common::TickBlockHead;

namespace {

// What failed writes are called by. The ticks of a batch have this number, the head of their block the next
// one, the head of a new block the one after that.
constexpr int kFlushWrite = 36;
constexpr int kInitialWrite = 8;
constexpr int kClearingWrite = 10;
// Offsets of blocks and ticks are signed 32-bit numbers to all who read the file.
constexpr int64_t kLargestFile = int64_t{1} << 31;
// What a disk has whole or not at all.
constexpr int64_t kPageSize = 4096;

bool IsZero(common::Bytes bytes) {
    return std::ranges::all_of(bytes, [](uint8_t byte) { return byte == 0; });
}

}  // namespace

bool TickFile::InitTickData() {
    const bool isNew = context_.needsFullInit;
    const std::string text = common::Format(isNew ? "初始化%d---ruktran.%s" : "回复数据%d---ruktran.%s",
                                            context_.market, context_.names.extension);
    context_.ShowStateText(text);
    WriteLog(kLogSystem, text);
    if (!OpenFile()) return false;

    const RealtimeLayout& layout = context_.day->layout;
    const int64_t length = context_.files.GetLength(RealtimeFile::kTick);
    if (length < 0) return false;
    fileEnd_ = layout.FirstTickBlock(layout.stockCount);
    for (int stock = 0; stock < layout.stockCount; ++stock) {
        if (!context_.pacing.Step(stock)) return false;
        ResumeChain(stock, length);
        const int number = stock + 1;
        if (number % 100 == 0 || number == layout.stockCount)
            context_.ShowStateText(common::Format(isNew ? "Init tick data %d/%d" : "Reload tick data %d/%d",
                                                  number, layout.stockCount));
    }
    return context_.files.SetLength(RealtimeFile::kTick, fileEnd_);
}

bool TickFile::OpenFile() {
    RealtimeFiles& files = context_.files;
    const RealtimeLayout& layout = context_.day->layout;
    if (layout.FirstTickBlock(layout.stockCount) > kLargestFile) {
        WriteLogFormat(kLogError, "Market[%d] has no room for ticks: stocks[%d], ticks per block[%d]",
                       context_.market, layout.stockCount, layout.ticksPerBlock);
        return false;
    }
    if (!context_.needsFullInit)
        return !Failed(files.Open(RealtimeFile::kTick, RealtimeFiles::Missing::kIsFailure));

    const Result result = files.Open(RealtimeFile::kTick, RealtimeFiles::Missing::kIsCreated);
    if (Failed(result))
        WriteLogFormat(kLogError, "Cannot open[%s][%s]", files.PathOf(RealtimeFile::kTick).c_str(),
                       NumberAndWords(result).c_str());
    return !Failed(result) && files.SetLength(RealtimeFile::kTick, 0);
}

// Finds the end of the stock's chain. Where there is none, as in a new file, the chain begins.
void TickFile::ResumeChain(int stock, int64_t fileLength) {
    MarketDay& day = *context_.day;
    const RealtimeLayout& layout = day.layout;
    int64_t offset = layout.FirstTickBlock(stock);
    TickBlockHead head{};
    context_.files.Read(RealtimeFile::kTick, offset, common::MutableRecordBytes(head));
    TickBlockHead sound;
    do {
        const int64_t block = offset;
        const TickBlockHead found = head;
        const int count = std::min<int>(found.count, layout.ReadableTicks(block, fileLength));
        sound.count = static_cast<uint16_t>(CountStored(block, count));
        // Readers must not follow a damaged chain to where other stocks get their blocks.
        sound.next = found.next > 0 && GoToNextBlock(offset, head) ? found.next : TickBlockHead::kNone;
        if (found.count != sound.count || found.next != sound.next)
            context_.files.Write(RealtimeFile::kTick, block, common::RecordBytes(sound), kInitialWrite);
    } while (sound.next != TickBlockHead::kNone);

    fileEnd_ = std::max(fileEnd_, offset + layout.TickBlockSize());
    day.ChangeSnapshot(layout.indexCount + stock, [&](L2SnapshotRecord& record) {
        record.blockOffset = static_cast<int32_t>(offset);
        record.blockTicks = sound.count;
        record.nextBlockOffset = TickBlockHead::kNone;
        // They may lack what another transcoder has written since.
        record.cachedTicks = 0;
    });
}

// When the power fails, the disk can have a block's head and not yet its last ticks. They are zeros then, and
// so is the end of the one in front of them when it lies on two pages.
int TickFile::CountStored(int64_t block, int count) {
    std::vector<common::TickRecord> ticks(count);
    if (!context_.files.Read(RealtimeFile::kTick, block + RealtimeLayout::TickOffset(0),
                             common::MutableArrayBytes(ticks)))
        return count;
    const auto isLost = [](const common::TickRecord& tick) { return IsZero(common::RecordBytes(tick)); };
    const auto stored = static_cast<int>(std::ranges::find_if(ticks, isLost) - ticks.begin());
    const int64_t onLastPage = (block + RealtimeLayout::TickOffset(stored)) % kPageSize;
    if (stored == 0 || onLastPage == 0 || onLastPage >= int64_t{sizeof(common::TickRecord)}) return stored;
    // Whole ones that end in zeros have an amount.
    const common::TickRecord& last = ticks[stored - 1];
    const bool isCut = last.amount < 1 && IsZero(common::RecordBytes(last).last(onLastPage));
    return stored - isCut;
}

// False, with nothing changed, when the chain can't be followed.
bool TickFile::GoToNextBlock(int64_t& offset, TickBlockHead& head) {
    const int64_t next = head.next;
    const bool isPossible = context_.day->layout.MayFollow(offset, next);
    TickBlockHead nextHead;
    const Result result =
        isPossible ? context_.files.ReadAt(RealtimeFile::kTick, next, common::MutableRecordBytes(nextHead))
                   : platform::kBadArgument;
    if (Failed(result)) {
        WriteLogFormat(kLogError, "Market[%d] GetTickRecords Read offset[%d] error[%s]", context_.market,
                       head.next, NumberAndWords(result).c_str());
        return false;
    }
    offset = next;
    head = nextHead;
    return true;
}

bool TickFile::AddTick(int position, const common::TickRecord& tick, int writeKind) {
    if (!IsOpen()) return false;
    MarketDay& day = *context_.day;
    const L2SnapshotRecord& stock = day.Snapshot(position);
    const EngineSettings& settings = context_.host.settings;
    // Behind a failure there are some also without CacheTick.
    if (!settings.CacheTick || stock.cachedTicks == kTickCacheSize) FlushTicks(position);
    if (!settings.CacheTick && stock.cachedTicks == 0 && Append(position, {&tick, 1}, writeKind)) return true;
    // It may have turned out that the market is no longer ours.
    if (!IsOpen()) return false;
    if (stock.cachedTicks == kTickCacheSize) {
        Drop(position, 1);
        return true;
    }
    day.ChangeSnapshot(position, [&](L2SnapshotRecord& record) {
        record.tickCache[record.cachedTicks] = tick;
        ++record.cachedTicks;
    });
    const int due = std::min(settings.TickCacheCount, kTickCacheSize);
    if (settings.CacheTick && static_cast<int>(stock.cachedTicks) >= due) FlushTicks(position);
    return true;
}

void TickFile::FlushTicks(int position) {
    MarketDay& day = *context_.day;
    const L2SnapshotRecord& stock = day.Snapshot(position);
    if (stock.cachedTicks == 0 || !IsOpen()) return;
    const bool isWritten = Append(position, {stock.tickCache, stock.cachedTicks}, kFlushWrite);
    const auto now = static_cast<uint32_t>(platform::WallTime().Time6());
    day.ChangeSnapshot(position, [&](L2SnapshotRecord& record) {
        if (isWritten) record.cachedTicks = 0;
        record.lastFlushTime = now;
    });
}

void TickFile::FlushAllTicks() {
    if (!IsOpen()) return;
    const RealtimeLayout& layout = context_.day->layout;
    // That the market is no longer ours may turn out on the way.
    for (int position = layout.indexCount; position < layout.Count() && IsOpen(); ++position) {
        FlushTicks(position);
        if (const uint32_t count = context_.day->Snapshot(position).cachedTicks; count > 0)
            Drop(position, static_cast<int>(count));
    }
    TellLost();
}

void TickFile::Drop(int position, int count) {
    lost_ += count;
    context_.day->lacksTicks[position] = true;
}

void TickFile::TellLost() {
    if (const int count = std::exchange(lost_, 0))
        WriteLogFormat(kLogError, "[%s]市场写RUKTRAN文件失败,丢弃成交明细[%d]笔", context_.names.name, count);
}

void TickFile::FlushOldTicks(int position) {
    const L2SnapshotRecord& stock = context_.day->Snapshot(position);
    if (stock.cachedTicks == 0) return;
    if (platform::WallTime().SecondOfDay() - common::SecondOfDay(static_cast<int>(stock.lastFlushTime)) >
        context_.host.settings.MaxTickInterval)
        FlushTicks(position);
}

void TickFile::WriteOwed() {
    TellLost();
    const MarketDay& day = *context_.day;
    if (!context_.files.TakeFailure(RealtimeFile::kTick)) return;
    for (int position = day.layout.indexCount; position < day.layout.Count(); ++position) {
        const L2SnapshotRecord& stock = day.Snapshot(position);
        const TickBlockHead head{stock.blockTicks, TickBlockHead::kNone};
        if (!context_.files.Write(RealtimeFile::kTick, stock.blockOffset, common::RecordBytes(head),
                                  kInitialWrite))
            return;
        FlushTicks(position);
    }
}

void TickFile::ClearTicks(int position) {
    MarketDay& day = *context_.day;
    if (day.layout.IsIndex(position) || !IsOpen()) return;
    const int64_t first = day.layout.FirstTickBlock(position - day.layout.indexCount);
    const TickBlockHead empty{0, TickBlockHead::kNone};
    context_.files.Write(RealtimeFile::kTick, first, common::RecordBytes(empty), kClearingWrite);
    day.ChangeSnapshot(position, [first](L2SnapshotRecord& record) {
        record.blockOffset = static_cast<int32_t>(first);
        record.blockTicks = 0;
        record.cachedTicks = 0;
    });
}

// All ticks or none: then the chain is as before.
bool TickFile::Append(int position, Ticks ticks, int writeKind) {
    // A failure has reopened the file, so that the second try may do better.
    return TryAppend(position, ticks, writeKind) || TryAppend(position, ticks, writeKind);
}

bool TickFile::TryAppend(int position, Ticks ticks, int writeKind) {
    MarketDay& day = *context_.day;
    const L2SnapshotRecord& stock = day.Snapshot(position);
    Place place{stock.blockOffset, stock.blockTicks, fileEnd_};
    if (!WriteTicks(place, ticks, writeKind)) return false;

    fileEnd_ = place.fileEnd;
    day.ChangeSnapshot(position, [&](L2SnapshotRecord& record) {
        record.blockOffset = static_cast<int32_t>(place.block);
        record.blockTicks = static_cast<uint16_t>(place.tick);
    });
    return true;
}

// Writes the ticks and moves the place behind them. A block's head comes last, after all that it leads to: so
// readers, and a restart after a failure, always see a whole chain.
bool TickFile::WriteTicks(Place& place, Ticks ticks, int writeKind) {
    RealtimeFiles& files = context_.files;
    const RealtimeLayout& layout = context_.day->layout;
    const auto [block, tick, next] = place;
    const Ticks here = ticks.first(std::min<size_t>(ticks.size(), layout.ticksPerBlock - tick));
    place.tick += static_cast<int>(here.size());
    TickBlockHead head{static_cast<uint16_t>(place.tick), TickBlockHead::kNone};

    if (place.tick == layout.ticksPerBlock) {
        place = {next, 0, next + layout.TickBlockSize()};
        if (place.fileEnd > kLargestFile) return false;
        // Makes room for the whole block. A file server's client would send all that it has for SetLength.
        if (!files.Write(RealtimeFile::kTick, place.fileEnd - 1, common::RecordBytes(uint8_t{0}),
                         writeKind + 2))
            return false;
        if (!WriteTicks(place, ticks.subspan(here.size()), writeKind)) return false;
        head.next = static_cast<int32_t>(next);
    }
    const int headKind = writeKind + (block < fileEnd_ ? 1 : 2);
    return files.Write(RealtimeFile::kTick, block + RealtimeLayout::TickOffset(tick),
                       common::BytesOf(here.data(), here.size_bytes()), writeKind) &&
           files.Write(RealtimeFile::kTick, block, common::RecordBytes(head), headKind);
}

}  // namespace transcoder
