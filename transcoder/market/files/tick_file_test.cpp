/*
 * Checks that the chains of ticks in a market's tick file stay whole and in order through
 * restarts, damage, full disks and a change of owner. Each test builds a small market in real
 * files, adds ticks known by their prices, and reads the prices back from the file's bytes rather
 * than from memory. Restart wipes the snapshots, so that what follows rests on the file alone.
 * Tiny blocks make chains grow after a few ticks, and a file size limit of 0 stands in for a full
 * disk.
 */
#include "transcoder/market/files/tick_file.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <numeric>

#include "platform/clock.h"
#include "transcoder/base/log.h"
#include "transcoder/market/test_market.h"

namespace transcoder {
namespace {

namespace fs = std::filesystem;
using common::TickBlockHead;
using common::TickRecord;
using testing::ElementsAre;
using testing::HasSubstr;

// An index and two stocks.
struct TickMarket : TestMarket {
    // The index takes position 0, so stock n is at position n + 1. The block size has to be set
    // before InitTickData, which lays out the file by it.
    explicit TickMarket(int ticksPerBlock, const EngineSettings& settings = {}, int market = kShanghai)
        : TestMarket(market,
                     {MakeQuote(market, 0, "000001", "指数"), MakeQuote(market, 1, "600000", "一"),
                      MakeQuote(market, 1, "600001", "二")},
                     settings) {
        CreateLogDirectory();
        context.day->layout.ticksPerBlock = ticksPerBlock;
        context.needsFullInit = true;
    }

    std::string Path() const { return context.files.PathOf(RealtimeFile::kTick); }
    std::string Content() const { return ReadWhole(Path()); }

    // A tick that is known by its price.
    bool Add(int stock, uint32_t price) {
        TickRecord tick{};
        tick.price = price;
        // CountStored takes a tick that ends in zeros at the start of a page for a cut one if its
        // amount is below 1.
        tick.amount = 1;
        return ticks.AddTick(1 + stock, tick);
    }
    // Cached ticks are lost here, as they would be with the process, so tests that need them flush
    // first. Without needsFullInit a missing file is a failure.
    bool Restart() {
        context.needsFullInit = false;
        for (int position = 0; position < context.day->layout.Count(); ++position)
            context.day->Store(position, {});
        return ticks.InitTickData();
    }
    std::vector<uint32_t> Prices(int stock) const {
        return TickPrices(Content(), context.day->layout, stock);
    }

    TickFile ticks{context};
};

TEST(TickFile, BeginsWithAnEmptyBlockForEachStock) {
    TickMarket market(2, {}, kHongKong);
    fs::create_directories("sysdata/realtime/Hkse");
    platform::ReplaceFile(".\\sysdata\\realtime\\Hkse\\ruktrann.hk", std::string(1000, 'x'));
    ASSERT_TRUE(market.ticks.InitTickData());
    // What the day before left is gone.
    const std::string block = std::string("\0\0\xFF\xFF\xFF\xFF", 6) + std::string(40, '\0');
    // Each block is a head of 6 bytes, with a count of 0 and a next of -1, and two ticks of 20
    // bytes, 46 in all.
    EXPECT_EQ(market.Content(), block + block);
    EXPECT_THAT(market.host.texts, ElementsAre("初始化2---ruktran.hk", "Init tick data 2/2"));

    fs::remove("sysdata/realtime/Hkse/ruktrann.hk");
    EXPECT_FALSE(market.Restart());
}

TEST(TickFile, ChainsAFullBlockToANewOne) {
    TickMarket market(2);
    ASSERT_TRUE(market.ticks.InitTickData());
    const int64_t blockSize = market.context.day->layout.TickBlockSize();
    const std::atomic<int>& writes = market.host.state.g_TrafficStats.fileWrites;
    const int before = writes;
    EXPECT_TRUE(market.Add(1, 7));
    // One write for the tick, then one for the head that counts it.
    EXPECT_EQ(writes - before, 2);
    // The second tick fills the block, which gets its successor at once and not with the third
    // tick. The new block begins at 92, behind the first blocks at 0 and 46.
    EXPECT_TRUE(market.Add(1, 8));

    const std::string content = market.Content();
    ASSERT_EQ(content.size(), 3 * blockSize);
    common::ByteReader file(common::BytesOf(content));
    file.Seek(blockSize);
    const auto full = file.Read<TickBlockHead>();
    // The head is packed into 6 bytes, and EXPECT_EQ takes references, so it is given a copy of
    // the field.
    EXPECT_EQ(int{full.count}, 2);
    EXPECT_EQ(int{full.next}, 2 * blockSize);
    EXPECT_EQ(content.substr(2 * blockSize, 6), std::string("\0\0\xFF\xFF\xFF\xFF", 6));
}

TEST(TickFile, KeepsTheOrderOfTrade) {
    // A block of 1 with a cache of 5 spreads one flush over five blocks. A count of -1 is due at
    // once, and 1000 is capped at the size of the cache.
    const struct {
        int ticksPerBlock;
        // 0: without a cache.
        int cacheCount;
    } cases[] = {{500, 0}, {3, 0}, {1, 0}, {500, 1}, {50, 60}, {7, 60}, {1, 5}, {60, -1}, {60, 1000}};
    std::vector<uint32_t> prices(130);
    std::iota(prices.begin(), prices.end(), 1);
    for (const auto& [ticksPerBlock, cacheCount] : cases) {
        SCOPED_TRACE(testing::Message() << ticksPerBlock << ' ' << cacheCount);
        TickMarket market(ticksPerBlock, {.CacheTick = cacheCount != 0, .TickCacheCount = cacheCount});
        ASSERT_TRUE(market.ticks.InitTickData());
        for (const uint32_t price : prices) {
            EXPECT_TRUE(market.Add(0, price));
            EXPECT_TRUE(market.Add(1, price));
            // Restarts after 50 and 100 ticks. Blocks of 60 are then resumed partly filled, while
            // blocks of 50 have just been filled and the chain goes on in an empty one.
            if (price % 50 != 0) continue;
            market.ticks.FlushAllTicks();
            ASSERT_TRUE(market.Restart());
        }
        market.ticks.FlushAllTicks();
        EXPECT_EQ(market.Prices(0), prices);
        EXPECT_EQ(market.Prices(1), prices);
    }
}

TEST(TickFile, GoesOnBehindTheLastReadableBlock) {
    // Three blocks of the first stock, 1 to 5, lie around the only one of the second.
    constexpr int kBlock = 46;
    // The first stock's blocks lie at 0, 92 and 138, the second's at 46. A block's next is 2 bytes
    // into it: 0xB8 is 184, the file's length, 0x5C is 92, 0x2E is 46, and 0x60 is 96, inside the
    // block at 92. Of the lengths, 163 lacks one byte of the tick 5, 143 one byte of the last
    // head, and 26 leaves exactly one tick.
    const struct {
        const char* damage;
        size_t length;
        size_t offset;
        std::string bytes;
        std::vector<uint32_t> prices;
    } cases[] = {
        {"none", 4 * kBlock, 0, "", {1, 2, 3, 4, 5}},
        {"next beyond the end", 4 * kBlock, 2 * kBlock + 2, {"\xB8\0\0", 3}, {1, 2, 3, 4}},
        {"next is the same block", 4 * kBlock, 2 * kBlock + 2, {"\x5C\0\0", 3}, {1, 2, 3, 4}},
        {"next is the other stock's", 4 * kBlock, 2, {"\x2E\0\0", 3}, {1, 2}},
        {"next is within a block", 4 * kBlock, 2, {"\x60\0\0", 3}, {1, 2}},
        {"next is negative", 4 * kBlock, 2, "\xFE\xFF\xFF\xFF", {1, 2}},
        {"a count of 65535", 4 * kBlock, 3 * kBlock, "\xFF\xFF", {1, 2, 3, 4, 5}},
        {"last tick cut off", 3 * kBlock + 25, 0, "", {1, 2, 3, 4}},
        {"last block cut off", 3 * kBlock + 5, 0, "", {1, 2, 3, 4}},
        {"all but one tick cut off", 26, 0, "", {1}},
        {"empty", 0, 0, "", {}},
    };
    for (auto [damage, length, offset, bytes, prices] : cases) {
        SCOPED_TRACE(damage);
        TickMarket market(2);
        ASSERT_TRUE(market.ticks.InitTickData());
        for (uint32_t price = 1; price <= 5; ++price) market.Add(0, price);
        std::string content = market.Content();
        ASSERT_EQ(content.size(), 4 * kBlock);
        content.replace(offset, bytes.size(), bytes);
        platform::ReplaceFile(market.Path(), content.substr(0, length));

        ASSERT_TRUE(market.Restart());
        EXPECT_EQ(market.Prices(0), prices);
        // The stocks take turns, so a new block given to both would show up as wrong prices. Where
        // the chain now ends in a full block, as at 0 with ticks 1 and 2, the next tick goes
        // straight to a new block.
        for (uint32_t price = 10; price < 15; ++price) {
            market.Add(1, 90 + price);
            market.Add(0, price);
            prices.push_back(price);
        }
        EXPECT_EQ(market.Prices(0), prices);
        EXPECT_THAT(market.Prices(1), ElementsAre(100, 101, 102, 103, 104));
    }
}

TEST(TickFile, GoesOnBehindTheTicksThatAPowerCutLeft) {
    constexpr int kPage = 4096;
    // 700 ticks of the first stock, in its first block and behind that of the second.
    const struct {
        const char* lost;
        int page;
        int pages;
        std::vector<std::pair<uint32_t, uint32_t>> left;
    } cases[] = {
        {"the end of the last block", 5, 2, {{1, 523}}},
        {"the end of one in the middle", 2, 1, {{1, 409}, {501, 700}}},
        {"a page within", 1, 1, {{1, 204}, {501, 700}}},
    };
    for (const auto& [lost, page, pages, left] : cases) {
        SCOPED_TRACE(lost);
        TickMarket market(common::kTicksPerBlock);
        ASSERT_TRUE(market.ticks.InitTickData());
        for (uint32_t price = 1; price <= 700; ++price) market.Add(0, price);
        std::string content = market.Content();
        // With blocks of 500 the first stock's lie at 0 and 20012. Zeros from 20480 on leave 462
        // bytes of ticks in the second, which is 23 whole ones, up to 523. Zeros from 8192 leave
        // 409 in the first block, and from 4096 leave 204. Whole ticks behind such a gap are given
        // up, as a count can only cover the front of a block, but the chain still leads on to 501.
        std::fill_n(content.begin() + page * kPage, pages * kPage, '\0');
        platform::ReplaceFile(market.Path(), content);

        ASSERT_TRUE(market.Restart());
        market.Add(0, 1000);
        std::vector<uint32_t> prices;
        for (auto [price, last] : left)
            while (price <= last) prices.push_back(price++);
        prices.push_back(1000);
        EXPECT_EQ(market.Prices(0), prices);
    }
}

TEST(TickFile, WhatAFullDiskRefusedFollows) {
    for (const bool caches : {false, true}) {
        TickMarket market(3, {.CacheTick = caches, .TickCacheCount = 4});
        ASSERT_TRUE(market.ticks.InitTickData());
        std::vector<uint32_t> prices(kTickCacheSize + 3);
        std::iota(prices.begin(), prices.end(), 1);
        for (const uint32_t price : {1, 2, 3}) market.Add(0, price);
        market.ticks.FlushTicks(1);
        const std::string before = market.Content();
        {
            const FileSizeLimit limit(0);
            // These are exactly kTickCacheSize ticks, so the cache is full afterwards and the next
            // tick has to be dropped.
            for (size_t i = 3; i < prices.size(); ++i) EXPECT_TRUE(market.Add(0, prices[i]));
            EXPECT_TRUE(market.Add(1, 100));
            market.ticks.WriteOwed();
            EXPECT_EQ(market.Content(), before);
            // There is no more room in memory. Its quote goes on all the same.
            EXPECT_TRUE(market.Add(0, 1000));
        }
        // Logs the dropped tick first, then writes the heads and the cached ticks.
        market.ticks.WriteOwed();
        EXPECT_THAT(ReadWhole(LogPathOf(kLogError)), HasSubstr("丢弃成交明细[1]笔"));
        EXPECT_EQ(market.Prices(0), prices);
        EXPECT_THAT(market.Prices(1), ElementsAre(100));
        EXPECT_TRUE(market.context.day->lacksTicks[1]);
        EXPECT_FALSE(market.context.day->lacksTicks[2]);
    }
}

TEST(TickFile, ATickWaitsForTheNextOneOfItsStock) {
    TickMarket market(2);
    ASSERT_TRUE(market.ticks.InitTickData());
    {
        const FileSizeLimit limit(0);
        EXPECT_TRUE(market.Add(0, 1));
    }
    // The waiting tick 1 is flushed before 2 is written, which keeps their order.
    EXPECT_TRUE(market.Add(0, 2));
    EXPECT_THAT(market.Prices(0), ElementsAre(1, 2));

    {
        const FileSizeLimit limit(0);
        EXPECT_TRUE(market.Add(0, 3));
        // Whose market it is turns out only now.
        market.context.files.SetOwner([] { return FileOwner::kOther; });
        // Flushing tick 3 fails, and with that the file is found to be another's and closed.
        // AddTick sees this and keeps nothing.
        EXPECT_FALSE(market.Add(0, 4));
    }
    // It may have more from its new owner.
    market.context.files.SetOwner({});
    ASSERT_TRUE(market.ticks.InitTickData());
    EXPECT_TRUE(market.context.day->Snapshot(1).cachedTicks == 0);
}

TEST(TickFile, AHeadThatAFullDiskRefusedFollows) {
    TickMarket market(2);
    ASSERT_TRUE(market.ticks.InitTickData());
    EXPECT_TRUE(market.Add(0, 1) && market.Add(1, 2));
    {
        const FileSizeLimit full(0);
        // Memory now has an empty chain while the file's head still counts a tick. The refused
        // head stays owed, also after a WriteOwed that fails.
        market.ticks.ClearTicks(1);
        market.ticks.WriteOwed();
    }
    EXPECT_THAT(market.Prices(0), ElementsAre(1));
    market.ticks.WriteOwed();
    EXPECT_THAT(market.Prices(0), testing::IsEmpty());
    EXPECT_THAT(market.Prices(1), ElementsAre(2));
}

TEST(TickFile, FlushesTicksThatAreTooOld) {
    platform::ManualClock clock({2024, 3, 5, 9, 59, 58});
    TickMarket market(500, {.CacheTick = true, .TickCacheCount = 60});
    ASSERT_TRUE(market.ticks.InitTickData());
    market.Add(0, 1);
    // Nothing has been flushed yet, so the last flush counts as midnight and the tick as too old.
    market.ticks.FlushOldTicks(1);
    EXPECT_THAT(market.Prices(0), ElementsAre(1));

    market.Add(0, 2);
    clock.Advance(15000);
    // From 9:59:58 to 10:00:13 are 15 seconds, which is not yet over the limit; 16 are. The times
    // as numbers, 100013 and 95958, would differ by 4055.
    market.ticks.FlushOldTicks(1);
    EXPECT_THAT(market.Prices(0), ElementsAre(1));
    clock.Advance(1000);
    market.ticks.FlushOldTicks(1);
    EXPECT_THAT(market.Prices(0), ElementsAre(1, 2));
    EXPECT_EQ(uint32_t{market.context.day->Snapshot(1).lastFlushTime}, 100014);
}

TEST(TickFile, KeepsOffsetsIn32Bits) {
    platform::ManualClock clock({2024, 3, 5, 10, 0, 0});
    TickMarket market(2);
    ASSERT_TRUE(market.ticks.InitTickData());
    // The first stock's chain leads to the last block that fits.
    constexpr int32_t kLastBlock = 0x7FFFFFFF / 46 * 46 - 46;
    // The block starts at 2147483596 and ends at 2147483642, within 2^31. Another 46 bytes would
    // pass that.
    market.context.files.Write(RealtimeFile::kTick, 0, common::RecordBytes(TickBlockHead{2, kLastBlock}), 0);
    fs::resize_file("sysdata/realtime/Shase/ruktran.sha", kLastBlock + 46);
    ASSERT_TRUE(market.Restart());
    EXPECT_TRUE(market.Add(0, 1));
    // This tick would fill the block, which needs a successor that no longer fits. It stays in the
    // cache until FlushAllTicks drops it.
    EXPECT_TRUE(market.Add(0, 2));
    EXPECT_TRUE(market.Add(1, 1));
    market.ticks.FlushAllTicks();
    EXPECT_TRUE(market.context.day->lacksTicks[1]);
    EXPECT_THAT(ReadWhole("log\\e240305.log"), HasSubstr("[上海]市场写RUKTRAN文件失败,丢弃成交明细[1]笔"));

    // One block of about 1.2 GB would fit, but not one for each of two stocks, so the file isn't
    // even opened.
    market.context.day->layout.ticksPerBlock = 60'000'000;
    EXPECT_FALSE(market.ticks.InitTickData());
}

}  // namespace
}  // namespace transcoder
