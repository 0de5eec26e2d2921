#include "sample/day/made_day.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace sample {
namespace {

constexpr std::pair<int, Phase> kTimetable[] = {
    {kCallSecond, Phase::kOpeningCall},    {SecondOfDay(9, 25), Phase::kBeforeOpen},
    {kOpenSecond, Phase::kTrading},        {SecondOfDay(11, 30), Phase::kLunch},
    {SecondOfDay(13, 0), Phase::kTrading}, {SecondOfDay(14, 57), Phase::kClosingCall},
    {kCloseSecond, Phase::kClosed},
};

// The part of all issued that is traded in a step, and how many steps' worth an order to a call and a level
// hold.
constexpr double kTurnover = 2.5e-6;
constexpr double kStepsInCallOrder = 2;
constexpr double kStepsInLevel = 6;
constexpr int kLotsOfTrade = 8;
// Less than half a lot.
constexpr int64_t kFewShares = 30;

// A share that jumps costs so many times its previous close.
constexpr double kJump = 1.07;

bool IsCall(Phase phase) { return phase == Phase::kOpeningCall || phase == Phase::kClosingCall; }

// The close brings Shanghai's funds and bonds no trade, but a price of the exchange's.
bool IsTradedAtClose(const Security& security) {
    return security.market != kShanghai || (security.kind != Kind::kFund && security.kind != Kind::kBond);
}

// How likely the security is traded in a step.
double ChanceOfTrade(const Security& security) { return security.kind == Kind::kAShare ? 0.7 : 0.1; }

void NotePrice(int price, Quote& quote) {
    if (quote.open == 0) quote.open = quote.low = price;
    quote.high = std::max(quote.high, price);
    quote.low = std::min(quote.low, price);
    quote.last = quote.lastTraded = price;
}

void Trade(const Security& security, Level trade, int second, Quote& quote) {
    NotePrice(trade.price, quote);
    quote.second = second;
    quote.volume += trade.volume;
    const auto volume = static_cast<double>(trade.volume);
    quote.amount += AmountOf(security, volume, trade.price);
    quote.average += (trade.price - quote.average) * volume / static_cast<double>(quote.volume);
    quote.trades += static_cast<int>(1 + trade.volume / security.Lot() / kLotsOfTrade);
}

}  // namespace

Phase PhaseAt(int second, Kind kind) {
    if (kind == Kind::kRepo && second >= SecondOfDay(13, 0))
        return second < kRepoCloseSecond ? Phase::kTrading : Phase::kClosed;
    Phase phase = Phase::kBeforeCall;
    for (const auto& [start, next] : kTimetable)
        if (second >= start) phase = next;
    return phase;
}

int64_t TellVolume(const Security& security, const Quote& quote) {
    return security.HasMembers() ? quote.volume / security.Lot() : quote.volume;
}

// On these boards prices may move twice as far as elsewhere.
int LimitTenthsOf(const Security& security) {
    return security.code.starts_with("30") || security.IsOfTechnologyBoard() ? 2 : 1;
}

PriceLimits LimitsOf(const Security& security) {
    const int tenths = LimitTenthsOf(security);
    // A double holds no tenth, but all halves that are to be rounded here.
    return {security.RoundPrice(security.prevClose * (10 - tenths) / 10.0),
            security.RoundPrice(security.prevClose * (10 + tenths) / 10.0)};
}

double AmountOf(const Security& security, double volume, double price) {
    constexpr double kLentYuan = 100;
    return volume * (security.kind == Kind::kRepo ? kLentYuan : price / kYuan);
}

// Most is traded after the open, and again before the close.
double BustleAt(int second) {
    const auto near = [&](int peak) { return std::exp(-std::abs(second - peak) / 1200.0); };
    return 0.7 + 2.5 * near(kOpenSecond) + near(kCloseSecond);
}

double UsualVolume(const Security& security) { return ChanceOfTrade(security) * kTurnover * security.issued; }

MadeDay::MadeDay(Listing listing, int date) : listing_(std::move(listing)), date_(date), random_(date) {
    for (const Security& security : listing_) quotes_.push_back({.value = 1.0 * security.prevClose});
    moves_.GoOn(kStepsOfNight, random_);
    for (size_t i = 0; i < listing_.size(); ++i) MoveValue(listing_[i], quotes_[i]);
}

bool MadeDay::PlayUntil(int second) {
    const int before = second_;
    while (second_ + kStepSeconds <= std::min(second, kRepoCloseSecond)) Step();
    return second_ != before;
}

common::CalendarTime MadeDay::TimeAt(int second) const {
    return {date_ / 10000, date_ / 100 % 100, date_ % 100, second / 3600, second / 60 % 60, second % 60};
}

MadeDay::Service MadeDay::ServiceOf(Kind kind) const {
    const Phase phase = PhaseAt(second_, kind);
    if (IsCall(phase)) return &MadeDay::ShowCall;
    if (IsCall(PhaseAt(second_ - kStepSeconds, kind))) return &MadeDay::MatchCall;
    return phase == Phase::kTrading ? &MadeDay::TradeByChance : nullptr;
}

void MadeDay::Step() {
    second_ += kStepSeconds;
    const Service ofRepos = ServiceOf(Kind::kRepo);
    const Service ofOthers = ServiceOf(Kind::kAShare);
    if (!ofRepos && !ofOthers) return;
    moves_.GoOn(1, random_);
    if (second_ == kJumpSecond) Jump();
    for (size_t i = 0; i < listing_.size(); ++i) {
        const Security& security = listing_[i];
        const Service serve = security.kind == Kind::kRepo ? ofRepos : ofOthers;
        if (!serve || security.HasMembers() || security.isSuspended) continue;
        MoveValue(security, quotes_[i]);
        (this->*serve)(security, quotes_[i]);
        // Somebody there always has a few shares to sell.
        if (int64_t& offered = quotes_[i].asks[0].volume;
            security.IsOfTechnologyBoard() && !quotes_[i].IsOfCall())
            offered = std::min(offered, kFewShares);
    }
    for (size_t i = 0; ofOthers && i < listing_.size(); ++i)
        if (listing_[i].HasMembers()) FollowMembers(listing_[i], quotes_[i]);
}

void MadeDay::MoveValue(const Security& security, Quote& quote) {
    if (security.HasMembers() || security.isSuspended) return;
    const PriceLimits limits = LimitsOf(security);
    quote.value =
        std::clamp<double>(quote.value * (1 + moves_.Of(security, random_)), limits.down, limits.up);
}

void MadeDay::Jump() {
    std::vector<size_t> shares;
    for (size_t i = 0; i < listing_.size(); ++i)
        if (listing_[i].kind == Kind::kAShare && !listing_[i].isSuspended) shares.push_back(i);
    if (shares.empty()) return;
    const size_t chosen = shares[std::uniform_int_distribution<size_t>(0, shares.size() - 1)(random_)];
    quotes_[chosen].value = kJump * listing_[chosen].prevClose;
}

void MadeDay::ShowCall(const Security& security, Quote& quote) {
    const bool isUnderWay = quote.IsOfCall();
    if (isUnderWay && Chance(0.9)) return;
    const Level match{security.RoundPrice(quote.value),
                      (isUnderWay ? quote.bids[0].volume : 0) + SomeVolume(security, kStepsInCallOrder)};
    quote.bids = quote.asks = {match};
    const int64_t rest = match.volume / 4 / security.Lot() * security.Lot();
    (match.price < security.prevClose ? quote.asks : quote.bids)[1].volume = rest;
}

void MadeDay::MatchCall(const Security& security, Quote& quote) {
    if (second_ == kCloseSecond && !IsTradedAtClose(security))
        quote.last = std::clamp(security.RoundPrice(quote.value), quote.low, quote.high);
    else
        Trade(security, quote.bids[0], second_, quote);
    FillBook(security, quote.last, quote);
}

void MadeDay::TradeByChance(const Security& security, Quote& quote) {
    if (!Chance(ChanceOfTrade(security))) return;
    const int step = security.PriceStep();
    const int bid = static_cast<int>(quote.value / step) * step;
    // A book that moves up has been bought up to its new bid, one that moves down sold down to its new ask.
    const int moved = bid - quote.bids[0].price;
    const bool isAtAsk = moved == 0 ? Chance(0.5) : moved < 0;
    const int price = std::min(isAtAsk ? bid + step : bid, LimitsOf(security).up);
    Trade(security, {price, SomeVolume(security, BustleAt(second_))}, second_, quote);
    if (moved != 0) return FillBook(security, bid, quote);
    (price == bid ? quote.bids : quote.asks)[0].volume = SomeVolume(security, kStepsInLevel);
}

void MadeDay::FillBook(const Security& security, int bestBid, Quote& quote) {
    const PriceLimits limits = LimitsOf(security);
    const auto level = [&](int steps) {
        const int price = bestBid + steps * security.PriceStep();
        return price < limits.down || price > limits.up ? Level()
                                                        : Level{price, SomeVolume(security, kStepsInLevel)};
    };
    for (int i = 0; i < std::ssize(quote.bids); ++i) {
        quote.bids[i] = level(-i);
        quote.asks[i] = level(i + 1);
    }
}

void MadeDay::FollowMembers(const Security& index, Quote& quote) const {
    double before = 0;
    double now = 0;
    quote.volume = 0;
    quote.amount = 0;
    for (const int member : index.members) {
        before += listing_[member].issued * listing_[member].prevClose;
        now += listing_[member].issued * quotes_[member].last;
        quote.volume += quotes_[member].volume;
        quote.amount += quotes_[member].amount;
    }
    // The opening call gives all members their first prices at once.
    if (now == 0) return;
    NotePrice(index.RoundPrice(index.prevClose * now / before), quote);
    quote.second = second_;
}

int64_t MadeDay::SomeVolume(const Security& security, double times) {
    const double usualLots = security.issued * kTurnover * times / security.Lot();
    return (1 + std::lround(usualLots * std::exponential_distribution()(random_))) * security.Lot();
}

}  // namespace sample
