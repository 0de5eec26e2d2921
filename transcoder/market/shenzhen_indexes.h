// Volumes of Shenzhen's indexes: some are scaled by a factor of the operator's, the five main ones are taken
// from the records of the exchange's boards.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "transcoder/market/day/market_context.h"

namespace transcoder {

// The indexes that take their volume from the exchange's boards.
constexpr std::string_view kSzMainIndexes[] = {"399001", "399002", "399003", "399005", "399006"};

class ShenzhenIndexes {
public:
    explicit ShenzhenIndexes(MarketContext& context) : context_(context) {}

    // Reads ".\cfg\szindex.ini". False when it is refused, which is logged.
    bool LoadSzIndexScaling();

    // The factor for the index's volume; 1 for one that isn't listed.
    int ScaleOf(std::string_view code) const;
    // Gives a main index the volume and amount of its boards, when the market has them.
    void TakeBoardTotals(L2SnapshotRecord& index) const;
    // Whether the market's boards have moved since the index took their volume.
    bool IsSzIndexStale(std::string_view code) const;

private:
    struct Scaling {
        std::string code;
        int factor;
    };

    MarketContext& context_;
    std::vector<Scaling> scalings_;
};

}  // namespace transcoder
