#include "transcoder/net/service/queries.h"

#include <gtest/gtest.h>

#include "common/text.h"
#include "common/volume.h"
#include "transcoder/net/service/test_level2_market.h"
#include "transcoder/net/service/test_terminal.h"

namespace transcoder {
namespace {

using common::kPushFamily;
using common::kTerminalFamily;
using common::ServiceFunction;

template <class Record>
Record RecordAt(const std::string& body, size_t offset = 0) {
    common::ByteReader reader(common::BytesOf(body));
    reader.Seek(offset);
    const auto record = reader.Read<Record>();
    EXPECT_TRUE(reader.Ok()) << body.size();
    return record;
}

common::ServiceSecurity Security(int market, std::string_view code) {
    common::ServiceSecurity security{static_cast<uint8_t>(market), {}};
    common::SetText(security.code, code);
    return security;
}

struct Answered {
    int32_t result;
    std::vector<ReceivedPart> parts;
};

template <class Body>
Answered Ask(const ServiceSources& sources, uint8_t family, ServiceFunction function, const Body& body,
             size_t size = sizeof(Body)) {
    Reply reply({family, function, 7});
    Answered answered{FindQuery(family, function)(sources, common::RecordBytes(body).first(size), reply), {}};
    std::string frames(common::TextOf(reply.frames));
    while (!frames.empty()) answered.parts.push_back(TakePart(frames));
    return answered;
}

// "start count: status:items@number of the first, ...", for items that have their number at that offset.
template <class Item>
std::string Numbers(const Answered& answered, size_t offset) {
    if (answered.result != kAnswered) return std::to_string(answered.result);
    const auto echo = RecordAt<common::DetailRequestBody>(answered.parts[0].body);
    std::string text = common::Format("%d %d:", echo.start, echo.count);
    for (const ReceivedPart& part : answered.parts) {
        const size_t bytes = part.body.size() - sizeof(common::DetailRequestBody);
        text += common::Format(" %d:%zu", part.head.status, bytes / sizeof(Item));
        if (bytes > 0) text += common::Format("@%d", RecordAt<int32_t>(part.body, sizeof(echo) + offset));
    }
    return text;
}

TEST(ServiceQueries, TicksComeByRangesWhateverTheTerminalAsks) {
    TestLevel2Market market(kShanghai);
    market.AddTicks(1, 100);
    constexpr int kNone = common::kNotGiven;
    const struct {
        int32_t start, count;
        const char *plain, *numbered;
    } cases[] = {
        {kNone, kNone, "0 100: 30000:48@0 30001:48@48 30002:4@96", "0 100: 10000:100@0"},
        {kNone, 10, "90 10: 10000:10@90", "90 10: 10000:10@90"},
        {kNone, INT32_MAX, "0 100: 30000:48@0 30001:48@48 30002:4@96", "0 100: 10000:100@0"},
        {95, kNone, "95 5: 10000:5@95", "95 5: 10000:5@95"},
        {95, INT32_MAX, "95 5: 10000:5@95", "95 5: 10000:5@95"},
        {5, 3, "5 3: 10000:3@5", "5 3: 10000:3@5"},
        {100, 1, "-3", "-3"},
        {INT32_MAX, INT32_MAX, "-3", "-3"},
        {-2, 5, "-3", "-3"},
        {INT32_MIN, kNone, "-3", "-3"},
        {0, 0, "-3", "-3"},
        {0, INT32_MIN, "-3", "-3"},
    };
    for (const auto& [start, count, plain, numbered] : cases) {
        const common::DetailRequestBody body{Security(kShanghai, "600000"), start, count};
        EXPECT_EQ(
            Numbers<common::TickItem>(Ask(market.sources, kTerminalFamily, ServiceFunction::kTicks, body),
                                      offsetof(common::TickItem, price)),
            plain)
            << start << " " << count;
        EXPECT_EQ(
            Numbers<common::SeqTickItem>(Ask(market.sources, kPushFamily, ServiceFunction::kTicks, body), 0),
            numbered)
            << start << " " << count;
    }
}

TEST(ServiceQueries, NobodyGetsTheTicksOfTheSecurityThatHadItsPlace) {
    TestLevel2Market market(kShanghai);
    market.AddTicks(1, 5);
    const auto ask = [&](const char* code) {
        return Ask(market.sources, kTerminalFamily, ServiceFunction::kTicks,
                   common::DetailRequestBody{Security(kShanghai, code), 0, 5})
            .result;
    };
    const std::vector others = {market.QuoteAt(1), market.QuoteAt(0), market.QuoteAt(2)};
    market.containers.TakeCodes(others);
    // In the midst of the login.
    for (const char* code : {"600000", "000001"}) EXPECT_EQ(ask(code), common::kServiceNoSecurity);
    market.day.Driver().quotes_.Replace(others);
    EXPECT_EQ(ask("600000"), kAnswered);
    EXPECT_EQ(ask("000001"), common::kServiceNothingThere);
}

TEST(ServiceQueries, WhileTheSourceIsAwayNothingOldPassesForNow) {
    for (const int index : {kShanghai, kShenzhen}) {
        TestLevel2Market market(index);
        market.AddTicks(1, 5);
        market.containers.Slot(1)->queue.SetQueue(Side::kBuy, 9990, 2, std::vector<double>{300, 400});
        const auto queues = [&] {
            const auto ask = [&](uint8_t family, std::string_view code) {
                return Ask(market.sources, family, ServiceFunction::kOrderQueue, Security(index, code))
                    .parts.at(0)
                    .body;
            };
            const std::string all = ask(kPushFamily, "");
            const auto one = RecordAt<common::Level2QueueRecord>(ask(kPushFamily, "600000"));
            const auto second = RecordAt<common::Level2QueueRecord>(all, sizeof(one));
            return std::tuple(RecordAt<int32_t>(ask(kTerminalFamily, "600000")), +one.bid.price,
                              +second.bid.price);
        };
        const auto ticks = [&](uint8_t family) {
            const common::DetailRequestBody body{Security(index, "600000"), common::kNotGiven, 2};
            const Answered answered = Ask(market.sources, family, ServiceFunction::kTicks, body);
            return +RecordAt<common::DetailRequestBody>(answered.parts.at(0).body).count;
        };
        EXPECT_EQ(queues(), std::tuple(9990, 9990, 9990));
        EXPECT_EQ(ticks(kTerminalFamily), 2);
        market.day.Driver().readiness_.SetQuotes(0);
        EXPECT_EQ(queues(), std::tuple(0, 0, 0));
        EXPECT_EQ(ticks(kTerminalFamily), 0);
        EXPECT_EQ(ticks(kPushFamily), 2);
    }
}

TEST(ServiceQueries, OrdersAreTheLatestFifty) {
    TestLevel2Market market(kShenzhen);
    for (int i = 0; i < 170; ++i) market.containers.Slot(1)->orders.AddOrder({0, 5400, 10, 1, 0});
    constexpr int kNone = common::kNotGiven;
    const struct {
        int32_t start, count;
        const char* expected;
    } cases[] = {
        {kNone, kNone, "120 50: 10000:50@120"},
        {kNone, 5, "165 5: 10000:5@165"},
        {115, 10, "120 10: 10000:10@120"},
        {160, INT32_MAX, "160 10: 10000:10@160"},
        {100, 10, "-3"},
        {170, 1, "-3"},
        {-7, kNone, "-3"},
    };
    for (const auto& [start, count, expected] : cases)
        EXPECT_EQ(Numbers<common::Level2OrderRecord>(
                      Ask(market.sources, kPushFamily, ServiceFunction::kOrders,
                          common::DetailRequestBody{Security(kShenzhen, "600000"), start, count}),
                      0),
                  expected)
            << start << " " << count;
}

TEST(ServiceQueries, QuotesHaveTenLevelsOfWhichAnIndexHasNone) {
    TestLevel2Market market(kShanghai);
    market.day.Driver().Quote("600000", [](QuoteRecord& quote) {
        quote.last = quote.open = quote.high = quote.low = 10010;
        quote.volume = 1000;
        for (uint32_t i = 0; i < kLevelCount; ++i) {
            quote.bids[i] = {10000 - i, 100.0 * (i + 1)};
            quote.asks[i] = {10020 + i, 200.0 * (i + 1)};
        }
    });
    market.day.Trade(930);

    const auto quote = [&](std::string_view code) {
        const Answered answered =
            Ask(market.sources, kTerminalFamily, ServiceFunction::kQuote, Security(kShanghai, code));
        EXPECT_EQ(answered.result, kAnswered);
        return RecordAt<common::Level2QuoteBlock>(answered.parts.at(0).body);
    };
    L2SnapshotRecord stock;
    const std::shared_ptr<MarketDay> day = market.day.Data().GetDay();
    ASSERT_TRUE(day->CopySnapshot(day->FindStock("600000"), stock));
    const common::Level2QuoteBlock share = quote("600000");
    EXPECT_EQ(share.last, static_cast<int32_t>(stock.last));
    double bids = 0;
    for (int i = 0; i < kLevelCount; ++i) {
        EXPECT_EQ(share.levels[i].bidPrice, static_cast<int32_t>(stock.bids[i].price));
        EXPECT_EQ(share.levels[i].askVolume, common::PackVolume(stock.asks[i].volume));
        bids += stock.bids[i].volume;
    }
    EXPECT_NE(bids, 0);
    EXPECT_EQ(share.totalBid, bids * 100);
    for (const common::ServiceLevel& level : quote("000001").levels)
        EXPECT_TRUE(level.bidPrice == 0 && level.bidVolume == 0 && level.askPrice == 0 &&
                    level.askVolume == 0);

    market.day.Driver().readiness_.SetQuotes(0);
    EXPECT_NE(quote("600000").levels[4].bidPrice, 0);
    EXPECT_EQ(quote("600000").levels[5].bidPrice, 0);

    // All at once, in the order of the market.
    const Answered all = Ask(market.sources, kPushFamily, ServiceFunction::kQuote, Security(kShanghai, ""));
    ASSERT_EQ(all.parts.size(), 1);
    EXPECT_EQ(all.parts[0].body.size(), day->layout.Count() * sizeof(common::Level2QuoteRecord));
}

TEST(ServiceQueries, ASpareTellsTheQuotesThatTheFirstTranscoderDoes) {
    for (const int index : {kShanghai, kShenzhen}) {
        const auto quotes = [index](bool standsBy) {
            TestLevel2Market market(index);
            market.day.Host().state.standsBy[index] = standsBy;
            market.day.SetTime(931);
            market.day.Quote(931);
            if (!standsBy) market.day.Take(931);
            const std::string all =
                Ask(market.sources, kPushFamily, ServiceFunction::kQuote, Security(index, ""))
                    .parts.at(0)
                    .body;
            std::string told;
            for (common::ByteReader reader(common::BytesOf(all)); reader.Left() > 0;) {
                auto record = reader.Read<common::Level2QuoteRecord>();
                // The sides of trades, and an index's members, are counted by who has the market.
                record.quote.outerVolume = 0;
                told += common::RecordText(record);
            }
            return told;
        };
        EXPECT_TRUE(quotes(true) == quotes(false)) << index;
    }
}

TEST(ServiceQueries, OrderQueuesHaveFiftyVolumesAtMost) {
    TestLevel2Market market(kShanghai);
    const std::vector<double> volumes(60, 700);
    market.containers.Slot(1)->queue.SetQueue(Side::kBuy, 9990, 60, volumes);
    market.containers.Slot(1)->queue.SetQueue(Side::kSell, 10010, 2, std::vector<double>{300, 400});
    const std::string body =
        Ask(market.sources, kTerminalFamily, ServiceFunction::kOrderQueue, Security(kShanghai, "600000"))
            .parts.at(0)
            .body;
    ASSERT_EQ(body.size(), 16 + 4 * 52);
    EXPECT_EQ(RecordAt<int32_t>(body, 4), 60);
    EXPECT_EQ(RecordAt<int32_t>(body, 208), 10010);
    EXPECT_EQ(RecordAt<int32_t>(body, 220), 400);

    const Answered all =
        Ask(market.sources, kPushFamily, ServiceFunction::kOrderQueue, Security(kShanghai, ""));
    ASSERT_EQ(all.parts.at(0).body.size(), 3 * sizeof(common::Level2QueueRecord));
    const auto share =
        RecordAt<common::Level2QueueRecord>(all.parts[0].body, sizeof(common::Level2QueueRecord));
    EXPECT_EQ(common::FieldText(share.security.code), "600000");
    EXPECT_EQ(share.bid.volumes[49], 700);
}

TEST(ServiceQueries, CancellationsAndRankingsComeInTheUnitOfQuotes) {
    TestLevel2Market market(kShanghai);
    CTradeReport& report = market.containers.Report();
    const std::vector<CancelItem> cancels(10, {1, 0, 93001, 1000, 500});
    for (int i = 0; i < 4; ++i) report.AddCancelTradeData(i, Side::kSell, cancels);
    report.AddCancelTradeData(15, Side::kBuy,
                              std::vector<CancelItem>{{1, 0, 93002, 1001, 600}, {7, 0, 0, 0, 0}});

    common::DetailRequestBody body{Security(kShanghai, "600000"), 5, common::kNotGiven};
    const Answered all = Ask(market.sources, kTerminalFamily, ServiceFunction::kCancels, body);
    ASSERT_EQ(all.parts.size(), 2);
    const auto first = RecordAt<common::CancelDetailItem>(all.parts[0].body, sizeof(body));
    EXPECT_TRUE(first.isBuy == 1 && first.orderSeconds == 5402 && first.price == 10010 &&
                first.volume == 600);
    const Answered some = Ask(market.sources, kPushFamily, ServiceFunction::kCancels, body);
    EXPECT_EQ(some.parts.at(0).body.size(), sizeof(body) + 36 * sizeof(common::CancelDetailItem));

    using Blocks = common::RankingBlocks<common::CancelRankingItem>;
    const common::RankingRequest row{kShanghai, 15, {}};
    const Answered plain = Ask(market.sources, kTerminalFamily, ServiceFunction::kCancelRanking, row);
    const Answered pushed = Ask(market.sources, kPushFamily, ServiceFunction::kCancelRanking, row);
    EXPECT_EQ(pushed.parts.at(0).body, std::string("\0\x0F", 2) + plain.parts.at(0).body);
    const auto blocks = RecordAt<Blocks>(plain.parts[0].body);
    EXPECT_EQ(common::FieldText(blocks.buy.items[0].code), "600000");
    EXPECT_EQ(int32_t{blocks.buy.items[0].price}, 10010);
    EXPECT_EQ(common::FieldText(blocks.buy.items[1].code), "");
    EXPECT_EQ(Ask(market.sources, kPushFamily, ServiceFunction::kOrderRanking,
                  common::RankingRequest{kShanghai, 16, {}})
                  .result,
              -2);
}

TEST(ServiceQueries, TrendsEndWithTheCurrentMinute) {
    TestLevel2Market market(kShanghai);
    for (const int minute : {930, 931, 932}) market.day.Trade(minute);
    const int current = market.day.Data().Clock().GetTrendIndex();
    const struct {
        const char* code;
        uint16_t first, last;
        int records;
    } cases[] = {
        {"600000", 0, 27, 28},   {"600000", 0, 240, 241},         {"600000", 10, 9, 0},
        {"600000", 0, 60000, 0}, {"204001", 0, 240, current + 1}, {"204001", 100, 240, 0},
    };
    for (const auto& [code, first, last, records] : cases) {
        const common::TrendRequest body{Security(kShanghai, code), first, last};
        const Answered answered = Ask(market.sources, kTerminalFamily, ServiceFunction::kTrend, body);
        size_t bytes = 0;
        for (const ReceivedPart& part : answered.parts) bytes += part.body.size() - sizeof(body);
        EXPECT_EQ(bytes, records * sizeof(common::TrendRecord)) << code << first << " " << last;
        EXPECT_EQ(answered.parts.size(), (records + 13) / 14);
        EXPECT_EQ(answered.result, records ? kAnswered : common::kServiceNothingThere);
    }
}

// Every query, with every beginning of a request that names no market and no security: nothing behind it is
// read.
TEST(ServiceQueries, RefuseWhatThereIsNot) {
    TestLevel2Market market(kShanghai);
    for (const uint8_t family : {kTerminalFamily, kPushFamily})
        for (int function = 0; function < 256; ++function) {
            const auto which = static_cast<ServiceFunction>(function);
            if (!FindQuery(family, which)) continue;
            const common::DetailRequestBody unknown{Security(kShanghai, "999999"), 0, 1};
            for (size_t size = 0; size <= sizeof(unknown); ++size)
                Ask(market.sources, family, which, unknown, size);
            for (const uint8_t other : {1, 2, 255}) {
                const common::DetailRequestBody body{Security(other, "600000"), 0, 1};
                const int32_t result = Ask(market.sources, family, which, body).result;
                // The trends are the market's own, and this test's engine has one for all.
                const bool hasAny = family == kTerminalFamily && which == ServiceFunction::kTrend;
                EXPECT_TRUE(result == common::kServiceNoMarket || (hasAny && other == 1))
                    << int{family} << " " << function;
            }
        }
}

}  // namespace
}  // namespace transcoder
