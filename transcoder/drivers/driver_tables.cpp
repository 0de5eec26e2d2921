/*
 * Fetches a driver's tables into a list of quotes and several side lists. FetchCodeTable has to
 * come first, since it makes the quotes that the other tables look up by code and fill; a record
 * whose code isn't listed changes no quote. Fetch stops at a missing code, index or stock table,
 * while the side tables may fail with a log line. Take applies a record through the TakeRecord for
 * its type, with the rules of the market.
 */
#include "transcoder/drivers/driver_tables.h"

#include "transcoder/base/log.h"
#include "transcoder/drivers/driver_types.h"
#include "transcoder/market/day/market_day.h"
#include "transcoder/sources/listed_securities.h"

namespace transcoder {
namespace {

// The drivers count in thousandths of a yuan, and a whole share as 10000. The market's ratio is in percent.
constexpr double kWarrantPriceUnit = 1000;
constexpr double kWarrantRatioUnit = 100;

template <size_t kWidth, size_t kFieldWidth>
void CopyText(const char (&from)[kFieldWidth], char (&to)[kWidth]) {
    common::SetText(to, common::FieldText({from, kFieldWidth}));
}

WarrantRecord MakeWarrant(const common::WarrantRecord& record) {
    WarrantRecord warrant{};
    CopyText(record.code, warrant.code);
    CopyText(record.exerciseCode, warrant.exerciseCode);
    CopyText(record.underlyingCode, warrant.underlyingCode);
    warrant.kind = record.kind;
    warrant.balance = static_cast<double>(record.tradable);
    warrant.total = static_cast<double>(record.issued);
    warrant.settlementMode = record.settlement;
    warrant.exerciseMode = record.exercise;
    warrant.settlementPrice = record.settlementPrice / kWarrantPriceUnit;
    warrant.exercisePrice = record.exercisePrice / kWarrantPriceUnit;
    // A whole share, 10000, becomes 100 percent and half a share, 5000, becomes 50.
    warrant.ratio = record.ratio / kWarrantRatioUnit;
    warrant.dates[0] = static_cast<int32_t>(record.listingDate);
    warrant.dates[1] = static_cast<int32_t>(record.maturityDate);
    warrant.dates[2] = static_cast<int32_t>(record.firstExerciseDate);
    warrant.dates[3] = static_cast<int32_t>(record.lastExerciseDate);
    return warrant;
}

// That of the category, by which terminals read the prices.
int32_t PriceUnitOf(const MappedType& type, const CategoryTable* categories) {
    const int32_t unit = categories ? int32_t{categories->kinds[type.category].priceUnit} : 0;
    // Without a category table, or with no unit in it, the type's own unit is used, but never less
    // than kMilliUnit.
    return unit > 0 ? unit : std::max(type.unit, kMilliUnit);
}

}  // namespace

bool DriverTables::Fetch(const std::vector<common::DriverMarketType>& types,
                         const CategoryTable* categories) {
    if (!Report(FetchCodeTable(types, categories), "获取名称代码表失败")) return false;
    if (!Report(TakeTable<common::IndexRecord>(common::kIndexData), "获取指数数据失败")) return false;
    // Report logs a failure here, but its result isn't used, so the stocks are still fetched.
    for (const SideTable& table : kind_.sideTables)
        Report((this->*table.fetch)(), table.failure, table.logType);
    return Report(FetchStocks(), "获取个股数据失败");
}

bool DriverTables::Report(bool isFetched, const char* failure, int logType) const {
    if (!isFetched) WriteLogFormat(logType, "[%s]%s", kind_.name, failure);
    return isFetched;
}

bool DriverTables::FetchCodeTable(const std::vector<common::DriverMarketType>& types,
                                  const CategoryTable* categories) {
    const std::vector<MappedType> mapped = MapTypes(kind_.market, types, categories);
    for (const auto& record : driver_.FetchTable<common::NameCodeRecord>(common::kNameCodeData)) {
        const std::string_view code = CodeOfField(record.code);
        // The first record of a code wins, and a full list takes no more. Both are passed over
        // without an error.
        if (code.empty() || quotes.Find(code) >= 0 || quotes.Count() == kMaximumStocks) continue;
        // The driver's type is an index into its table of types. One beyond the end would read
        // outside it and gets UnknownType instead.
        const MappedType type = record.type < mapped.size() ? mapped[record.type] : UnknownType(record.type);
        QuoteRecord quote{};
        quote.market = static_cast<uint8_t>(kind_.market);
        quote.category = type.category;
        quote.classCode = type.classCode;
        quote.driverUnit = type.unit;
        quote.priceUnit = record.type == 0 ? kMilliUnit : PriceUnitOf(type, categories);
        // One byte is left for the ending zero, which the empty quote already has.
        code.copy(quote.code, sizeof(quote.code) - 1);
        std::ranges::copy(record.name, quote.name);
        if (kind_.market == kShenzhen) std::ranges::copy(record.status, quote.status);
        quotes.Add(quote);
        // Once set it stays set for the later records. Without categories the comparison isn't
        // reached.
        hasAdditionalIndexes |= categories && type.category == categories->additionalIndex;
    }
    return quotes.Count() > 0;
}

QuoteRecord* DriverTables::Find(std::string_view code) {
    const int position = quotes.Find(code);
    return position < 0 ? nullptr : &quotes[position];
}

template <class Record>
void DriverTables::Take(const Record& record) {
    // A mark of 0 leaves the one from an earlier table in place, so a change that is still to be
    // told isn't lost.
    if (QuoteRecord* const quote = Find(CodeOfRecord(record)))
        if (const int mark = TakeRecord(record, rules, *quote)) quote->changed = mark;
}

template <class Record>
bool DriverTables::TakeTable(uint8_t dataKind) {
    const std::vector<Record> records = driver_.FetchTable<Record>(dataKind);
    for (const Record& record : records) Take(record);
    return !records.empty();
}

bool DriverTables::FetchStocks() {
    // Size and function come from kind_, so that the same loop serves snapshots of different
    // layouts. The bytes have to be a multiple of the size, as each step takes a whole record.
    const size_t size = kind_.stocks.item.size;
    const std::vector<uint8_t> records = driver_.FetchFrames(kind_.stocks.dataKind, size);
    for (common::Bytes left = records; !left.empty(); left = left.subspan(size))
        if (QuoteRecord* const quote = Find(common::TextOf(left.first(size))))
            quote->changed = kind_.stocks.take(left.first(size), rules, *quote);
    return !records.empty();
}

bool DriverTables::FetchFundValues() { return TakeTable<common::FundNavRecord>(common::kFundNavData); }

bool DriverTables::FetchExtendedCodes() { return TakeTable<common::ExtCodeRecord>(common::kExtCodeData); }

bool DriverTables::FetchCircuitBreakers() {
    return TakeTable<common::CircuitBreakerRecord>(kind_.circuitBreakers);
}

bool DriverTables::FetchWarrants() {
    for (const auto& record : driver_.FetchTable<common::WarrantRecord>(common::kWarrantData)) {
        WarrantRecord warrant = MakeWarrant(record);
        // A warrant that isn't listed is kept all the same, with an empty name.
        if (const QuoteRecord* const quote = Find(warrant.Code())) CopyText(quote->name, warrant.name);
        warrants.push_back(warrant);
    }
    return !warrants.empty();
}

bool DriverTables::FetchBondInterest() {
    for (const auto& record : driver_.FetchTable<common::BondInterestRecord>(common::kBondInterestData)) {
        BondInterest bond{};
        CopyText(record.code, bond.code);
        bond.firstDate = record.firstDate;
        bond.maturityOrDays = record.maturityDate;
        // Both figures are multiplied by the market's rate first; peRatio below is made from the
        // result, not from the driver's number.
        bond.interest = record.interest * kind_.interestRate;
        bond.couponRate = record.couponRate * kind_.interestRate;
        if (QuoteRecord* const quote = Find(CodeOfRecord(record))) {
            CopyText(quote->name, bond.name);
            // Rounds as it drops the last digit: 1234 gives 123 and 1235 gives 124. The value is
            // widened to 64 bits so that adding 5 can't overflow.
            quote->peRatio = static_cast<int32_t>((uint64_t{bond.interest} + 5) / 10);
            // Shenzhen's drivers have no table of valuations.
            if (kind_.market == kShenzhen && common::IsShenzhenValuedBond(CodeOfRecord(record)))
                AddValuation(record.code, bond.interest);
        }
        bondInterest.push_back(bond);
    }
    return !bondInterest.empty();
}

// Used by FetchBondValuations and, for Shenzhen's valued bonds, by FetchBondInterest, which
// thereby fills the same list.
void DriverTables::AddValuation(const char (&code)[6], uint32_t value) {
    BondValuation valuation{};
    std::ranges::copy(code, valuation.code);
    valuation.value = static_cast<int32_t>(value);
    bondValuations.push_back(valuation);
}

bool DriverTables::FetchBondValuations() {
    for (const auto& record : driver_.FetchTable<common::BondValuationRecord>(common::kBondValuationData))
        AddValuation(record.code, record.value);
    return !bondValuations.empty();
}

bool DriverTables::FetchWeightedAverages() {
    const auto records = driver_.FetchTable<common::RepoWeightRecord>(common::kRepoWeightData);
    for (const common::RepoWeightRecord& record : records) {
        // Adds 1 for a Shenzhen repo and 0 for other codes, which TakeRecord refuses too. It
        // counts records, whether or not their code has a quote.
        repoCount += common::IsShenzhenRepo(CodeOfRecord(record));
        Take(record);
    }
    return !records.empty();
}

bool DriverTables::FetchCdr() {
    for (const auto& record : driver_.FetchTable<common::CdrRecord>(common::kCdrData)) {
        CdrItem item{};
        std::ranges::copy(record.code, item.code);
        item.kind = record.kind;
        item.flags[0] = record.profitFlag;
        item.flags[1] = record.votingFlag;
        cdrItems.push_back(item);
    }
    WriteLogFormat(kLogSystem, "[%s]CDR数%d", kind_.name, static_cast<int>(cdrItems.size()));
    return !cdrItems.empty();
}

bool DriverTables::FetchHlt() {
    hltProducts = driver_.FetchTable<HltRecord>(common::kHltData);
    WriteLogFormat(kLogSystem, "[%s]HLT数%d", kind_.name, static_cast<int>(hltProducts.size()));
    return !hltProducts.empty();
}

bool DriverTables::FetchHltClose() {
    // Needs FetchHlt before it. Without products there are no closings to miss, so this counts as
    // success and no failure is logged.
    if (hltProducts.empty()) return true;
    hltClosings = driver_.FetchTable<HltClosing>(common::kHltClosingData);
    return !hltClosings.empty();
}

}  // namespace transcoder
