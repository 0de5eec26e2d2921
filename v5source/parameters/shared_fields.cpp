#include "v5source/parameters/shared_fields.h"

#include "common/text.h"
#include "common/text_converter.h"
#include "v5source/parameters/parameter_file.h"

namespace v5 {
namespace {

constexpr int kCdrType = 36;

char FlagOf(char answer) {
    if (answer == 'Y') return '1';
    return answer == 'N' ? '0' : ' ';
}

}  // namespace

FundLetter FundLetterOf(int type) {
    if ((type >= 14 && type <= 20) || type == 22 || type == 40 || type == 41) return kEtf;
    if (type == 23 || type == 24) return kLof;
    if (type == 25) return kClosedFund;
    return type == 26 ? kUnlistedFund : kNoFund;
}

std::string ReadSymbol(const XmlElement& element) {
    return common::ToGbk(common::TrimRight(element.FindText("Symbol")));
}

std::string ReadName(const NewDay& day, std::string_view code, const XmlElement& element) {
    const auto own = day.indexNames.find(std::string(code));
    return own == day.indexNames.end() ? ReadSymbol(element) : own->second;
}

SecurityType ReadType(const NewDay& day, const XmlElement& element) {
    const Categories& categories = day.tables.categories;
    const std::string number = element.FindText("SecurityType");
    SecurityType type{common::ParseInt(number), categories.numbers.other};
    if (!number.empty()) type.category = categories.OfSecurityType(type.number);
    // Only the index file has indexes.
    if (type.category == categories.numbers.index) type.category = categories.numbers.other;
    return type;
}

void ReadCdr(NewDay& day, std::string_view code, int type, const XmlElement& element) {
    constexpr int kMarked = 1;
    const bool isMarked = ReadInteger(element, "Attribute") == kMarked;
    common::CdrRecord record{};
    common::SetText(record.code, code);
    record.profitFlag = FlagOf(ReadLetter(element, "NoProfit"));
    record.votingFlag = FlagOf(ReadLetter(element, "WeightedVotingRights"));
    if (!isMarked && type != kCdrType) return;
    record.kind = isMarked ? 'A' : 'C';
    day.tables.cdrs.AppendOrUpdate(record);
}

}  // namespace v5
