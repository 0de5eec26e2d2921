#include "v5source/parameters/listing_files.h"

#include "common/volume.h"
#include "v5source/parameters/parameter_file.h"
#include "v5source/parameters/shared_fields.h"

namespace v5 {

void ReadIndex(NewDay& day, std::string_view code, const XmlElement& element) {
    const Categories& categories = day.tables.categories;
    Security index = MakeSecurity(code, ReadName(day, code, element), categories.numbers.index);
    const double value = ReadDecimal(element, "PrevCloseIdx");
    index.quote.day.prevClose =
        common::WholeUnits(IndexUnitsOf(value, categories.PriceFactor(categories.numbers.index)));
    index.quote.day.open = index.quote.day.last = index.quote.day.prevClose;

    const AuctionParams auction = day.limits.FindAuction(code);
    index.extension.mark = '.';
    index.extension.tradingUnit = 1;
    index.extension.mostPerOrder = auction.mostPerOrder;
    index.extension.orderUnit = auction.orderUnit;
    day.Add(index);
}

void ReadStatistics(NewDay& day, std::string_view code, const XmlElement& element) {
    day.Add(MakeSecurity(code, ReadSymbol(element), day.tables.categories.numbers.other));
}

void ReadIssue(NewDay& day, std::string_view code, const XmlElement& element) {
    const std::string name = ReadName(day, code, element);
    const SecurityType type = ReadType(day, element);
    Security issue = MakeSecurity(code, name, type.category);
    issue.name.status[2] = 'I';
    issue.name.status[3] = FundLetterOf(type.number);

    const double factor = day.tables.categories.PriceFactor(type.category);
    common::StockSnapshotL1Record& quote = issue.quote;
    quote.limitUp = PriceOf(ReadDecimal(element, "PriceUpperLimit"), factor);
    quote.limitDown = PriceOf(ReadDecimal(element, "PriceLowerLimit"), factor);
    quote.day.prevClose = day.options.PriceUpLimit ? quote.limitUp : quote.limitDown;
    ReadCdr(day, code, type.number, element);
    day.Add(issue);
}

void ReadRightsIssue(NewDay& day, std::string_view code, const XmlElement& element) {
    const int category = day.tables.categories.numbers.other;
    Security rights = MakeSecurity(code, ReadName(day, code, element), category);
    rights.quote.day.prevClose =
        PriceOf(ReadDecimal(element, "Price"), day.tables.categories.PriceFactor(category));
    day.Add(rights);
}

void ReadBondDistribution(NewDay& day, std::string_view code, const XmlElement& element) {
    const std::string name = ReadName(day, code, element);
    const int category = ReadType(day, element).category;
    Security bond = MakeSecurity(code, name, category);
    bond.quote.day.prevClose = PriceOf(1, day.tables.categories.PriceFactor(category));
    day.Add(bond);
}

}  // namespace v5
