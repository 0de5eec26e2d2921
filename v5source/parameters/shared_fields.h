// What several of the exchange's listing files tell of a security in the same words.
#pragma once

#include "v5source/parameters/new_day.h"
#include "v5source/parameters/xml_document.h"

namespace v5 {

// The exchange's number for a kind of security, 0 when it tells none.
struct SecurityType {
    int number;
    int category;
};

// How the host tells funds apart. All else is '.'.
enum FundLetter : char { kEtf = 'E', kLof = 'L', kClosedFund = 'C', kUnlistedFund = 'F', kNoFund = '.' };
FundLetter FundLetterOf(int type);

// In GBK, without the blanks behind it.
std::string ReadSymbol(const XmlElement& element);
// The office's own name for the code comes before the exchange's.
std::string ReadName(const NewDay& day, std::string_view code, const XmlElement& element);
SecurityType ReadType(const NewDay& day, const XmlElement& element);
// Puts a depositary receipt, or a share with the mark of one, into the day's table.
void ReadCdr(NewDay& day, std::string_view code, int type, const XmlElement& element);

}  // namespace v5
