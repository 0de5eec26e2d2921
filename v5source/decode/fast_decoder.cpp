#include "v5source/decode/fast_decoder.h"

#include "platform/console.h"
#include "v5source/decode/fast_reader.h"

namespace v5 {

using common::Bytes;

namespace {

// What earlier messages left. Constants and defaults stay.
void Forget(std::vector<FastField>& fields) {
    for (FastField& field : fields) {
        if (field.element) Forget(field.element->fields);
        if (field.operation != FastOperator::kConstant && field.operation != FastOperator::kDefault)
            field.dictionary.Clear();
    }
}

FastTemplate* FindTemplate(TemplateReader& templates, uint32_t id) {
    FastTemplate* const found = templates.Find(id);
    if (!found) platform::Print(common::Format("error template id=%d \n", static_cast<int>(id)));
    return found;
}

bool IsSent(const FastField& field, PresenceMap map) {
    if (field.operation == FastOperator::kConstant) return false;
    return field.presenceBit < 0 || map.Has(field.presenceBit);
}

// Each step gives false for a damaged message.
class BlockDecoder {
public:
    BlockDecoder(FastReader& reader, TemplateReader& templates, FastHandler& handler)
        : reader_(reader), templates_(templates), handler_(handler) {}

    bool DecodeMessage() {
        PresenceMap map;
        if (!reader_.ReadMap(map) || !reader_.ReadNumber(FastType::kUint32, false, value_)) return false;
        const auto id = static_cast<uint32_t>(value_.GetNumber());
        FastTemplate* const known = FindTemplate(templates_, id);
        if (!known) return false;
        handler_.OnBegin(id);
        for (FastField& field : known->fields) {
            // The last message of a block may lack its last fields.
            if (reader_.Left() == 0 && IsSent(field, map)) break;
            if (!DecodeField(field, map)) return false;
        }
        handler_.OnEnd();
        return true;
    }

private:
    bool DecodeField(FastField& field, PresenceMap map) {
        if (field.type == FastType::kSequence) return DecodeSequence(*field.element);
        if (field.type == FastType::kBytes) return DecodeBytes();
        const bool isSent = IsSent(field, map);
        if (isSent && !ReadValue(field)) return false;
        handler_.OnValue(field.id, isSent ? TakeSent(field) : TakeMissing(field, map), field.precision);
        return true;
    }

    bool DecodeSequence(FastTemplate& element) {
        if (!reader_.ReadNumber(FastType::kUint32, true, value_)) return false;
        const int64_t count = value_.GetNumber();
        handler_.OnValue(element.id, value_, 0);
        for (int64_t i = 0; i < count; ++i) {
            // A count that the block can't hold ends here.
            const size_t begin = reader_.Position();
            if (!DecodeElement(element) || reader_.Position() == begin) return false;
        }
        return true;
    }

    bool DecodeElement(FastTemplate& element) {
        PresenceMap map;
        if (element.presenceBits > 0 && !reader_.ReadMap(map)) return false;
        for (FastField& field : element.fields)
            if (!DecodeField(field, map)) return false;
        return true;
    }

    bool DecodeBytes() {
        Bytes content;
        if (!reader_.ReadBytes(content)) return false;
        handler_.OnBytes(content);
        return true;
    }

    bool ReadValue(const FastField& field) {
        if (field.type == FastType::kText)
            return field.isUnicode ? reader_.ReadUnicode(value_) : reader_.ReadText(field.isOptional, value_);
        if (field.type != FastType::kUnknown) return reader_.ReadNumber(field.type, field.isOptional, value_);
        value_.Clear();
        return true;
    }

    // What the value that was read stands for.
    const FastValue& TakeSent(FastField& field) {
        if (field.operation == FastOperator::kDelta) return AddDelta(field);
        const bool isRemembered =
            field.operation == FastOperator::kCopy || field.operation == FastOperator::kIncrement;
        if (isRemembered && !value_.IsAbsent()) field.dictionary = value_;
        return value_;
    }

    const FastValue& AddDelta(FastField& field) {
        FastValue& sum = field.dictionary;
        if (sum.IsAbsent()) return sum = value_;
        if (value_.IsAbsent()) return sum;
        if (field.type == FastType::kText) return value_;
        sum.SetNumber(Narrow(field.type, uint64_t(sum.GetNumber()) + uint64_t(value_.GetNumber())));
        return sum;
    }

    // The value of a field that isn't in the message.
    const FastValue& TakeMissing(FastField& field, PresenceMap map) {
        FastValue& last = field.dictionary;
        if (field.operation == FastOperator::kConstant && field.isOptional && !map.Has(field.presenceBit)) {
            value_.Clear();
            return value_;
        }
        if (field.operation == FastOperator::kIncrement && field.type != FastType::kText && !last.IsAbsent())
            last.SetNumber(Narrow(field.type, uint64_t(last.GetNumber()) + 1));
        return last;
    }

    FastReader& reader_;
    TemplateReader& templates_;
    FastHandler& handler_;
    FastValue value_;
};

}  // namespace

size_t FastDecoder::Decode(Bytes block, uint32_t expectedTemplate, FastHandler& handler) {
    FastTemplate* const expected = FindTemplate(templates_, expectedTemplate);
    if (!expected) return 0;
    Forget(expected->fields);
    FastReader reader(block);
    BlockDecoder decoder(reader, templates_, handler);
    size_t whole = 0;
    while (reader.Left() > 0 && decoder.DecodeMessage()) whole = reader.Position();
    return whole;
}

}  // namespace v5
