// The records of upstream servers' messages from those of the relay drivers, in which the made day comes.
// Prices are thousandths there, and here in the unit of the security's type.
#pragma once

#include "common/wire/driver_level2.h"
#include "common/wire/upstream_messages.h"
#include "common/wire/upstream_records.h"

namespace sample {

// What a security's messages are made of.
struct UpstreamSecurity {
    // In the name-code table.
    uint16_t place = 0;
    // Price steps of a yuan.
    uint16_t unit = 0;
    int lot = 0;
    bool isIndex = false;
    // Of an index its day alone.
    common::StockSnapshotL2Record quote{};

    uint32_t PriceOf(uint32_t thousandths) const { return thousandths * unit / 1000; }
};

common::UpstreamIndexL1 MakeIndexL1(const UpstreamSecurity& index);
common::UpstreamIndexL2 MakeIndexL2(const UpstreamSecurity& index);
common::UpstreamSnapshotL1 MakeSnapshotL1(const UpstreamSecurity& stock);
common::UpstreamSnapshotL2 MakeSnapshotL2(const UpstreamSecurity& stock);
common::UpstreamStockL2 MakePlainStock(const UpstreamSecurity& stock);
common::UpstreamSinglePrice MakeSinglePrice(const UpstreamSecurity& stock);

}  // namespace sample
