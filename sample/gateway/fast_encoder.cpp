/*
 * Packs messages into FAST bytes by templates that the constructor reads from XML. For each
 * message MakeBlock walks the template's fields in their order and gathers the body apart from the
 * presence bits, which are complete only after the body but have to stand in front of it. The
 * fields themselves remember the last value told, from which increments and differences are
 * reckoned. MakeBlock forgets these values first, so that a block can be read without those before
 * it. As encoding changes the templates, threads can't use one encoder at the same time without a
 * lock.
 */
#include "sample/gateway/fast_encoder.h"

#include <stdexcept>

#include "common/text.h"
#include "v5source/parameters/xml_document.h"

namespace sample {
namespace {

constexpr int kBits = 7;
constexpr uint8_t kStop = 1 << kBits;

// The last byte of each number and text has the stop bit.
template <class Number>
void PutSevenBits(Number number, int count, GatewayBytes& out) {
    while (--count >= 0) out.push_back(static_cast<uint8_t>(number >> count * kBits) & (kStop - 1));
    out.back() |= kStop;
}

void PutUnsigned(uint64_t number, GatewayBytes& out) {
    // Counts the groups of seven bits: 300 takes two and goes out as 02 AC in hexadecimal. The
    // bound of 64 keeps the shift defined; the largest numbers take ten bytes.
    int count = 1;
    while (count * kBits < 64 && number >> count * kBits != 0) ++count;
    PutSevenBits(number, count, out);
}

// The highest bit that is sent stands for all above it.
void PutSigned(int64_t number, GatewayBytes& out) {
    // The highest bit sent must equal the sign. So 63 fits into one byte, BF, but 64 needs two, 00
    // C0, as its top bit would read as a minus; -64 fits into one, C0.
    int count = 1;
    while (count * kBits < 64 && number >> (count * kBits - 1) != (number < 0 ? -1 : 0)) ++count;
    PutSevenBits(number, count, out);
}

// For texts of seven-bit characters only, since the eighth bit marks the end. Others go through
// PutBytes, where a length in front tells the end and bytes may have any value.
void PutText(std::string_view text, GatewayBytes& out) {
    out.insert(out.end(), text.begin(), text.end());
    // An empty text needs a byte of its own to carry the stop bit, or the next line would mark the
    // byte before it.
    if (text.empty()) out.push_back(0);
    out.back() |= kStop;
}

void PutBytes(std::string_view bytes, GatewayBytes& out) {
    PutUnsigned(bytes.size(), out);
    out.insert(out.end(), bytes.begin(), bytes.end());
}

void PutPresence(std::vector<bool> presence, GatewayBytes& out) {
    // Rounds up to whole groups of seven with bits that are off: on, off, on becomes 1010000 and,
    // with the stop bit, D0. At least one bit has to be there, as the stop bit would otherwise hit
    // a byte of something else.
    presence.resize((presence.size() + kBits - 1) / kBits * kBits);
    for (size_t i = 0; i < presence.size(); i += kBits) {
        uint8_t byte = 0;
        for (int k = 0; k < kBits; ++k) byte = static_cast<uint8_t>(byte << 1 | presence[i + k]);
        out.push_back(byte);
    }
    out.back() |= kStop;
}

std::vector<FastField> ReadFields(v5::XmlElement& parent) {
    std::vector<FastField> fields;
    while (auto element = parent.NextChild()) {
        // A length stands in front of the bytes that it counts, not as a field of its own.
        if (element->GetName() == "length") continue;
        FastField& field =
            fields.emplace_back(FastField{.type = std::string(element->GetName()),
                                          .number = common::ParseInt(element->GetAttribute("id")),
                                          .isOptional = element->GetAttribute("presence") == "optional",
                                          .isUnicode = element->GetAttribute("charset") == "unicode"});
        if (field.type == "sequence") {
            field.elements = ReadFields(*element);
        } else if (const auto rule = element->NextChild()) {
            // The first child of a field is its operator. Its name decides in PutFields whether
            // the value goes out whole, as a difference, or only when the receiver would expect
            // another.
            field.rule = rule->GetName();
            const std::string initial = rule->GetAttribute("value");
            field.initial = field.type == "string" ? FastValue(initial) : common::ParseInt(initial);
        }
    }
    return fields;
}

// Goes down into sequences too, since their fields remember values of their own.
void Forget(std::vector<FastField>& fields) {
    for (FastField& field : fields) {
        field.previous.reset();
        Forget(field.elements);
    }
}

// What the receiver takes a value for that isn't sent.
std::optional<FastValue> ExpectedOf(const FastField& field) {
    if (field.rule == "default") return field.initial;
    // Without a previous value nothing is expected, so the first value in a block is sent. After 7
    // an increment expects 8, and the other operators expect 7 again.
    if (field.rule != "increment" || !field.previous) return field.previous;
    return std::get<int64_t>(*field.previous) + 1;
}

void PutValue(const FastField& field, const std::optional<FastValue>& value, GatewayBytes& out) {
    if (!value) return out.push_back(kStop);
    if (field.type == "string") {
        const std::string& text = std::get<std::string>(*value);
        return field.isUnicode ? PutBytes(text, out) : PutText(text, out);
    }
    // Of an optional number 0 is the missing one.
    const int64_t number = std::get<int64_t>(*value);
    // Makes room for the missing one: 0 goes out as 1 and 5 as 6, while -3 stays as it is.
    const int64_t told = number + (field.isOptional && number >= 0);
    return field.type.starts_with('u') ? PutUnsigned(told, out) : PutSigned(told, out);
}

void PutFields(std::vector<FastField>& fields, const FastMessage& message, std::vector<bool>& presence,
               GatewayBytes& out);

// Every element gets presence bits of its own, but the remembered values go on from one element to
// the next, and to those of the next message in the block.
void PutElements(std::vector<FastField>& fields, const std::vector<FastMessage>& elements,
                 GatewayBytes& out) {
    // As of an optional number, 0 is that of a sequence that isn't there.
    PutUnsigned(elements.empty() ? 0 : elements.size() + 1, out);
    for (const FastMessage& element : elements) {
        std::vector<bool> presence;
        GatewayBytes body;
        PutFields(fields, element, presence, body);
        // Fields without operators claim no bits, and then the element has no presence map at all.
        if (!presence.empty()) PutPresence(presence, out);
        out.insert(out.end(), body.begin(), body.end());
    }
}

void PutFields(std::vector<FastField>& fields, const FastMessage& message, std::vector<bool>& presence,
               GatewayBytes& out) {
    for (FastField& field : fields) {
        if (field.type == "sequence") {
            // A message has one list of elements, so a template can tell only one sequence at each
            // level.
            PutElements(field.elements, message.elements, out);
            continue;
        }
        std::optional<FastValue> value;
        if (const auto found = message.values.find(field.number); found != message.values.end())
            value = found->second;
        if (field.type == "byteVector") {
            // Byte vectors, like the differences below, have no way to tell a missing value here:
            // the message must contain one.
            PutBytes(std::get<std::string>(*value), out);
        } else if (field.rule == "delta") {
            // The first difference is taken from 0: 1000 and then 1003 go out as 1000 and 3.
            PutSigned(std::get<int64_t>(*value) - std::get<int64_t>(field.previous.value_or(0)), out);
        } else if (field.rule.empty()) {
            PutValue(field, value, out);
        } else if (field.rule != "constant") {
            // The bit is added even when it is off, because the receiver assigns the bits to the
            // fields by their order. A constant gets neither bit nor value.
            presence.push_back(value != ExpectedOf(field));
            if (presence.back()) PutValue(field, value, out);
        }
        if (value) field.previous = value;
    }
}

}  // namespace

FastEncoder::FastEncoder(const std::string& path) {
    v5::XmlDocument document;
    if (!document.LoadFile(path)) throw std::runtime_error(path + ": " + document.GetError());
    v5::XmlElement top = document.GetTop();
    auto templates = top.FindChild("templates");
    while (templates) {
        auto one = templates->NextChild("template");
        if (!one) break;
        // Of two templates with the same number the later one replaces the earlier.
        templates_[common::ParseInt(one->GetAttribute("id"))] = ReadFields(*one);
    }
}

GatewayBytes FastEncoder::MakeBlock(uint32_t number, const std::vector<FastMessage>& messages) {
    // An unknown number throws std::out_of_range.
    std::vector<FastField>& fields = templates_.at(number);
    Forget(fields);
    GatewayBytes block;
    for (const FastMessage& message : messages) {
        // The first bit is that of the template's number.
        std::vector<bool> presence = {true};
        GatewayBytes body;
        PutUnsigned(number, body);
        PutFields(fields, message, presence, body);
        PutPresence(presence, block);
        block.insert(block.end(), body.begin(), body.end());
    }
    return block;
}

}  // namespace sample
