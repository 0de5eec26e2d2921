#include "sample/gateway/step_session.h"

#include <numeric>
#include <utility>

#include "common/text.h"
#include "common/wire/step_messages.h"
#include "platform/clock.h"
#include "sample/gateway/fast_messages.h"
#include "v5source/decode/template_reader.h"

namespace sample {

using common::Bytes;

namespace {

bool HasRightChecksum(std::string_view message) {
    constexpr size_t kTrailerSize = 7;
    const std::string_view summed = message.substr(0, message.size() - kTrailerSize);
    const uint32_t sum = std::accumulate(summed.begin(), summed.end(), 0U);
    return message.ends_with(common::Format("10=%03u\1", sum & UINT8_MAX));
}

// By their tags.
std::map<uint32_t, std::string> FieldsOf(const common::StepMessageView& message) {
    std::map<uint32_t, std::string> fields;
    common::StepFieldReader reader(message.fields);
    while (reader.Next() == common::StepResult::kTaken) fields[reader.GetTag()] = reader.GetValue();
    return fields;
}

}  // namespace

std::optional<GatewaySession::Request> StepSession::Take(Bytes& input) const {
    const std::string_view text = common::TextOf(input);
    common::StepMessageView message;
    const common::StepResult result = common::TakeStepMessage(input, message);
    if (result == common::StepResult::kIncomplete) return {};
    if (result != common::StepResult::kTaken) return Request{};
    if (!HasRightChecksum(text.substr(0, text.size() - input.size()))) return Request{};
    if (message.type == common::kStepHeartbeat) return Request{common::kGatewayHeartbeat};
    std::map<uint32_t, std::string> fields = FieldsOf(message);
    if (message.type != common::kStepLogon || fields[common::kStepUser] != fields[common::kStepSender] ||
        fields[common::kStepSequence] != "1")
        return Request{};
    return Request{common::kGatewayLogon,
                   {fields[common::kStepSender], fields[common::kStepTarget], fields[common::kStepPassword],
                    fields[common::kStepVersion]},
                   static_cast<uint32_t>(common::ParseInt(fields[common::kStepHeartbeatSeconds]))};
}

void StepSession::Tell(Bytes messages, GatewayBytes& output) {
    constexpr size_t kMostInMessage = 20;
    const auto channelOf = [](const FastMessage& message) { return message.values.at(common::kFastChannel); };
    std::vector<FastMessage> snapshots;
    const auto putSnapshots = [&] {
        if (snapshots.empty()) return;
        PutPacked(common::kStepSnapshot, v5::kSnapshotTemplate, std::exchange(snapshots, {}), output);
    };
    for (common::GatewayMessageView message; common::TakeGatewayMessage(messages, message);) {
        switch (message.type) {
            case common::kStockSnapshot:
            case common::kBondSnapshot:
            case common::kIndexSnapshot:
            case common::kVolumeStatistics: {
                FastMessage snapshot = MakeFastSnapshot(message);
                const bool isFull = snapshots.size() == kMostInMessage;
                if (isFull || (!snapshots.empty() && channelOf(snapshot) != channelOf(snapshots.front())))
                    putSnapshots();
                snapshots.push_back(std::move(snapshot));
                break;
            }
            case common::kSecurityStatus:
                putSnapshots();
                PutPacked(common::kStepTradingStatus, v5::kStatusTemplate, {MakeFastTime(message.body)},
                          output);
                break;
            case common::kGatewayAnnouncement:
                putSnapshots();
                PutPacked(common::kStepAnnouncement, v5::kAnnouncementTemplate,
                          {MakeFastAnnouncement(message.body)}, output);
                break;
            default:
                Put(MakeOfSession(message), output);
        }
    }
    putSnapshots();
}

common::StepMessageWriter StepSession::MakeOfSession(const common::GatewayMessageView& message) {
    if (message.type == common::kGatewayLogon) {
        common::StepMessageWriter logon = Begin(common::kStepLogon);
        logon.Put(common::kStepEncryption, "0");
        logon.Put(common::kStepHeartbeatSeconds, GetHeartbeatSeconds());
        logon.Put(common::kStepApplication, "9");
        logon.Put(common::kStepNextSequence, "2");
        return logon;
    }
    if (message.type != common::kGatewayLogout) return Begin(common::kStepHeartbeat);
    const auto refusal = common::ByteReader(message.body).Read<common::GatewayLogout>();
    common::StepMessageWriter logout = Begin(common::kStepLogout);
    logout.Put(common::kStepText, common::BlankFilledText(refusal.text));
    return logout;
}

common::StepMessageWriter StepSession::Begin(std::string_view type) {
    common::StepMessageWriter message(type);
    message.Put(common::kStepSender, access_.target);
    message.Put(common::kStepTarget, access_.sender);
    message.Put(common::kStepSequence, ++sequence_);
    message.PutTime(platform::WallSeconds());
    return message;
}

void StepSession::Put(const common::StepMessageWriter& message, GatewayBytes& output) {
    const std::string text = message.Finish();
    output.insert(output.end(), text.begin(), text.end());
}

void StepSession::PutPacked(std::string_view type, uint32_t templateNumber,
                            const std::vector<FastMessage>& packed, GatewayBytes& output) {
    common::StepMessageWriter message = Begin(type);
    message.Put(common::kStepChannel, std::get<int64_t>(packed.front().values.at(common::kFastChannel)));
    message.PutRawData(encoder_.MakeBlock(templateNumber, packed));
    Put(message, output);
}

}  // namespace sample
