/*
 * Turns a simulated Hong Kong trading day into scrambled LAN records and sends them by datagram to
 * a port on the local machine. Follow drives it: it plays the day forward, then the Add methods
 * read the listing, quotes and deals and queue records in records_. Add sends a datagram whenever
 * that buffer fills, and Follow sends the rest. step_ has to be updated before the brokers' queues
 * are built, since they are chosen by it.
 */
#include "sample/play/hk_feed_sender.h"

#include <algorithm>
#include <utility>

#include "common/datatree/now_record.h"
#include "common/volume.h"
#include "common/wire/hong_kong_records.h"
#include "common/wire/lan_scrambler.h"
#include "common/wire/lan_status.h"
#include "sample/data_root/data_root.h"
#include "sample/data_root/info_services/hk_brokers.h"
#include "sample/day/failure.h"
#include "transcoder/base/ini_file.h"

namespace sample {
namespace {

// Names come once in so many steps: a minute.
constexpr int kStepsBetweenNames = 20;
constexpr size_t kRecordsOfDatagram = 10;

// Read once, at construction, so a port changed in the settings later is only seen by a new
// sender.
platform::SocketAddress TranscoderAddress() {
    const std::string settings = kTranscoderFolder + std::string(transcoder::kSettingsFile);
    const int port = transcoder::ReadIntegerSetting(settings, "HK", "Port", 0);
    return {platform::ParseAddress("127.0.0.1"), static_cast<uint16_t>(port)};
}

// Level 0 goes to the separate best field and levels 1 to 4 move down to others[0] to others[3].
// Volumes are told in lots, not in units.
template <class Best, class Others>
void TellLevels(const std::array<Level, 5>& levels, Best& best, Others& others) {
    best.price = levels[0].price;
    best.volume = static_cast<uint32_t>(levels[0].volume / kHkLot);
    for (size_t i = 1; i < levels.size(); ++i) {
        others[i - 1].price = levels[i].price;
        others[i - 1].volume = static_cast<uint32_t>(levels[i].volume / kHkLot);
    }
}

common::NowRecord RecordOf(const HkSecurity& security, const Quote& quote) {
    common::NowRecord now{};
    now.prevClose = security.prevClose;
    now.open = quote.open;
    now.high = quote.high;
    now.low = quote.low;
    now.last = quote.last;
    // Those of an index are in hundreds.
    const double unit = security.IsIndex() ? 100 : 1;
    now.volume = common::PackVolume(static_cast<double>(quote.volume) / unit);
    now.amount = static_cast<float>(quote.amount / unit);
    // An index has no order book here, so its level fields stay as initialised.
    if (security.IsIndex()) return now;
    TellLevels(quote.bids, now.stock.bestBid, now.stock.bids);
    TellLevels(quote.asks, now.stock.bestAsk, now.stock.asks);
    return now;
}

}  // namespace

HkFeedSender::HkFeedSender(int date)
    : day_(MakeHkListing(), date),
      socket_(platform::CreateSocket(platform::SocketKind::kDatagram)),
      transcoder_(TranscoderAddress()) {
    Require(socket_, "Hong Kong's feed");
}

// Runs only if the constructor finished, so the handle closed here has passed Require.
HkFeedSender::~HkFeedSender() { platform::CloseSocket(socket_); }

void HkFeedSender::Follow(int second) {
    const int step = second / kStepSeconds;
    // step_ moves on before anything is sent, so a step that throws halfway is not tried again.
    const int last = std::exchange(step_, step);
    if (last == step) return;
    day_.PlayUntil(second);
    // Compares blocks of 20 steps: going from 19 to 20, or straight from 19 to 45, sends the names
    // once.
    if (last / kStepsBetweenNames != step / kStepsBetweenNames) AddNames();
    // All of them: what gets lost comes again.
    AddQuotes();
    AddTrades();
    AddBrokers();
    // Sends what Add left below a full datagram: of 23 records, two tens have gone already and 3
    // go here.
    Send();
}

void HkFeedSender::AddNames() {
    for (const HkSecurity& security : day_.GetListing()) {
        common::LanControl control{};
        control.notice = common::kLanNewName;
        control.newName.kind = common::KindByte(kHongKong, security.category);
        common::SetText(control.newName.code, security.code);
        common::SetText(control.newName.name, security.name);
        Add(common::kLanControl, control);
    }
}

void HkFeedSender::AddQuotes() {
    for (size_t i = 0; i < day_.GetListing().size(); ++i) {
        const HkSecurity& security = day_.GetListing()[i];
        const common::NowRecord now = RecordOf(security, day_.GetQuotes()[i]);
        common::LanQuote quote{};
        common::SetText(quote.code, security.code);
        // The wire figures are the record's own bytes from prevClose on, so the field order of
        // NowRecord from there must match what the receiver expects.
        const auto figures = common::RecordBytes(now).subspan(offsetof(common::NowRecord, prevClose));
        std::ranges::copy(figures.first(sizeof(quote.figures)), quote.figures);
        Add(common::KindByte(kHongKong, security.category), quote);
    }
}

void HkFeedSender::AddTrades() {
    common::HkTickPacket packet{};
    const auto flush = [&] {
        // The exchange also resets the count, so the next deal starts again at trades[0].
        if (packet.count > 0) Add(common::kHkFeedTicks, std::exchange(packet, {}));
    };
    for (const HkDeal& deal : day_.TakeDeals()) {
        common::HkTrade& trade = packet.trades[packet.count++];
        common::SetText(trade.code, day_.GetListing()[deal.security].code);
        trade.time = static_cast<int16_t>(common::MinutesToHhmm(deal.second / 60));
        trade.volume = deal.volume;
        trade.price = deal.price;
        trade.type = ' ';
        // Must flush as soon as the packet is full, or the next deal would be written past the end
        // of trades.
        if (packet.count == packet.kMaximum) flush();
    }
    flush();
}

// One share's in each step, both sides.
void HkFeedSender::AddBrokers() {
    // Walks the listing in a circle: with 30 securities, step 65 takes entry 5. A step that lands
    // on something other than a share sends no queue.
    const HkSecurity& security = day_.GetListing()[step_ % day_.GetListing().size()];
    if (!security.IsShare()) return;
    for (const uint8_t side : {0, 1}) {
        common::HkBrokerQueue queue{};
        common::SetText(queue.code, security.code);
        queue.side = side;
        const auto cells = MakeBrokerCells(step_ + side);
        // Cells start at element 1; element 0 keeps its initial value.
        std::ranges::copy(common::ArrayBytes(cells), queue.queue + 1);
        Add(common::kHkFeedBrokerQueue, queue);
    }
}

template <class Body>
void HkFeedSender::Add(uint8_t type, const Body& body) {
    common::LanBroadcastRecord& record = records_.emplace_back();
    record.type = type;
    record.SetBody(body);
    // Scrambles in place, so the type and body must be complete by now.
    common::ScrambleHkFeedRecord(record);
    // Send empties records_, which leaves the record reference dangling; nothing may use it after
    // this.
    if (records_.size() == kRecordsOfDatagram) Send();
}

void HkFeedSender::Send() {
    platform::SendTo(socket_, common::ArrayBytes(records_), transcoder_);
    records_.clear();
}

}  // namespace sample
