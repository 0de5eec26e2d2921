#include "sample/gateway/fast_messages.h"

namespace sample {

using common::BigEndian;
using common::ByteReader;

namespace {

enum FieldNumber {
    kSourceTime = 42,
    kCode = 48,
    kRawData = 96,
    kPrevClose = 140,
    kHeadline = 148,
    kEntryKind = 269,
    kEntryPrice = 270,
    kEntryVolume = 271,
    kVolume = 387,
    kEntryLevel = 1023,
    kNewsId = 1472,
    kStream = 1500,
    kTradeCount = 8503,
    kAmount = 8504,
    kPhase = 8538,
    kChannel = 10201,
    kFormat = 10209,
};

void PutPositive(FastMessage& message, FieldNumber field, int64_t number) {
    if (number > 0) message.values[field] = number;
}

FastMessage EntryOf(BigEndian<common::GatewayEntryKind> kind, int64_t price, int64_t volume, int level) {
    char code[sizeof(kind)];
    std::ranges::copy(kind.bytes, code);
    FastMessage entry{
        {{kEntryKind, common::BlankFilledText(code)}, {kEntryPrice, price}, {kEntryVolume, volume}}};
    PutPositive(entry, kEntryLevel, level);
    return entry;
}

}  // namespace

FastMessage MakeFastTime(common::Bytes body) {
    return {{{kSourceTime, ByteReader(body).Read<BigEndian<int64_t>>()}}};
}

FastMessage MakeFastAnnouncement(common::Bytes body) {
    ByteReader reader(body);
    const auto head = reader.Read<common::GatewayAnnouncement>();
    return {{{kSourceTime, head.time},
             {kChannel, int64_t{head.channel}},
             {kNewsId, common::BlankFilledText(head.newsId)},
             {kHeadline, common::BlankFilledText(head.headline)},
             {kFormat, common::BlankFilledText(head.format)},
             {kRawData, std::string(common::TextOf(reader.Take(head.textLength)))}}};
}

FastMessage MakeFastSnapshot(const common::GatewayMessageView& message) {
    ByteReader reader(message.body);
    const auto head = reader.Read<common::GatewaySnapshot>();
    FastMessage snapshot{{{kSourceTime, head.time},
                          {kStream, common::BlankFilledText(head.stream)},
                          {kCode, common::BlankFilledText(head.code)},
                          {kPhase, common::BlankFilledText(head.phase)},
                          {kPrevClose, head.prevClose}}};
    PutPositive(snapshot, kTradeCount, head.tradeCount);
    PutPositive(snapshot, kVolume, head.volume);
    PutPositive(snapshot, kAmount, head.amount);

    const uint32_t count = reader.Read<BigEndian<uint32_t>>();
    if (message.type == common::kVolumeStatistics) {
        constexpr int64_t kTenThousandths = 10'000;
        snapshot.values[kPrevClose] = count * kTenThousandths;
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
