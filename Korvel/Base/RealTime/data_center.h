// The tables of the market that a relay driver brings, and what is known of their liveliness. The work thread
// alone changes them; any thread may read.
#pragma once

#include <array>
#include <atomic>
#include <memory>

#include "PublicLibrary/DriverData/age.h"
#include "PublicLibrary/DriverData/market_tables.h"
#include "PublicLibrary/EngineLib/UnitCode/memory_stat.h"
#include "PublicLibrary/EngineLib/UnitCode/traffic_stat.h"

namespace relay {

using driverdata::Age;
using driverdata::Change;

// What the console counts of the pushes.
enum class Traffic : uint8_t { kMarket, kIndex, kStock, kExtended, kRepo, kNone };
constexpr size_t kTrafficKinds = static_cast<size_t>(Traffic::kNone);

class CDataCenter {
public:
    explicit CDataCenter(std::unique_ptr<driverdata::CommonTables> marketTables);

    // For the console's report, until the statistics are cleared.
    void ReportMemory(engine::MMemoryStat& statistics) const;

    // When the code table is whole: from now on indexes, stocks and repos have their places.
    void FindFirstStock();

    // The place of the record in its table, by that of its security in the code table. kAbsent for a security
    // that isn't there, or of another kind.
    template <class Record>
    int32_t FindPlace(const Record& record) const {
        constexpr bool kIsIndex = std::is_same_v<Record, common::IndexRecord>;
        const auto first = static_cast<int32_t>(firstStock_);
        const int32_t position = tables->names.FindCodePosition(driverdata::CodeOf(record));
        if ((position < first) != kIsIndex) return driverdata::CodeIndex::kAbsent;
        return kIsIndex ? position : position - first;
    }
    template <class Record>
    Change Update(const Record& record) {
        const int32_t place = FindPlace(record);
        if (place == driverdata::CodeIndex::kAbsent) return Change::kAbsent;
        driverdata::MRecordTable<Record>& table = TableOf<Record>();
        table.GrowTo(place + 1);
        return table.UpdateAt(place, record);
    }
    template <class Record>
    driverdata::MRecordTable<Record>& TableOf() const {
        if constexpr (std::is_same_v<Record, common::IndexRecord>)
            return tables->indexes;
        else if constexpr (std::is_same_v<Record, common::RepoWeightRecord>)
            return tables->repos;
        else
            return static_cast<driverdata::MarketTables<Record>&>(*tables).stocks;
    }

    const std::unique_ptr<driverdata::CommonTables> tables;
    // Of the main index, and of the market's status.
    Age indexAge;
    Age statusAge;
    std::array<engine::MTrafficStat, kTrafficKinds> traffic;
    // For the work thread: the market has begun anew since its tables came.
    bool isOutdated = false;

private:
    std::atomic<uint16_t> firstStock_ = 0;
};

}  // namespace relay
