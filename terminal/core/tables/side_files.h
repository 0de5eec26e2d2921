// The tables beside the quotes. All but "CDPTBP" come from outside; none has to be there.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "common/datatree/history_files.h"
#include "terminal/core/base/dbf_table.h"
#include "terminal/core/base/paths.h"
#include "terminal/core/tables/quote_tables.h"
#include "terminal/core/tables/side_data.h"

namespace terminal {

// "LEVEL2.INI".
struct NameTables {
    // A character that the fonts lack, and the one shown for it.
    struct NameSubstitution {
        std::string from;
        std::string to;
    };

    // Each substitution replaces the first of its characters in the name.
    void Substitute(std::string& name) const;

    PinyinTable pinyin;
    // At most 8.
    std::vector<NameSubstitution> substitutions;
};
NameTables LoadPinyinTables();

// From 1 to 8, in the order of their names.
std::vector<Provider> ListHistoryIniFiles();

// A broker and the range of numbers under which it trades.
struct HkBroker {
    int first = 0;
    int last = 0;
    // At most 12 bytes, with the blanks behind it.
    std::string name;
};
bool HasHkBrokers();
std::vector<HkBroker> LoadHkBrokers();

struct BondInfo {
    common::PackedDateTime maturity = 0;
    int paymentsPerYear = 0;
    // In thousandths.
    int32_t couponRate = 0;
    int32_t issuePrice = 0;
    int paymentCount = 0;
    int property = 0;
};
// "GZXX", a row for each bond of both markets.
inline std::string BondTablePath() { return DataPath("HISTORY\\GZXX.DBF"); }
BondInfo ReadBondRow(const DbfTable& table, int row);
// One for each security of the market's bond category, in its order; zeros for those that the table lacks,
// and for all without the table.
std::vector<BondInfo> ReadBondInfo(const QuoteTables& tables, int market);

// Fills the base figures of the market's stocks. False without the table.
bool LoadBaseFigures(int market, QuoteTables& tables);
// Fills the last days before the trading date of their history figures.
void LoadPastVolumes(int market, QuoteTables& tables);

struct CdptbpOfClose {
    // YYYYMMDD.
    int32_t date = 0;
    common::CdptbpRecord record{};
};
// What the last close worked out for the security.
std::optional<CdptbpOfClose> LookupCdptbpRecord(const QuoteTables& tables, StockRef stock);

}  // namespace terminal
