#include "common/wire/gateway_messages.h"

#include <numeric>

namespace common {
namespace {

uint32_t ChecksumOf(Bytes bytes) { return std::accumulate(bytes.begin(), bytes.end(), 0U) & UINT8_MAX; }

}  // namespace

BinaryMessageWriter::BinaryMessageWriter(uint32_t type) {
    GatewayHead head{};
    head.type = type;
    Put(head);
}

const std::vector<uint8_t>& BinaryMessageWriter::Finish() {
    const BigEndian length(static_cast<uint32_t>(message_.size() - sizeof(GatewayHead)));
    std::ranges::copy(RecordBytes(length), message_.begin() + offsetof(GatewayHead, length));
    Put(GatewayChecksum(ChecksumOf(message_)));
    return message_;
}

bool TakeGatewayMessage(Bytes& input, GatewayMessageView& message) {
    constexpr size_t kAround = sizeof(GatewayHead) + sizeof(GatewayChecksum);
    while (input.size() >= kAround) {
        ByteReader reader(input);
        const auto head = reader.Read<GatewayHead>();
        if (head.type > kMostGatewayType || head.length > kMostGatewayMessage - kAround) {
            input = input.subspan(1);
            continue;
        }
        const Bytes body = reader.Take(head.length);
        const GatewayChecksum checksum = reader.Read<GatewayChecksum>();
        if (!reader.Ok()) return false;
        message = {head.type, body, input.first(reader.Position())};
        input = input.subspan(reader.Position());
        if (checksum == ChecksumOf(message.whole.first(sizeof(head) + body.size()))) return true;
    }
    return false;
}

}  // namespace common
