#include "transcoder/market/shenzhen_indexes.h"

#include <gtest/gtest.h>

#include "transcoder/base/ini_file.h"
#include "transcoder/market/test_market.h"

namespace transcoder {
namespace {

// Each with a volume of its own.
std::vector<QuoteRecord> SecuritiesWithVolumes(std::initializer_list<std::string_view> codes) {
    std::vector<QuoteRecord> securities;
    for (const std::string_view code : codes) {
        const int category = code.starts_with("3990") ? 0 : 1;
        QuoteRecord& quote = securities.emplace_back(MakeQuote(kShenzhen, category, code, ""));
        quote.volume = common::ParseInt(code);
    }
    return securities;
}

struct Boards : TestMarket {
    explicit Boards(std::initializer_list<std::string_view> codes)
        : TestMarket(kShenzhen, SecuritiesWithVolumes(codes)), indexes(context) {
        for (int i = 0; i < context.day->layout.Count(); ++i) {
            context.day->ChangeSnapshot(i, [](L2SnapshotRecord& stock) {
                stock.volume = common::ParseInt(stock.Code());
                stock.amount = stock.volume * 2;
            });
        }
    }
    // The index's volume once it took that of its boards.
    double VolumeOf(std::string_view code) {
        L2SnapshotRecord index = context.day->Snapshot(context.day->FindStock(code));
        indexes.TakeBoardTotals(index);
        EXPECT_DOUBLE_EQ(index.amount, index.volume * 2);
        return index.volume;
    }

    ShenzhenIndexes indexes;
};

TEST(ShenzhenIndexes, MainIndexesTakeTheTotalsOfTheirBoards) {
    Boards all({"399001", "399002", "399004", "395001", "395002", "395099"});
    // The boards' totals count shares, and indexes lots.
    EXPECT_EQ(all.VolumeOf("399001"), 3950.99);
    EXPECT_EQ(all.VolumeOf("399002"), 3950.01);
    EXPECT_EQ(all.VolumeOf("399004"), 399004);

    Boards halves({"399001", "399002", "395002", "399107"});
    EXPECT_EQ(halves.VolumeOf("399001"), 399107 + 3950.02);
    EXPECT_EQ(halves.VolumeOf("399002"), 399107);

    Boards one({"399001", "395001"});
    EXPECT_EQ(one.VolumeOf("399001"), 399001);

    // In the opening call it has yet to trade, later it has ended.
    Boards idle({"399005", "395003"});
    idle.context.day->ChangeSnapshot(1, [](L2SnapshotRecord& stock) { stock.volume = stock.amount = 0; });
    idle.context.clock.SetMinute(565);
    EXPECT_EQ(idle.VolumeOf("399005"), 0);
    idle.context.clock.SetMinute(571);
    EXPECT_EQ(idle.VolumeOf("399005"), 399005);
}

TEST(ShenzhenIndexes, IndexIsStaleWhileItsBoardsHaveMore) {
    Boards market({"399001", "399002", "399004", "395001"});
    // What the market hasn't taken, or never will, is no reason to apply the index again.
    TestDriver source(market.host, SecuritiesWithVolumes({"395001", "395002"}));
    market.host.quoteDriver = &source;
    struct Case {
        double index, board;
        bool isStale;
    };
    for (const Case& test :
         {Case{1000, 100'000, false}, Case{1000, 100'100, true}, Case{1001, 100'000, false}}) {
        const auto setVolume = [&](std::string_view code, double volume) {
            market.context.day->ChangeSnapshot(market.context.day->FindStock(code),
                                               [=](L2SnapshotRecord& stock) { stock.volume = volume; });
        };
        setVolume("399002", test.index);
        setVolume("395001", test.board);
        EXPECT_EQ(market.indexes.IsSzIndexStale("399002"), test.isStale) << test.index << " " << test.board;
    }
    // Lacks a board, has none, isn't in the market.
    for (const char* code : {"399001", "399004", "399003"})
        EXPECT_FALSE(market.indexes.IsSzIndexStale(code)) << code;
}

TEST(ShenzhenIndexes, ScalingsComeFromTheOperatorsList) {
    Boards market({"399001", "399002", "399004"});
    const auto load = [&](std::vector<std::string> entries) {
        MFile::CreateDir("cfg");
        MIniFile ini;
        ini.SetFileName("cfg\\szindex.ini");
        ini.WriteInteger("szindex", "indexCount", static_cast<int>(entries.size()));
        for (size_t i = 0; i < entries.size(); ++i)
            ini.WriteString("szindex", "index" + std::to_string(i), entries[i]);
        EXPECT_FALSE(Failed(ini.Close()));
        return market.indexes.LoadSzIndexScaling();
    };
    EXPECT_TRUE(market.indexes.LoadSzIndexScaling());
    EXPECT_TRUE(load({"399004,10", "399001", "399004,20"}));
    EXPECT_EQ(market.indexes.ScaleOf("399004"), 10);
    EXPECT_EQ(market.indexes.ScaleOf("399001"), 1);
    // More than the market has indexes.
    EXPECT_FALSE(load({"399004,10", "399001,10", "399002,10", "399003,10"}));
    EXPECT_EQ(market.indexes.ScaleOf("399004"), 1);
}

}  // namespace
}  // namespace transcoder
