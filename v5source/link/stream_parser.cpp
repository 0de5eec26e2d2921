#include "v5source/link/stream_parser.h"

namespace v5 {

using common::BigEndian;
using common::ByteReader;
using common::Bytes;

namespace {

bool IsSnapshot(uint32_t type) {
    return type == common::kStockSnapshot || type == common::kIndexSnapshot ||
           type == common::kVolumeStatistics;
}

// Other streams of the same messages aren't of this market.
bool IsStreamOf(uint32_t type, std::string_view stream) {
    if (type == common::kIndexSnapshot) return stream == "900";
    if (type == common::kVolumeStatistics) return stream == "910";
    return stream == "010" || stream == "020" || stream == "030";
}

Snapshot SnapshotOf(const common::GatewaySnapshot& head) {
    return {.code = std::string_view(head.code, sizeof(common::IndexRecord::code)),
            .phase = {head.phase[0], head.phase[1]},
            .prevClose = head.prevClose,
            .tradeCount = head.tradeCount,
            .volume = head.volume,
            .amount = head.amount,
            .entries = {}};
}

}  // namespace

size_t StreamParser::Reset() {
    const size_t unfinished = rest_.size();
    rest_.clear();
    hasMissedSnapshots_ = false;
    return unfinished;
}

void StreamParser::Feed(Bytes chunk) {
    if (rest_.empty()) {
        TakeMessages(chunk);
        rest_.assign(chunk.begin(), chunk.end());
    } else {
        rest_.insert(rest_.end(), chunk.begin(), chunk.end());
        Bytes input = rest_;
        TakeMessages(input);
        rest_.erase(rest_.begin(), rest_.end() - static_cast<ptrdiff_t>(input.size()));
    }
    store_.FlushPushPools();
}

void StreamParser::TakeMessages(Bytes& input) {
    common::GatewayMessageView message;
    while (common::TakeGatewayMessage(input, message)) Take(message);
}

void StreamParser::Take(const common::GatewayMessageView& message) {
    if (message.type == common::kGatewayAnnouncement) {
        announcements_.PutAnnouncement(message.whole);
        return;
    }
    if (!isLoaded_) {
        hasMissedSnapshots_ |= IsSnapshot(message.type);
        return;
    }
    ByteReader body(message.body);
    if (IsSnapshot(message.type)) {
        TakeSnapshot(message.type, body);
    } else if (message.type == common::kSecurityStatus) {
        store_.OnMarketTime(body.Read<BigEndian<int64_t>>());
    }
}

void StreamParser::TakeSnapshot(uint32_t type, ByteReader& body) {
    const std::shared_ptr<const DayTables> day = store_.GetDay();
    if (type == common::kStockSnapshot && day->hasClosingPrices) return;
    const auto head = body.Read<common::GatewaySnapshot>();
    store_.OnMarketTime(head.time);
    if (!IsStreamOf(type, {head.stream, sizeof(head.stream)})) return;

    Snapshot snapshot = SnapshotOf(head);
    if (type == common::kVolumeStatistics) {
        const uint32_t securities = body.Read<BigEndian<uint32_t>>();
        if (IsWhole(type, body)) TakeVolumeStatistics(snapshot, securities, *day, store_);
    } else if (type == common::kIndexSnapshot) {
        ReadIndexEntries(body);
        snapshot.entries = entries_;
        if (IsWhole(type, body)) TakeIndexSnapshot(snapshot, *day, store_);
    } else {
        ReadStockEntries(body);
        snapshot.entries = entries_;
        if (IsWhole(type, body)) TakeStockSnapshot(snapshot, *day, store_);
    }
}

void StreamParser::ReadStockEntries(ByteReader& body) {
    entries_.clear();
    const uint32_t count = body.Read<BigEndian<uint32_t>>();
    for (uint32_t i = 0; i < count && body.Ok(); ++i) {
        const auto entry = body.Read<common::GatewayStockEntry>();
        body.Take(size_t{entry.queuedOrders} * sizeof(uint64_t));
        entries_.push_back({entry.kind, entry.price, entry.volume, entry.level});
    }
}

void StreamParser::ReadIndexEntries(ByteReader& body) {
    entries_.clear();
    const uint32_t count = body.Read<BigEndian<uint32_t>>();
    for (uint32_t i = 0; i < count && body.Ok(); ++i) {
        const auto entry = body.Read<common::GatewayIndexEntry>();
        entries_.push_back({entry.kind, entry.value});
    }
}

bool StreamParser::IsWhole(uint32_t type, const ByteReader& body) const {
    if (!body.Ok())
        host_.Log(common::kDriverError, kDriverName, "some error in [%d]", static_cast<int>(type));
    else if (body.Left() > 0)
        host_.Log(common::kDriverError, kDriverName, "some len error in [%d]", static_cast<int>(type));
    return body.Ok() && body.Left() == 0;
}

}  // namespace v5
