#include "common/wire/step_messages.h"

#include <charconv>
#include <numeric>
#include <optional>

#include "common/calendar.h"
#include "common/text.h"

namespace common {
namespace {

// "10=", three digits and the end mark.
constexpr size_t kTrailerSize = 7;

std::optional<uint32_t> NumberOf(std::string_view text) {
    uint32_t number = 0;
    const char* const end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, number);
    return error == std::errc() && stop == end ? std::optional(number) : std::nullopt;
}

std::string FieldOf(StepTag tag, std::string_view value) {
    return std::to_string(tag).append("=").append(value) += kStepEndMark;
}

bool IsOfHead(uint32_t tag) {
    constexpr uint32_t kTags[] = {34,  35,  43,  49,  50,  52,  56,  57,    90,    91,   95,
                                  96,  97,  115, 116, 122, 128, 129, 142,   143,   144,  145,
                                  347, 369, 370, 627, 628, 629, 630, 10072, 10142, 10201};
    return std::ranges::binary_search(kTags, tag);
}

// Whatever doesn't fit between the head and the trailer has a wrong length.
StepResult ReadFields(StepMessageView& message) {
    StepFieldReader reader(message.fields);
    while (!reader.GetLeft().empty()) {
        const std::string_view left = reader.GetLeft();
        const StepResult result = reader.Next();
        if (result == StepResult::kIncomplete) return StepResult::kBadLength;
        if (result != StepResult::kTaken) return result;
        if (!IsOfHead(reader.GetTag())) {
            message.ownFields = left;
            break;
        }
        if (reader.GetTag() == kStepType) message.type = reader.GetValue();
        if (reader.GetTag() == kStepRawData) message.rawData = BytesOf(reader.GetValue());
    }
    return StepResult::kTaken;
}

}  // namespace

void StepMessageWriter::Put(StepTag tag, std::string_view value) { body_ += FieldOf(tag, value); }

void StepMessageWriter::PutTime(int64_t seconds) {
    const int date = DateOfDayNumber(static_cast<int32_t>(seconds / kDaySeconds)).Date8();
    const int second = static_cast<int>(seconds % kDaySeconds);
    Put(kStepTime, Format("%d-%02d:%02d:%02d.000", date, second / 3600, second / 60 % 60, second % 60));
}

void StepMessageWriter::PutRawData(Bytes data) {
    Put(kStepRawLength, data.size());
    Put(kStepRawData, TextOf(data));
}

std::string StepMessageWriter::Finish() const {
    const std::string message =
        FieldOf(kStepBegin, "FIXT.1.1") + FieldOf(kStepBodyLength, std::to_string(body_.size())) + body_;
    const Bytes bytes = BytesOf(message);
    const uint32_t sum = std::accumulate(bytes.begin(), bytes.end(), 0U);
    return message + FieldOf(kStepChecksum, Format("%03u", sum & UINT8_MAX));
}

StepResult StepFieldReader::Next() {
    constexpr size_t kMostTag = 254;
    constexpr size_t kMostValue = 8190;
    const size_t equals = left_.substr(0, kMostTag).find('=');
    if (equals == left_.npos) return left_.size() < kMostTag ? StepResult::kIncomplete : StepResult::kDamaged;
    tag_ = NumberOf(left_.substr(0, equals)).value_or(0);
    const std::string_view text = left_.substr(equals + 1);
    size_t end = rawLength_;
    if (tag_ == kStepRawData) {
        if (end >= text.size() || text[end] != kStepEndMark) return StepResult::kBadLength;
    } else {
        end = text.substr(0, kMostValue).find(kStepEndMark);
        if (end == text.npos)
            return text.size() < kMostValue ? StepResult::kIncomplete : StepResult::kDamaged;
    }
    value_ = text.substr(0, end);
    left_ = text.substr(end + 1);
    if (tag_ != kStepRawLength) return StepResult::kTaken;
    const std::optional<uint32_t> length = NumberOf(value_);
    rawLength_ = length.value_or(0);
    return length ? StepResult::kTaken : StepResult::kBadLength;
}

StepResult TakeStepMessage(Bytes& input, StepMessageView& message) {
    constexpr size_t kLeastSize = 6;
    const std::string_view text = TextOf(input);
    if (text.size() < kLeastSize) return StepResult::kIncomplete;
    if (text[0] != '8' && text[1] != '=') return StepResult::kDamaged;

    StepFieldReader head(text);
    for (const uint32_t tag : {kStepBegin, kStepBodyLength}) {
        if (const StepResult result = head.Next(); result != StepResult::kTaken) return result;
        if (head.GetTag() != tag) return StepResult::kBadHead;
    }
    const size_t headSize = text.size() - head.GetLeft().size();
    const std::optional<uint32_t> length = NumberOf(head.GetValue());
    if (!length || headSize + *length + kTrailerSize > kMostStepMessage) return StepResult::kBadLength;
    if (head.GetLeft().size() < *length + kTrailerSize) return StepResult::kIncomplete;

    StepFieldReader trailer(head.GetLeft().substr(*length, kTrailerSize));
    if (trailer.Next() != StepResult::kTaken || trailer.GetTag() != kStepChecksum)
        return StepResult::kBadHead;
    StepMessageView taken{
        .type = {}, .rawData = {}, .fields = head.GetLeft().substr(0, *length), .ownFields = {}};
    const StepResult result = ReadFields(taken);
    if (result != StepResult::kTaken) return result;
    message = taken;
    input = input.subspan(headSize + *length + kTrailerSize);
    return result;
}

}  // namespace common
