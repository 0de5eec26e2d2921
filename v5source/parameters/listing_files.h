// What each of the exchange's listing files tells of a security.
#pragma once

#include "v5source/parameters/new_day.h"
#include "v5source/parameters/xml_document.h"

namespace v5 {

void ReadIndex(NewDay& day, std::string_view code, const XmlElement& element);
// Of the whole market or a board.
void ReadStatistics(NewDay& day, std::string_view code, const XmlElement& element);
// Of the master list, which tells most. Its funds, bonds and warrants get a record in their tables.
void ReadListed(NewDay& day, std::string_view code, const XmlElement& element);
void ReadIssue(NewDay& day, std::string_view code, const XmlElement& element);
void ReadRightsIssue(NewDay& day, std::string_view code, const XmlElement& element);
void ReadBondDistribution(NewDay& day, std::string_view code, const XmlElement& element);

}  // namespace v5
