#include "common/wire/bit_fields.h"

#include <bit>

namespace common {
namespace {

constexpr int kMostSpareBits = 7;

// PutBits leaves the last bytes of its buffer alone.
constexpr size_t kBufferTail = 16;

// Amounts above the first class travel in hundreds, in the last one as they are.
constexpr float kAmountStep = 100;

constexpr uint64_t kNoDate = 0b00, kSinceEpoch = 0b01, kBeforeEpoch = 0b10;
constexpr uint32_t kEpochYear = 2000, kYearDays = 372, kMonthDays = 31;

constexpr uint32_t kNoon = 120000;
constexpr int kNoonHour = 12, kHourSeconds = 3600, kMinuteSeconds = 60;

// The three numbers in YYYYMMDD or HHMMSS.
struct Digits {
    explicit Digits(uint32_t value)
        : high(static_cast<int>(value / 10000)),
          middle(static_cast<int>(value / 100 % 100)),
          low(static_cast<int>(value % 100)) {}

    int high;
    int middle;
    int low;
};

int Within(int value, int least, int most) { return value < least || value > most ? least : value; }

}  // namespace

FieldReader::FieldReader(Bytes block) : block_(block) {
    if (block.size() < 2) return;
    isPlain_ = block[0] == kPlainBlock;
    isWhole_ = isPlain_ || block[0] <= kMostSpareBits;
    bitCount_ = block.size() * 8 - (isPlain_ ? 0 : block[0]);
}

const FieldCoding::Class& FieldReader::TakeClass(const FieldCoding& coding) {
    uint64_t prefix = 0;
    int bits = 0;
    for (int i = 0; i < coding.count - 1; ++i) {
        const FieldCoding::Class& each = coding.classes[i];
        for (; bits < each.prefixBits; ++bits) prefix = prefix << 1 | TakeBits(1);
        if (prefix == each.prefix) return each;
    }
    return coding.classes[coding.count - 1];
}

void FieldReader::CodeAmount(float& value) {
    if (isPlain_) return TakePlain(value);
    const FieldCoding::Class& fieldClass = TakeClass(kAmountField);
    const auto number = static_cast<uint32_t>(TakeBits(fieldClass.valueBits));
    if (&fieldClass == &kAmountField.classes[3])
        value = std::bit_cast<float>(number);
    else
        value = static_cast<float>(number) * (&fieldClass == kAmountField.classes ? 1 : kAmountStep);
}

void FieldReader::CodeDate(uint32_t& value) {
    if (isPlain_) return TakePlain(value);
    const uint64_t side = TakeBits(2);
    value = 0;
    if (side == kNoDate) return;
    const auto days = static_cast<uint32_t>(TakeBits(TakeClass(kDateField).valueBits));
    const uint32_t years = days / kYearDays;
    value = (side == kSinceEpoch ? kEpochYear + years : kEpochYear - years) * 10000 +
            (days % kYearDays / kMonthDays + 1) * 100 + days % kMonthDays + 1;
}

void FieldReader::CodeTime(uint32_t& value) {
    if (isPlain_) return TakePlain(value);
    const bool isBeforeNoon = TakeBits(1) != 0;
    const int seconds = static_cast<int>(TakeBits(TakeClass(kTimeField).valueBits));
    const int hours = seconds / kHourSeconds;
    value = (isBeforeNoon ? kNoonHour - hours : kNoonHour + hours) * 10000 +
            seconds % kHourSeconds / kMinuteSeconds * 100 + seconds % kMinuteSeconds;
}

void FieldReader::CodeBytes(char (&value)[8]) {
    if (isPlain_) return TakePlain(value);
    for (char& each : value) each = static_cast<char>(TakeBits(8));
}

FieldWriter::FieldWriter(size_t room, bool isPlain)
    : room_(room), isPlain_(isPlain), block_(room + kBufferTail) {
    if (isPlain) block_[0] = kPlainBlock;
}

Bytes FieldWriter::GetBlock() {
    const size_t size = (position_ + 7) / 8;
    if (!isPlain_) block_[0] = static_cast<uint8_t>(size * 8 - position_);
    return Bytes(block_).first(size);
}

void FieldWriter::CodeAmount(float value) {
    if (isPlain_) return PutPlain(value);
    if (!(value > 0)) value = 0;
    const auto& classes = kAmountField.classes;
    const float hundreds = value / kAmountStep;
    if (value < 1 << classes[0].valueBits)
        PutClass(classes[0], static_cast<uint64_t>(value));
    else if (hundreds < 1 << classes[1].valueBits)
        PutClass(classes[1], static_cast<uint64_t>(hundreds));
    else if (hundreds < 1 << classes[2].valueBits)
        PutClass(classes[2], static_cast<uint64_t>(hundreds));
    else
        PutClass(classes[3], std::bit_cast<uint32_t>(value));
}

void FieldWriter::CodeDate(uint32_t value) {
    if (isPlain_) return PutPlain(value);
    if (value == 0) return PutBits(kNoDate, 2);
    const Digits date(value);
    const auto year = static_cast<uint32_t>(date.high);
    const bool isSince = year >= kEpochYear;
    PutBits(isSince ? kSinceEpoch : kBeforeEpoch, 2);
    PutNumber(kDateField, (isSince ? year - kEpochYear : kEpochYear - year) * kYearDays +
                              (Within(date.middle, 1, 12) - 1) * kMonthDays + Within(date.low, 1, 31) - 1);
}

void FieldWriter::CodeTime(uint32_t value) {
    if (isPlain_) return PutPlain(value);
    const Digits time(value);
    const bool isBeforeNoon = value < kNoon;
    const int hour = Within(time.high, 0, 23);
    PutBits(isBeforeNoon, 1);
    PutNumber(kTimeField, (isBeforeNoon ? kNoonHour - hour : hour - kNoonHour) * kHourSeconds +
                              Within(time.middle, 0, 59) * kMinuteSeconds + Within(time.low, 0, 59));
}

void FieldWriter::CodeBytes(const char (&value)[8]) {
    if (isPlain_) return PutPlain(value);
    for (const char each : value) PutBits(static_cast<uint8_t>(each), 8);
}

void FieldWriter::PutBits(uint64_t bits, uint16_t count) {
    if (count > 0) PutBits64(block_.data(), block_.size(), position_, bits, count);
    position_ += count;
}

void FieldWriter::PutClass(const FieldCoding::Class& fieldClass, uint64_t number) {
    PutBits(fieldClass.prefix, fieldClass.prefixBits);
    PutBits(number & ((uint64_t{1} << fieldClass.valueBits) - 1), fieldClass.valueBits);
}

void FieldWriter::PutNumber(const FieldCoding& coding, uint64_t number) {
    int i = 0;
    while (i < coding.count - 1 && number >> coding.classes[i].valueBits != 0) ++i;
    PutClass(coding.classes[i], number);
}

// What was written behind it must be zero again.
void FieldWriter::CutBack(size_t position) {
    position_ = position;
    const size_t used = position / 8;
    if (used < block_.size()) block_[used] &= static_cast<uint8_t>(~(UINT8_MAX >> position % 8));
    std::fill(block_.begin() + static_cast<ptrdiff_t>(std::min(used + 1, block_.size())), block_.end(), 0);
}

}  // namespace common
