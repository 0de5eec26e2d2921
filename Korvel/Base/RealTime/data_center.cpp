#include "Korvel/Base/RealTime/data_center.h"

namespace relay {

CDataCenter::CDataCenter(std::unique_ptr<driverdata::CommonTables> marketTables)
    : tables(std::move(marketTables)) {}

void CDataCenter::ReportMemory(engine::MMemoryStat& statistics) const {
    // The stocks' kind tells the level.
    constexpr std::pair<common::DriverDataKind, const char*> kNames[] = {
        {common::kNameCodeData, "名称码表"}, {common::kExtCodeData, "扩展码表"},
        {common::kStockL1Data, "个股数据"},  {common::kStockL2Data, "个股数据"},
        {common::kIndexData, "指数数据"},    {common::kBondInterestData, "国债利息"},
        {common::kWarrantData, "权证信息"},  {common::kFundNavData, "基金净值"},
        {common::kCdrData, "Cdr创新股票"},   {common::kRepoWeightData, "加权行情"}};
    for (const auto& [kind, name] : kNames)
        if (const driverdata::FrameSource* const table = tables->Find(kind))
            statistics.Register(
                table, "数据层", name, [name, table](std::span<engine::MemoryRecord> records) {
                    const auto bytes = [&](size_t count) {
                        return static_cast<uint32_t>(count * table->RecordSize());
                    };
                    records[0] = {name, bytes(table->GetCapacity()), bytes(table->GetCount())};
                    return 1;
                });
}

void CDataCenter::FindFirstStock() {
    constexpr uint8_t kIndexType = 0;
    uint16_t first = 0;
    for (const common::NameCodeRecord& name : tables->names.CopyRange(0, UINT16_MAX)) {
        if (name.type != kIndexType) break;
        ++first;
    }
    firstStock_ = first;
}

}  // namespace relay
