// Reads the messages of the gateway's binary protocol.
#pragma once

#include "v5source/announcements/announcement_io.h"
#include "v5source/link/gateway_parser.h"
#include "v5source/link/snapshots.h"

namespace v5 {

class StreamParser final : public GatewayParser {
public:
    StreamParser(const driverdata::DriverHost& host, MProcessIO& store, MAnnouncementIO& announcements)
        : GatewayParser(store), host_(host), announcements_(announcements) {}

private:
    void TakeMessages(common::Bytes& input) override;
    void Take(const common::GatewayMessageView& message);
    void TakeSnapshot(const common::GatewayMessageView& message);
    bool IsWhole(uint32_t type, const common::ByteReader& body) const;

    const driverdata::DriverHost& host_;
    MAnnouncementIO& announcements_;
    std::vector<SnapshotEntry> entries_;
};

}  // namespace v5
