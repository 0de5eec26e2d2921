#include "Korvel/Base/RealTime/data_center.h"

namespace relay {

CDataCenter::CDataCenter(std::unique_ptr<driverdata::CommonTables> marketTables)
    : tables(std::move(marketTables)) {}

void CDataCenter::ReportMemory(engine::MMemoryStat& statistics) const {
    const auto add = [&](const char* name, const auto& table) {
        statistics.Register(&table, "数据层", name, [name, &table](std::span<engine::MemoryRecord> records) {
            const auto bytes = [&](size_t count) {
                return static_cast<uint32_t>(count * table.RecordSize());
            };
            records[0] = {name, bytes(table.GetCapacity()), bytes(table.GetCount())};
            return 1;
        });
    };
    add("名称码表", tables->names);
    add("扩展码表", tables->extCodes);
    add("指数数据", tables->indexes);
    add("国债利息", tables->bondInterests);
    add("权证信息", tables->warrants);
    add("基金净值", tables->fundNavs);
    add("Cdr创新股票", tables->cdrs);
    add("加权行情", tables->repos);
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
