#include "transcoder/market/files/weighted_averages.h"

#include <gtest/gtest.h>

#include "transcoder/market/test_market.h"

namespace transcoder {
namespace {

QuoteRecord MakeRepo(std::string_view code, uint32_t rate) {
    QuoteRecord quote = MakeQuote(kShenzhen, 5, code, "");
    quote.averageRate = rate;
    quote.averageRateChange = -7;
    quote.prevAverageRate = 1800;
    quote.lastChange = 12;
    return quote;
}

struct Repos : TestMarket {
    explicit Repos(bool writesDuringDay = true)
        : TestMarket(kShenzhen, {}, {.UPSZJQPJ = writesDuringDay}),
          driver(host,
                 {MakeQuote(kShenzhen, 1, "000001", ""), MakeRepo("131810", 2000), MakeRepo("131811", 2100)}),
          averages(context) {
        host.baseDriver = &driver;
        averages.InitWeightedAverages();
    }

    // The rates in the file, in its order.
    std::vector<uint32_t> Rates() {
        std::vector<uint32_t> rates;
        const int64_t length = context.files.GetLength(RealtimeFile::kAverages);
        EXPECT_EQ(length % sizeof(common::WeightedAverage), 0);
        common::WeightedAverage entry;
        for (int64_t offset = 0; offset < length; offset += sizeof(entry)) {
            EXPECT_TRUE(
                context.files.Read(RealtimeFile::kAverages, offset, common::MutableRecordBytes(entry)));
            rates.push_back(uint32_t{entry.rate});
        }
        return rates;
    }

    TestDriver driver;
    WeightedAverages averages;
};

TEST(WeightedAverages, TableAndFileHoldTheReposOfTheBaseDriver) {
    Repos market;
    EXPECT_EQ(market.Rates(), (std::vector<uint32_t>{2000, 2100}));
    // A day with fewer repos.
    TestDriver other(market.host, {MakeRepo("131811", 2200)});
    market.host.baseDriver = &other;
    market.averages.InitWeightedAverages();
    EXPECT_EQ(market.Rates(), std::vector<uint32_t>{2200});
}

TEST(WeightedAverages, OnlyNewRatesAreTakenAndBroadcast) {
    Repos market;
    QuoteRecord quote = MakeRepo("131811", 2100);
    EXPECT_TRUE(market.averages.Update(quote)) << "the first of the day";
    EXPECT_FALSE(market.averages.Update(quote));
    quote.averageRate = 2150;
    EXPECT_TRUE(market.averages.Update(quote));
    EXPECT_FALSE(market.averages.Update(MakeRepo("131999", 1)));

    ASSERT_EQ(market.host.broadcast.size(), 2u);
    const common::LanBroadcastRecord& record = market.host.broadcast.back();
    EXPECT_EQ(record.type, common::kLanWeightedAverage);
    common::LanWeightedAverage body;
    std::memcpy(&body, record.body, sizeof(body));
    EXPECT_EQ(body.market, kShenzhen);
    EXPECT_EQ(std::string_view(body.code, 6), "131811");
    EXPECT_EQ(uint32_t{body.rate}, 2150u);
    EXPECT_EQ(int64_t{body.rateChange}, -7);
    EXPECT_EQ(uint32_t{body.prevRate}, 1800u);
    EXPECT_EQ(int64_t{body.lastChange}, 12);
}

TEST(WeightedAverages, FileFollowsDuringTheDayOnlyWhenSet) {
    for (const bool writesDuringDay : {true, false}) {
        Repos market(writesDuringDay);
        market.averages.Update(MakeRepo("131811", 2150));
        market.averages.WriteEntry("131811");
        EXPECT_EQ(market.Rates(), (std::vector<uint32_t>{2000, writesDuringDay ? 2150u : 2100u}));
        EXPECT_TRUE(market.averages.WriteWeightedAverages());
        EXPECT_EQ(market.Rates(), (std::vector<uint32_t>{2000, 2150}));
    }
}

TEST(WeightedAverages, FileOfTheDayOutlivesAStartWithoutCodeTable) {
    Repos market;
    market.driver.readiness_.SetCodeTable(0);
    market.averages.InitWeightedAverages();
    EXPECT_FALSE(market.averages.Update(MakeRepo("131811", 2150)));
    EXPECT_TRUE(market.averages.WriteWeightedAverages());
    EXPECT_EQ(market.Rates(), (std::vector<uint32_t>{2000, 2100}));
}

}  // namespace
}  // namespace transcoder
