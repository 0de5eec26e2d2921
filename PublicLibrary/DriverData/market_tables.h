// All that a driver keeps of its market's day. A driver that loads a new day makes new tables and puts them
// in the place of the old ones, which stay with their readers; or it tells the host that it doesn't serve,
// and fills them anew.
#pragma once

#include "PublicLibrary/DriverData/market_info.h"
#include "PublicLibrary/DriverData/record_table.h"
#include "PublicLibrary/DriverData/type_periods.h"
#include "common/wire/driver_level2.h"

namespace driverdata {

// Of the index that stands for the whole market.
constexpr std::string_view kMainIndexCode = "399001";

// What the tables of both levels have in common.
struct CommonTables {
    virtual ~CommonTables() = default;

    // Null for a kind that isn't here.
    virtual const FrameSource* Find(uint8_t dataKind) const {
        switch (dataKind) {
            case common::kNameCodeData:
                return &names;
            case common::kIndexData:
                return &indexes;
            case common::kRepoWeightData:
                return &repos;
            case common::kExtCodeData:
                return &extCodes;
            case common::kBondInterestData:
                return &bondInterests;
            case common::kWarrantData:
                return &warrants;
            case common::kFundNavData:
                return &fundNavs;
            case common::kCdrData:
                return &cdrs;
            case common::kTradingPeriodData:
                return &typePeriods;
            default:
                return nullptr;
        }
    }

    // Empty before it came.
    common::IndexRecord GetMainIndex() const {
        return indexes.GetByCode(kMainIndexCode).value_or(common::IndexRecord{});
    }

    MMarketInfo market;
    // Indexes come first. The indexes, and the stocks and repos behind them, stand in the same order.
    MRecordTable<common::NameCodeRecord> names{3000};
    MRecordTable<common::IndexRecord> indexes{2000};
    MRecordTable<common::RepoWeightRecord> repos{1000};

    MRecordTable<common::ExtCodeRecord> extCodes{3000};
    MRecordTable<common::BondInterestRecord> bondInterests{2000};
    MRecordTable<common::WarrantRecord> warrants{2000};
    MRecordTable<common::FundNavRecord> fundNavs{3000};
    MRecordTable<common::CdrRecord> cdrs{100};
    MTypePeriodTable typePeriods;
};

// The stock's record is that of Level 1 or of Level 2.
template <class StockRecord>
struct MarketTables : CommonTables {
    static constexpr uint8_t kStockData = std::is_same_v<StockRecord, common::StockSnapshotL2Record>
                                              ? common::kStockL2Data
                                              : common::kStockL1Data;

    const FrameSource* Find(uint8_t dataKind) const override {
        return dataKind == kStockData ? &stocks : CommonTables::Find(dataKind);
    }

    MRecordTable<StockRecord> stocks{3000};
};

}  // namespace driverdata
