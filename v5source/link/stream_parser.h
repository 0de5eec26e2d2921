// Cuts the gateway's binary stream into messages and hands what they tell to the store, and the
// announcements to their writer. Used by one thread at a time.
#pragma once

#include <vector>

#include "v5source/announcements/announcement_io.h"
#include "v5source/link/snapshots.h"

namespace v5 {

class StreamParser {
public:
    StreamParser(const driverdata::DriverHost& host, MProcessIO& store, MAnnouncementIO& announcements)
        : host_(host), store_(store), announcements_(announcements) {}

    // Another stream begins. Gives the bytes of the old one's last message, which never became whole.
    size_t Reset();
    // Before the stream's day is loaded, its quotes are passed over.
    void SetLoaded(bool isLoaded) { isLoaded_ = isLoaded; }
    bool IsLoaded() const { return isLoaded_; }
    // Snapshots of this stream were among them: they may not come again.
    bool HasMissedSnapshots() const { return hasMissedSnapshots_; }

    void Feed(common::Bytes chunk);

private:
    void TakeMessages(common::Bytes& input);
    void Take(const common::GatewayMessageView& message);
    void TakeSnapshot(uint32_t type, common::ByteReader& body);
    void ReadStockEntries(common::ByteReader& body);
    void ReadIndexEntries(common::ByteReader& body);
    bool IsWhole(uint32_t type, const common::ByteReader& body) const;

    const driverdata::DriverHost& host_;
    MProcessIO& store_;
    MAnnouncementIO& announcements_;
    bool isLoaded_ = false;
    bool hasMissedSnapshots_ = false;
    // Begins with a message that isn't whole yet.
    std::vector<uint8_t> rest_;
    std::vector<SnapshotEntry> entries_;
};

}  // namespace v5
