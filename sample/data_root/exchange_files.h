// The files of the two exchanges on a made day, in the folder "exchange" of the working folder. Beside the
// quotes: "sjsxxn.dbf" with Shenzhen's securities, "hgxxn.dbf" with its B-to-H shares, "fjyYYYYMMDD.txt" with
// Shanghai's products that aren't traded, and "gzlx.MDD" with the interest of its bonds. Failures are thrown.
#pragma once

#include "sample/data_root/quote_files.h"

namespace sample {

constexpr char kBToHInformation[] = "exchange/hgxxn.dbf";

// All but the quotes: what the exchanges write before the opening, for the whole day.
void WriteMorningFiles(const MadeDay& day);

// Makes the last prices in the quote files the previous closes. A security that they lack keeps its own.
void TakeLastPrices(Listing& listing);
// Gives the listing the previous closes that a root's files tell. Ends in a separator.
void TakePreviousCloses(Listing& listing, const std::string& root);

}  // namespace sample
