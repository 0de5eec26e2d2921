#include "sample/day/hk_day.h"

#include <algorithm>
#include <cmath>

namespace sample {
namespace {

// The usual moves of a step, as shares of the price.
constexpr double kMarketMove = 5e-5;
constexpr double kOwnMove = 2e-4;
constexpr double kChanceOfTrade = 0.1;
// What a trade usually comes to.
constexpr double kUsualDollars = 60'000;

bool IsInSession(int second) {
    const auto holds = [second](const common::TradingPeriod& period) {
        return second > period.start * 60 && second <= period.end * 60;
    };
    return std::ranges::any_of(kHkHours.periods, holds);
}

void NotePrice(int price, Quote& quote) {
    if (quote.open == 0) quote.open = quote.low = price;
    quote.high = std::max(quote.high, price);
    quote.low = std::min(quote.low, price);
    quote.last = price;
}

}  // namespace

HkDay::HkDay(HkListing listing, int date) : listing_(std::move(listing)), random_(date) {
    for (const HkSecurity& security : listing_) {
        quotes_.push_back({.value = 1.0 * security.prevClose});
        if (!security.IsIndex()) FillBook(security, quotes_.back());
    }
}

void HkDay::PlayUntil(int second) {
    for (; second_ + kStepSeconds <= second; second_ += kStepSeconds)
        if (IsInSession(second_ + kStepSeconds)) Step();
}

void HkDay::Step() {
    std::normal_distribution<double> normal;
    const double market = kMarketMove * normal(random_);
    for (size_t i = 0; i < listing_.size(); ++i) {
        if (listing_[i].IsIndex()) continue;
        quotes_[i].value *= 1 + market + kOwnMove * normal(random_);
        if (std::bernoulli_distribution(kChanceOfTrade)(random_)) Trade(i);
    }
    FollowShares();
}

void HkDay::Trade(size_t place) {
    const HkSecurity& security = listing_[place];
    Quote& quote = quotes_[place];
    const bool isAtAsk = std::bernoulli_distribution()(random_);
    const int price = (isAtAsk ? quote.asks : quote.bids)[0].price;
    const uint32_t volume = SomeVolume(security);
    NotePrice(price, quote);
    quote.volume += volume;
    quote.amount += volume * (price / kYuan);
    deals_.push_back({place, second_ + kStepSeconds, price, volume});
    FillBook(security, quote);
}

void HkDay::FillBook(const HkSecurity& security, Quote& quote) {
    const int step = security.PriceStep();
    const int levels = static_cast<int>(quote.bids.size());
    const int bestBid = std::max(static_cast<int>(quote.value / step), levels) * step;
    for (int i = 0; i < levels; ++i) {
        quote.bids[i] = {bestBid - i * step, 3 * SomeVolume(security)};
        quote.asks[i] = {bestBid + (i + 1) * step, 3 * SomeVolume(security)};
    }
}

void HkDay::FollowShares() {
    double change = 0;
    int shares = 0;
    int64_t volume = 0;
    double amount = 0;
    for (size_t i = 0; i < listing_.size(); ++i) {
        if (!listing_[i].IsShare()) continue;
        change += quotes_[i].value / listing_[i].prevClose - 1;
        volume += quotes_[i].volume;
        amount += quotes_[i].amount;
        ++shares;
    }
    for (size_t i = 0; i < listing_.size(); ++i) {
        if (!listing_[i].IsIndex()) continue;
        NotePrice(listing_[i].RoundPrice(listing_[i].prevClose * (1 + change / shares)), quotes_[i]);
        quotes_[i].volume = volume;
        quotes_[i].amount = amount;
    }
}

uint32_t HkDay::SomeVolume(const HkSecurity& security) {
    const double usualLots = kUsualDollars / (security.prevClose / kYuan) / kHkLot;
    return (1 + std::lround(usualLots * std::exponential_distribution()(random_))) * kHkLot;
}

}  // namespace sample
