#include "common/record_ring.h"

#include <algorithm>
#include <numeric>

#include "common/text.h"

namespace common {

namespace {

constexpr uint32_t kMark = 0x43515545;
constexpr uint16_t kOnePart = 0x5144;
constexpr uint16_t kSeveralParts = 0x514D;
constexpr uint16_t kPartMark = 0x5153;
constexpr size_t kMaxParts = 4;
constexpr uint32_t kMaxLength = 0xFFE0;

struct RecordHead {
    uint16_t type;
    uint16_t length;
};
static_assert(sizeof(RecordHead) == 4);

struct Check {
    RingCheck check;
    int32_t code;
    const char* message;
};

constexpr Check kChecks[] = {
    {RingCheck::kNone, 0, ""},
    {RingCheck::kNullBlock, -1, "初始化指针为NULL"},
    {RingCheck::kBlockTooSmall, -4, "初始化数据长度[%ld]不得小于%ld"},
    {RingCheck::kBlockTooLarge, -5, "初始化数据长度[%ld]不得大于%ld"},
    {RingCheck::kNoMemory, -1, "分配内存长度[%ld]错误%ld"},
    {RingCheck::kNoMark, -9, "输入的数据指针不是队列，或还没初始化"},
    {RingCheck::kBlockPositions, kRingDamaged, "队列混乱错误"},
    {RingCheck::kNotInitialised, -1, "队列已经关闭或初始化,不能操作"},
    {RingCheck::kClosed, kRingClosed, "队列已经关闭或没有打开不能操作"},
    {RingCheck::kReadArgument, -1, "输入的参数错误"},
    {RingCheck::kReadClosed, kRingClosed, "队列已经关闭或没有打开不能操作"},
    {RingCheck::kReadPositions, kRingDamaged, "队列混乱可读长度过小,或位置错误"},
    {RingCheck::kRecordHead, kRingDamaged, "队列混乱读入数据头错误"},
    {RingCheck::kPartTable, kRingDamaged, "队列混乱读入多数据头错误"},
    {RingCheck::kPartSum, kRingDamaged, "读取数据%ld与写队列数据%ld不符"},
    {RingCheck::kReadBuffer, -4, "读第%ld个数据缓冲区过小或地址错误"},
    {RingCheck::kWriteArgument, -1, "输入的参数错误"},
    {RingCheck::kWriteClosed, kRingClosed, "队列已经关闭或没有打开不能操作"},
    {RingCheck::kWritePart, -6, "第%ld个写入长度%ld不能小于%ld或地址为空"},
    {RingCheck::kRecordTooLarge, -7, "写入长度%ld不能大于等于%ld或%ld"},
    {RingCheck::kWritePositions, kRingDamaged, "队列混乱错误"},
    {RingCheck::kNoRoom, kRingNoRoom, "没有足够的空间"},
};

const Check& CheckOf(RingCheck check) { return *std::ranges::find(kChecks, check, &Check::check); }

}  // namespace

struct RecordRing::PartTable {
    uint16_t count;
    uint16_t mark;
    uint16_t lengths[kMaxParts];
};

RingResult RingResult::Failure(RingCheck check, std::array<int64_t, 3> numbers) {
    return {CheckOf(check).code, check, numbers};
}

std::string RingResult::Message() const {
    return Format(CheckOf(failed).message, numbers[0], numbers[1], numbers[2]);
}

RingResult RecordRing::Create(uint32_t* block, size_t blockSize) {
    Detach();
    if (!block) return RingResult::Failure(RingCheck::kNullBlock);
    const auto size = static_cast<int64_t>(blockSize);
    const uint32_t smallest = HeaderSize() + kMinRingData;
    if (size < smallest) return RingResult::Failure(RingCheck::kBlockTooSmall, {size, smallest});
    if (size > kMaxRingBlock) return RingResult::Failure(RingCheck::kBlockTooLarge, {size, kMaxRingBlock});
    std::fill_n(block, layout_.headerWords, 0);
    block[0] = kMark;
    block[layout_.size] = static_cast<uint32_t>(size) - HeaderSize();
    return Open(block);
}

RingResult RecordRing::Open(uint32_t* block) {
    Detach();
    if (!block || block[0] != kMark) return RingResult::Failure(RingCheck::kNoMark);
    const uint32_t size = block[layout_.size];
    if (size < kMinRingData || size > kMaxRingBlock || size < block[layout_.read] ||
        size < block[layout_.write])
        return RingResult::Failure(RingCheck::kBlockPositions);
    block_ = block;
    data_ = reinterpret_cast<uint8_t*>(block + layout_.headerWords);
    size_ = size;
    return {};
}

RingResult RecordRing::GetTotalSize() const {
    if (!IsOpen()) return RingResult::Failure(RingCheck::kNotInitialised);
    return {static_cast<int32_t>(GetBlockSize())};
}

RingResult RecordRing::Write(std::span<const Bytes> parts) {
    if (parts.empty() || parts.size() > kMaxParts) return RingResult::Failure(RingCheck::kWriteArgument);
    if (!IsOpen()) return RingResult::Failure(RingCheck::kWriteClosed);

    static_assert(sizeof(PartTable) == 12);
    PartTable table{static_cast<uint16_t>(parts.size()), kPartMark, {}};
    const bool several = parts.size() > 1;
    size_t length = several ? sizeof(table) : 0;
    for (size_t i = 0; i < parts.size(); ++i) {
        const auto size = static_cast<int64_t>(parts[i].size());
        if (size == 0 || !parts[i].data())
            return RingResult::Failure(RingCheck::kWritePart, {static_cast<int64_t>(i) + 1, size, 1});
        table.lengths[i] = static_cast<uint16_t>(size);
        length += size;
    }
    const uint32_t limit = size_ - sizeof(RecordHead);
    if (length >= std::min(kMaxLength, limit))
        return RingResult::Failure(RingCheck::kRecordTooLarge,
                                   {static_cast<int64_t>(length), kMaxLength, limit});

    const uint32_t read = Load(layout_.read);
    const uint32_t write = Load(layout_.write);
    if (read > size_ || write > size_) return RingResult::Failure(RingCheck::kWritePositions);
    const uint32_t room = write < read ? read - write : size_ + read - write;
    if (sizeof(RecordHead) + length >= room) return RingResult::Failure(RingCheck::kNoRoom);

    const RecordHead head{several ? kSeveralParts : kOnePart, static_cast<uint16_t>(length)};
    uint32_t position = write;
    CopyIn(position, RecordBytes(head));
    if (several) CopyIn(position, RecordBytes(table));
    for (const Bytes part : parts) CopyIn(position, part);
    CountOne(layout_.writtenCount);
    Store(layout_.write, position);
    return {head.length};
}

RingResult RecordRing::Read(std::span<MutableBytes> buffers) {
    uint32_t position = 0;
    const RingResult result = CopyRecord(buffers, position);
    if (result.value <= 0) return result;
    CountOne(layout_.readCount);
    Store(layout_.read, position);
    return result;
}

RingResult RecordRing::Peek(std::span<MutableBytes> buffers) const {
    uint32_t position = 0;
    return CopyRecord(buffers, position);
}

RingResult RecordRing::FindRecord(PartTable& table, uint32_t& position) const {
    const uint32_t read = Load(layout_.read);
    const uint32_t write = Load(layout_.write);
    if (read == write) return {};
    const uint32_t held = write > read ? write - read : size_ + write - read;
    if (read > size_ || write > size_ || held < sizeof(RecordHead))
        return RingResult::Failure(RingCheck::kReadPositions);

    RecordHead head;
    position = read;
    CopyOut(position, MutableRecordBytes(head));
    if ((head.type != kOnePart && head.type != kSeveralParts) || head.length == 0 ||
        head.length > kMaxLength || head.length > held - sizeof(head))
        return RingResult::Failure(RingCheck::kRecordHead);
    if (head.type == kOnePart) {
        table = {1, kPartMark, {head.length}};
        return {head.length};
    }

    CopyOut(position, MutableRecordBytes(table));
    if (table.mark != kPartMark || table.count == 0 || table.count > kMaxParts)
        return RingResult::Failure(RingCheck::kPartTable);
    const int length = head.length - static_cast<int>(sizeof(table));
    const int sum = std::accumulate(table.lengths, table.lengths + table.count, 0);
    if (sum != length || sum == 0) return RingResult::Failure(RingCheck::kPartSum, {sum, length});
    return {length};
}

RingResult RecordRing::CopyRecord(std::span<MutableBytes> buffers, uint32_t& position) const {
    if (buffers.empty() || buffers.size() > kMaxParts || buffers[0].empty() || !buffers[0].data())
        return RingResult::Failure(RingCheck::kReadArgument);
    if (!IsOpen()) return RingResult::Failure(RingCheck::kReadClosed);

    PartTable table;
    const RingResult found = FindRecord(table, position);
    if (found.value <= 0) return found;
    for (int i = 0; i < table.count; ++i)
        if (i >= std::ssize(buffers) || !buffers[i].data() || buffers[i].size() < table.lengths[i])
            return RingResult::Failure(RingCheck::kReadBuffer, {i + 1});

    for (int i = 0; i < table.count; ++i) {
        const uint16_t length = table.lengths[i];
        if (length < buffers[i].size()) buffers[i][length] = 0;
        buffers[i] = buffers[i].first(length);
        CopyOut(position, buffers[i]);
    }
    std::ranges::fill(buffers.subspan(table.count), MutableBytes());
    return found;
}

RingResult RecordRing::Clear() {
    if (!IsOpen()) return RingResult::Failure(RingCheck::kClosed);
    for (const int word : {layout_.write, layout_.read, layout_.writtenCount, layout_.readCount})
        if (word != 0) Store(word, 0);
    return {};
}

RingResult RecordRing::GetUsedPercent() const {
    if (!IsOpen()) return RingResult::Failure(RingCheck::kClosed);
    const uint64_t used = (uint64_t{Load(layout_.write)} + size_ - Load(layout_.read)) % size_;
    return {static_cast<int32_t>(used * 100 / size_)};
}

uint32_t RecordRing::GetCount() const {
    if (!HasData()) return 0;
    // In this order the difference is never negative while records come and go.
    const uint32_t taken = Load(layout_.readCount);
    return Load(layout_.writtenCount) - taken;
}

void RecordRing::CopyIn(uint32_t& position, Bytes bytes) {
    const size_t direct = std::min<size_t>(bytes.size(), size_ - position);
    std::memcpy(data_ + position, bytes.data(), direct);
    std::memcpy(data_, bytes.data() + direct, bytes.size() - direct);
    Advance(position, bytes.size());
}

void RecordRing::CopyOut(uint32_t& position, MutableBytes bytes) const {
    const size_t direct = std::min<size_t>(bytes.size(), size_ - position);
    std::memcpy(bytes.data(), data_ + position, direct);
    std::memcpy(bytes.data() + direct, data_, bytes.size() - direct);
    Advance(position, bytes.size());
}

void RecordRing::Advance(uint32_t& position, size_t length) const {
    position += length;
    if (position >= size_) position -= size_;
}

}  // namespace common
