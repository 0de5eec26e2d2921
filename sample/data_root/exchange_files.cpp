#include "sample/data_root/exchange_files.h"

#include <cmath>
#include <map>

#include "sample/day/failure.h"
#include "transcoder/readers/dbf_reader.h"
#include "transcoder/readers/exchange_tables.h"
#include "transcoder/readers/mktdt_writer.h"
#include "transcoder/sources/daily_path.h"

namespace sample {
namespace {

using common::Format;
using transcoder::NamedRow;

constexpr char kShenzhenInformation[] = "exchange/sjsxxn.dbf";
constexpr char kShanghaiProducts[] = "exchange/fjyYYYYMMDD.txt";
constexpr char kBondInterest[] = "exchange/gzlx.MDD";

std::string Whole(double number) { return Format("%.0f", number); }

NamedRow MakeInformationRow(const Security& security, int date) {
    const bool hasLimits = !security.IsDebt() && !security.HasMembers();
    const PriceLimits limits = LimitsOf(security);
    NamedRow row = {{"XXZQDM", security.code},
                    {"XXZQJC", security.name},
                    {"XXJCQZ", security.Marks()},
                    {"XXHBZL", security.kind == Kind::kBShare ? "01" : "00"},
                    {"XXJGDW", YuanText(security.PriceStep())},
                    {"XXXJXZ", "1"},
                    {"XXZTJG", hasLimits ? YuanText(limits.up) : "99999.999"},
                    {"XXDTJG", hasLimits ? YuanText(limits.down) : "0.010"},
                    {"XXZQJB", security.kind == Kind::kFund ? "E" : "N"},
                    {"XXTPBZ", security.isSuspended ? "T" : "F"}};
    if (security.HasMembers()) return row;
    row.insert({{"XXMGMZ", security.IsDebt() ? "100.00" : "1.00"},
                {"XXZFXL", Whole(security.issued)},
                {"XXLTGS", Whole(security.issued)},
                {"XXJYDW", "1"},
                {"XXBLDW", std::to_string(security.Lot())},
                {"XXSLDW", "1"},
                {"XXMBXL", "1000000"}});
    if (security.kind == Kind::kFund) row["XXSNLR"] = Format("%.4f", security.prevClose / kYuan);
    if (security.kind != Kind::kBond) return row;
    const BondTerms terms = TermsOf(security);
    row["XXSNLR"] = Format("%.4f", terms.coupon);
    row["XXBNLR"] = Format("%.4f", terms.InterestAt(date));
    row["XXSSRQ"] = row["XXQXRQ"] = std::to_string(terms.firstDate);
    row["XXDJRQ"] = std::to_string(terms.lastDate);
    return row;
}

// The rows stand in the order of their codes, behind one with the date and their number.
std::string MakeInformation(const MadeDay& day, bool (*isHeld)(const Security& security)) {
    std::map<std::string, NamedRow> rows;
    for (const Security& security : day.GetListing())
        if (isHeld(security)) rows[security.code] = MakeInformationRow(security, day.GetDate());
    const std::vector<transcoder::FieldLayout> columns = transcoder::SjsxxnColumns();
    std::string table = MakeDbfHead(columns, rows.size() + 1);
    table += MakeDbfRecord(columns, NamedRow{{"XXZQDM", "000000"},
                                             {"XXZQJC", std::to_string(day.GetDate())},
                                             {"XXYWJC", "      Special Record"},
                                             {"XXSLDW", std::to_string(rows.size())}});
    for (const auto& [code, row] : rows) table += MakeDbfRecord(columns, WithZeros(columns, row));
    return table + common::kDbfFileEnd;
}

struct Product {
    const char* code;
    const char* name;
    double yuan;
};
constexpr Product kNewIssue = {"730999", "沪样申购", 12.34};
constexpr Product kOpenFunds[] = {
    {"519001", "沪样开1", 1.2345}, {"519002", "沪样开2", 0.8765}, {"519003", "沪样开3", 2.5}};

// Of 100 units.
double NetValueOf(const Product& fund, int32_t dayNumber) {
    return std::round(fund.yuan * (1 + 0.02 * std::sin(dayNumber)) * 1e4) / 100;
}

transcoder::RefDataRecord MakeProduct(const char* kind, const Product& product, const char* business,
                                      int date) {
    transcoder::RefDataRecord record{};
    common::SetText(record.refId, kind);
    common::SetText(record.name, product.name);
    common::SetText(record.productCode, product.code);
    common::SetText(record.productName, product.name);
    common::SetText(record.businessType, business);
    common::SetText(record.startDate, std::to_string(date));
    common::SetText(record.stopDate, std::to_string(date));
    record.orderLot = record.orderMin = 100;
    record.orderMax = 9'999'900;
    return record;
}

// A new issue, and for each open fund its purchase and its redemption. Funds have no code of their own here,
// and their price means nothing.
std::string MakeProducts(int date) {
    const int32_t today = common::DayNumber(common::CalendarTimeOf(date));
    transcoder::RefDataRecord issue = MakeProduct("R0001", kNewIssue, "IN", date);
    common::SetText(issue.code, kNewIssue.code);
    issue.tradePrice = kNewIssue.yuan;
    std::string lines = MakeRefDataLine(issue) + '\n';
    for (const Product& fund : kOpenFunds) {
        for (const char* business : {"OC", "OR"}) {
            transcoder::RefDataRecord record = MakeProduct("R0006", fund, business, date);
            record.tradePrice = 1;
            record.fundNetT2 = NetValueOf(fund, today - 2);
            record.fundNetT1 = NetValueOf(fund, today - 1);
            lines += MakeRefDataLine(record) + '\n';
        }
    }
    return lines;
}

std::string MakeInterest(const MadeDay& day) {
    const std::string date = std::to_string(day.GetDate());
    std::vector<std::vector<std::string>> rows;
    for (const Security& bond : day.GetListing()) {
        if (bond.market != kShanghai || bond.kind != Kind::kBond) continue;
        const BondTerms terms = TermsOf(bond);
        rows.push_back({bond.code, date, Format("%.8f", terms.InterestAt(day.GetDate())),
                        std::to_string(terms.DaysOfInterestAt(day.GetDate())),
                        Format("%.5f", terms.coupon * 100)});
    }
    return MakeDbf(transcoder::BondInterestColumns(), rows) + common::kDbfFileEnd;
}

// Shanghai's reader holds a price of 0 a trifle higher.
bool IsPrice(double yuan) { return yuan * kYuan >= 1; }

// The price of a security is chosen from its last one and its previous close.
void TakeCloses(Listing& listing, const std::string& root, double (*choose)(double last, double prevClose)) {
    std::map<std::pair<int, std::string>, double> prices;
    const auto note = [&](int market, std::string_view code, double last, double prevClose) {
        prices[{market, std::string(code)}] = choose(last, prevClose);
    };
    for (const char* path : {kShanghaiQuotes, kShanghaiBondQuotes}) {
        transcoder::CMktdtReader shanghai;
        shanghai.Open(root + path);
        for (const transcoder::MktdtRecord& record : shanghai.GetRecords())
            note(kShanghai, {record.code, sizeof(record.code)},
                 IsPrice(record.close) ? record.close : record.last, record.prevClose);
    }
    for (const char* path : {kShenzhenQuotes, kBToHQuotes}) {
        transcoder::CDbfReader shenzhen;
        shenzhen.Open(root + path);
        ForEachRow(shenzhen, 1, [&](const transcoder::TableRow& row) {
            note(kShenzhen, row.Text(shenzhen.FindField("HQZQDM")), row.Double(shenzhen.FindField("HQZJCJ")),
                 row.Double(shenzhen.FindField("HQZRSP")));
        });
    }
    for (Security& security : listing)
        if (const double yuan = prices[{security.market, security.code}]; yuan > 0)
            security.prevClose = static_cast<int>(std::lround(yuan * kYuan));
}

}  // namespace

void WriteMorningFiles(const MadeDay& day) {
    const auto isOfFeed = [](const Security& one) { return one.IsOfShenzhenFeed(); };
    const auto isBToH = [](const Security& one) { return one.kind == Kind::kBToHShare; };
    WriteWhole(kShenzhenInformation, MakeInformation(day, isOfFeed));
    WriteWhole(kBToHInformation, MakeInformation(day, isBToH));
    WriteWhole(transcoder::PathOfDay(kShanghaiProducts, day.GetDate()), MakeProducts(day.GetDate()));
    WriteWhole(transcoder::PathOfDay(kBondInterest, day.GetDate()), MakeInterest(day));
}

void TakeLastPrices(Listing& listing) {
    TakeCloses(listing, "", [](double last, double prevClose) { return IsPrice(last) ? last : prevClose; });
}

void TakePreviousCloses(Listing& listing, const std::string& root) {
    TakeCloses(listing, root, [](double, double prevClose) { return prevClose; });
}

}  // namespace sample
