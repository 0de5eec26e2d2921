#include "sample/gateway/fast_messages.h"

#include "common/wire/step_messages.h"

namespace sample {

using common::BigEndian;
using common::ByteReader;

namespace {

void PutPositive(FastMessage& message, common::FastTag field, int64_t number) {
    if (number > 0) message.values[field] = number;
}

FastMessage EntryOf(BigEndian<common::GatewayEntryKind> kind, int64_t price, int64_t volume, int level) {
    char code[sizeof(kind)];
    std::ranges::copy(kind.bytes, code);
    FastMessage entry{{{common::kFastEntryKind, common::BlankFilledText(code)},
                       {common::kFastEntryValue, price},
                       {common::kFastEntryVolume, volume}}};
    PutPositive(entry, common::kFastEntryLevel, level);
    return entry;
}

}  // namespace

FastMessage MakeFastTime(common::Bytes body) {
    return {{{common::kFastTime, ByteReader(body).Read<BigEndian<int64_t>>()}}};
}

FastMessage MakeFastAnnouncement(common::Bytes body) {
    ByteReader reader(body);
    const auto head = reader.Read<common::GatewayAnnouncement>();
    return {{{common::kFastTime, head.time},
             {common::kFastChannel, int64_t{head.channel}},
             {common::kFastNewsId, common::BlankFilledText(head.newsId)},
             {common::kFastHeadline, common::BlankFilledText(head.headline)},
             {common::kFastFormat, common::BlankFilledText(head.format)},
             {common::kFastText, std::string(common::TextOf(reader.Take(head.textLength)))}}};
}

FastMessage MakeFastSnapshot(const common::GatewayMessageView& message) {
    ByteReader reader(message.body);
    const auto head = reader.Read<common::GatewaySnapshot>();
    FastMessage snapshot{{{common::kFastTime, head.time},
                          {common::kFastStream, common::BlankFilledText(head.stream)},
                          {common::kFastCode, common::BlankFilledText(head.code)},
                          {common::kFastPhase, common::BlankFilledText(head.phase)},
                          {common::kFastPrevClose, head.prevClose}}};
    PutPositive(snapshot, common::kFastTradeCount, head.tradeCount);
    PutPositive(snapshot, common::kFastVolume, head.volume);
    PutPositive(snapshot, common::kFastAmount, head.amount);

    const uint32_t count = reader.Read<BigEndian<uint32_t>>();
    if (message.type == common::kVolumeStatistics) {
        constexpr int64_t kTenThousandths = 10'000;
        snapshot.values[common::kFastPrevClose] = count * kTenThousandths;
        return snapshot;
    }
    for (uint32_t i = 0; i < count; ++i) {
        if (message.type == common::kIndexSnapshot) {
            const auto entry = reader.Read<common::GatewayIndexEntry>();
            snapshot.elements.push_back(EntryOf(entry.kind, entry.value, 0, 0));
        } else {
            const auto entry = reader.Read<common::GatewayStockEntry>();
            reader.Take(entry.queuedOrders * sizeof(int64_t));
            snapshot.elements.push_back(EntryOf(entry.kind, entry.price, entry.volume, entry.level));
        }
    }
    return snapshot;
}

}  // namespace sample
