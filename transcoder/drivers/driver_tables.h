// What a login fetches from the driver, beside the tables that are in use: all of the new ones are put in
// their places at once, or none.
#pragma once

#include <memory>
#include <vector>

#include "transcoder/base/log.h"
#include "transcoder/drivers/adapter_kind.h"
#include "transcoder/drivers/table_reader.h"
#include "transcoder/market/day/categories.h"
#include "transcoder/market/source/quote_driver.h"
#include "transcoder/market/source/quote_list.h"

namespace transcoder {

class DriverTables {
public:
    DriverTables(const AdapterKind& kind, const TableReader& driver, const QuoteRules& quoteRules)
        : rules(quoteRules), kind_(kind), driver_(driver) {}

    // Logs what is missing. False without codes, indexes or stocks.
    bool Fetch(const std::vector<common::DriverMarketType>& types, const CategoryTable* categories);

    // The side tables. False without a record.
    bool FetchFundValues();
    bool FetchExtendedCodes();
    bool FetchCircuitBreakers();
    bool FetchWarrants();
    bool FetchBondInterest();
    bool FetchBondValuations();
    bool FetchWeightedAverages();
    bool FetchCdr();
    bool FetchHlt();
    bool FetchHltClose();

    const QuoteRules rules;
    // Records that came with a quote have their change mark.
    QuoteList quotes;
    std::vector<BondInterest> bondInterest;
    std::vector<WarrantRecord> warrants;
    std::vector<BondValuation> bondValuations;
    std::vector<CdrItem> cdrItems;
    std::vector<HltRecord> hltProducts;
    std::vector<HltClosing> hltClosings;
    int repoCount = 0;
    // Shanghai: the driver has the board of the additional indexes.
    bool hasAdditionalIndexes = false;

private:
    bool FetchCodeTable(const std::vector<common::DriverMarketType>& types, const CategoryTable* categories);
    bool FetchStocks();
    bool Report(bool isFetched, const char* failure, int logType = kLogError) const;
    void AddValuation(const char (&code)[6], uint32_t value);
    // Null for a code that isn't in the code table.
    QuoteRecord* Find(std::string_view code);
    template <class Record>
    void Take(const Record& record);
    template <class Record>
    bool TakeTable(uint8_t dataKind);

    const AdapterKind& kind_;
    const TableReader& driver_;
};

}  // namespace transcoder
