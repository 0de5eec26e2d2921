#include "transcoder/net/upstream/upstream_quotes.h"

#include <gmock/gmock.h>

#include <cmath>

#include "common/wire/upstream_records.h"
#include "transcoder/market/level2/test_level2.h"
#include "transcoder/net/upstream/take_record.h"
#include "transcoder/sources/test_exchange.h"

namespace transcoder {
namespace {

using common::UpstreamFunction;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr int16_t kOnlyFrame = 100, kFirstOfTwo = 200, kLastOfTwo = 201;

// The server's securities. Prices of the index and the fund come in ten-thousandths, those of the share in
// fen and those of the bond, whose type isn't told, in thousandths.
enum Place : uint16_t { kIndex, kShare, kFund, kBond };
const std::vector<uint16_t> kUnits = {10000, 100, 10000};

std::string MakeMarket(uint8_t market, int codes, const std::vector<uint16_t>& units) {
    const common::UpstreamMarket info{
        market, 1, static_cast<uint16_t>(codes), static_cast<uint8_t>(units.size()), 0, 20240305, {}};
    std::string text(common::RecordText(info));
    for (const uint16_t unit : units) text += common::RecordText(common::UpstreamType{{}, unit});
    return text;
}

std::string MakeCode(uint8_t type, std::string_view code, int prevClose) {
    common::UpstreamCode record{};
    record.type = type;
    SetText(record.code, code);
    record.prevClose = prevClose;
    return std::string(common::RecordText(record));
}

template <class... Records>
std::string MakeBlock(bool isPlain, const Records&... records) {
    common::FieldWriter block(2000, isPlain);
    EXPECT_TRUE((block.Write(records) && ...));
    return std::string(common::TextOf(block.GetBlock()));
}

template <class... Records>
std::string MakeRecords(const Records&... records) {
    return (std::string(common::RecordText(records)) + ...);
}

// A client that has the server's codes.
struct QuoteClient {
    explicit QuoteClient(uint8_t serverMarket)
        : market(serverMarket), quotes(host, table, market, IsLevel2() ? &store : nullptr) {
        TakeMarket(4);
        EXPECT_EQ(
            Take(Codes(), "  " + MakeCode(0, "000001", 30000000) + MakeCode(1, "600000", 1000), kFirstOfTwo),
            Taken::kMore);
        EXPECT_EQ(table.Count(), 0);
        EXPECT_EQ(
            Take(Codes(), "  " + MakeCode(2, "510050", 25004) + MakeCode(9, "019001", 100500), kLastOfTwo),
            Taken::kDone);
    }

    bool IsLevel2() const { return market == common::kUpstreamShanghaiL2; }
    UpstreamFunction Codes() const {
        return IsLevel2() ? UpstreamFunction::kCodesL2 : UpstreamFunction::kShanghaiCodesL1;
    }
    void TakeMarket(int codes) {
        EXPECT_TRUE(quotes.TakeMarket(common::BytesOf("1234" + MakeMarket(market, codes, kUnits))));
    }
    Taken Take(UpstreamFunction function, const std::string& data, int16_t status = kOnlyFrame,
               uint16_t sequence = 1) {
        const TakenMessage taken = quotes.Take({function, sequence, status, common::BytesOf(data)});
        nextStart = taken.nextStart;
        return taken.taken;
    }
    QuoteRecord Quote(int place) const {
        QuoteRecord quote{};
        EXPECT_TRUE(table.Copy(place, quote));
        return quote;
    }
    // From the last place to the first.
    std::vector<int> TakeChanged() {
        std::vector<int> places;
        QuoteRecord quote;
        for (int i = table.Count(); (i = table.TakeChanged(i - 1, quote)) >= 0;) places.push_back(i);
        return places;
    }

    const uint8_t market;
    const platform::TestFolder folder;
    TestHost host;
    TestPushes pushes;
    QuoteTable table;
    Level2Store store{host, pushes, kShanghai, "上海Level2", table};
    UpstreamQuotes quotes;
    int nextStart = 0;
};

TEST(UpstreamQuotes, FindsTheClientsMarketBehindOthers) {
    const std::string mine = MakeMarket(common::kUpstreamShanghaiL2, 7, kUnits);
    const std::string other = MakeMarket(common::kUpstreamShenzhenL1, 5, std::vector<uint16_t>(40, 100));
    const struct {
        const char* what;
        std::string markets;
        int codes;
    } cases[] = {
        {"alone", mine, 7},
        {"behind one of many types", other + mine, 7},
        {"absent", other, 0},
        {"cut in its types", mine.substr(0, mine.size() - 1), 0},
        {"behind one that is cut", other.substr(0, 40), 0},
        {"without types", MakeMarket(common::kUpstreamShanghaiL2, 7, {}), 0},
        {"nothing", "", 0},
    };
    QuoteClient client(common::kUpstreamShanghaiL2);
    for (const auto& [what, markets, codes] : cases) {
        const auto found = client.quotes.TakeMarket(common::BytesOf("1234" + markets));
        EXPECT_EQ(found ? int{found->codeCount} : 0, codes) << what;
    }
}

TEST(UpstreamQuotes, ACodeTableReplacesTheOldOneWholeOrNotAtAll) {
    QuoteClient client(common::kUpstreamShanghaiL2);
    std::vector<uint32_t> prevCloses;
    for (const Place place : {kIndex, kShare, kFund, kBond})
        prevCloses.push_back(+client.Quote(place).prevClose);
    EXPECT_THAT(prevCloses, ElementsAre(3000000, 10000, 2500, 100500));
    EXPECT_THAT(client.TakeChanged(), IsEmpty());

    client.TakeMarket(1);
    EXPECT_EQ(client.Take(client.Codes(), "  "), Taken::kDone);
    EXPECT_EQ(client.quotes.CodeCount(), 0);
    const std::string two = "  " + MakeCode(1, "600001", 0) + MakeCode(1, "600002", 0);
    EXPECT_EQ(client.Take(client.Codes(), two), Taken::kBad);
    EXPECT_EQ(client.table.Count(), 4);

    client.TakeMarket(2);
    EXPECT_EQ(client.Take(client.Codes(), two + "cut"), Taken::kDone);
    EXPECT_EQ(client.table.Count(), 2);
}

TEST(UpstreamQuotes, ALoginKeepsTheOrdersThatStillWaitAtTheBestPrices) {
    QuoteClient client(common::kUpstreamShanghaiL2);
    COrderQueue& queue = client.store.Slot(kShare)->queue;
    queue.SetQueue(Side::kBuy, 9990, 1, std::array{100.0});
    queue.SetQueue(Side::kSell, 10020, 1, std::array{100.0});
    client.TakeMarket(1);
    client.Take(client.Codes(), "  " + MakeCode(1, "600000", 1000));
    common::UpstreamSnapshotL2 snapshot{};
    snapshot.last = 1000;
    snapshot.volume = 100;
    snapshot.bids[0] = {-1, 100};
    snapshot.asks[0] = {1, 100};
    client.Take(UpstreamFunction::kSnapshotsL2, MakeBlock(true, snapshot));
    EXPECT_EQ(queue.Held().buy.orders, 1);
    EXPECT_EQ(queue.Held().sell.orders, 0);
    EXPECT_EQ(&client.store.Slot(0)->queue, &queue);
}

// Level 1 keeps the fourth decimal, which open funds need. Level 2 has thousandths.
TEST(UpstreamQuotes, IndexesAndStocksComeInBothForms) {
    for (const bool isPlain : {false, true}) {
        QuoteClient one(common::kUpstreamShanghaiL1), two(common::kUpstreamShanghaiL2);
        EXPECT_EQ(one.Take(UpstreamFunction::kIndexPushL1,
                           MakeBlock(isPlain, common::UpstreamIndexL1{kIndex, 30000000, 5, 10019, 20, -100000,
                                                                      1200, 5000})),
                  Taken::kDone);
        EXPECT_EQ(FiguresOf(one.Quote(kIndex)), "29900000 30000005 30010019 30000000 30000020 5000 1200");
        EXPECT_EQ(int32_t{one.Quote(kIndex).priceUnit}, 10000);
        EXPECT_EQ(
            two.Take(UpstreamFunction::kIndexPushL2,
                     MakeBlock(isPlain, common::UpstreamIndexL2{kIndex, 30000000, 5, 10019, 20, 1200, 5000})),
            Taken::kDone);
        EXPECT_EQ(FiguresOf(two.Quote(kIndex)), "3000000 3000000 3001001 3000000 3000002 5000 1200");

        common::UpstreamSnapshotL1 first{.security = kShare,
                                         .last = 1010,
                                         .openAbove = -5,
                                         .highAbove = 1,
                                         .lowAbove = -20,
                                         .prevCloseAbove = -10,
                                         .limitUpAbove = 90,
                                         .limitDownAbove = -110,
                                         .amount = 12800,
                                         .volume = 1300,
                                         .tradeCount = 6,
                                         .bids = {{-1, 500}, {-2, 600}},
                                         .asks = {{1, 700}},
                                         .valuation = 12345,
                                         .extra = 77};
        for (common::UpstreamLevel* level : {&first.bids[2], &first.asks[1]}) level->above = -1010;
        one.Take(UpstreamFunction::kSnapshotsL1, MakeBlock(isPlain, first));
        QuoteRecord quote = one.Quote(kShare);
        EXPECT_EQ(FiguresOf(quote), "10000 10050 10110 9900 10100 1300 12800");
        EXPECT_EQ(LevelsOf(quote).substr(0, 24), "10090x500 10080x600 0x0 ");
        EXPECT_EQ(Values(quote.limitUp, quote.limitDown, quote.tradeCount, quote.refValue, quote.peRatio),
                  std::tuple(11000u, 9000u, 6u, 1235, 77));

        common::UpstreamSnapshotL2 second{.security = kFund,
                                          .last = 25006,
                                          .openAbove = -6,
                                          .highAbove = 10,
                                          .lowAbove = -10,
                                          .amount = 3000,
                                          .volume = 1200,
                                          .tradeCount = 40,
                                          .bids = {{-10, 100}},
                                          .asks = {{10, 200}},
                                          .allBids = {-100, 9000},
                                          .allAsks = {100, 8000},
                                          .valuation = 12344};
        two.Take(UpstreamFunction::kSnapshotPushL2, MakeBlock(isPlain, second));
        quote = two.Quote(kFund);
        EXPECT_EQ(FiguresOf(quote), "2500 2500 2501 2499 2500 1200 3000");
        EXPECT_EQ(Values(quote.avgBidPrice, quote.avgAskPrice, quote.totalBidVolume, quote.totalAskVolume,
                         quote.refValue),
                  std::tuple(2490u, 2510u, 9000.0, 8000.0, 1234));
        EXPECT_THAT(two.TakeChanged(), ElementsAre(kFund, kIndex));
    }
}

TEST(UpstreamQuotes, ABoardsTotalsComeInHundreds) {
    QuoteRecord totals{};
    totals.market = kShenzhen;
    SetText(totals.code, "395099");
    common::UpstreamSnapshotL1 record{};
    record.amount = 12800;
    record.volume = 1300;
    TakeRecord(record, totals);
    EXPECT_EQ(Values(totals.volume, totals.amount), std::tuple(130000.0, 12800.0));
}

TEST(UpstreamQuotes, AVolumeThatNoDayCanHaveChangesNothing) {
    QuoteClient client(common::kUpstreamShanghaiL1);
    common::UpstreamSnapshotL1 snapshot{};
    snapshot.security = kShare;
    snapshot.volume = 1300;
    client.Take(UpstreamFunction::kSnapshotsL1, MakeBlock(true, snapshot));
    const std::string figures = FiguresOf(client.Quote(kShare));
    snapshot.last = 2000;
    snapshot.volume = 1e13;
    EXPECT_EQ(client.Take(UpstreamFunction::kSnapshotsL1, MakeBlock(true, snapshot)), Taken::kDone);
    EXPECT_EQ(FiguresOf(client.Quote(kShare)), figures);
}

TEST(UpstreamQuotes, WhatIsNoPriceOrQuantityIsNothing) {
    QuoteClient client(common::kUpstreamShanghaiL2);
    common::UpstreamSnapshotL2 record{};
    record.security = kShare;
    record.last = static_cast<uint32_t>(-5);
    record.openAbove = INT32_MIN;
    record.highAbove = INT32_MAX;
    record.amount = -1;
    record.volume = INFINITY;
    record.bids[0] = {20, NAN};
    record.bids[1] = {-1, -7};
    client.Take(UpstreamFunction::kSnapshotsL2, MakeBlock(true, record));
    const QuoteRecord quote = client.Quote(kShare);
    EXPECT_EQ(FiguresOf(quote), "10000 0 2147483647 0 0 0 0");
    EXPECT_EQ(LevelsOf(quote).substr(0, 10), "200x0 0x0 ");

    common::UpstreamStockL2 raw{};
    raw.security = kFund;
    raw.open = -1;
    raw.last = 2500;
    raw.volume = NAN;
    raw.bids[0] = {-3, -INFINITY};
    client.Take(UpstreamFunction::kStocksL2, "  " + MakeRecords(raw));
    EXPECT_EQ(FiguresOf(client.Quote(kFund)), "2500 0 0 0 2500 0 0");
    EXPECT_EQ(LevelsOf(client.Quote(kFund)).substr(0, 4), "0x0 ");
}

TEST(UpstreamQuotes, TheLastFrameOfAReplyTellsWhereTheNextPageStarts) {
    constexpr int kMore = static_cast<int>(Taken::kMore), kDone = static_cast<int>(Taken::kDone);
    const struct {
        int16_t status;
        uint16_t sequence;
        int taken, nextStart;
    } cases[] = {{300, 1, kMore, 0},
                 {301, 39999, kMore, 0},
                 {302, 39999, kDone, 0x1234},
                 {302, 40000, kMore, 0},
                 {0, 1, kDone, 0x1234}};
    QuoteClient one(common::kUpstreamShanghaiL1), two(common::kUpstreamShanghaiL2);
    const std::string start = MakeRecords(uint16_t{0x1234});
    common::UpstreamStockL2 raw{};
    raw.security = kShare;
    common::UpstreamSnapshotL1 snapshot{};
    snapshot.security = kShare;
    for (const auto& [status, sequence, taken, nextStart] : cases) {
        const auto expect = [&](QuoteClient& client, UpstreamFunction function, const std::string& data) {
            EXPECT_EQ(static_cast<int>(client.Take(function, start + data, status, sequence)), taken);
            EXPECT_EQ(client.nextStart, nextStart) << status << " " << sequence;
            EXPECT_EQ(client.TakeChanged().size(), 1u);
        };
        expect(one, UpstreamFunction::kStocksL1, MakeBlock(false, snapshot));
        expect(two, UpstreamFunction::kStocksL2, MakeRecords(raw) + std::string(301, 'x'));
        expect(two, UpstreamFunction::kPrefixes, MakeRecords(common::UpstreamPrefix{kShare, 'N', {}}));
    }
}

TEST(UpstreamQuotes, ARecordThatCannotBeEndsItsMessage) {
    const common::UpstreamSnapshotL2 none{};
    const auto snapshot = [&](uint16_t place, uint32_t last) {
        common::UpstreamSnapshotL2 record = none;
        record.security = place;
        record.last = last;
        return record;
    };
    const common::UpstreamIndexL2 index{kIndex, 1, 0, 0, 0, 0, 0};
    const struct {
        const char* what;
        UpstreamFunction function;
        std::string data;
        Taken taken;
        std::vector<int> changed;
    } cases[] = {
        {"a snapshot of an index",
         UpstreamFunction::kSnapshotPushL2,
         MakeBlock(false, snapshot(kFund, 1), snapshot(kIndex, 1), snapshot(kShare, 1)),
         Taken::kBad,
         {kFund}},
        {"a snapshot behind the table",
         UpstreamFunction::kSnapshotPushL2,
         MakeBlock(false, snapshot(4, 1)),
         Taken::kBad,
         {}},
        {"a share among the indexes",
         UpstreamFunction::kIndexPushL2,
         MakeBlock(false, index, common::UpstreamIndexL2{kShare, 1, 0, 0, 0, 0, 0}),
         Taken::kBad,
         {kIndex}},
        {"a close behind the table",
         UpstreamFunction::kClosePricePush,
         MakeBlock(false, common::UpstreamClosePrice{kIndex, 5}, common::UpstreamClosePrice{4, 5}),
         Taken::kBad,
         {kIndex}},
        {"a mark behind the table",
         UpstreamFunction::kPrefixPush,
         MakeBlock(false, common::UpstreamPrefixText{4, {}}, common::UpstreamPrefixText{kBond, {'N'}}),
         Taken::kMore,
         {kBond}},
        {"a block of one byte", UpstreamFunction::kSnapshotPushL2, std::string(1, '\0'), Taken::kMore, {}},
        {"no data", UpstreamFunction::kStocksL2, "", Taken::kMore, {}},
        {"quotes of Level 1", UpstreamFunction::kSnapshotPushL1, "", Taken::kUnknown, {}},
        {"a login", UpstreamFunction::kLogin, "", Taken::kUnknown, {}},
    };
    for (const auto& [what, function, data, taken, changed] : cases) {
        QuoteClient client(common::kUpstreamShanghaiL2);
        EXPECT_EQ(client.Take(function, data, kOnlyFrame, common::kFirstUpstreamPush), taken) << what;
        EXPECT_EQ(client.TakeChanged(), changed) << what;
    }
}

TEST(UpstreamQuotes, MarksClosesAndCallsChangeOnlyTheirFields) {
    QuoteClient one(common::kUpstreamShanghaiL1), two(common::kUpstreamShanghaiL2);
    common::UpstreamSnapshotL2 snapshot{};
    snapshot.security = kShare;
    snapshot.last = 1010;
    snapshot.volume = 500;
    snapshot.bids[9] = {-9, 100};
    two.Take(UpstreamFunction::kSnapshotPushL2, MakeBlock(false, snapshot));
    two.Take(UpstreamFunction::kPrefixPush, MakeBlock(false, common::UpstreamPrefixText{kShare, {'N', 'x'}}));
    two.Take(UpstreamFunction::kClosePricePush, MakeBlock(false, common::UpstreamClosePrice{kShare, 999}));
    EXPECT_EQ(FiguresOf(two.Quote(kShare)), "9990 10100 10100 10100 10100 500 0");
    EXPECT_EQ(FactsOf(two.Quote(kShare)), "N 0 0");

    two.Take(UpstreamFunction::kSinglePricePush,
             MakeBlock(false, common::UpstreamSinglePrice{kShare, 1005, 700, 20, 30}));
    const QuoteRecord quote = two.Quote(kShare);
    EXPECT_EQ(FiguresOf(quote), "9990 0 0 0 0 0 0");
    EXPECT_EQ(LevelsOf(quote), "10050x700 0x20 0x0 0x0 0x0 10050x700 0x30 0x0 0x0 0x0 ");
    EXPECT_EQ(uint32_t{quote.bids[9].price}, 0u);

    one.Take(
        UpstreamFunction::kStatusPush,
        MakeRecords(common::UpstreamStatus{9, {}}, common::UpstreamStatus{kShare, {'T', '1', '1', 'x'}}));
    EXPECT_EQ(FactsOf(one.Quote(kShare)), "T11x 0 0");
}

// Indexes are pushed by the market's thread.
TEST(UpstreamQuotes, StocksOfLevel2ReachTheTerminalsAtOnce) {
    TradingDay day(kShanghai,
                   {MakeQuote(kShanghai, 0, "000001", "指数"), MakeQuote(kShanghai, 1, "600000", "股票")});
    ASSERT_TRUE(day.Open());
    day.Data().state = MarketState::kTrading;
    QuoteClient client(common::kUpstreamShanghaiL2);
    client.host.marketData = &day.Data();
    common::UpstreamSnapshotL2 snapshot{};
    snapshot.security = kShare;
    snapshot.last = 1010;
    client.Take(UpstreamFunction::kSnapshotPushL2, MakeBlock(false, snapshot));
    client.Take(UpstreamFunction::kIndexPushL2,
                MakeBlock(false, common::UpstreamIndexL2{kIndex, 30000000, 0, 0, 0, 0, 0}));
    ASSERT_EQ(client.host.pushed.size(), 1u);
    EXPECT_EQ(uint32_t{client.host.pushed[0].last}, 10100u);
}

TEST(UpstreamQuotes, FindsTheTimeOfItsMarket) {
    const QuoteClient client(common::kUpstreamShanghaiL2);
    const common::UpstreamMarketTime other{0, 1, 20240305, 93000}, mine{3, 2, 20240306, 130005};
    const std::string both = MakeBlock(false, other, mine, other);
    const auto found = client.quotes.FindMarketTime(common::BytesOf(both));
    ASSERT_TRUE(found);
    EXPECT_EQ(std::tuple(found->state, found->date, found->time), std::tuple(2, 20240306u, 130005u));
    EXPECT_FALSE(client.quotes.FindMarketTime(common::BytesOf(MakeBlock(true, other))));
}

}  // namespace
}  // namespace transcoder
