#include "transcoder/sources/bond_interest_file.h"

#include "transcoder/sources/file_numbers.h"
#include "transcoder/sources/listed_securities.h"

namespace transcoder {

std::vector<BondInterest> StoreBondInterest(const CRecordCursor& table, std::string_view codes, int32_t mark,
                                            FileSecurities& securities) {
    constexpr int kRateUnit = 10000;
    // The exchange describes them in small letters, and dBASE has capitals.
    const auto find = [&](std::string_view name) {
        const int field = table.FindField(name);
        return field >= 0 ? field : table.FindField(common::ToUpper(name));
    };
    const int code = find("gzdm");
    const int date = find("jxrq");
    const int interest = find("yjlx");
    const int days = find("lxts");
    const int couponRate = find("pmll");
    std::vector<BondInterest> bonds;
    ForEachRow(table, 0, [&](const TableRow& row) {
        const std::string_view its = CodeOfField(row.Text(code));
        const uint32_t accrued = PriceOf(row.Double(interest));
        if (!its.starts_with(codes) || accrued == 0) return;
        securities.Change(its, mark,
                          [&](QuoteRecord& quote) { quote.peRatio = common::WholeSigned(accrued); });
        BondInterest& bond = bonds.emplace_back();
        common::SetText(bond.code, its);
        bond.firstDate = static_cast<uint32_t>(row.Int(date));
        bond.maturityOrDays = static_cast<uint32_t>(row.Int(days));
        bond.couponRate = PriceOf(row.Double(couponRate), kRateUnit);
    });
    return bonds;
}

}  // namespace transcoder
