// Collects the records that a driver pushes and hands them to the host in frames: the market's time, then the
// items, each a byte that tells its kind and the record. Any thread may call anything. The host gets the
// frames in the order of the records, so a put waits while it takes one. Nothing is allocated.
#pragma once

#include <functional>
#include <type_traits>
#include <vector>

#include "PublicLibrary/DriverData/driver_host.h"
#include "PublicLibrary/EngineLib/UnitCode/locks.h"

namespace driverdata {

class MPushPool {
public:
    // So many records go out at once, without a PushOutOnce.
    static constexpr int kMostRecords = 50;

    // A frame is never longer than the size and than the host's largest one. The time is asked for at each
    // frame, as HHMMSS.
    MPushPool(const DriverHost& host, common::DriverDataKind dataKind, size_t size,
              std::function<uint32_t()> marketTime);

    // Pushes out first when the frame has no room left. engine::kLoopbufFull, and a warning in the log, for a
    // record that fits into no frame.
    template <class Item, class Record>
    requires std::is_enum_v<Item> engine::Result PutData(Item item, const Record& record) {
        return Put(static_cast<uint8_t>(item), common::RecordBytes(record));
    }
    // Pushes what is held. Gives the bytes of the items, 0 without any.
    size_t PushOutOnce();
    // Forgets what is held.
    void Clear();

private:
    engine::Result Put(uint8_t item, common::Bytes record);
    bool Add(uint8_t item, common::Bytes record);

    const DriverHost& host_;
    const common::DriverDataKind dataKind_;
    const std::function<uint32_t()> marketTime_;
    engine::MCriticalSection section_;
    std::vector<uint8_t> frame_;
    size_t used_;
    int records_ = 0;
};

}  // namespace driverdata
