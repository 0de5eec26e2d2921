#include "transcoder/app/engine/linked_stocks.h"

#include "common/text.h"
#include "transcoder/base/ini_file.h"

namespace transcoder {

namespace {

constexpr int kGroups = 100;

// The value is like "0,600000": the market, any character, the code. Negative when it names no security of
// this market.
int PositionOf(std::string_view value, int market, const MarketDay& day) {
    constexpr size_t kCodeStart = 2;
    constexpr size_t kCodeLength = 6;
    if (value.size() < kCodeStart + kCodeLength || value[0] - '0' != market) return -1;
    return day.FindStock(value.substr(kCodeStart, kCodeLength));
}

}  // namespace

std::vector<LinkedStock> ReadLinkedStocks(int market, const MarketDay& day) {
    MIniFile ini;
    ini.Open(".\\cfg\\gggl.ini");
    std::vector<LinkedStock> pairs;
    for (int group = 1; group <= kGroups; ++group) {
        const std::string section = common::Format("关联组合%d", group);
        const int fund = PositionOf(ini.ReadString(section, "原个股", ""), market, day);
        const int index = PositionOf(ini.ReadString(section, "关联股", ""), market, day);
        if (fund >= 0 && index >= 0) pairs.push_back({fund, index});
    }
    return pairs;
}

}  // namespace transcoder
