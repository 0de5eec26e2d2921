// The categories of securities whose trading hours change. For each one the periods of now (change date 0)
// come before those of a later day. Any thread may call anything.
#pragma once

#include <vector>

#include "PublicLibrary/DriverData/frames.h"
#include "PublicLibrary/EngineLib/UnitCode/locks.h"
#include "common/wire/driver_records.h"

namespace driverdata {

class MTypePeriodTable final : public FrameSource {
public:
    // So many go into one frame.
    static constexpr size_t kMostRecords = 7000 / sizeof(common::TradingPeriodRecord);

    void Clear();
    // False, with nothing added, without the room, or when one claims more periods than a record holds.
    bool Append(std::span<const common::TradingPeriodRecord> records);
    std::vector<common::TradingPeriodRecord> CopyAll() const;

    size_t RecordSize() const override { return sizeof(common::TradingPeriodRecord); }
    size_t GetCount() const override;
    size_t CopyRecords(size_t first, common::MutableBytes out) const override;
    bool IsOneFrame() const override { return true; }

private:
    mutable engine::MCriticalSection section_;
    std::vector<common::TradingPeriodRecord> records_;
};

}  // namespace driverdata
