// The files in which the two exchanges tell a made day: "mktdt03.txt" for Shanghai, "sjshq.dbf" and
// "sjsxx.dbf" for Shenzhen, "hghqn.dbf" and "hgxxn.dbf" for its B-to-H shares, in the folder "exchange" of
// the working folder. Each is replaced whole. Failures are thrown.
#pragma once

#include "sample/day/made_day.h"

namespace sample {

constexpr char kBToHQuotes[] = "exchange/hghqn.dbf";
constexpr char kBToHInformation[] = "exchange/hgxxn.dbf";

// The price limits, which stand for the whole day.
void WriteInformationFile(const MadeDay& day);
void WriteQuoteFiles(const MadeDay& day);

// Makes the last prices in the quote files the previous closes. A security that they lack keeps its own.
void TakeLastPrices(Listing& listing);
// Gives the listing the previous closes that a root's files tell. Ends in a separator.
void TakePreviousCloses(Listing& listing, const std::string& root);

}  // namespace sample
