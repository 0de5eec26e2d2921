#include "terminal/core/service/service_link.h"

#include <algorithm>

#include "common/wire/frames.h"

namespace terminal {

using platform::Deadline;
using platform::Failed;
using platform::Result;
using Ending = ServiceReply::Ending;

namespace {

constexpr size_t kChunk = 4096;
// Holds every frame.
constexpr size_t kMostReceived = sizeof(common::ShortFrame) + common::kFrameLengthMask;
// Above all that the terminal ever asks for.
constexpr size_t kLongestReply = 4 << 20;

void Append(std::vector<uint8_t>& data, common::Bytes bytes) {
    data.insert(data.end(), bytes.begin(), bytes.end());
}

// False when it doesn't fit. An empty part is a list without items.
bool AddPart(std::vector<uint8_t>& data, common::Bytes part, const PartForm& form) {
    if (part.empty()) return true;
    if (part.size() < form.echo || (part.size() - form.echo) % form.item != 0) return false;
    Append(data, data.empty() ? part : part.subspan(form.echo));
    return data.size() <= kLongestReply;
}

}  // namespace

bool ServiceLink::Begin(const platform::IpxAddress& address) {
    received_.clear();
    id_ = UINT16_MAX;
    wasEnded_ = false;
    return connection_.Begin(address);
}

bool ServiceLink::IsOpen(int millis) {
    if (connection_.IsOpen() && received_.size() < kMostReceived) {
        const Result result = ReceiveMore(Deadline(millis));
        if (Failed(result) && result != platform::kTimedOut) Close();
    }
    return connection_.IsOpen();
}

ServiceReply ServiceLink::Ask(common::ServiceFunction function, common::Bytes body, const PartForm& form) {
    if (!SendRequest(function, body)) return {Ending::kLost};
    return ReceiveReply(function, Deadline(kReplyMillis), kMostReplyMillis, form);
}

ServiceReply ServiceLink::ReceiveReply(common::ServiceFunction function, const Deadline& end, int mostMillis,
                                       const PartForm& form) {
    const Deadline wholeEnd(mostMillis);
    std::vector<uint8_t> data;
    for (int next = 0;; ++next) {
        if (next > 0 && wholeEnd.HasCome()) return {Ending::kTimedOut};
        const Deadline partEnd(std::min(kReplyMillis, wholeEnd.MillisLeft()));
        Part part;
        const Result result = ReceivePart(function, next == 0 ? end : partEnd, part);
        if (result == platform::kTimedOut) return {Ending::kTimedOut};
        if (Failed(result)) return {Ending::kLost};
        if (part.status < 0) return {Ending::kRefused, part.status};
        if (part.Number() != next || !AddPart(data, part.body, form)) return {Ending::kRefused};
        if (next + 1 == part.Count()) return {Ending::kWhole, 0, std::move(data)};
    }
}

bool ServiceLink::SendRequest(common::ServiceFunction function, common::Bytes body) {
    const common::ServiceRequestHead head{common::kTerminalFamily, function, ++id_};
    const common::ShortFrame frame{.lengthWord = static_cast<uint16_t>(sizeof(head) + body.size())};
    std::vector<uint8_t> request;
    for (const common::Bytes piece : {common::RecordBytes(frame), common::RecordBytes(head), body})
        Append(request, piece);
    return connection_.Send(request);
}

// Whatever else comes doesn't extend the time.
Result ServiceLink::ReceivePart(common::ServiceFunction function, const Deadline& end, Part& part) {
    do {
        std::vector<uint8_t> frame;
        if (const Result result = ReceiveFrame(frame, end); Failed(result)) return result;
        common::ByteReader reader(frame);
        const auto head = reader.Read<common::ServiceReplyHead>();
        const bool isAnswer =
            head.id == id_ && head.family == common::kTerminalFamily && head.function == function;
        if (!reader.Ok() || !isAnswer) continue;
        part = {head.status, {frame.begin() + sizeof(head), frame.end()}};
        if (part.status < 0 || part.Number() < part.Count()) return platform::kSuccess;
    } while (!end.HasCome());
    return platform::kTimedOut;
}

Result ServiceLink::ReceiveFrame(std::vector<uint8_t>& frame, const Deadline& end) {
    for (;;) {
        common::ShortFrame head;
        common::Bytes body;
        const Result size = common::CutShortFrame(received_, head, body);
        if (size > 0) {
            frame.assign(body.begin(), body.end());
            received_.erase(received_.begin(), received_.begin() + size);
        }
        if (size != 0) return size;
        if (const Result more = ReceiveMore(end); Failed(more)) return more;
    }
}

Result ServiceLink::ReceiveMore(const Deadline& end) {
    uint8_t chunk[kChunk];
    const Result received = connection_.Receive(chunk, end);
    if (!Failed(received)) Append(received_, common::Bytes(chunk).first(received));
    wasEnded_ = received == platform::kNotOpen;
    return received;
}

}  // namespace terminal
