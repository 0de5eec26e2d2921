#include "sample/day/made_day.h"

#include <gtest/gtest.h>

#include <set>

namespace sample {
namespace {

constexpr int kDate = 20240305;

int64_t TradedIn(const MadeDay& day) {
    int64_t volume = 0;
    for (size_t i = 0; i < day.GetListing().size(); ++i)
        if (day.GetListing()[i].kind != Kind::kRepo) volume += day.GetQuotes()[i].volume;
    return volume;
}

TEST(Listing, GivesEverySecurityACodeAndANameOfItsOwn) {
    std::set<std::pair<int, std::string>> codes;
    std::set<std::string> names;
    for (const Security& security : MakeListing()) {
        EXPECT_TRUE(codes.emplace(security.market, security.code).second) << security.code;
        // An issue has that of its company.
        EXPECT_EQ(names.insert(security.name).second, security.kind != Kind::kIssue) << security.code;
        EXPECT_LE(security.name.size(), 8) << security.code;
        EXPECT_EQ(security.members.empty(), !security.HasMembers()) << security.code;
    }
}

TEST(MadeDay, TradesAtTheEndOfEachCallAndInTheSessionsOnly) {
    const std::pair<int, bool> kTradesUpTo[] = {
        {SecondOfDay(9, 25) - 1, false}, {SecondOfDay(9, 25), true},
        {kOpenSecond - 1, false},        {SecondOfDay(11, 30) - 1, true},
        {SecondOfDay(13, 0) - 1, false}, {SecondOfDay(14, 57) - 1, true},
        {kCloseSecond - 1, false},       {kCloseSecond, true},
        {SecondOfDay(16, 0), false}};
    MadeDay day(MakeListing(), kDate);
    for (const auto& [second, trades] : kTradesUpTo) {
        const int64_t before = TradedIn(day);
        day.PlayUntil(second);
        EXPECT_EQ(TradedIn(day) > before, trades) << second;
    }
}

TEST(MadeDay, OpensEachSecurityAsItsCallLastShowed) {
    MadeDay day(MakeListing(), kDate);
    day.PlayUntil(SecondOfDay(9, 25) - 1);
    const std::vector<Quote> call = day.GetQuotes();
    day.PlayUntil(SecondOfDay(9, 25));
    for (size_t i = 0; i < call.size(); ++i) {
        if (day.GetListing()[i].HasMembers()) continue;
        EXPECT_EQ(call[i].bids[0].price, call[i].asks[0].price);
        EXPECT_EQ(day.GetQuotes()[i].open, call[i].bids[0].price);
        EXPECT_EQ(day.GetQuotes()[i].volume, call[i].bids[0].volume);
    }
}

TEST(MadeDay, GoesOnForReposAloneBehindTheClose) {
    MadeDay day(MakeListing(), kDate);
    day.PlayUntil(kCloseSecond);
    const std::vector<Quote> atClose = day.GetQuotes();
    day.PlayUntil(kRepoCloseSecond);
    for (size_t i = 0; i < atClose.size(); ++i) {
        const Quote& quote = day.GetQuotes()[i];
        const bool isOther = quote.volume != atClose[i].volume || quote.value != atClose[i].value;
        EXPECT_EQ(isOther, day.GetListing()[i].kind == Kind::kRepo) << day.GetListing()[i].code;
    }
}

// The second share is so cheap that its limits are one step away.
TEST(MadeDay, KeepsPricesWithinTheirLimitsAndAnIndexAtItsMembersValue) {
    MadeDay day({{kShanghai, Kind::kIndex, "000001", "", 1'000'000, 0, 0, {1, 2}},
                 {kShanghai, Kind::kAShare, "600000", "", 10'000, 1e6},
                 {kShanghai, Kind::kAShare, "600001", "", 50, 2e8}},
                kDate);
    for (int second = kOpenSecond; second <= kCloseSecond; second += kStepSeconds) {
        day.PlayUntil(second);
        const std::vector<Quote>& quotes = day.GetQuotes();
        ASSERT_NEAR(quotes[0].last, quotes[1].last * 50 + quotes[2].last * 10'000, 5);
        ASSERT_EQ(quotes[0].volume, quotes[1].volume + quotes[2].volume);
        for (const int i : {1, 2}) {
            const auto [down, up] = LimitsOf(day.GetListing()[i]);
            const Quote& quote = quotes[i];
            ASSERT_TRUE(down <= quote.low && quote.low <= quote.last && quote.last <= quote.high &&
                        quote.high <= up);
            for (const Level& level : {quote.bids.back(), quote.asks.back()})
                ASSERT_TRUE(level.price == 0 ||
                            (level.price >= down && level.price <= up && level.volume > 0));
        }
    }
}

}  // namespace
}  // namespace sample
