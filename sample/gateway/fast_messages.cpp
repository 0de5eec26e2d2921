/*
 * Takes the bodies of binary gateway messages apart and files their values under the field numbers
 * of FAST, ready for FastEncoder. A ByteReader goes through each body from front to back, so the
 * reads have to follow the order on the wire. Entries of a snapshot become the elements of its
 * message, and the queued orders of an entry become the elements of that entry.
 */
#include "sample/gateway/fast_messages.h"

#include "common/wire/step_messages.h"

namespace sample {

using common::BigEndian;
using common::ByteReader;

namespace {

FastMessage EntryOf(BigEndian<common::GatewayEntryKind> kind, int64_t value) {
    char code[sizeof(kind)];
    // The kind is text kept in the bytes of a number. They are copied as they came, since the
    // number's value in the machine's byte order could turn the letters around.
    std::ranges::copy(kind.bytes, code);
    return {{{common::kFastEntryKind, common::BlankFilledText(code)}, {common::kFastEntryValue, value}}};
}

FastMessage TakeStockEntry(ByteReader& reader) {
    const auto record = reader.Read<common::GatewayStockEntry>();
    FastMessage entry = EntryOf(record.kind, record.price);
    // A volume of 0 is left out, so the receiver is told that there is none rather than a zero.
    if (record.volume != 0) entry.values[common::kFastEntryVolume] = int64_t{record.volume};
    // Level 0 ends the entry without orders. This relies on no queued volumes following such a
    // record, or the next entry would be read from the wrong place.
    if (record.level == 0) return entry;
    entry.values[common::kFastEntryLevel] = int64_t{record.level};
    entry.values[common::kFastOrders] = static_cast<int64_t>(record.orders);
    // The count of volumes that follow is queuedOrders; the record's orders is a separate number
    // that is only passed on.
    for (uint32_t i = 0; i < record.queuedOrders; ++i)
        entry.elements.push_back({{{common::kFastOrderVolume, int64_t{reader.Read<BigEndian<int64_t>>()}}}});
    return entry;
}

}  // namespace

// The exchange tells the time with the state of a security.
FastMessage MakeFastTime(common::Bytes body) {
    return {{{common::kFastTime, ByteReader(body).Read<BigEndian<int64_t>>()},
             {common::kFastChannel, int64_t{1}},
             {common::kFastCode, "000001"},
             {common::kFastCodeSource, "102"}}};
}

// The text stands behind the fixed head, and its length is in the head, so the head has to be read
// first.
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
                          {common::kFastChannel, int64_t{head.channel}},
                          {common::kFastStream, common::BlankFilledText(head.stream)},
                          {common::kFastCode, common::BlankFilledText(head.code)},
                          {common::kFastCodeSource, common::BlankFilledText(head.codeSource)},
                          {common::kFastPhase, common::BlankFilledText(head.phase)},
                          {common::kFastPrevClose, head.prevClose},
                          {common::kFastTradeCount, head.tradeCount},
                          {common::kFastVolume, head.volume},
                          {common::kFastAmount, head.amount}}};

    const uint32_t count = reader.Read<BigEndian<uint32_t>>();
    // Here the count is itself what the message tells, and no entries are read after it.
    if (message.type == common::kVolumeStatistics) {
        snapshot.values[common::kFastMemberCount] = int64_t{count};
        return snapshot;
    }
    for (uint32_t i = 0; i < count; ++i) {
        // Entries of an index have another layout. Reading one as the other would shift the reader
        // for all entries behind it.
        if (message.type == common::kIndexSnapshot) {
            const auto entry = reader.Read<common::GatewayIndexEntry>();
            snapshot.elements.push_back(EntryOf(entry.kind, entry.value));
        } else {
            snapshot.elements.push_back(TakeStockEntry(reader));
        }
    }
    return snapshot;
}

}  // namespace sample
