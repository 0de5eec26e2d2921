#include "sample/data_root/quote_files.h"

#include <algorithm>
#include <utility>

#include "common/text.h"
#include "sample/day/failure.h"
#include "transcoder/readers/exchange_tables.h"
#include "transcoder/readers/mktdt_writer.h"

namespace sample {
namespace {

using common::Format;
using transcoder::MktdtStream;
using Row = std::vector<std::string>;

int TimeOf(const MadeDay& day) { return day.TimeAt(day.GetSecond()).Time6(); }

MktdtStream StreamOf(const Security& security) {
    if (security.IsDebt()) return transcoder::kMktdtTradedBond;
    if (security.kind == Kind::kIndex) return transcoder::kMktdtIndex;
    if (security.kind == Kind::kIssue) return transcoder::kMktdtBond;
    return security.kind == Kind::kFund ? transcoder::kMktdtFund : transcoder::kMktdtShare;
}

// Whether it is traded, whether it may be and is listed, and whether it takes orders now.
std::string TradingPhaseOf(const Security& security, Phase phase) {
    if (security.kind == Kind::kIndex) return "";
    if (security.isSuspended) return phase == Phase::kClosed ? "E010" : "P010";
    switch (phase) {
        case Phase::kBeforeCall:
            return "S110";
        case Phase::kOpeningCall:
            return "C111";
        case Phase::kTrading:
            return "T111";
        case Phase::kClosingCall:
            return security.IsDebt() ? "T111" : "U111";
        case Phase::kClosed:
            return "E110";
        default:
            return "T110";
    }
}

std::string ShanghaiLine(const MadeDay& day, size_t place) {
    const Security& security = day.GetListing()[place];
    const Quote& quote = day.GetQuotes()[place];
    const Phase phase = PhaseAt(day.GetSecond(), security.kind);
    // The bonds' file counts a thousand yuan of face value.
    const int unit = security.IsDebt() ? security.Lot() : 1;
    transcoder::MktdtRecord record{};
    record.stream = StreamOf(security);
    common::SetText(record.code, security.code);
    common::SetText(record.symbol, security.name);
    record.volume = static_cast<double>(TellVolume(security, quote) / unit);
    record.amount = quote.amount;
    record.prevClose = record.prevIopv = security.prevClose / kYuan;
    record.open = quote.open / kYuan;
    record.high = quote.high / kYuan;
    record.low = quote.low / kYuan;
    record.last = quote.lastTraded / kYuan;
    record.close = phase == Phase::kClosed ? quote.last / kYuan : 0;
    const auto tell = [unit](const Level& level) {
        return transcoder::MktdtLevel{level.price / kYuan, static_cast<double>(level.volume / unit)};
    };
    std::ranges::transform(quote.bids, record.bids, tell);
    std::ranges::transform(quote.asks, record.asks, tell);
    record.iopv = quote.value / kYuan;
    common::SetText(record.tradingPhase, TradingPhaseOf(security, phase));
    record.time = quote.second == 0 ? 0 : day.TimeAt(quote.second).Time6();
    return MakeMktdtLine(record) + '\n';
}

// Before the opening, in it, from then on, and behind the close of all.
const char* StatusOf(Phase phase) {
    if (phase == Phase::kBeforeCall) return "S000";
    if (phase == Phase::kOpeningCall) return "T000";
    return phase == Phase::kClosed ? "E111" : "T100";
}

std::string ShanghaiHead(const MadeDay& day, size_t count, size_t length) {
    // By then all records have been written since the close.
    constexpr int kOverSecond = kCloseSecond + 60;
    std::string status = StatusOf(PhaseAt(day.GetSecond()));
    if (day.GetSecond() >= kCloseSecond && day.GetSecond() < kOverSecond) status = "E100";
    return transcoder::MakeMktdtHeadLine({day.GetDate(), TimeOf(day), status}, count, length);
}

std::string ShanghaiBondHead(const MadeDay& day, size_t count, size_t length) {
    // Convertibles end with the shares, repos later: each has a mark of its own behind that of all.
    std::string status = StatusOf(PhaseAt(day.GetSecond(), Kind::kRepo));
    status[3] = PhaseAt(day.GetSecond()) == Phase::kClosed ? '1' : '0';
    status += status[2];
    return transcoder::MakeMktdtHeadLine({day.GetDate(), TimeOf(day), status, "XBTP1.00"}, count, length);
}

const std::vector<transcoder::FieldLayout>& ShenzhenColumns() {
    static const std::vector<transcoder::FieldLayout> columns = transcoder::SjshqColumns();
    return columns;
}

// The table's head and its first row, which tells date and time, and whether all quotes are those of the
// close.
std::string ShenzhenHead(const MadeDay& day, size_t count, size_t /*length*/) {
    const bool isClosed = PhaseAt(day.GetSecond(), Kind::kRepo) == Phase::kClosed;
    Row row = {"000000", std::to_string(day.GetDate()), "1.000", "0.000",
               "0.000",  isClosed ? "1" : "0",          "0.000", std::to_string(TimeOf(day))};
    for (size_t i = row.size(); i < ShenzhenColumns().size(); ++i)
        row.push_back(transcoder::MakeZero(ShenzhenColumns()[i]));
    return MakeDbfHead(ShenzhenColumns(), count + 1) + MakeDbfRecord(ShenzhenColumns(), row);
}

std::string ShenzhenRecord(const MadeDay& day, size_t place) {
    constexpr char kNoLow[] = "99999.999";
    const Security& security = day.GetListing()[place];
    const Quote& quote = day.GetQuotes()[place];
    const bool isTraded = quote.last != 0;
    // Of 100 units: as they were worth at the last close, and now.
    const bool isFund = security.kind == Kind::kFund;
    const double valueBefore = isFund ? security.prevClose / kYuan * 100 : 0;
    const double value = isFund ? quote.value / kYuan * 100 : 0;
    Row row = {security.code,
               security.name,
               YuanText(security.prevClose),
               YuanText(quote.open),
               YuanText(quote.last),
               std::to_string(quote.volume),
               Format("%.3f", quote.amount),
               std::to_string(quote.trades),
               YuanText(quote.high),
               isTraded || security.HasMembers() ? YuanText(quote.low) : kNoLow,
               Format("%.2f", valueBefore),
               Format("%.2f", value),
               YuanText(isTraded ? quote.last - security.prevClose : 0),
               "0.000",
               "0"};
    const auto tell = [&row](const Level& level) {
        row.insert(row.end(), {YuanText(level.price), std::to_string(level.volume)});
    };
    std::for_each(quote.asks.rbegin(), quote.asks.rend(), tell);
    std::ranges::for_each(quote.bids, tell);
    return MakeDbfRecord(ShenzhenColumns(), row);
}

std::string ShenzhenEnd(std::string_view /*before*/) { return {common::kDbfFileEnd}; }

// Of the file's securities, by the kind of their records and by their codes.
std::vector<size_t> PlacesOf(const Listing& listing, bool (*isHeld)(const Security&)) {
    std::vector<size_t> places;
    for (size_t i = 0; i < listing.size(); ++i)
        if (isHeld(listing[i])) places.push_back(i);
    std::ranges::sort(places, {}, [&](size_t place) {
        const Security& security = listing[place];
        return std::pair(security.market == kShanghai ? StreamOf(security) : 0, security.code);
    });
    return places;
}

std::vector<QuoteForm> FormsOf(const Listing& listing) {
    const auto ofShares = [](const Security& one) { return one.market == kShanghai && !one.IsDebt(); };
    const auto ofBonds = [](const Security& one) { return one.market == kShanghai && one.IsDebt(); };
    const auto ofShenzhen = [](const Security& one) { return one.IsOfShenzhenFeed(); };
    return {{kShanghaiQuotes, PlacesOf(listing, ofShares), ShanghaiHead, ShanghaiLine,
             transcoder::MakeMktdtTrailer},
            {kShanghaiBondQuotes, PlacesOf(listing, ofBonds), ShanghaiBondHead, ShanghaiLine,
             transcoder::MakeMktdtTrailer},
            {kShenzhenQuotes, PlacesOf(listing, ofShenzhen), ShenzhenHead, ShenzhenRecord, ShenzhenEnd}};
}

// Others write this one, and replace it whole.
void WriteBToHQuotes(const MadeDay& day) {
    const auto isHeld = [](const Security& one) { return one.kind == Kind::kBToHShare; };
    const QuoteForm form{kBToHQuotes, PlacesOf(day.GetListing(), isHeld), ShenzhenHead, ShenzhenRecord,
                         ShenzhenEnd};
    WriteWhole(form.path, form.MakeFile(day));
}

}  // namespace

void WriteQuoteFiles(const MadeDay& day) {
    for (const QuoteForm& form : FormsOf(day.GetListing())) WriteWhole(form.path, form.MakeFile(day));
    WriteBToHQuotes(day);
}

PlayedQuotes::PlayedQuotes(const MadeDay& day) : second_(day.GetSecond()), millis_(second_ * int64_t{1000}) {
    for (const QuoteForm& form : FormsOf(day.GetListing())) rounds_.emplace_back(form, day);
    WriteBToHQuotes(day);
}

void PlayedQuotes::Follow(const MadeDay& day, int64_t millis) {
    if (second_ == kRepoCloseSecond) return;
    const bool isNew = std::exchange(second_, day.GetSecond()) != day.GetSecond();
    const int64_t passed = millis - std::exchange(millis_, millis);
    for (QuoteRound& round : rounds_)
        second_ == kRepoCloseSecond ? round.WriteAll(day) : round.GoOn(day, passed);
    if (isNew) WriteBToHQuotes(day);
}

}  // namespace sample
