#include "v5source/parameters/security_order.h"

#include <algorithm>

namespace v5 {
namespace {

using driverdata::CodeOf;

void SetColumns(const MNameCodeExTable& patterns, const DayTables& day, common::ExtCodeRecord& extension) {
    const auto receipt = day.cdrs.GetByCode(CodeOf(extension));
    const NameCodeExEntry* entry = receipt ? patterns.FindByKey(receipt->kind) : nullptr;
    if (!entry) entry = patterns.FindColumns(CodeOf(extension));
    if (!entry) return;
    extension.column1 = entry->column1;
    extension.hasTColumn = entry->hasTColumn;
    extension.column3 = entry->column3;
}

void CountCategories(const std::vector<common::NameCodeRecord>& names, DayTables& day) {
    std::vector<common::DriverMarketType> types = day.categories.GetList();
    for (const common::NameCodeRecord& name : names)
        if (name.type < types.size()) ++types[name.type].codeCount;
    common::DriverMarketInfo info = day.market.GetBlock();
    info.codeCount = static_cast<uint16_t>(names.size());
    day.market.Set(info, types);
}

}  // namespace

bool PutInOrder(std::vector<Security> securities, const MNameCodeExTable& patterns, DayTables& day) {
    if (securities.size() > decltype(day.names)::kMostRecords) return false;
    const int indexCategory = day.categories.numbers.index;
    const auto isIndex = [&](const Security& security) { return security.name.type == indexCategory; };
    std::ranges::stable_sort(securities, {}, [&](const Security& security) {
        return isIndex(security) ? -1 : security.name.type;
    });

    std::vector<common::NameCodeRecord> names;
    std::vector<common::ExtCodeRecord> extensions;
    std::vector<common::IndexRecord> indexes;
    std::vector<common::StockSnapshotL1Record> stocks;
    std::vector<common::RepoWeightRecord> repos;
    for (Security& security : securities) {
        security.name.position = static_cast<uint16_t>(names.size());
        names.push_back(security.name);
        SetColumns(patterns, day, security.extension);
        extensions.push_back(security.extension);
        if (isIndex(security)) {
            indexes.push_back(security.quote.day);
            continue;
        }
        stocks.push_back(security.quote);
        common::SetText(repos.emplace_back().code, CodeOf(security.quote));
    }
    day.names.Append(names);
    day.extCodes.Append(extensions);
    day.indexes.Append(indexes);
    day.stocks.Append(stocks);
    day.repos.Append(repos);
    CountCategories(names, day);
    return true;
}

}  // namespace v5
