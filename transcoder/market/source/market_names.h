// What a market is called in folders, files and messages.
#pragma once

#include "common/datatree/markets.h"

namespace transcoder {

struct MarketNames {
    const char* directory;
    const char* extension;
    const char* exchange;
    // In log lines and state texts.
    const char* name;
};

inline const MarketNames& NamesOf(int market) {
    static constexpr MarketNames kNames[common::kMarketCount] = {
        {"Shase", "sha", "上交所", "上海"},
        {"Sznse", "szn", "深交所", "深圳"},
        {"Hkse", "hk", "联交所", "香港"},
    };
    return kNames[market];
}

}  // namespace transcoder
