// The tables that a driver hands out, fetched frame by frame. For the adapter's thread, while the driver
// works.
#pragma once

#include <algorithm>
#include <vector>

#include "common/bytes.h"
#include "common/wire/driver_interface.h"

namespace transcoder {

struct MarketInformation {
    common::DriverMarketInfo market{};
    std::vector<common::DriverMarketType> types;
};

class TableReader {
public:
    TableReader(const common::DriverFunctions& driver, uint8_t market) : driver_(driver), market_(market) {}

    // False without an answer.
    bool GetMarketInfo(MarketInformation& information) const;

    // Whole records, one behind the other. Empty also when the driver refuses.
    std::vector<uint8_t> FetchFrames(uint8_t dataKind, size_t recordSize) const;
    template <class Record>
    std::vector<Record> FetchTable(uint8_t dataKind) const {
        const std::vector<uint8_t> bytes = FetchFrames(dataKind, sizeof(Record));
        std::vector<Record> records(bytes.size() / sizeof(Record));
        std::ranges::copy(bytes, common::MutableArrayBytes(records).begin());
        return records;
    }

private:
    const common::DriverFunctions& driver_;
    const uint8_t market_;
};

}  // namespace transcoder
