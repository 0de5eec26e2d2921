#include "v5source/link/stream_parser.h"

#include <gtest/gtest.h>

#include <numeric>

#include "v5source/link/test_stream.h"

namespace v5 {
namespace {

using common::Format;
using common::GatewayEntryKind;

common::GatewayIndexEntry IndexEntry(GatewayEntryKind kind, int64_t value) {
    common::GatewayIndexEntry entry{};
    entry.kind = kind;
    entry.value = value;
    return entry;
}

struct ParsedStream : testing::Test, TestMarket {
    ParsedStream() {
        Renew();
        parser.SetLoaded(true);
    }

    StreamParser parser{host, store, announcements};
};

TEST_F(ParsedStream, TellsTheQuoteOfAShare) {
    auto queue = TestEntry(GatewayEntryKind::kBid, 10'014'990, 199, 1);
    queue.queuedOrders = 2;
    parser.Feed(TestMessage(
        common::kStockSnapshot, TestSnapshot("020", "000001", "S1"), TestCount(9), queue, int64_t{1},
        int64_t{2}, TestEntry(GatewayEntryKind::kBid, 200'000'000'000, 100, 5),
        TestEntry(GatewayEntryKind::kBid, 9'000'000, 100, 6),
        TestEntry(GatewayEntryKind::kAsk, 10'015'000, 100, 0),
        TestEntry(GatewayEntryKind::kAsk, 10'015'000, 300, 1), TestEntry(GatewayEntryKind::kLast, 10'010'000),
        TestEntry(GatewayEntryKind::kOpen, 9'990'000), TestEntry(GatewayEntryKind::kHigh, 100'000'000'000),
        TestEntry(GatewayEntryKind::kLow, -1)));
    const common::StockSnapshotL1Record stock = Stock("000001");
    EXPECT_EQ(TextOfDay(stock.day), "1000 999 0 0 1001 0.5 13");
    EXPECT_EQ(uint32_t{stock.tradeCount}, 3u);
    std::string levels;
    for (const auto* side : {&stock.bids, &stock.asks})
        for (const common::DriverLevel level : *side) levels += Format("%u*%ld ", level.price, level.volume);
    EXPECT_EQ(levels, "1001*1 0*0 0*0 0*0 20000000*1 1002*3 0*0 0*0 0*0 0*0 ");
    EXPECT_EQ(store.GetDay()->names.GetByCode("000001")->status[0], 'Y');
    EXPECT_EQ(store.GetDay()->market.GetMarketTime(), 93000u);
}

TEST_F(ParsedStream, TellsReposFundsIndexesAndStatistics) {
    parser.Feed(
        TestMessage(common::kStockSnapshot, TestSnapshot("030", "131810"), TestCount(4),
                    TestEntry(GatewayEntryKind::kRate, 1815), TestEntry(GatewayEntryKind::kRateChange, -5),
                    TestEntry(GatewayEntryKind::kPrevRate, -1), TestEntry(GatewayEntryKind::kLastChange, 7)));
    const common::RepoWeightRecord repo = *store.GetDay()->repos.GetByCode("131810");
    EXPECT_EQ(Format("%u %ld %u %ld", repo.rate, repo.rateChange, repo.prevRate, repo.lastChange),
              "1815 -5 0 7");

    parser.Feed(TestMessage(common::kStockSnapshot, TestSnapshot("010", "159001"), TestCount(1),
                            TestEntry(GatewayEntryKind::kNetValue, 1'234'000)));
    EXPECT_EQ(uint32_t{Stock("159001").refValue}, 123'400u);
    EXPECT_EQ(uint32_t{Stock("159001").day.prevClose}, 10'000u);

    parser.Feed(TestMessage(common::kIndexSnapshot, TestSnapshot("900", "399300"), TestCount(5),
                            IndexEntry(GatewayEntryKind::kIndexValue, 3'500'126'000),
                            IndexEntry(GatewayEntryKind::kIndexPrevClose, 3'400'000'000),
                            IndexEntry(GatewayEntryKind::kIndexOpen, 3'410'000'000),
                            IndexEntry(GatewayEntryKind::kIndexHigh, 3'510'000'000),
                            IndexEntry(GatewayEntryKind::kIndexLow, 3'390'000'000)));
    EXPECT_EQ(TextOfDay(*store.GetDay()->indexes.GetByCode("399300")),
              "340000 341000 351000 339000 350013 0.5 0");

    common::GatewaySnapshot traded = TestSnapshot("910", "395099");
    traded.volume = 25'000;
    parser.Feed(TestMessage(common::kVolumeStatistics, traded, TestCount(2800)));
    EXPECT_EQ(TextOfDay(Stock("395099").day), "280000 0 0 0 0 0.5 3");
}

TEST_F(ParsedStream, TellsTheQuotesOfBondsAndRepos) {
    const auto last = TestEntry(GatewayEntryKind::kLast, 1'815'000);
    const common::GatewayBondPhase phase{};
    const common::GatewayBondTotals totals{};
    const auto message = [&](std::string_view stream, uint32_t ways, const auto&... rest) {
        return TestMessage(common::kBondSnapshot, TestSnapshot(stream, "131810"), TestCount(1), last,
                           TestCount(ways), rest...);
    };
    for (const auto& whole : {message("020", 2, phase, phase, totals), message("410", 0, totals)}) {
        Renew();
        parser.Feed(whole);
        EXPECT_EQ(uint32_t{Stock("131810").day.last}, 1815u);
    }
    Renew();
    for (const uint32_t ways : {1u, 3u, UINT32_MAX}) parser.Feed(message("020", ways, phase, phase, totals));
    EXPECT_EQ(uint32_t{Stock("131810").day.last}, 0u);
}

// The first character of the phase goes before the second.
TEST_F(ParsedStream, TellsHowASecurityTrades) {
    for (const auto& [phase, status] : {std::pair("H1", 'H'),
                                        {"V0", 'H'},
                                        {"T1", 'Y'},
                                        {"X ", 'Y'},
                                        {"E ", '.'},
                                        {"X1", 'Y'},
                                        {"X0", '.'}}) {
        parser.Feed(TestMessage(common::kStockSnapshot, TestSnapshot("010", "000001", phase), TestCount(0)));
        EXPECT_EQ(store.GetDay()->names.GetByCode("000001")->status[0], status) << phase;
    }
}

TEST_F(ParsedStream, PassesOverWhatIsNotMeantOrNotWhole) {
    const auto last = TestEntry(GatewayEntryKind::kLast, 10'000'000);
    auto endless = last;
    endless.queuedOrders = UINT32_MAX;
    const std::string before = Figures();
    const auto logOf = [&](const std::vector<uint8_t>& message) {
        parser.Feed(message);
        return listener.TakeLog();
    };
    const auto stock = [&](std::string_view stream, std::string_view code, uint32_t count,
                           const auto&... rest) {
        return TestMessage(common::kStockSnapshot, TestSnapshot(stream, code), TestCount(count), rest...);
    };
    EXPECT_EQ(logOf(stock("040", "000001", 1, last)), "");
    EXPECT_EQ(logOf(stock("010", "000002", 1, last)), "");
    EXPECT_EQ(logOf(stock("010", "00000101", 1, last)), "");
    EXPECT_EQ(logOf(stock("010", "399300", 1, last)), "");
    EXPECT_EQ(logOf(TestMessage(common::kIndexSnapshot, TestSnapshot("901", "399300"), TestCount(1),
                                IndexEntry(GatewayEntryKind::kIndexValue, 1'000'000))),
              "");
    EXPECT_EQ(logOf(stock("010", "000001", 1, last, 0)), "3 sendarix: some len error in [300111]\n");
    EXPECT_EQ(logOf(stock("010", "000001", UINT32_MAX, last)), "3 sendarix: some error in [300111]\n");
    EXPECT_EQ(logOf(stock("010", "000001", 1, endless)), "3 sendarix: some error in [300111]\n");
    EXPECT_EQ(logOf(TestMessage(common::kStockSnapshot)), "");
    EXPECT_EQ(Figures(), before);
}

// Repos and bonds trade on, and some shares. A gateway may tell again what it had before the close.
TEST_F(ParsedStream, GoesOnBehindTheClosingPricesButNeverBack) {
    const auto tell = [&](int64_t volume, int64_t yuan) {
        common::GatewaySnapshot snapshot = TestSnapshot("010", "000001");
        snapshot.volume = volume;
        parser.Feed(TestMessage(common::kStockSnapshot, snapshot, TestCount(1),
                                TestEntry(GatewayEntryKind::kLast, yuan * 1'000'000)));
        return uint32_t{Stock("000001").day.last};
    };
    EXPECT_EQ(tell(50'000, 10), 1000u);
    store.GetDay()->hasClosingPrices = true;
    EXPECT_EQ(tell(40'000, 9), 1000u);
    EXPECT_EQ(tell(50'000, 11), 1100u);
    EXPECT_EQ(tell(60'000, 12), 1200u);
}

TEST_F(ParsedStream, LogsWhyALogonIsRefused) {
    common::GatewayLogout refusal{};
    refusal.status = 5;
    common::SetBlankFilled(refusal.text, common::ToUtf8("密码错误"));
    parser.Feed(TestMessage(common::kGatewayLogout, refusal));
    EXPECT_EQ(listener.TakeLog(), "2 sendarix: <PushClient>源服务器注销会话[5]: 密码错误\n");
}

TEST_F(ParsedStream, TakesOtherDaysOnlyInARehearsal) {
    common::GatewaySnapshot late = TestSnapshot("010", "000001", "H0");
    late.time = 20240304150000000;
    const auto message = TestMessage(common::kStockSnapshot, late, TestCount(1),
                                     TestEntry(GatewayEntryKind::kLast, 10'000'000));
    const std::string before = Figures();
    parser.Feed(message);
    EXPECT_EQ(Figures(), before);
    options.testFlag = true;
    parser.Feed(message);
    EXPECT_EQ(LastPrice(), 1000u);
    EXPECT_EQ(store.GetDay()->market.GetMarketTime(), 150000u);
}

TEST_F(ParsedStream, DropsSnapshotsWhoseDayIsNotLoaded) {
    parser.SetLoaded(false);
    parser.Feed(TestMessage(common::kSecurityStatus, int64_t{0}));
    EXPECT_FALSE(parser.HasMissedSnapshots());
    std::vector<uint8_t> stream = TestQuote(10);
    const std::vector<uint8_t> next = TestQuote(11);
    stream.insert(stream.end(), next.begin(), next.begin() + 50);
    parser.Feed(stream);
    EXPECT_TRUE(parser.HasMissedSnapshots());
    parser.SetLoaded(true);
    parser.Feed(common::Bytes(next).subspan(50));
    EXPECT_EQ(LastPrice(), 1100u);
    EXPECT_EQ(parser.Reset(), 0u);
    EXPECT_FALSE(parser.HasMissedSnapshots());
}

TEST_F(ParsedStream, MayBeCutOrDamagedAnywhere) {
    const std::vector<uint8_t> messages[] = {
        TestQuote(10),
        TestMessage(common::kIndexSnapshot, TestSnapshot("900", "399300"), TestCount(1),
                    IndexEntry(GatewayEntryKind::kIndexValue, 3'500'000'000)),
        TestMessage(common::kVolumeStatistics, TestSnapshot("910", "395099"), TestCount(2800))};
    std::vector<uint8_t> stream;
    for (const auto& message : messages) stream.insert(stream.end(), message.begin(), message.end());
    EXPECT_EQ(FindHarmfulCut(parser, stream), std::nullopt);
    for (const auto& message : messages) {
        const int sum = std::accumulate(message.begin(), message.end(), 0);
        const auto makeChecksumRight = [&](std::vector<uint8_t>& damaged) {
            damaged.back() += std::accumulate(damaged.begin(), damaged.end(), 0) - sum;
        };
        EXPECT_EQ(FindLastingDamage(parser, message, stream, makeChecksumRight), std::nullopt);
    }
}

}  // namespace
}  // namespace v5
