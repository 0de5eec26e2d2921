// One link to the data service and its framing. One request at a time: its reply is read to the end before
// the next one goes out, and frames that belong to no present request are passed over.
#pragma once

#include <vector>

#include "common/wire/data_service.h"
#include "terminal/core/service/spx_conn.h"

namespace terminal {

// What each part of a reply consists of: an echo of the request, and whole items.
struct PartForm {
    size_t echo = 0;
    size_t item = 1;
};

struct ServiceReply {
    enum class Ending {
        kWhole,
        // The service gave an error, or parts that don't make a reply.
        kRefused,
        // For two seconds no part of it came, or it wasn't whole in time.
        kTimedOut,
        // The link is of no more use.
        kLost,
    };

    Ending ending = Ending::kLost;
    // The service's error.
    int32_t error = 0;
    // All parts in a row; the echo of the first one stands in front.
    std::vector<uint8_t> data{};
};

class ServiceLink {
public:
    static constexpr int kReplyMillis = 2000;
    // For all parts of a long reply.
    static constexpr int kMostReplyMillis = 10'000;

    explicit ServiceLink(platform::Screen& screen) : connection_(screen) {}

    // Begins a link, in place of an earlier one. What is sent before AwaitService succeeds is lost.
    bool Begin(const platform::IpxAddress& address);
    // kTimedOut while the service hasn't answered yet, or another failure.
    platform::Result AwaitService(const platform::Deadline& end) { return connection_.AwaitPeer(end); }
    void Close() { connection_.Close(); }
    // Looks for so long whether the service closes it.
    bool IsOpen(int millis = 0);
    // Whether the service has closed the last link, which neither broke nor was closed here.
    bool WasEnded() const { return wasEnded_; }

    ServiceReply Ask(common::ServiceFunction function, common::Bytes body, const PartForm& form = {});
    // The two halves of Ask, for who has no time to wait: the end is that of the reply's first part. The
    // whole takes so long at most.
    bool SendRequest(common::ServiceFunction function, common::Bytes body);
    ServiceReply ReceiveReply(common::ServiceFunction function, const platform::Deadline& end,
                              int mostMillis = kReplyMillis, const PartForm& form = {});

private:
    struct Part {
        int Number() const { return status % common::kStatusOfParts; }
        int Count() const { return status / common::kStatusOfParts; }

        int32_t status = 0;
        std::vector<uint8_t> body;
    };

    platform::Result ReceivePart(common::ServiceFunction function, const platform::Deadline& end, Part& part);
    platform::Result ReceiveFrame(std::vector<uint8_t>& frame, const platform::Deadline& end);
    platform::Result ReceiveMore(const platform::Deadline& end);

    KSpxConn connection_;
    // Of the last request.
    uint16_t id_ = 0;
    std::vector<uint8_t> received_;
    bool wasEnded_ = false;
};

}  // namespace terminal
