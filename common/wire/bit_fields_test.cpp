#include "common/wire/bit_fields.h"

#include <gtest/gtest.h>

#include <array>

#include "common/text.h"

namespace common {
namespace {

// One field of any kind.
template <class Value, const FieldCoding& kCoding>
struct OneField {
    Value value;
    template <class Coder>
    void Code(Coder& coder) {
        coder.Code(kCoding, value);
    }
};
struct OneAmount {
    float value;
    template <class Coder>
    void Code(Coder& coder) {
        coder.CodeAmount(value);
    }
};
struct OneDate {
    uint32_t value;
    template <class Coder>
    void Code(Coder& coder) {
        coder.CodeDate(value);
    }
};
struct OneTime {
    uint32_t value;
    template <class Coder>
    void Code(Coder& coder) {
        coder.CodeTime(value);
    }
};

constexpr size_t kFieldRoom = 64;

// The bits that the value takes, and what comes back of it in either form.
template <class Record>
std::string Travel(decltype(Record::value) value) {
    std::string told;
    for (const bool isPlain : {false, true}) {
        FieldWriter writer(kFieldRoom, isPlain);
        EXPECT_TRUE(writer.Write(Record{value}));
        const Bytes block = writer.GetBlock();
        Record read{};
        EXPECT_TRUE(FieldReader(block).Read(read));
        if (!isPlain) told = std::to_string(block.size() * 8 - 8 - block[0]) + ':';
        told += Format(" %.0f", static_cast<double>(read.value));
    }
    return told;
}

TEST(BitFields, TakeAsManyBitsAsTheirValueNeeds) {
    using Byte3 = OneField<uint8_t, kByte3Field>;
    using Byte4 = OneField<uint8_t, kByte4Field>;
    using Index = OneField<uint16_t, kIndexField>;
    using Price = OneField<uint32_t, kPriceField>;
    using SignedDelta = OneField<int32_t, kSignedDeltaField>;
    using Delta = OneField<uint32_t, kDeltaField>;
    using Volume = OneField<double, kVolumeField>;
    using SmallVolume = OneField<double, kSmallVolumeField>;
    using Count = OneField<uint32_t, kCountField>;
    using Step = OneField<uint32_t, kStepField>;
    const std::array<std::pair<std::string, std::string>, 42> cases = {{
        {Travel<Byte3>(7), "4: 7 7"},
        {Travel<Byte3>(8), "9: 8 8"},
        {Travel<Byte4>(15), "5: 15 15"},
        {Travel<Byte4>(16), "9: 16 16"},
        {Travel<Index>(511), "10: 511 511"},
        {Travel<Index>(512), "13: 512 512"},
        {Travel<Index>(65535), "18: 65535 65535"},
        {Travel<Price>(1023), "12: 1023 1023"},
        {Travel<Price>(1024), "16: 1024 1024"},
        {Travel<Price>(4194304), "34: 4194304 4194304"},
        {Travel<Price>(UINT32_MAX), "34: 4294967295 4294967295"},
        {Travel<Delta>(7), "5: 7 7"},
        {Travel<Delta>(255), "10: 255 255"},
        {Travel<Delta>(65536), "34: 65536 65536"},
        {Travel<SignedDelta>(0), "6: 0 0"},
        {Travel<SignedDelta>(-5), "6: -5 -5"},
        {Travel<SignedDelta>(INT32_MIN), "35: -2147483648 -2147483648"},
        {Travel<Volume>(2.5), "12: 3 2"},
        {Travel<Volume>(-7), "12: 0 -7"},
        {Travel<Volume>(67108863), "30: 67108863 67108863"},
        {Travel<Volume>(1073741824), "44: 1073741824 1073741824"},
        {Travel<Volume>(1099511627775), "44: 1099511627775 1099511627775"},
        {Travel<Volume>(NAN), "12: 0 nan"},
        {Travel<SmallVolume>(63), "8: 63 63"},
        {Travel<SmallVolume>(262143), "20: 262143 262143"},
        {Travel<SmallVolume>(262144), "42: 262144 262144"},
        {Travel<Count>(3), "4: 3 3"},
        {Travel<Count>(32), "12: 32 32"},
        {Travel<Count>(1024), "34: 1024 1024"},
        {Travel<Step>(1), "2: 1 1"},
        {Travel<Step>(256), "20: 256 256"},
        {Travel<OneAmount>(127.9F), "9: 127 128"},
        {Travel<OneAmount>(150), "12: 100 150"},
        {Travel<OneAmount>(13107200), "34: 13107200 13107200"},
        {Travel<OneAmount>(-1), "9: 0 -1"},
        {Travel<OneDate>(0), "2: 0 0"},
        {Travel<OneDate>(20240229), "20: 20240229 20240229"},
        {Travel<OneDate>(20001231), "16: 20001231 20001231"},
        {Travel<OneDate>(19991231), "16: 19991231 19991231"},
        {Travel<OneTime>(120000), "16: 120000 120000"},
        {Travel<OneTime>(93000), "16: 93000 93000"},
        {Travel<OneTime>(235959), "18: 235959 235959"},
    }};
    for (const auto& [told, expected] : cases) EXPECT_EQ(told, expected);
}

struct TwoFields {
    uint32_t price;
    uint16_t index;
    template <class Coder>
    void Code(Coder& coder) {
        coder.Code(kPriceField, price);
        coder.Code(kIndexField, index);
    }
};

TEST(BitFields, EndWithTheLastWholeRecord) {
    using Flag = OneField<uint8_t, kFlagField>;
    using Byte = OneField<uint8_t, kByte3Field>;
    const auto countOf = [](std::vector<uint8_t> block, auto record) {
        FieldReader reader(block);
        int count = 0;
        while (reader.Read(record)) ++count;
        return count;
    };
    EXPECT_EQ(countOf({}, Flag{}), 0);
    EXPECT_EQ(countOf({0}, Flag{}), 0);
    EXPECT_EQ(countOf({7, 0x80}, Flag{}), 1);
    EXPECT_EQ(countOf({7, 0x80}, Byte{}), 0);
    EXPECT_EQ(countOf({8, 0x80, 0x80}, Flag{}), 0);
    EXPECT_EQ(countOf({kPlainBlock, 1, 2, 3}, Byte{}), 3);
    EXPECT_EQ(countOf({kPlainBlock, 1, 2, 3}, OneField<uint16_t, kIndexField>{}), 1);
    EXPECT_EQ(countOf({kPlainBlock, 1, 2}, TwoFields{}), 0);
    EXPECT_EQ(countOf({kPlainBlock, 1, 2, 3, 4, 5}, TwoFields{}), 0);
    // The last day that a date can tell.
    EXPECT_EQ(countOf({4, 0x7F, 0xFF, 0xFF, 0xFF, 0xF0}, OneDate{}), 1);
}

TEST(BitFields, LeaveOutWhatDoesNotFit) {
    for (const bool isPlain : {false, true}) {
        FieldWriter writer(6, isPlain);
        int written = 0;
        while (writer.Write(OneField<uint32_t, kPriceField>{1000})) ++written;
        EXPECT_EQ(written, isPlain ? 1 : 3);
        FieldReader reader(writer.GetBlock());
        OneField<uint32_t, kPriceField> record{};
        for (int i = 0; i < written; ++i) EXPECT_TRUE(reader.Read(record) && record.value == 1000);
        EXPECT_FALSE(reader.Read(record));
    }
}

}  // namespace
}  // namespace common
