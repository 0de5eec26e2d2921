#include "transcoder/market/source/quote_table.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "transcoder/market/reference/test_reference.h"

namespace transcoder {
namespace {

std::vector<QuoteRecord> MakeQuotes(const std::vector<std::string>& codes) {
    std::vector<QuoteRecord> quotes;
    for (const std::string& code : codes) quotes.push_back(MakeQuote(kShanghai, 1, code, ""));
    return quotes;
}

TEST(QuoteTable, FindsCodesHoweverTheyArePadded) {
    QuoteTable table;
    table.Replace(MakeQuotes({"600000", "00700", "00005 "}));
    const std::pair<const char*, int> cases[] = {{"600000", 0}, {"600000.SH", 0}, {"600000  ", 0},
                                                 {"00700", 1},  {"00700 ", 1},    {"00005", 2},
                                                 {"00005 ", 2}};
    for (const auto& [code, index] : cases) EXPECT_EQ(table.Find(code), index) << code;

    QuoteRecord quote;
    for (const char* absent : {"", " ", "60000", "0700"}) {
        EXPECT_LT(table.Find(absent), 0) << absent;
        EXPECT_FALSE(table.Copy(absent, quote)) << absent;
    }
    EXPECT_TRUE(table.Copy("00005", quote));
    EXPECT_EQ(quote.Code(), "00005 ");
}

TEST(QuoteTable, KeepsAMarkUntilItsRecordIsTaken) {
    QuoteTable table;
    std::vector<QuoteRecord> quotes = MakeQuotes({"000001", "000002", "000003", "000004"});
    const int marks[] = {99, 0, 111, 0};
    for (int i = 0; i < 4; ++i) quotes[i].changed = marks[i];
    table.Replace(quotes);

    QuoteRecord quote;
    EXPECT_TRUE(table.Copy(2, quote));
    // Rewritten without a mark of its own.
    EXPECT_TRUE(table.Update(2, [](QuoteRecord& record) {
        record.haltFlag = 1;
        return 0;
    }));
    EXPECT_EQ(table.TakeChanged(100, quote), 2);
    EXPECT_EQ(int{quote.changed}, 111);
    EXPECT_EQ(quote.haltFlag, 1);
    EXPECT_EQ(table.TakeChanged(1, quote), 0);
    EXPECT_EQ(int{quote.changed}, 99);
    EXPECT_EQ(table.TakeChanged(3, quote), -1);

    EXPECT_TRUE(table.Update(3, [](QuoteRecord&) { return 141; }));
    EXPECT_TRUE(table.Take(3, quote));
    EXPECT_EQ(int{quote.changed}, 141);
    EXPECT_TRUE(table.Take(3, quote));
    EXPECT_EQ(int{quote.changed}, 0);
}

TEST(QuoteTable, AChangeBehindARunningPassWaitsForTheNext) {
    QuoteTable table;
    table.Replace(MakeQuotes({"000001", "000002", "000003"}));
    QuoteRecord quote;
    EXPECT_EQ(table.TakeChanged(2, quote), 2);
    table.Update(2, [](QuoteRecord&) { return 1; });
    for (const int index : {1, 0, -1, 2}) EXPECT_EQ(table.TakeChanged(index, quote), index);
    EXPECT_EQ(table.TakeChanged(2, quote), -1);
}

TEST(QuoteTable, TakesNewSecuritiesOneByOne) {
    QuoteTable table;
    table.Replace(MakeQuotes({"000001", "000002"}));
    QuoteRecord quote;
    while (table.TakeChanged(1, quote) >= 0) {
    }
    quote = MakeQuote(kShanghai, 1, "000003", "");
    EXPECT_EQ(table.Append(quote), 2);
    quote.changed = 0;
    SetText(quote.code, "000004");
    EXPECT_EQ(table.Append(quote), 3);

    EXPECT_EQ(table.Find("000004"), 3);
    EXPECT_EQ(table.TakeChanged(3, quote), 2);
    EXPECT_EQ(quote.Code(), "000003");
    EXPECT_EQ(table.TakeChanged(3, quote), -1);
}

// If it were believed, all later quotes of the day would count as old.
TEST(QuoteTable, TakesNoImpossibleVolume) {
    const platform::TestFolder folder;
    const TestLogs logs;
    // The largest that fits into the column of an exchange's file.
    constexpr double kFull = 999'999'999'999;
    QuoteTable table;
    QuoteRecord quote = MakeQuote(kShenzhen, 1, "000001", "");
    quote.volume = kFull;
    table.Append(quote);
    const auto rewrite = [&](uint32_t price, double volume) {
        const Rewritten result = table.Rewrite(0, 1, [&](QuoteRecord& record) {
            record.last = price;
            record.volume = volume;
        });
        EXPECT_TRUE(table.Copy(0, quote));
        return result;
    };
    EXPECT_EQ(rewrite(1000, kFull), Rewritten::kSame);
    EXPECT_EQ(std::pair(+quote.last, +quote.volume), std::pair(0u, 0.0));
    EXPECT_EQ(rewrite(1000, 100), Rewritten::kChanged);
}

TEST(QuoteTable, RefusesIndexesOutsideTheTable) {
    QuoteTable table;
    table.Replace(MakeQuotes({"600000"}));
    QuoteRecord quote;
    for (const int index : {-1, 1}) {
        EXPECT_FALSE(table.Copy(index, quote));
        EXPECT_FALSE(table.Take(index, quote));
        EXPECT_FALSE(table.Update(index, [](QuoteRecord&) { return 1; }));
    }
    EXPECT_EQ(table.TakeChanged(-1, quote), -1);
}

TEST(QuoteTable, LosesNoChangeWhileItIsRead) {
    constexpr int kSize = 1000;
    constexpr uint32_t kLastPrice = 20;
    QuoteTable table;
    table.Replace(std::vector<QuoteRecord>(kSize));
    std::atomic<int> current = 0;
    std::thread source([&] {
        for (; current < kSize; ++current) {
            for (uint32_t price = 1; price <= kLastPrice; ++price) {
                table.Update(current, [&](QuoteRecord& record) {
                    record.last = price;
                    return 1;
                });
            }
        }
    });

    std::vector<uint32_t> seen(kSize);
    QuoteRecord quote;
    while (current < kSize) {
        if (const int i = table.TakeChanged(current, quote); i >= 0) seen[i] = quote.last;
    }
    source.join();
    for (int i = kSize; (i = table.TakeChanged(i, quote)) >= 0;) seen[i] = quote.last;
    EXPECT_THAT(seen, testing::Each(kLastPrice));
}

TEST(QuoteTable, FindsACodeWhileTheTableIsReplaced) {
    const std::vector<QuoteRecord> tables[] = {MakeQuotes({"600000", "600001"}),
                                               MakeQuotes({"600001", "600000"})};
    QuoteTable table;
    table.Replace(tables[0]);
    std::thread source([&] {
        for (int i = 1; i <= 2000; ++i) table.Replace(tables[i % 2]);
    });
    int wrong = 0;
    for (int i = 0; i < 20000; ++i) {
        QuoteRecord quote;
        if (!table.Copy("600000", quote) || quote.Code() != "600000") ++wrong;
    }
    source.join();
    EXPECT_EQ(wrong, 0);
}

}  // namespace
}  // namespace transcoder
