#include "transcoder/drivers/level1_adapters.h"

#include <gmock/gmock.h>

#include "transcoder/drivers/test_adapter.h"
#include "transcoder/sources/test_exchange.h"

namespace transcoder {
namespace {

using common::QuoteItem;
using testing::HasSubstr;
using testing::Not;

struct ShanghaiL1 : TestAdapter<TqDrvShL1> {
    ShanghaiL1() : TestAdapter(kShanghaiL1Role, "played_shanghail1.so", "ShL1") {}
};
struct ShenzhenL1 : TestAdapter<TqDrvSzL1> {
    explicit ShenzhenL1(const EngineSettings& settings = {})
        : TestAdapter(kShenzhenL1Role, "played_shenzhenl1.so", "SZL1", settings) {}
};

// Its prices are 12345 and above in the driver's unit, its volumes 12351.
common::StockSnapshotL1Record MakeStock(std::string_view code) {
    common::StockSnapshotL1Record record = MakeL1Record({"", "", 1, 12345}, 0);
    record.day.volume = 12351;
    record.refValue = 12350;
    return WithCode(code, record);
}

void AddSecurity(PlayedMarket& market, std::string_view code, uint8_t type) {
    common::NameCodeRecord name{};
    name.type = type;
    SetText(name.code, code);
    SetText(name.name, "样本");
    market.tables[common::kNameCodeData].Add(name);
}

TEST(Level1Adapter, ConvertsPricesAndVolumesByTheCategory) {
    struct Case {
        const char* type;
        int decimals;
        const char* figures;
        int unit;
        int refValue;
    };
    const Case cases[] = {
        {"上证Ａ股", 3, "12345 12345 12405 12345 12345 12351 0", 1000, 124},
        {"开放基金", 4, "12345 12345 12405 12345 12345 12351 0", 10000, 124},
        {"上证债券", 2, "123450 123450 124050 123450 123450 12351 0", 1000, 124},
        {"附加指数", 3, "12345 12345 12405 12345 12345 123.5 0", 1000, 124},
        {"上证ETF", 3, "12345 12345 12405 12345 12345 12351 0", 1000, 12350},
        // The terminals know only the category's unit.
        {"上证ETF", 4, "1234 1234 1240 1234 1234 12351 0", 1000, 1235},
        {"开放基金", 3, "123450 123450 124050 123450 123450 12351 0", 10000, 124},
    };
    ShanghaiL1 test;
    PutFile("cfg\\exdbf.ini", "[SWINFO]\nUNIT=1\n");
    test.MakeAdapter();
    for (size_t i = 0; i < std::size(cases); ++i) {
        test.played.types.push_back(MakeMarketType(cases[i].type));
        test.played.types.back().decimals = static_cast<uint8_t>(cases[i].decimals);
        const std::string code = common::Format("70000%zu", i);
        AddSecurity(test.played, code, static_cast<uint8_t>(2 + i));
        test.played.tables[common::kStockL1Data].Add(MakeStock(code));
    }
    test.played.info.typeCount = static_cast<uint8_t>(test.played.types.size());
    test.played.types[0].decimals = 4;
    ASSERT_TRUE(test.LogIn()) << test.logs.Errors();
    for (size_t i = 0; i < std::size(cases); ++i) {
        const QuoteRecord quote = test.Quote(common::Format("70000%zu", i));
        EXPECT_EQ(FiguresOf(quote), cases[i].figures) << cases[i].type;
        EXPECT_EQ(Values(quote.priceUnit, quote.refValue, quote.changed),
                  std::tuple(cases[i].unit, cases[i].refValue, 1))
            << cases[i].type;
    }
    // Indexes are kept in thousandths.
    EXPECT_EQ(FiguresOf(test.Quote("000001")), "300000 300000 300006 300000 300000 0 0");
    EXPECT_EQ(+test.Quote("000001").priceUnit, 1000);
    EXPECT_TRUE(test.host.state.additionalIndexSwitch);
}

TEST(Level1Adapter, AppliesTheWholeItemsOfACutPush) {
    ShanghaiL1 test;
    ASSERT_TRUE(test.LogIn()) << test.logs.Errors();
    const int items = 3;
    const auto makePush = [](int volume) {
        PlayedPush push(93501);
        common::IndexRecord index{};
        index.volume = volume;
        common::StockSnapshotL1Record stock{};
        stock.day.volume = volume;
        push.Add(QuoteItem::kIndex, WithCode("000001", index));
        push.Append(std::string(1, static_cast<char>(QuoteItem::kUnused)) + std::string(22, 'x'));
        push.Add(QuoteItem::kStock, WithCode("999999", stock));
        push.Add(QuoteItem::kStock, WithCode("600000", stock));
        return push.Add(QuoteItem::kStock, WithCode("600001", stock));
    };
    const size_t size = makePush(0).Body().size();
    const size_t ends[items] = {4 + 43, size - 179, size};
    const char* const codes[items] = {"000001", "600000", "600001"};
    for (size_t cut = 0; cut <= size; ++cut) {
        const int volume = static_cast<int>(cut) + 1;
        test.driver->Push(common::kQuotePush, makePush(volume).Body().substr(0, cut), false);
        test.Settle();
        for (int i = 0; i < items; ++i)
            ASSERT_EQ(test.Quote(codes[i]).volume == volume, cut >= ends[i]) << cut << codes[i];
    }
}

// A volume that is believed makes all later quotes with lower ones old.
TEST(Level1Adapter, RefusesVolumesThatNoDayCanHave) {
    ShanghaiL1 test;
    ASSERT_TRUE(test.LogIn()) << test.logs.Errors();
    constexpr int64_t kPossible = 300'000'000'000;
    uint32_t price = 20000;
    for (const int64_t volume : {INT64_MAX, int64_t{-1}, int64_t{999'999'999'999}, kPossible}) {
        common::StockSnapshotL1Record stock{};
        stock.day.last = price += 1000;
        stock.day.volume = volume;
        const auto figures = [&](const char* code) { return FiguresOf(test.Quote(code)); };
        const std::string before[] = {figures("000001"), figures("600000")};
        PlayedPush push(93501);
        push.Add(QuoteItem::kIndex, WithCode("000001", stock.day));
        test.Push(common::kQuotePush, push.Add(QuoteItem::kStock, WithCode("600000", stock)));
        EXPECT_EQ(figures("000001") != before[0], volume == kPossible) << volume;
        EXPECT_EQ(figures("600000") != before[1], volume == kPossible) << volume;
    }
    EXPECT_THAT(test.logs.Errors(), HasSubstr("[000001]成交量"));
}

TEST(Level1Adapter, AppliesStatusPushesOfShanghai) {
    ShanghaiL1 test;
    ASSERT_TRUE(test.LogIn()) << test.logs.Errors();
    common::MarkRecord mark{};
    mark.mark = '*';
    common::CircuitBreakerRecord breaker{};
    breaker.status = 'B';
    PlayedPush push(93501);
    push.Add(common::StatusItem::kMark, WithCode("600000", mark));
    push.Append(std::string(1, 3) + std::string(common::kUnusedStatusItemSize, 'x'));
    push.Add(common::StatusItem::kCircuitBreaker, WithCode("600001", breaker));
    test.Push(common::kStatusPush, push);
    EXPECT_EQ(+test.Quote("600000").haltFlag, 1);
    EXPECT_EQ(+test.Quote("600001").status[0], 'B');
}

common::RepoWeightRecord MakeRepoWeight(std::string_view code, uint32_t rate) {
    common::RepoWeightRecord record{};
    record.rate = rate;
    record.rateChange = -5;
    record.prevRate = 7;
    record.lastChange = 9;
    return WithCode(code, record);
}

TEST(Level1Adapter, CountsABoardsTotalsInSharesLikeOtherSecurities) {
    ShenzhenL1 test;
    AddSecurity(test.played, "395099", 1);
    test.played.tables[common::kStockL1Data].Add(MakeStock("395099"));
    ASSERT_TRUE(test.LogIn()) << test.logs.Errors();
    EXPECT_EQ(+test.Quote("395099").volume, 1235100);
}

TEST(Level1Adapter, TakesShenzhensReposInBothPushes) {
    ShenzhenL1 test;
    for (const char* const code : {"131810", "121810"}) {
        AddSecurity(test.played, code, 1);
        test.played.tables[common::kRepoWeightData].Add(MakeRepoWeight(code, 1));
    }
    ASSERT_TRUE(test.LogIn()) << test.logs.Errors();
    EXPECT_EQ(test.adapter->GetExtraCount(), 1);
    EXPECT_EQ(+test.Quote("131810").averageRate, 1u);
    uint32_t rate = 1;
    for (const uint8_t kind : {common::kQuotePush, common::kRepoPush}) {
        ++rate;
        PlayedPush push(93501);
        common::StockStatusRecord status{{}, {'S', '1', '.', '.'}};
        push.Add(QuoteItem::kRepoWeight, MakeRepoWeight("121810", rate));
        push.Add(QuoteItem::kRepoWeight, MakeRepoWeight("131810", rate));
        push.Add(QuoteItem::kStockStatus, WithCode("000001", status));
        test.Push(kind, push);
        const QuoteRecord repo = test.Quote("131810");
        EXPECT_EQ(Values(repo.averageRate, repo.averageRateChange, repo.prevAverageRate, repo.lastChange),
                  std::tuple(rate, -5, 7u, 9));
        EXPECT_EQ(+test.Quote("121810").averageRate, 0u);
        EXPECT_EQ(+test.Quote("000001").status[1], '1');
    }
}

TEST(Level1Adapter, FetchesTheSideTables) {
    ShanghaiL1 test;
    auto& tables = test.played.tables;
    common::BondInterestRecord interest{{}, 20240101, 64, 12345, 25000};
    tables[common::kBondInterestData].Add(WithCode("600000", interest));
    common::WarrantRecord warrant{};
    warrant.kind = 'C';
    warrant.exercisePrice = 12500;
    warrant.ratio = 10000;
    warrant.lastExerciseDate = 20240601;
    tables[common::kWarrantData].Add(WithCode("600001", warrant));
    tables[common::kBondValuationData].Add(WithCode<common::BondValuationRecord>("600000", {{}, 1001}));
    HltRecord product{};
    product.values[0] = 1;
    tables[common::kHltData].Add(WithCode("600000", product));
    tables[common::kHltClosingData].Add(WithCode<HltClosing>("600000"));
    common::ExtCodeRecord extension{};
    extension.mark = '*';
    tables[common::kExtCodeData].Add(WithCode("600000", extension));
    ASSERT_TRUE(test.LogIn()) << test.logs.Errors();

    const std::vector<BondInterest> bonds = test.adapter->GetBondInterest();
    ASSERT_EQ(bonds.size(), 1u);
    EXPECT_EQ(Values(bonds[0].firstDate, bonds[0].maturityOrDays, bonds[0].interest, bonds[0].couponRate),
              std::tuple(20240101u, 64u, 12345u, 25000u));
    EXPECT_STREQ(bonds[0].name, "样本银行");
    EXPECT_EQ(+test.Quote("600000").peRatio, 1235);
    EXPECT_EQ(+test.Quote("600000").haltFlag, 1);
    const std::vector<WarrantRecord> warrants = test.adapter->GetWarrants();
    ASSERT_EQ(warrants.size(), 1u);
    EXPECT_EQ(Values(warrants[0].exercisePrice, warrants[0].ratio, warrants[0].dates[3]),
              std::tuple(12.5, 100.0, 20240601));
    EXPECT_EQ(test.adapter->GetBondValuations().size(), 1u);
    EXPECT_EQ(test.adapter->GetHltCloseInfo().size(), 1u);
    EXPECT_THAT(test.logs.SystemLog(), HasSubstr("[上海Level1]获取熔断失败"));

    PlayedPush push(93501);
    common::HltValueRecord values{{}, {5, 6}};
    push.Add(QuoteItem::kHltValues, WithCode("600001", values))
        .Add(QuoteItem::kHltValues, WithCode("600000", values));
    test.Push(common::kQuotePush, push);
    EXPECT_EQ(+test.adapter->GetHltInfo()[0].values[1], 6);
    EXPECT_EQ(test.host.broadcast.size(), 1u);
}

}  // namespace
}  // namespace transcoder
