// A trading day of 30,000 securities from the exchange's parameter files, in which most elements mean nothing
// to the source driver.
#include <benchmark/benchmark.h>

#include "v5source/parameters/test_day.h"

namespace {

// Before the timed loop, the markup of two files is built and written into a test day; the loop
// then does nothing but load that day again and again. Each security carries 30 elements of made
// names beside the handful of real ones, so passing over them is part of the measured time. A load
// that gives no tables, or a number of stocks other than 30,000, ends the run as an error.
constexpr int kSecurities = 30000;

std::string MakeElements(const char* name, int count) {
    std::string elements;
    for (int i = 0; i < count; ++i)
        elements += common::Format("    <%s%d>12345.6700</%s%d>\n", name, i, name, i);
    return elements;
}

void WriteSecurities(const v5::TestDay& day) {
    const std::string others = MakeElements("OtherElement", 30);
    std::string auctions;
    std::string securities;
    for (int i = 0; i < kSecurities; ++i) {
        // Steps of ten give 000000, 000010 and so on to 299990: six digits throughout, and no code
        // twice.
        const std::string code = common::Format("%06d", i * 10);
        auctions += v5::SecurityMarkup(
            code,
            "<BuyQtyUpperLimit>1000000.00</BuyQtyUpperLimit><BuyQtyUnit>100.00</BuyQtyUnit>"
            "<PriceLimitSetting><Setting><Type>T</Type><HasPriceLimit>Y</HasPriceLimit><LimitType>1</"
            "LimitType>"
            "<LimitUpRate>0.100</LimitUpRate><LimitDownRate>0.100</LimitDownRate></Setting></"
            "PriceLimitSetting>" +
                others);
        // Here the other elements stand before PrevClosePx, QtyUnit and ParValue, so a reader
        // can't stop at the first that it doesn't know.
        securities += v5::SecurityMarkup(
            code,
            "<Symbol>平安银行</Symbol><ListDate>19910403</ListDate><SecurityType>1</SecurityType>"
            "<Currency>CNY</Currency>" +
                others +
                "<PrevClosePx>10.0000</PrevClosePx><QtyUnit>100.00</QtyUnit><ParValue>1.0000</ParValue>");
    }
    day.Write("cashauctionparams", auctions);
    day.Write("securities", securities);
}

void BM_LoadDay(benchmark::State& state) {
    v5::TestDay day;
    WriteSecurities(day);
    for (auto _ : state)
        if (const auto tables = day.Load(); !tables || tables->stocks.GetCount() != kSecurities)
            state.SkipWithError("the day isn't whole");
}
BENCHMARK(BM_LoadDay)->Unit(benchmark::kMillisecond);

}  // namespace
