// The markets of the data tree, by the number that files, wires and settings give them.
#pragma once

#include <string_view>

namespace common {

constexpr int kShanghai = 0;
constexpr int kShenzhen = 1;
constexpr int kHongKong = 2;
constexpr int kMarketCount = 3;

// Categories of securities in each market; category 0 holds its indexes.
constexpr int kCategoryCount = 16;
// Categories of Shanghai and Shenzhen.
constexpr int kAShares = 1;
constexpr int kBShares = 2;
constexpr int kFunds = 3;
constexpr int kBonds = 4;
constexpr int kConvertibleBonds = 5;
// Shanghai and Shenzhen trade this category longer than all others.
constexpr int kLongDayCategory = 6;
// Exchange-traded funds: their files and records have room for a unit value and a series of their own.
constexpr int kShanghaiFunds = 8;
constexpr int kShenzhenFunds = 13;
// Open-end funds: listed ones that trade like shares, and those that go at their unit value.
constexpr int kShanghaiLofs = 9;
constexpr int kShenzhenLofs = 10;
constexpr int kShanghaiOpenFunds = 10;
constexpr int kShenzhenOpenFunds = 11;
// Boards of Shenzhen's A shares: small and medium companies, and young ones.
constexpr int kSmallBoard = 8;
constexpr int kGrowthBoard = 9;

// Shares of companies on any of Shanghai's or Shenzhen's own boards.
constexpr bool IsShare(int market, int category) {
    return category == kAShares || category == kBShares ||
           (market == kShenzhen && (category == kSmallBoard || category == kGrowthBoard));
}

// What codes of Shenzhen tell where a security has no category, as in the exchange's files.
constexpr bool IsShenzhenFund(std::string_view code) { return code >= "15" && code < "19"; }
constexpr bool IsShenzhenRepo(std::string_view code) { return code.starts_with("131"); }
// Convertible ones too.
constexpr bool IsShenzhenBond(std::string_view code) {
    const bool isOther = IsShenzhenFund(code) || IsShenzhenRepo(code);
    return code.starts_with("524") || (code.starts_with('1') && !isOther);
}
// Those for which the market keeps valuations.
constexpr bool IsShenzhenValuedBond(std::string_view code) { return code >= "10" && code < "12"; }

}  // namespace common
