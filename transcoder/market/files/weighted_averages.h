// The weighted-average rates of Shenzhen's repos, kept in memory and in "rukJqpj".
#pragma once

#include <vector>

#include "common/datatree/weighted_average.h"
#include "transcoder/market/day/market_context.h"

namespace transcoder {

class WeightedAverages {
public:
    explicit WeightedAverages(MarketContext& context) : context_(context) {}

    // Builds the table from the base driver and writes the file. Nothing for other markets than Shenzhen.
    void InitWeightedAverages();
    // The whole file, at the close. False when it can't be opened or written.
    bool WriteWeightedAverages();

    // Takes and broadcasts the quote's rates; true when they changed.
    bool Update(const QuoteRecord& quote);
    // Writes the entry of a code to the file, when the settings ask for it during the day.
    void WriteEntry(std::string_view code);

private:
    void LoadEntries(const CQuoteDriver& base, int limit);
    bool OpenFile();
    bool WriteFile();
    void Broadcast(const common::WeightedAverage& entry) const;

    MarketContext& context_;
    std::vector<common::WeightedAverage> entries_;
    CCodeQuickSearch codes_;
};

}  // namespace transcoder
