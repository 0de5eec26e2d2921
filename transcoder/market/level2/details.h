// What Level-2 sources tell beside their quotes, and where the containers push it.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "common/calendar.h"
#include "common/datatree/contract_file.h"
#include "common/wire/level2_items.h"

namespace transcoder {

using common::ContractTick;
using common::Level2OrderRecord;

// Negative before 08:00:00.
constexpr int32_t TimeToSecondsFrom8(uint32_t hhmmss) {
    return common::SecondOfDay(static_cast<int>(hhmmss)) - common::SecondOfDay(80000);
}

// Feeds number the sides in one way for queues and in the other for rankings.
enum class Side { kBuy, kSell };

template <class Value>
struct BothSides {
    Value buy{};
    Value sell{};

    Value& operator[](Side side) { return side == Side::kBuy ? buy : sell; }
    const Value& operator[](Side side) const { return side == Side::kBuy ? buy : sell; }
};

constexpr int kQueueLength = 50;

// The orders that wait at the best price: how many, and the volumes of the first ones.
struct QueueSide {
    int32_t price;
    double orders;
    std::array<double, kQueueLength> volumes;
};
using OrderQueues = BothSides<QueueSide>;

// Of a security that the source's table doesn't have.
constexpr int kNoPlace = -1;

// The items of Shanghai's statistics. The key is a security's place in the source's table, which is not its
// position in the market. A feed may also give one that is no place.
struct RankingItem {
    int32_t key;
    std::array<double, 3> figures;
};

struct CancelItem {
    int32_t key;
    // Set by the report.
    uint16_t rowTime;
    // HHMMSS.
    int32_t orderTime;
    // In the feed's unit.
    int32_t price;
    double volume;
};

struct CancelSumItem {
    int32_t key;
    double volume;
};

constexpr int kReportRows = 16;
constexpr int kRowLength = 10;

template <class Item>
struct ReportRow {
    struct Items {
        int count;
        std::array<Item, kRowLength> items;
    };

    int number = 0;
    // Of the latest change of either side, in seconds since 08:00:00.
    uint16_t time = 0;
    BothSides<Items> sides;
};

// The terminals' data service. Called on the source's thread when the item is stored, with no lock held.
class Level2Pushes {
public:
    virtual ~Level2Pushes() = default;

    virtual void PushTrades(int market, std::string_view code, const ContractTick& tick) = 0;
    virtual void PushTickOrders(int market, std::string_view code, const Level2OrderRecord& order) = 0;
    virtual void PushOrderQueue(int market, std::string_view code, const OrderQueues& queues) = 0;
    virtual void PushOrderRanking(const ReportRow<RankingItem>& row) = 0;
    virtual void PushCancels(const ReportRow<CancelItem>& row) = 0;
    virtual void PushCumulativeCancels(const ReportRow<CancelSumItem>& row) = 0;
};

// Whose items a container holds, and who is told of them.
struct PushTarget {
    Level2Pushes& pushes;
    int market;
    std::string code;
};

}  // namespace transcoder
