// In what the relay drivers differ. Each driver's folder has its own one.
#pragma once

#include "Korvel/Base/RealTime/push_items.h"
#include "Korvel/Base/RealTime/table_kinds.h"
#include "PublicLibrary/DriverData/feed_driver.h"

namespace relay {

// Version 6.01, build 27.
constexpr uint32_t kDriverVersion = 0x0259001B;
constexpr uint32_t kSubBuildNumber = 29;
using driverdata::VersionText;

struct PushKind {
    uint8_t request;
    const PushItems* items;
};

// What the console shows of a stock.
struct StockView {
    common::IndexRecord day;
    uint32_t tradeCount = 0;
    uint32_t limitUp = 0;
    uint32_t limitDown = 0;
    // Best first.
    std::vector<common::DriverLevel> bids;
    std::vector<common::DriverLevel> asks;
    uint32_t refValue = 0;
};

inline common::IndexRecord DayOf(const common::StockSnapshotL1Record& stock) { return stock.day; }
common::IndexRecord DayOf(const common::StockSnapshotL2Record& stock);

template <class StockRecord>
std::optional<StockView> FindStock(const CDataCenter& center, std::string_view code) {
    const std::optional<StockRecord> stock = center.TableOf<StockRecord>().GetByCode(code);
    if (!stock) return std::nullopt;
    return StockView{DayOf(*stock),
                     stock->tradeCount,
                     stock->limitUp,
                     stock->limitDown,
                     {std::begin(stock->bids), std::end(stock->bids)},
                     {std::begin(stock->asks), std::end(stock->asks)},
                     stock->refValue};
}

template <class StockRecord>
std::unique_ptr<driverdata::CommonTables> MakeTables() {
    return std::make_unique<driverdata::MarketTables<StockRecord>>();
}

struct DriverKind {
    uint8_t market;
    uint16_t kind;
    const char* name;
    const char* marketName;
    // The module that records the pushes.
    const char* recorder;
    std::unique_ptr<driverdata::CommonTables> (*makeTables)();
    TableKind stocks;
    std::span<const PushKind> pushes;
    // Pushes that can't be read, and so are passed over.
    std::span<const uint8_t> droppedPushes;
    ClosePushKind closePushes;
    // The main index ends so many minutes before the last trading period.
    int quietMinutes;
    // Whether a client of this platform version can read a repo push.
    bool (*takesRepos)(uint32_t platformVersion);
    std::optional<StockView> (*findStock)(const CDataCenter& center, std::string_view code);
};

// Defined by the library that is being built.
extern const DriverKind kDriverKind;

}  // namespace relay
