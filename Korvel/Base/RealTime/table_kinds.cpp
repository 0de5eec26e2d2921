#include "Korvel/Base/RealTime/table_kinds.h"

namespace relay {

using driverdata::CommonTables;

constinit const std::array<TableKind, 9> kTablesBeforeStocks = {
    NeededTable(ListedTable<common::NameCodeRecord, &CommonTables::names>(common::kNameCodeData, "码表"),
                ErrorCode::kCodeTable),
    ListedTable<common::BondInterestRecord, &CommonTables::bondInterests>(common::kBondInterestData,
                                                                          "国债利息"),
    ListedTable<common::WarrantRecord, &CommonTables::warrants>(common::kWarrantData, "权证信息"),
    ListedTable<common::FundNavRecord, &CommonTables::fundNavs>(common::kFundNavData, "基金净值"),
    ListedTable<common::ExtCodeRecord, &CommonTables::extCodes>(common::kExtCodeData, "扩展名称代码码表"),
    ListedTable<common::TradingPeriodRecord, &CommonTables::typePeriods>(common::kTradingPeriodData,
                                                                         "历史变更交易时间段"),
    ListedTable<common::CdrRecord, &CommonTables::cdrs>(common::kCdrData, "Cdr和创新股票信息"),
    NeededTable(PlacedTable<common::IndexRecord>(common::kIndexData, "指数"), ErrorCode::kIndexTable),
    PlacedTable<common::RepoWeightRecord>(common::kRepoWeightData, "回购加权"),
};

}  // namespace relay
