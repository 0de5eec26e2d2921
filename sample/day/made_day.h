// One trading day of the listed securities, in steps of three seconds: the opening call, morning, lunch
// break, afternoon and closing call; repos trade half an hour longer, without that call. Each price wanders
// with the market, with its industry and on its own; an index is the value of its members. Once a day one
// share jumps. The same listing and date give the same day, however it is stepped through.
#pragma once

#include <cstdint>
#include <random>

#include "common/calendar.h"
#include "sample/day/moves.h"

namespace sample {

constexpr int SecondOfDay(int hour, int minute) { return (hour * 60 + minute) * 60; }

constexpr int kCallSecond = SecondOfDay(9, 15);
constexpr int kOpenSecond = SecondOfDay(9, 30);
constexpr int kCloseSecond = SecondOfDay(15, 0);
constexpr int kRepoCloseSecond = SecondOfDay(15, 30);
constexpr int kJumpSecond = SecondOfDay(10, 0);
constexpr int kStepSeconds = 3;

enum class Phase { kBeforeCall, kOpeningCall, kBeforeOpen, kTrading, kLunch, kClosingCall, kClosed };

Phase PhaseAt(int second, Kind kind = Kind::kAShare);

struct Level {
    int price = 0;
    int64_t volume = 0;
};

// Prices are 0 before the first trade, and in a level that nobody has ordered at.
struct Quote {
    int open = 0;
    int high = 0;
    int low = 0;
    // Behind the close the exchange's closing price, which need not be that of the last trade.
    int last = 0;
    int lastTraded = 0;
    // In shares and in yuan; of an index its members'.
    int64_t volume = 0;
    double amount = 0;
    int trades = 0;
    // Of the day, when it was last traded; 0 before the first trade.
    int second = 0;
    // During a call the first of both has the price and the volume that would be matched, and the second of
    // the side that has more the rest, without a price.
    std::array<Level, 5> bids{};
    std::array<Level, 5> asks{};
    // What it is worth, between the steps of its price. Of a fund that is its unit value.
    double value = 0;
    // The mean price of all that was traded.
    double average = 0;

    // Nobody is told of single orders then.
    bool IsOfCall() const { return bids[0].price != 0 && bids[0].price == asks[0].price; }
};

// As the exchanges tell it: of indexes and totals in lots.
int64_t TellVolume(const Security& security, const Quote& quote);

struct PriceLimits {
    int down;
    int up;
};

PriceLimits LimitsOf(const Security& security);
// How many tenths of the close before they are away from it.
int LimitTenthsOf(const Security& security);

// What so much costs at the price, in yuan. Of repos it is the money that is lent.
double AmountOf(const Security& security, double volume, double price);

// How much more than usual is traded at this second of the day.
double BustleAt(int second);
// What is usually traded of a security in a step of the sessions, in shares.
double UsualVolume(const Security& security);

class MadeDay {
public:
    // The date is YYYYMMDD.
    MadeDay(Listing listing, int date);

    // Makes the steps up to this second of the day, but none behind the repos' close. False when there was
    // none.
    bool PlayUntil(int second);

    int GetDate() const { return date_; }
    // Of the last step.
    int GetSecond() const { return second_; }
    // Of any second of its day.
    common::CalendarTime TimeAt(int second) const;
    const Listing& GetListing() const { return listing_; }
    // In the order of the listing.
    const std::vector<Quote>& GetQuotes() const { return quotes_; }

private:
    using Service = void (MadeDay::*)(const Security&, Quote&);

    // What a security of the kind gets in this step; null while it rests.
    Service ServiceOf(Kind kind) const;
    void Step();
    // By as much as it moves in the stretch of time that its moves are at.
    void MoveValue(const Security& security, Quote& quote);
    // To a price that nobody misses.
    void Jump();
    void ShowCall(const Security& security, Quote& quote);
    void MatchCall(const Security& security, Quote& quote);
    void TradeByChance(const Security& security, Quote& quote);
    void FillBook(const Security& security, int bestBid, Quote& quote);
    void FollowMembers(const Security& index, Quote& quote) const;

    bool Chance(double share) { return std::bernoulli_distribution(share)(random_); }
    // Whole lots, on average so many times what the security trades in a step.
    int64_t SomeVolume(const Security& security, double times);

    const Listing listing_;
    const int date_;
    std::vector<Quote> quotes_;
    int second_ = 0;
    std::mt19937 random_;
    Moves moves_;
};

}  // namespace sample
