/*
 * Keeps one market's securities at fixed places for the day and makes its pushes and answers from
 * the made day's quotes. The constructor lists the securities and follows the day once, so that
 * quotes, time and phase are there before anything is told. After that Follow alone changes them;
 * the Tell and Make methods and Answer read this state, and the phase decides which kinds of push
 * are made. Quotes are pushed in blocks, while tables such as the codes go out as whole records in
 * frames.
 */
#include "sample/upstream/upstream_market.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "sample/relay/made_records.h"

namespace sample {

using common::Bytes;
using common::UpstreamFunction;

namespace {

constexpr uint8_t kServedState = 1;
constexpr size_t kPageSecurities = 40;

// What the marks of a status are on a quiet morning.
constexpr char kShanghaiMark = ' ';
constexpr char kShenzhenMark = '.';

// Clients meet all units that there are.
uint16_t UnitOf(const common::KindRecord& kind) {
    constexpr int kBondLot = 10;
    // Fewer than three decimals are told in hundredths: 12340 thousandths become 1234. With three
    // or more, a trading unit of ten keeps thousandths, and any other gets ten-thousandths, where
    // 1234 becomes 12340.
    if (kind.decimals < 3) return 100;
    return kind.tradingUnit == kBondLot ? 1000 : 10000;
}

template <class Record>
void Append(const Record& record, MessageData& data) {
    const Bytes bytes = common::RecordBytes(record);
    data.insert(data.end(), bytes.begin(), bytes.end());
}

// Whole records, each frame's behind the same first bytes.
template <class Record>
std::vector<MessageData> MakeFrames(const std::vector<Record>& records, std::optional<uint16_t> before = {}) {
    std::vector<MessageData> frames;
    for (const Record& record : records) {
        // A record isn't split: if it would pass kDataRoom, a new frame begins, and the first
        // bytes are counted in the size.
        if (frames.empty() || frames.back().size() + sizeof(record) > kDataRoom) {
            frames.emplace_back();
            if (before) Append(*before, frames.back());
        }
        Append(record, frames.back());
    }
    return frames;
}

uint32_t WholeSteps(uint32_t thousandths, int unit) {
    // With a unit of 100 the step is 10, so 12345 becomes 12340; units of 1000 and more change
    // nothing. The quote kept here thus has no digits that its unit couldn't tell a client.
    const uint32_t step = unit < 1000 ? 1000 / unit : 1;
    return thousandths / step * step;
}

// During the opening call all that is told is the price, what would be matched at it, and what is left over.
void ShowCall(uint32_t valueBefore, common::StockSnapshotL2Record& quote) {
    // What isn't told is kept out of the quote as well, with the value of before left standing.
    quote.allBids = quote.allAsks = {};
    quote.refValue = valueBefore;
}

}  // namespace

UpstreamMarket::UpstreamMarket(uint8_t number, const MadeDay& day, const common::KindFile& kinds)
    : number_(number),
      exchange_(number == common::kUpstreamShenzhenL1 ? kShenzhen : kShanghai),
      functions_(FunctionsOf(number)),
      isPlain_(number == common::kUpstreamShenzhenL1),
      date_(static_cast<uint32_t>(day.GetDate())) {
    // The order matters: Follow fills the quotes of the securities that List has set up. Its
    // pushes are dropped here, and a client that registers gets TellAll instead.
    List(day, kinds);
    Follow(day, day.GetSecond());
}

UpstreamMarket::Functions UpstreamMarket::FunctionsOf(uint8_t number) {
    using enum UpstreamFunction;
    if (number == common::kUpstreamShanghaiL2)
        return {kCodesL2, kIndexesL2, kStocksL2, kSnapshotsL2, kIndexPushL2, kSnapshotPushL2};
    // The two Level-1 markets differ only in the function of their code table.
    return {number == common::kUpstreamShenzhenL1 ? kShenzhenCodesL1 : kShanghaiCodesL1,
            kIndexesL1,
            kStocksL1,
            kSnapshotsL1,
            kIndexPushL1,
            kSnapshotPushL1};
}

void UpstreamMarket::List(const MadeDay& day, const common::KindFile& kinds) {
    // A type's index here is the category's number, by which the loop below looks up the unit of a
    // code's type.
    for (int i = 0; i < kinds.categoryCounts[exchange_]; ++i)
        types_.push_back({{}, UnitOf(kinds.kinds[exchange_][i])});
    for (size_t i = 0; i < day.GetListing().size(); ++i) {
        const Security& security = day.GetListing()[i];
        if (security.market != exchange_) continue;
        common::UpstreamCode code{};
        code.type = TypeOf(security, kinds);
        common::SetText(code.code, security.code);
        common::SetText(code.name, security.name);
        // The place is the index in codes_, securities_ and listed_ alike, for the three grow
        // together below. TellMarks relies on it.
        const UpstreamSecurity listed{.place = static_cast<uint16_t>(codes_.size()),
                                      .unit = types_.at(code.type).priceUnit,
                                      .lot = security.Lot(),
                                      .isIndex = security.kind == Kind::kIndex};
        if (IsLevel2())
            code.prevClose = static_cast<int32_t>(listed.PriceOf(security.prevClose));
        else
            std::ranges::fill(code.status, exchange_ == kShanghai ? kShanghaiMark : kShenzhenMark);
        codes_.push_back(code);
        securities_.push_back(listed);
        listed_.push_back(i);
    }
}

std::vector<UpstreamPush> UpstreamMarket::Follow(const MadeDay& day, int second) {
    // time_ and phase_ change first, because MakeQuote, TellTime and TellQuotes read the new ones.
    const uint32_t before = std::exchange(time_, day.TimeAt(second).Time6());
    const Phase phaseBefore = std::exchange(phase_, PhaseAt(second));
    std::vector<UpstreamPush> pushes;
    pushes.push_back(TellTime());
    details_.Begin(before, time_);
    Chosen changed;
    for (size_t i = 0; i < securities_.size(); ++i) {
        UpstreamSecurity& security = securities_[i];
        const common::StockSnapshotL2Record old = security.quote;
        // MakeQuote still sees the old quote in security, as the assignment comes after it has
        // returned; the value that ShowCall keeps is taken from there.
        security.quote = MakeQuote(day.GetListing()[listed_[i]], day.GetQuotes()[listed_[i]], security);
        if (std::ranges::equal(common::RecordBytes(old), common::RecordBytes(security.quote))) continue;
        changed.push_back(&security);
        if (IsLevel2() && !security.isIndex && phase_ != Phase::kOpeningCall) details_.Add(security, old);
    }
    TellQuotes(changed, pushes);
    // Rankings cover all securities and would be made again even in a quiet step.
    if (IsLevel2() && !changed.empty()) details_.TakePushes(securities_, pushes);
    // Told at the one step that enters the closed phase; who registers later gets the closes from
    // TellAll.
    if (phase_ == Phase::kClosed && phaseBefore != phase_) TellCloses(pushes);
    return pushes;
}

common::StockSnapshotL2Record UpstreamMarket::MakeQuote(const Security& security, const Quote& quote,
                                                        const UpstreamSecurity& before) const {
    // Zeroed, so that fields left unset compare equal in Follow.
    common::StockSnapshotL2Record record{};
    MakeRecord(security, quote, record);
    for (common::DriverLevel* all : {&record.allBids, &record.allAsks})
        all->price = WholeSteps(all->price, before.unit);
    if (phase_ == Phase::kOpeningCall && IsLevel2()) ShowCall(before.quote.refValue, record);
    return record;
}

// The pointers stay valid, as securities_ doesn't grow after the constructor.
UpstreamMarket::Chosen UpstreamMarket::All() const {
    Chosen all;
    for (const UpstreamSecurity& security : securities_) all.push_back(&security);
    return all;
}

std::vector<UpstreamPush> UpstreamMarket::TellAll() const {
    std::vector<UpstreamPush> pushes;
    pushes.push_back(TellTime());
    TellMarks(pushes);
    TellQuotes(All(), pushes);
    if (phase_ == Phase::kClosed) TellCloses(pushes);
    return pushes;
}

UpstreamPush UpstreamMarket::TellTime(int days) const {
    BlockList block(isPlain_);
    block.Add(common::UpstreamMarketTime{number_, kServedState, date_ + days, time_});
    return {UpstreamFunction::kMarketTimePush, block.Take().front()};
}

UpstreamPush UpstreamMarket::TellStranger() const {
    // One behind the last place is the first that the table doesn't have. The last security
    // mustn't be an index, for MakeSnapshots leaves these out and front() needs a frame.
    UpstreamSecurity stranger = securities_.back();
    ++stranger.place;
    return {functions_.snapshotPush, MakeSnapshots({&stranger}).front()};
}

void UpstreamMarket::TellMarks(std::vector<UpstreamPush>& pushes) const {
    if (IsLevel2()) {
        BlockList blocks(isPlain_);
        for (const UpstreamSecurity& security : securities_)
            blocks.Add(common::UpstreamPrefixText{security.place, {kShanghaiMark}});
        return blocks.TakeAs(UpstreamFunction::kPrefixPush, pushes);
    }
    std::vector<common::UpstreamStatus> marks;
    for (const UpstreamSecurity& security : securities_) {
        marks.push_back({.security = security.place, .status = {}});
        std::ranges::copy(codes_[security.place].status, marks.back().status);
    }
    for (MessageData& data : MakeFrames(marks)) pushes.push_back({UpstreamFunction::kStatusPush, data});
}

// Clients keep these as the closes of the day before.
void UpstreamMarket::TellCloses(std::vector<UpstreamPush>& pushes) const {
    // It is prevClose that is told here, not the last price, for indexes too and in the unit of
    // the security.
    BlockList blocks(isPlain_);
    for (const UpstreamSecurity& security : securities_)
        blocks.Add(common::UpstreamClosePrice{security.place, security.PriceOf(security.quote.prevClose)});
    blocks.TakeAs(UpstreamFunction::kClosePricePush, pushes);
}

void UpstreamMarket::TellQuotes(const Chosen& securities, std::vector<UpstreamPush>& pushes) const {
    for (MessageData& data : MakeIndexes(securities)) pushes.push_back({functions_.indexPush, data});
    // Only Level 2 tells the opening call as single prices; Level 1 gets snapshots in that phase
    // too. Indexes go out above in all phases.
    if (phase_ != Phase::kOpeningCall || !IsLevel2()) {
        for (MessageData& data : MakeSnapshots(securities)) pushes.push_back({functions_.snapshotPush, data});
        return;
    }
    BlockList blocks(isPlain_);
    for (const UpstreamSecurity* security : securities)
        if (!security->isIndex) blocks.Add(MakeSinglePrice(*security));
    blocks.TakeAs(UpstreamFunction::kSinglePricePush, pushes);
}

std::vector<MessageData> UpstreamMarket::MakeIndexes(const Chosen& securities) const {
    BlockList blocks(isPlain_);
    for (const UpstreamSecurity* security : securities) {
        if (!security->isIndex) continue;
        IsLevel2() ? blocks.Add(MakeIndexL2(*security)) : blocks.Add(MakeIndexL1(*security));
    }
    return blocks.Take();
}

std::vector<MessageData> UpstreamMarket::MakeSnapshots(const Chosen& securities) const {
    BlockList blocks(isPlain_);
    for (const UpstreamSecurity* security : securities) {
        if (security->isIndex) continue;
        IsLevel2() ? blocks.Add(MakeSnapshotL2(*security)) : blocks.Add(MakeSnapshotL1(*security));
    }
    return blocks.Take();
}

common::UpstreamMarket UpstreamMarket::GetInfo() const {
    return {.market = number_,
            .state = kServedState,
            .codeCount = static_cast<uint16_t>(codes_.size()),
            .typeCount = static_cast<uint8_t>(types_.size()),
            .reserved1 = 0,
            .date = date_,
            .reserved2 = {}};
}

std::vector<MessageData> UpstreamMarket::Answer(UpstreamFunction function, uint16_t start) const {
    // Only a page heeds the start; the codes' frames begin with a zero in the place where a page
    // tells its next start.
    if (function == functions_.codes) return MakeFrames(codes_, uint16_t{0});
    if (function == functions_.indexes) return MakeIndexes(All());
    if (function == functions_.snapshots) return MakeSnapshots(All());
    if (function == functions_.stocks) return MakePage(start);
    if (function == UpstreamFunction::kPrefixes && IsLevel2()) return MakePrefixes();
    return {};
}

std::vector<MessageData> UpstreamMarket::MakePage(uint16_t start) const {
    Chosen page;
    // Indexes are passed over but counted in next: with three of them at the front, the page from
    // 0 holds 40 stocks and tells 43 as the next start. With no stock left the page is empty and
    // there is no frame.
    size_t next = start;
    for (; next < securities_.size() && page.size() < kPageSecurities; ++next)
        if (!securities_[next].isIndex) page.push_back(&securities_[next]);
    const auto nextStart = static_cast<uint16_t>(next);
    if (IsLevel2()) {
        std::vector<common::UpstreamStockL2> stocks;
        for (const UpstreamSecurity* security : page) stocks.push_back(MakePlainStock(*security));
        return MakeFrames(stocks, nextStart);
    }
    std::vector<MessageData> frames = MakeSnapshots(page);
    for (MessageData& frame : frames) {
        const Bytes bytes = common::RecordBytes(nextStart);
        frame.insert(frame.begin(), bytes.begin(), bytes.end());
    }
    return frames;
}

std::vector<MessageData> UpstreamMarket::MakePrefixes() const {
    std::vector<common::UpstreamPrefix> prefixes;
    for (const UpstreamSecurity& security : securities_)
        prefixes.push_back({security.place, kShanghaiMark, {}});
    // All prefixes are in this one answer, so the start told is the end of the table.
    return MakeFrames(prefixes, static_cast<uint16_t>(securities_.size()));
}

}  // namespace sample
