// The parameter files in which the exchange describes the securities of a trading day before it begins, and
// the one with their closing prices behind it. Their names end in the day's date. The folder's name ends in a
// separator. Failures are thrown.
#pragma once

#include "sample/day/made_day.h"

namespace sample {

// The exchange's numbers for the types of securities that belong to a category, with commas between them.
// Empty for a category of no type.
std::string SecurityTypesOf(std::string_view category);

void WriteParameterFiles(const MadeDay& day, const std::string& folder);
void WriteClosingFile(const MadeDay& day, const std::string& folder);

}  // namespace sample
