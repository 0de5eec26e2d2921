#include "terminal/core/tables/ex_rights.h"

#include <gmock/gmock.h>

#include "terminal/core/tables/test_ex_rights.h"
#include "terminal/core/tables/test_tables.h"

namespace terminal {
namespace {

using testing::ElementsAre;

class ExRightsTest : public testing::Test {
protected:
    ExRightsTest() { MakeMainland(tables); }

    std::vector<int32_t> Dates(StockRef stock, ExRightsFilter filter) {
        std::vector<int32_t> dates;
        for (const ExRightsEvent& event : ReadExRightsRecords(tables, stock, filter))
            dates.push_back(event.date);
        return dates;
    }

    const TestRoot root;
    QuoteTables tables;
};

TEST_F(ExRightsTest, ReadsTheLastWholeRecords) {
    EXPECT_THAT(Dates(kBank, ExRightsFilter::kAll), ElementsAre());
    PutWeights(kShanghai, "600000", {}, "torn");
    EXPECT_THAT(Dates(kBank, ExRightsFilter::kAll), ElementsAre());

    std::vector<common::WeightRecord> records;
    for (int year = 1950; year < 2030; ++year) records.push_back(WeightOn(year * 10000 + 601, 0));
    PutWeights(kShanghai, "600000", records, "torn");
    const std::vector<int32_t> dates = Dates(kBank, ExRightsFilter::kAll);
    ASSERT_EQ(dates.size(), 76u);
    EXPECT_EQ(dates.front(), 19540601);
    EXPECT_EQ(dates.back(), 20290601);
}

TEST_F(ExRightsTest, TheFilterKeepsTheFirstAndThoseThatHaveChangedThePrice) {
    MakeMarket(tables, kHongKong, {{"指数"}, {"主板", {"00700"}}});
    std::vector records = {WeightOn(20200101, 0), WeightOn(20210101, 0), WeightOn(20220101, 0),
                           WeightOn(20230101, 0), WeightOn(kTestDate),   WeightOn(kTestDate + 1)};
    records[1].capitalisationShares = -1;
    records[2].split = 5000;
    records[2].hasSplit = 1;
    records[3].bonusShares = 1;
    PutWeights(kShanghai, "600000", records);
    PutWeights(kHongKong, "00700", records);

    EXPECT_THAT(Dates(kBank, ExRightsFilter::kEffective), ElementsAre(20200101, 20230101, kTestDate));
    const auto events = ReadExRightsRecords(tables, {kHongKong, 1, 0}, ExRightsFilter::kEffective);
    ASSERT_EQ(events.size(), 4u);
    EXPECT_EQ(events[1].factor, 5000);
}

}  // namespace
}  // namespace terminal
