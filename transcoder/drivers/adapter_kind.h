// In what the library adapters differ.
#pragma once

#include <span>

#include "transcoder/drivers/driver_quotes.h"
#include "transcoder/drivers/push_items.h"

namespace transcoder {

class DriverTables;

// The table of a market's stocks, and the item that pushes the same records.
struct StockTable {
    uint8_t dataKind;
    ItemKind item;
    // See driver_quotes.h.
    int (*take)(common::Bytes record, const QuoteRules& rules, QuoteRecord& quote);
};

template <class Record>
int TakeBytes(common::Bytes record, const QuoteRules& rules, QuoteRecord& quote) {
    return TakeRecord(common::ByteReader(record).Read<Record>(), rules, quote);
}

// A table that a login can do without.
struct SideTable {
    bool (DriverTables::*fetch)();
    const char* failure;
    int logType;
};

struct PushKind {
    uint8_t dataKind;
    const ItemTable* items;
};

struct AdapterKind {
    int market;
    // The adapter's name in messages.
    const char* name;
    // In "l2mdx.ini": the section with the switch and the library, and the key of [SETTING] with the size of
    // the receive queue.
    const char* section;
    const char* library;
    const char* queueKey;
    int queueKilobytes;
    const char* threadName;
    // The driver's log: its name up to the date.
    const char* logName;
    uint8_t sourceCode;
    uint32_t overflowCode;
    // The number that the driver has for its market.
    uint8_t driverMarket;
    uint8_t circuitBreakers;
    // What the driver's interests and coupon rates are multiplied by.
    uint32_t interestRate;
    ItemKind indexes;
    StockTable stocks;
    std::span<const SideTable> sideTables;
    std::span<const PushKind> pushes;
};

}  // namespace transcoder
