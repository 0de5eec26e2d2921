#include "sample/gateway/step_session.h"

#include <numeric>
#include <utility>

#include "common/text.h"
#include "platform/clock.h"
#include "sample/gateway/fast_messages.h"

namespace sample {

using common::Bytes;
using common::Format;

namespace {

// Ends each field. Where fields stand as a text here, it is a bar.
constexpr char kEnd = '\1';
// "10=" with three digits and the end.
constexpr size_t kTrailerSize = 7;

std::string FieldsFrom(std::string text) {
    std::ranges::replace(text, '|', kEnd);
    return text;
}
const std::string kStart = FieldsFrom("8=FIXT.1.1|9=");

int ChecksumOf(std::string_view text) { return std::accumulate(text.begin(), text.end(), 0) & UINT8_MAX; }

// By their numbers; those of texts only.
std::map<int, std::string> FieldsOf(std::string_view text) {
    std::map<int, std::string> fields;
    for (size_t end; (end = text.find(kEnd)) != text.npos; text.remove_prefix(end + 1)) {
        const std::string_view field = text.substr(0, end);
        fields[common::ParseInt(field)] = field.substr(std::min(field.find('=') + 1, end));
    }
    return fields;
}

}  // namespace

std::optional<GatewaySession::Request> StepSession::Take(Bytes& input) const {
    const std::string_view text = common::TextOf(input);
    const size_t headEnd = text.find(kEnd, kStart.size());
    if (headEnd == text.npos) return {};
    if (!text.starts_with(kStart)) return Request{};
    const size_t end = headEnd + 1 + common::ParseInt(text.substr(kStart.size())) + kTrailerSize;
    if (text.size() < end) return {};
    input = input.subspan(end);

    std::map<int, std::string> fields = FieldsOf(text.substr(0, end));
    if (fields[10] != Format("%03d", ChecksumOf(text.substr(0, end - kTrailerSize)))) return Request{};
    if (fields[35] == "0") return Request{common::kGatewayHeartbeat};
    if (fields[35] != "A" || fields[49] != fields[553]) return Request{};
    return Request{common::kGatewayLogon, {fields[49], fields[56], fields[554], fields[1408]}};
}

void StepSession::Tell(Bytes messages, GatewayBytes& output) {
    constexpr size_t kMostInMessage = 20;
    std::vector<FastMessage> snapshots;
    const auto putSnapshots = [&] {
        if (!snapshots.empty()) PutPacked('W', 4101, std::exchange(snapshots, {}), output);
    };
    for (common::GatewayMessageView message; common::TakeGatewayMessage(messages, message);) {
        if (message.type == common::kStockSnapshot || message.type == common::kIndexSnapshot ||
            message.type == common::kVolumeStatistics) {
            snapshots.push_back(MakeFastSnapshot(message));
            if (snapshots.size() == kMostInMessage) putSnapshots();
            continue;
        }
        putSnapshots();
        if (message.type == common::kSecurityStatus)
            PutPacked('f', 4001, {MakeFastTime(message.body)}, output);
        else if (message.type == common::kGatewayAnnouncement)
            PutPacked('B', 4002, {MakeFastAnnouncement(message.body)}, output);
        else if (message.type == common::kGatewayLogon)
            Put('A', FieldsFrom("98=0|108=10|1137=9|"), output);
        else
            Put('0', "", output);
    }
    putSnapshots();
}

void StepSession::PutPacked(char type, int templateNumber, const std::vector<FastMessage>& messages,
                            GatewayBytes& output) {
    const GatewayBytes block = encoder_.MakeBlock(templateNumber, messages);
    const std::string head = FieldsFrom(Format("95=%zu|96=", block.size()));
    Put(type, head + std::string(common::TextOf(block)) + kEnd, output);
}

void StepSession::Put(char type, const std::string& fields, GatewayBytes& output) {
    const common::CalendarTime now = platform::WallTime();
    const std::string head =
        Format("35=%c|49=%s|56=%s|34=%d|52=%d-%02d:%02d:%02d.000|", type, access_.target.c_str(),
               access_.sender.c_str(), ++sequence_, now.Date8(), now.hour, now.minute, now.second);
    const std::string body = FieldsFrom(head) + fields;
    std::string message = kStart + std::to_string(body.size()) + kEnd + body;
    message += FieldsFrom(Format("10=%03d|", ChecksumOf(message)));
    output.insert(output.end(), message.begin(), message.end());
}

}  // namespace sample
