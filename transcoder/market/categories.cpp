#include "transcoder/market/categories.h"

#include <algorithm>

namespace transcoder {

int CategoryTable::TradingUnit(int category) const {
    const int unit = kinds[category].tradingUnit;
    return unit == 0 ? 100 : unit;
}

int CategoryTable::FindByPattern(std::string_view code) const {
    for (int category = 1; category < count; ++category)
        for (const common::CodePattern& pattern : kinds[category].codePatterns)
            if (MatchCodePattern(code, {pattern, sizeof(pattern)})) return category;
    return kNoCategory;
}

int CategoryTable::FindByName(std::string_view name) const {
    for (int category = 0; category < count; ++category)
        if (std::string_view(kinds[category].name, sizeof(common::KindRecord::name)) == name) return category;
    return kNoCategory;
}

bool CategoryTable::IsLeftOut(std::string_view code) const {
    return std::ranges::any_of(codeRules, [code](const std::string& rule) { return code.starts_with(rule); });
}

bool MatchCodePattern(std::string_view code, std::string_view pattern) {
    bool isSpecific = false;
    for (size_t i = 0; i < pattern.size(); ++i) {
        if (pattern[i] == '*') continue;
        if (i >= code.size() || pattern[i] != code[i]) return false;
        isSpecific = true;
    }
    return isSpecific;
}

}  // namespace transcoder
