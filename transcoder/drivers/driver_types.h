// The categories of a driver's market, as the quotes of this system have them.
#pragma once

#include <vector>

#include "common/wire/driver_interface.h"
#include "transcoder/market/day/categories.h"

namespace transcoder {

struct MappedType {
    uint8_t category;
    uint16_t classCode;
    // The unit of the driver's prices.
    int32_t unit;
};

// By the driver's number of the type. Without the market's categories all securities are others.
std::vector<MappedType> MapTypes(int market, const std::vector<common::DriverMarketType>& types,
                                 const CategoryTable* categories);
// Of a type that the driver did not describe.
MappedType UnknownType(uint8_t type);

}  // namespace transcoder
