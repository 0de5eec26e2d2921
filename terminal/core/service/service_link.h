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
        // For two seconds no part of it came.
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
    explicit ServiceLink(platform::Screen& screen) : connection_(screen) {}

    bool Open(const platform::IpxAddress& address, int millis);
    void Close() { connection_.Close(); }
    // Looks whether the service has closed it meanwhile.
    bool IsOpen();

    ServiceReply Ask(common::ServiceFunction function, common::Bytes body, const PartForm& form = {});

private:
    struct Part {
        int Number() const { return status % common::kStatusOfParts; }
        int Count() const { return status / common::kStatusOfParts; }

        int32_t status = 0;
        std::vector<uint8_t> body;
    };

    bool SendRequest(common::ServiceFunction function, common::Bytes body);
    platform::Result ReceivePart(common::ServiceFunction function, Part& part);
    platform::Result ReceiveFrame(std::vector<uint8_t>& frame, const platform::Deadline& end);
    platform::Result ReceiveMore(const platform::Deadline& end);

    KSpxConn connection_;
    // Of the last request.
    uint16_t id_ = 0;
    std::vector<uint8_t> received_;
};

}  // namespace terminal
