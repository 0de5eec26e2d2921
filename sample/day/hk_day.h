// One trading day of the Hong Kong listing, in steps of three seconds from 9:30 to 12:00 and from 13:00 to
// 16:00. Each price wanders with the market and on its own, and an index follows the shares. The same listing
// and date give the same day, however it is stepped through.
#pragma once

#include <random>
#include <utility>

#include "common/datatree/trading_periods.h"
#include "sample/day/hk_listing.h"
#include "sample/day/made_day.h"

namespace sample {

constexpr common::TradingPeriods kHkHours = {2, {{570, 720}, {780, 960}}};

struct HkDeal {
    // Its place in the listing.
    size_t security;
    int second;
    int price;
    uint32_t volume;
};

class HkDay {
public:
    // The date is YYYYMMDD.
    HkDay(HkListing listing, int date);

    // Makes the steps up to this second of the day.
    void PlayUntil(int second);
    // Those since the last call, oldest first.
    std::vector<HkDeal> TakeDeals() { return std::exchange(deals_, {}); }

    const HkListing& GetListing() const { return listing_; }
    // In the order of the listing; those of indexes have no book.
    const std::vector<Quote>& GetQuotes() const { return quotes_; }

private:
    void Step();
    void Trade(size_t place);
    void FillBook(const HkSecurity& security, Quote& quote);
    void FollowShares();
    uint32_t SomeVolume(const HkSecurity& security);

    const HkListing listing_;
    std::vector<Quote> quotes_;
    std::vector<HkDeal> deals_;
    int second_ = 0;
    std::mt19937 random_;
};

}  // namespace sample
