// The small market that the test driver plays: an index and two shares, in the tables of each of the four
// drivers that the transcoder loads. Tests begin with it and change what they need.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "common/bytes.h"
#include "common/wire/driver_interface.h"
#include "common/wire/driver_level2.h"

namespace transcoder {

// What tells the four drivers apart. The push kind goes with every quote push, and the stock kind
// names the table in which the shares are; indexes have the same table in each role.
struct DriverRole {
    // The market's number in the driver's pushes and answers.
    uint8_t market;
    bool isShanghai;
    bool isLevel2;
    uint8_t pushKind;
    uint8_t stockKind;
};
// The two Level-1 roles share their push and stock kinds and differ only in the market. The
// Level-2 roles share the stock kind, but each has a push kind of its own.
constexpr DriverRole kShanghaiL1Role{common::kShanghaiL1Market, true, false, common::kQuotePush,
                                     common::kStockL1Data};
constexpr DriverRole kShenzhenL1Role{common::kShenzhenL1Market, false, false, common::kQuotePush,
                                     common::kStockL1Data};
constexpr DriverRole kShanghaiL2Role{common::kShanghaiL2Market, true, true, common::kShanghaiL2Push,
                                     common::kStockL2Data};
constexpr DriverRole kShenzhenL2Role{common::kShenzhenL2Market, false, true, common::kShenzhenL2Push,
                                     common::kStockL2Data};

// Packed records of one size.
struct PlayedTable {
    template <class Record>
    void Add(const Record& record) {
        // The last record added sets the size for the whole table, so a table must get records of
        // one type only. A second type would make Count and the cutting into frames wrong.
        recordSize = sizeof(Record);
        records += common::RecordText(record);
    }
    // A table to which nothing was added has size 0 and counts as empty instead of dividing by it.
    size_t Count() const { return recordSize ? records.size() / recordSize : 0; }

    size_t recordSize = 0;
    std::string records;
};

struct PlayedMarket {
    common::DriverMarketInfo info{};
    std::vector<common::DriverMarketType> types;
    // By their data kind.
    std::map<uint8_t, PlayedTable> tables;
};

// The type is the position in the market's list of types, which MakePlayedMarket fills with the
// indexes first and the shares second.
struct PlayedSecurity {
    const char* code;
    const char* name;
    // 0 is the indexes.
    uint8_t type;
    // In thousandths.
    uint32_t prevClose;
};
constexpr PlayedSecurity kShanghaiSecurities[] = {
    {"000001", "上证指数", 0, 3000000}, {"600000", "样本银行", 1, 10000}, {"600001", "样本钢铁", 1, 8000}};
constexpr PlayedSecurity kShenzhenSecurities[] = {
    {"399001", "深证成指", 0, 9000000}, {"000001", "样本地产", 1, 12000}, {"000002", "样本电器", 1, 20000}};
// The arrays live as long as the program or library, so the span may be kept.
inline std::span<const PlayedSecurity> SecuritiesOf(const DriverRole& role) {
    return role.isShanghai ? std::span<const PlayedSecurity>(kShanghaiSecurities) : kShenzhenSecurities;
}

// What has been traded after so many seconds of trading: a lot every second.
struct PlayedQuote {
    static constexpr int kPriceSteps = 7;

    // The price runs through seven steps of 10 thousandths and begins again, while the volume only
    // grows. A previous close of 10000 after 8 seconds gives 8 % 7 = 1 step, so 10010, and a
    // volume of 800.
    PlayedQuote(const PlayedSecurity& security, int seconds)
        : last(security.prevClose + seconds % kPriceSteps * 10), volume(100 * seconds) {}

    // The price is in thousandths, hence the division: 800 at 10010 make 8008.
    double Amount() const { return static_cast<double>(volume) * last / 1000; }

    uint32_t last;
    int64_t volume;
};

inline common::IndexRecord MakeIndexRecord(const PlayedSecurity& security, int seconds) {
    const PlayedQuote quote(security, seconds);
    common::IndexRecord record{};
    common::SetText(record.code, security.code);
    record.prevClose = record.open = record.low = security.prevClose;
    // The top of the price steps from the first second on, 10060 for a close of 10000, so the last
    // price never lies above the high or below the low.
    record.high = security.prevClose + (PlayedQuote::kPriceSteps - 1) * 10;
    record.last = quote.last;
    record.amount = quote.Amount();
    record.volume = quote.volume;
    return record;
}

inline common::StockSnapshotL1Record MakeL1Record(const PlayedSecurity& security, int seconds) {
    common::StockSnapshotL1Record record{};
    record.day = MakeIndexRecord(security, seconds);
    record.tradeCount = static_cast<uint32_t>(seconds);
    // Ten percent up and down, divided first: 10000 gives 11000 and 9000. This is exact because
    // the closes here are multiples of 10.
    record.limitUp = security.prevClose / 10 * 11;
    record.limitDown = security.prevClose / 10 * 9;
    record.bids[0] = {record.day.last - 10, 500};
    record.asks[0] = {record.day.last + 10, 700};
    return record;
}

inline common::StockSnapshotL2Record MakeL2Record(const PlayedSecurity& security, int seconds) {
    // Taken from the Level-1 record, so both levels tell the same prices, volumes and limits for
    // the same second.
    const common::StockSnapshotL1Record plain = MakeL1Record(security, seconds);
    common::StockSnapshotL2Record record{};
    common::SetText(record.code, security.code);
    record.prevClose = plain.day.prevClose;
    record.open = plain.day.open;
    record.high = plain.day.high;
    record.low = plain.day.low;
    record.last = plain.day.last;
    record.amount = plain.day.amount;
    record.volume = plain.day.volume;
    record.tradeCount = plain.tradeCount;
    record.limitUp = plain.limitUp;
    record.limitDown = plain.limitDown;
    record.allBids = {plain.day.last - 50, 5000};
    record.allAsks = {plain.day.last + 50, 7000};
    // Ten levels, 10 apart: a last price of 10010 gives bids from 10000 down to 9910 and asks from
    // 10020 up to 10110. The first level equals the one of Level-1. The prices are unsigned, so a
    // security must cost more than 100 for the lowest bid not to wrap.
    for (uint32_t level = 0; level < 10; ++level) {
        record.bids[level] = {plain.day.last - 10 * (level + 1), 500};
        record.asks[level] = {plain.day.last + 10 * (level + 1), 700};
    }
    return record;
}

inline common::DriverMarketType MakeMarketType(const char* name) {
    common::DriverMarketType type{};
    common::SetText(type.name, name);
    // Three decimals, to match prices in thousandths.
    type.decimals = 3;
    type.lot = 100;
    return type;
}

// The date is YYYYMMDD, the time HHMMSS.
inline PlayedMarket MakePlayedMarket(const DriverRole& role, uint32_t date, uint32_t time, int seconds) {
    PlayedMarket market;
    // The order matters: securities name their type by its position here.
    market.types = {MakeMarketType(role.isShanghai ? "上证指数" : "深证指数"),
                    MakeMarketType(role.isShanghai ? "上证Ａ股" : "深证Ａ股")};
    for (const PlayedSecurity& security : SecuritiesOf(role)) {
        common::NameCodeRecord name{};
        // Takes the count so far as the position and then raises it, so the three securities get
        // 0, 1 and 2 and the count ends at 3.
        name.position = market.info.codeCount++;
        name.type = security.type;
        common::SetText(name.code, security.code);
        common::SetText(name.name, security.name);
        market.tables[common::kNameCodeData].Add(name);
        // Both levels put indexes into the same table with the same record; only shares depend on
        // the level.
        if (security.type == 0)
            market.tables[common::kIndexData].Add(MakeIndexRecord(security, seconds));
        else if (role.isLevel2)
            market.tables[role.stockKind].Add(MakeL2Record(security, seconds));
        else
            market.tables[role.stockKind].Add(MakeL1Record(security, seconds));
    }
    market.info.market = role.market;
    market.info.state = 1;
    market.info.date = date;
    market.info.time = time;
    market.info.typeCount = static_cast<uint8_t>(market.types.size());
    return market;
}

// The body of a push: its time, then items.
class PlayedPush {
public:
    explicit PlayedPush(uint32_t time) : body_(common::RecordText(time)) {}

    // An item is one byte of kind and the record's bytes directly behind it. No length is written,
    // so a reader has to know it from the kind.
    template <class Kind, class Record>
    PlayedPush& Add(Kind kind, const Record& record) {
        body_ += static_cast<char>(kind);
        body_ += common::RecordText(record);
        return *this;
    }
    // What follows an item of changing length.
    PlayedPush& Append(std::string_view bytes) {
        // Has to come right after the Add that it completes, because the bytes carry no kind of
        // their own.
        body_ += bytes;
        return *this;
    }
    const std::string& Body() const { return body_; }

private:
    std::string body_;
};

// The latest quotes of the whole small market.
inline PlayedPush MakeQuotePush(const DriverRole& role, uint32_t time, int seconds) {
    PlayedPush push(time);
    for (const PlayedSecurity& security : SecuritiesOf(role)) {
        const bool isIndex = security.type == 0;
        // Only Shanghai's Level-2 push has an index item of its own. In Shenzhen's, the index goes
        // as the plain quote item next to Level-2 shares.
        if (role.isLevel2 && role.isShanghai) {
            if (isIndex)
                push.Add(common::ShanghaiL2Item::kIndex, MakeIndexRecord(security, seconds));
            else
                push.Add(common::ShanghaiL2Item::kStock, MakeL2Record(security, seconds));
        } else if (isIndex) {
            push.Add(common::QuoteItem::kIndex, MakeIndexRecord(security, seconds));
        } else if (role.isLevel2) {
            push.Add(common::ShenzhenL2Item::kStock, MakeL2Record(security, seconds));
        } else {
            push.Add(common::QuoteItem::kStock, MakeL1Record(security, seconds));
        }
    }
    return push;
}

}  // namespace transcoder
