// The weighted-average rates of Shenzhen's repos, kept in memory and in "rukJqpj".
#pragma once

#include <cstdint>
#include <vector>

#include "transcoder/market/market_context.h"

namespace transcoder {

#pragma pack(push, 1)
struct WeightedAverage {
    char code[6];
    uint32_t rate;
    // Basis points.
    int64_t rateChange;
    uint32_t prevRate;
    int64_t lastChange;
    // Until the first quote of the day.
    uint8_t isNew;
    uint8_t reserved[9];
};
#pragma pack(pop)
static_assert(sizeof(WeightedAverage) == 40);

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
    void Broadcast(const WeightedAverage& entry) const;

    MarketContext& context_;
    std::vector<WeightedAverage> entries_;
    CCodeQuickSearch codes_;
};

}  // namespace transcoder
