// How a driver's tables reach the host: it counts the frames from a position on and fetches them one by one.
// An export looks up the table, checks the request, logs a refusal in the driver's own way, and passes the
// rest on to here.
#pragma once

#include "common/bytes.h"
#include "common/wire/driver_interface.h"

namespace driverdata {

// A table of equal records that the host can fetch while others change it.
class FrameSource {
public:
    virtual ~FrameSource() = default;

    virtual size_t RecordSize() const = 0;
    virtual size_t GetCount() const = 0;
    // How many have room.
    virtual size_t GetCapacity() const { return GetCount(); }
    // Whole records from a position on, as many as there are and fit. Gives their number.
    virtual size_t CopyRecords(size_t first, common::MutableBytes out) const = 0;
    // True for a short table that every request gets from its start, and whole or not at all.
    virtual bool IsOneFrame() const { return false; }
    // Of a table that isn't offered the host is told of no frame, but gets the frames that it asks for.
    virtual bool IsOffered() const { return true; }
};

enum class FrameRefusal : uint8_t { kNone, kFrameClass, kDataKind, kStart };
// The source is null when the driver has no table of the kind.
FrameRefusal CheckFrameRequest(const common::DriverFrameRequest& request, const FrameSource* source);

// What GetDataFrameCount and GetOneDataFrame answer to a request without a refusal.
int32_t CountFrames(const FrameSource& source, const common::DriverHostBlock& host,
                    const common::DriverFrameRequest& request, common::DriverFrameResult& result);
int32_t CopyFrame(const FrameSource& source, const common::DriverHostBlock& host,
                  const common::DriverFrameRequest& request, const common::DriverFrameResult& result);

}  // namespace driverdata
