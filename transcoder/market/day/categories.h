// The categories of a market for one day: from the kind file, with the boards that the market adds. A table
// doesn't change once it is published: whoever got it may read it from any thread.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "common/datatree/info_file.h"
#include "common/datatree/kind_file.h"
#include "transcoder/market/source/host.h"

namespace transcoder {

using common::kCategoryCount;
using common::kLongDayCategory;

constexpr int kNoCategory = -1;
// Where a security goes whose source gives a category that the market lacks.
constexpr int kOtherCategory = 7;

constexpr int kMinutesPerDay = 24 * 60;

constexpr std::string_view kAdditionalIndexBoard = "附加指数";
constexpr std::string_view kPreIssueBoard = "预 发 行";

struct CategoryTable {
    int market = 0;
    int count = 0;
    // Periods in minutes of the day. Rows from count on are unused.
    std::array<common::KindRecord, kCategoryCount> kinds{};

    // Boards that securities are moved to.
    int delisting = kNoCategory;
    int riskWarning = kNoCategory;
    // The board of Shanghai's additional indexes. While there is none it is the number that it would get,
    // count: the source already gives it to its securities before the day's information file adds the board.
    int additionalIndex = kNoCategory;

    // Beginnings of codes that are left out of the market.
    std::vector<std::string> codeRules;
    // What the log gets to know of the table, each line with its type.
    std::vector<std::pair<int, std::string>> notes;

    // Shares of a lot, never 0.
    int TradingUnit(int category) const;
    bool MayHoldWarrants(int category) const;
    // The first category from 1 on with a pattern that matches the code; kNoCategory when none does.
    int FindByPattern(std::string_view code) const;
    // The first one of this name; kNoCategory when there is none.
    int FindByName(std::string_view name) const;
    // Whether the code begins as one of the code rules says.
    bool IsLeftOut(std::string_view code) const;

    // Makes the category a board of its own, otherwise like the category that its securities come from.
    void AddBoard(int category, std::string_view name);
    // Sets the numbers of the three boards above.
    void FindBoards();
};

// "*" stands for any character; a pattern without any other matches nothing.
bool MatchCodePattern(std::string_view code, std::string_view pattern);

// Periods from a file, in minutes: each one within the day and none that ends before it starts.
bool AreSound(const common::TradingPeriods& periods);

// Reads the kind file and the code rules under ".\cfg". Null when the kind file can't be used, and then the
// text says why. Neither that nor the notes are logged yet: a market loads its table at each attempt to open.
std::shared_ptr<CategoryTable> LoadCategories(const MarketHost& host, int market, std::string& failure);

}  // namespace transcoder
