// Sends the made day of Hong Kong to the transcoder, as the feed of that market would: names, quotes, trades
// and the brokers' queues, in datagrams to the port that its settings name. Failures are thrown, but for
// datagrams that nobody hears.
#pragma once

#include "common/wire/lan_record.h"
#include "platform/sockets.h"
#include "sample/day/hk_day.h"

namespace sample {

class HkFeedSender {
public:
    // In the data root that is the working folder, for a day YYYYMMDD.
    explicit HkFeedSender(int date);
    ~HkFeedSender();
    HkFeedSender(const HkFeedSender&) = delete;
    HkFeedSender& operator=(const HkFeedSender&) = delete;

    // Goes on to this second of the day, and sends what there is to tell.
    void Follow(int second);

private:
    void AddNames();
    void AddQuotes();
    void AddTrades();
    void AddBrokers();
    template <class Body>
    void Add(uint8_t type, const Body& body);
    void Send();

    HkDay day_;
    const platform::SocketHandle socket_;
    const platform::SocketAddress transcoder_;
    // The step of the latest datagrams.
    int step_ = -1;
    std::vector<common::LanBroadcastRecord> records_;
};

}  // namespace sample
