// The tables that a relay driver asks its server for, in the order of the requests.
#pragma once

#include "Korvel/Base/RealTime/coded_log.h"
#include "Korvel/Base/RealTime/data_center.h"
#include "PublicLibrary/DriverData/push_pool.h"

namespace relay {

struct ClosePushKind {
    common::DriverDataKind quotes;
    common::DriverDataKind repos;
    common::QuoteItem repoItem;
};

// Tells the host what a pass after the close has changed.
class ClosePushes {
public:
    ClosePushes(const driverdata::DriverHost& host, const ClosePushKind& kind, const CDataCenter& center)
        : repoItem_(kind.repoItem),
          quotes_(host, kind.quotes, kFrameSize, MarketTimeOf(center)),
          repos_(host, kind.repos, kFrameSize, MarketTimeOf(center)) {}

    void Put(const common::IndexRecord& record) { quotes_.PutData(common::QuoteItem::kIndex, record); }
    void Put(const common::RepoWeightRecord& record) { repos_.PutData(repoItem_, record); }
    template <class StockRecord>
    void Put(const StockRecord& record) {
        quotes_.PutData(common::QuoteItem::kStock, record);
    }
    void PushOut() {
        quotes_.PushOutOnce();
        repos_.PushOutOnce();
    }
    void Clear() {
        quotes_.Clear();
        repos_.Clear();
    }

private:
    static constexpr size_t kFrameSize = 2048;

    static std::function<uint32_t()> MarketTimeOf(const CDataCenter& center) {
        return [&center] { return center.tables->market.GetMarketTime(); };
    }

    const common::QuoteItem repoItem_;
    driverdata::MPushPool quotes_;
    driverdata::MPushPool repos_;
};

struct TableKind {
    uint8_t request;
    // The table's name in messages.
    const char* name;
    size_t recordSize;
    void (*clear)(CDataCenter& center);
    // Whole records. With pushes, what they change goes there too. False without the room.
    bool (*store)(CDataCenter& center, common::Bytes records, ClosePushes* pushes);
    ErrorCode errorCode = ErrorCode::kNone;
    // The market can't be served without it.
    bool isNeeded = false;
};

template <class Record>
std::vector<Record> CopyRecords(common::Bytes bytes) {
    std::vector<Record> records(bytes.size() / sizeof(Record));
    std::ranges::copy(bytes, common::MutableArrayBytes(records).begin());
    return records;
}

// A table whose records stand in the order in which they come.
template <class Record, auto kTable>
constexpr TableKind ListedTable(uint8_t request, const char* name) {
    return {request, name, sizeof(Record), [](CDataCenter& center) { ((*center.tables).*kTable).Clear(); },
            [](CDataCenter& center, common::Bytes records, ClosePushes*) {
                return records.empty() || ((*center.tables).*kTable).Append(CopyRecords<Record>(records));
            }};
}

// A table whose records have the places that the code table gives.
template <class Record>
constexpr TableKind PlacedTable(uint8_t request, const char* name) {
    return {request, name, sizeof(Record), [](CDataCenter& center) { center.TableOf<Record>().Clear(); },
            [](CDataCenter& center, common::Bytes records, ClosePushes* pushes) {
                for (const Record& record : CopyRecords<Record>(records))
                    if (center.Update(record) == Change::kChanged && pushes) pushes->Put(record);
                return true;
            }};
}

constexpr TableKind NeededTable(TableKind kind, ErrorCode errorCode) {
    kind.isNeeded = true;
    kind.errorCode = errorCode;
    return kind;
}

template <class StockRecord>
constexpr TableKind StockTable() {
    const TableKind kind =
        PlacedTable<StockRecord>(driverdata::MarketTables<StockRecord>::kStockData, "个股");
    return NeededTable(kind, ErrorCode::kStockTable);
}

// All but the stocks, which come last.
extern const std::array<TableKind, 9> kTablesBeforeStocks;

// Places in the order of the tables: the codes come first, then three tables that stay as long as the codes
// do.
constexpr size_t kCodeTable = 0;
constexpr size_t kFirstStaticTable = 1;
constexpr size_t kFirstDayTable = 4;
// From here on the tables change with the quotes, and are asked for again after the close.
constexpr size_t kFirstQuoteTable = 7;

}  // namespace relay
