/*
 * Holds constant tables that a market's adapters share: the side tables to fetch, with the message
 * and the log for a failure, and the items of Shanghai's status pushes. Callers get views of
 * static storage, so they have nothing to keep alive.
 */
#include "transcoder/drivers/shared_tables.h"

#include "transcoder/base/log.h"

namespace transcoder {
namespace {

constexpr SideTable kShanghaiTables[] = {{&DriverTables::FetchWarrants, "获取权证数据失败", kLogSystem},
                                         {&DriverTables::FetchBondInterest, "获取国债利息失败", kLogSystem},
                                         {&DriverTables::FetchBondValuations, "获取债券估值失败", kLogSystem},
                                         {&DriverTables::FetchExtendedCodes, "获取扩展码表失败", kLogSystem},
                                         {&DriverTables::FetchCircuitBreakers, "获取熔断失败", kLogSystem},
                                         {&DriverTables::FetchHlt, "获取HLT失败", kLogSystem},
                                         {&DriverTables::FetchHltClose, "获取HLT收盘信息失败", kLogSystem}};
constexpr SideTable kShenzhenTables[] = {
    {&DriverTables::FetchFundValues, "获取基金净值失败", kLogError},
    {&DriverTables::FetchWarrants, "获取权证数据失败", kLogSystem},
    {&DriverTables::FetchBondInterest, "获取国债利息失败", kLogSystem},
    {&DriverTables::FetchWeightedAverages, "获取加权平均、BP失败", kLogSystem},
    {&DriverTables::FetchCdr, "获取CDR失败", kLogSystem}};

}  // namespace

std::span<const SideTable> SideTablesOf(int market) {
    // Any market but Shanghai gets Shenzhen's tables. The explicit span is needed because arrays
    // of seven and five entries have no common type.
    return market == kShanghai ? std::span<const SideTable>(kShanghaiTables) : kShenzhenTables;
}

constexpr ItemTable kShanghaiStatusItems = [] {
    ItemTable items{};
    // Unused items get a size but no operation, so ApplyItems steps over them; a size of 0 would
    // end the push there. The two known ones are set after the loop, so it can't overwrite them.
    for (size_t type = 0; type <= static_cast<size_t>(common::StatusItem::kLastUnused); ++type)
        items[type] = SkippedItem(common::kUnusedStatusItemSize);
    items[static_cast<size_t>(common::StatusItem::kMark)] = kRecordItem<common::MarkRecord>;
    items[static_cast<size_t>(common::StatusItem::kCircuitBreaker)] =
        kRecordItem<common::CircuitBreakerRecord>;
    return items;
}();

}  // namespace transcoder
