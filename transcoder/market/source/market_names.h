// What a market is called in folders, files and messages.
#pragma once

#include "common/datatree/file_names.h"

namespace transcoder {

struct MarketNames : common::MarketFileNames {
    // In the operator's lists of markets.
    const char* exchange;
    // In log lines and state texts.
    const char* name;
};

inline const MarketNames& NamesOf(int market) {
    static constexpr MarketNames kNames[common::kMarketCount] = {
        {common::kMarketFileNames[common::kShanghai], "上交所", "上海"},
        {common::kMarketFileNames[common::kShenzhen], "深交所", "深圳"},
        {common::kMarketFileNames[common::kHongKong], "联交所", "香港"},
    };
    return kNames[market];
}

}  // namespace transcoder
