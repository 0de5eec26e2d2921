#include "common/record_ring.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <thread>
#include <vector>

namespace common {
namespace {

using testing::ElementsAre;

constexpr uint32_t kMark = 0x43515545;

class RecordRingTest : public testing::Test {
protected:
    explicit RecordRingTest(const RingLayout& layout = kPlainRing) : ring(layout) {
        EXPECT_EQ(ring.Create(block.data(), ring.HeaderSize() + kMinRingData).value, 0);
    }

    int Write(std::vector<std::string_view> texts) {
        std::vector<Bytes> record;
        for (const std::string_view text : texts) record.push_back(BytesOf(text));
        return ring.Write(record).value;
    }
    int Write(size_t length) { return Write({std::string(length, 'x')}); }

    // Reads into buffers of the given sizes. The parts are the buffers' new content.
    RingResult Read(std::vector<size_t> capacities, bool peek = false) {
        buffers.clear();
        for (const size_t capacity : capacities) buffers.emplace_back(capacity, '?');
        std::vector<MutableBytes> spans;
        for (std::string& buffer : buffers) spans.push_back(MutableBytesOf(buffer.data(), buffer.size()));
        const RingResult result = peek ? ring.Peek(spans) : ring.Read(spans);
        parts.clear();
        for (const MutableBytes span : spans) parts.emplace_back(TextOf(span));
        return result;
    }

    std::vector<uint32_t> block = std::vector<uint32_t>(1024);
    RecordRing ring;
    std::vector<std::string> buffers;
    std::vector<std::string> parts;
};

class CountingRingTest : public RecordRingTest {
protected:
    CountingRingTest() : RecordRingTest(kCountingRing) {}
};

TEST_F(RecordRingTest, StoresPartsBehindTheirTable) {
    EXPECT_EQ(Write({"a", "bc", "def"}), 18);

    EXPECT_THAT(std::span(block).first(4), ElementsAre(kMark, 22, kMinRingData, 0));
    const auto* record = reinterpret_cast<const uint16_t*>(&block[4]);
    EXPECT_THAT(std::span(record, 8), ElementsAre(0x514D, 18, 3, 0x5153, 1, 2, 3, 0));
    EXPECT_EQ(std::string_view(reinterpret_cast<const char*>(record + 8), 6), "abcdef");

    EXPECT_EQ(Read({10, 10, 3}).value, 6);
    EXPECT_THAT(parts, ElementsAre("a", "bc", "def"));
    EXPECT_EQ(buffers[1].substr(0, 4), std::string("bc\0?", 4));
    EXPECT_FALSE(ring.HasData());
}

TEST_F(CountingRingTest, CountsRecords) {
    for (int i = 0; i < 3; ++i) Write(10);
    Read({10}, true);
    EXPECT_EQ(ring.GetCount(), 3);
    Read({10});
    EXPECT_EQ(ring.GetCount(), 2);
    EXPECT_THAT(std::span(block).first(6), ElementsAre(kMark, 42, 3, kMinRingData, 14, 1));
    ring.Clear();
    EXPECT_EQ(ring.GetCount(), 0);
}

TEST_F(RecordRingTest, RefusesWhatDoesNotFit) {
    EXPECT_EQ(Write(2044), -7);
    EXPECT_EQ(Write(70000), -7);
    EXPECT_EQ(Write({"a", ""}), -6);
    EXPECT_EQ(Write({"a", "b", "c", "d", "e"}), -1);
    EXPECT_EQ(Write(2043), 2043);
    EXPECT_EQ(Read({2043}).value, 2043);

    EXPECT_EQ(Write(1000), 1000);
    EXPECT_EQ(Write(1044), -8);
    EXPECT_EQ(Write(1039), 1039);
    EXPECT_EQ(ring.GetUsedPercent().value, 99);
}

TEST_F(RecordRingTest, KeepsARecordThatCannotBeDelivered) {
    Write({"abc", "de"});
    const RingResult result = Read({10});
    EXPECT_EQ(result.value, -4);
    EXPECT_EQ(result.Message(), "读第2个数据缓冲区过小或地址错误");
    EXPECT_EQ(Read({2, 2}).value, -4);
    EXPECT_EQ(Read({3, 2}, true).value, 5);
    EXPECT_EQ(Read({3, 2, 5}).value, 5);
    EXPECT_THAT(parts, ElementsAre("abc", "de", ""));
    EXPECT_EQ(Read({3}).value, 0);
}

TEST_F(RecordRingTest, RecordsWrapAtEveryByte) {
    for (int i = 0; i < 5000; ++i) {
        const std::string first(1 + i % 7, static_cast<char>(i));
        const std::string second(1 + i % 11, static_cast<char>(i + 1));
        ASSERT_GT(i % 2 ? Write({first}) : Write({first, second}), 0);
        ASSERT_GT(Read({20, 20}).value, 0);
        ASSERT_THAT(parts, ElementsAre(first, i % 2 ? "" : second));
    }
}

TEST_F(RecordRingTest, FindsDamage) {
    struct Case {
        size_t offset;  // In 16-bit words from the block's start.
        uint16_t value;
        RingCheck check;
    };
    const Case cases[] = {
        {2, 3, RingCheck::kReadPositions},  // A write position in the middle of the head.
        {3, 1, RingCheck::kReadPositions},  // A write position far beyond the ring.
        {8, 0, RingCheck::kRecordHead},     // No type.
        {9, 0, RingCheck::kRecordHead},     // Lengths of nothing, and of more than is there.
        {9, 18, RingCheck::kRecordHead},    //
        {9, 11, RingCheck::kPartSum},       // A length below that of the table.
        {10, 0, RingCheck::kPartTable},     // Part counts.
        {10, 5, RingCheck::kPartTable},     //
        {11, 0, RingCheck::kPartTable},     // No mark.
        {12, 0xFFFF, RingCheck::kPartSum},  // A part larger than the ring.
    };
    for (const Case& damage : cases) {
        ring.Clear();
        Write({"abc", "de"});
        reinterpret_cast<uint16_t*>(block.data())[damage.offset] = damage.value;
        const RingResult result = Read({0xFFFF, 0xFFFF});
        EXPECT_EQ(result.failed, damage.check) << damage.offset << " " << result.Message();
        EXPECT_EQ(result.value, kRingDamaged);
    }
    ring.Clear();
    block[3] = kMinRingData + 1;
    EXPECT_EQ(Write(1), kRingDamaged);
}

TEST_F(RecordRingTest, OpensWhatAnotherOneFormatted) {
    RecordRing other(kPlainRing);
    const Bytes record[] = {BytesOf("abc")};
    EXPECT_EQ(other.Open(block.data()).value, 0);
    EXPECT_EQ(other.Write(record).value, 3);
    EXPECT_EQ(Read({3}).value, 3);

    ring.Detach();
    EXPECT_EQ(Write(1), kRingClosed);
    EXPECT_EQ(Read({3}).value, kRingClosed);
}

TEST_F(RecordRingTest, RefusesBadBlocks) {
    EXPECT_EQ(ring.Create(nullptr, 4096).value, -1);
    EXPECT_EQ(ring.Create(block.data(), 2063).Message(), "初始化数据长度[2063]不得小于2064");
    EXPECT_EQ(ring.Create(block.data(), 0x80000000).value, -5);

    for (const int word : {1, 3}) {
        ring.Create(block.data(), 2064);
        block[word] = kMinRingData + 1;
        EXPECT_EQ(ring.Open(block.data()).value, kRingDamaged);
    }
    block[0] = 0;
    EXPECT_EQ(ring.Open(block.data()).value, -9);
    EXPECT_FALSE(ring.IsOpen());
}

TEST_F(RecordRingTest, OneThreadWritesWhileAnotherReads) {
    constexpr uint32_t kRecords = 100000;
    std::thread writer([this] {
        for (uint32_t i = 0; i < kRecords;) {
            const Bytes record[] = {RecordBytes(i).first(4), BytesOf("0123456789").first(1 + i % 10)};
            if (ring.Write(record).value > 0)
                ++i;
            else
                std::this_thread::yield();
        }
    });
    uint32_t wrong = 0;
    for (uint32_t i = 0; i < kRecords;) {
        uint32_t number = 0;
        char text[10];
        MutableBytes record[] = {MutableRecordBytes(number), MutableRecordBytes(text)};
        if (ring.Read(record).value > 0) {
            wrong += number != i || TextOf(record[1]) != std::string_view("0123456789").substr(0, 1 + i % 10);
            ++i;
        } else {
            std::this_thread::yield();
        }
    }
    writer.join();
    EXPECT_EQ(wrong, 0);
}

}  // namespace
}  // namespace common
