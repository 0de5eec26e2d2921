#include "transcoder/market/level2/containers.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "transcoder/base/log.h"
#include "transcoder/market/level2/test_level2.h"

namespace transcoder {
namespace {

using common::TickFileEntry;

// One item for each container, all of which tell the number.
void AddOfEach(Level2Containers& containers, int index, int number) {
    Level2Slot& slot = *containers.Slot(index);
    const double value = number;
    slot.ticks.AddTick({93000, 0, number, value});
    slot.orders.AddOrder({0, 0, number, 0, 0});
    slot.queue.SetQueue(Side::kBuy, number, value, std::vector(kQueueLength, value));
    CTradeReport& report = containers.Report();
    report.AddTradeData(0, Side::kBuy, std::vector<RankingItem>(kRowLength, {number, {}}));
    report.AddCancelTradeData(0, Side::kBuy, std::array{CancelItem{index, 0, 93000, number, value}});
    report.AddCancelSumTradeData(0, Side::kSell, std::array{CancelSumItem{index, value}});
}

// Whether each container shows those items whole and in their order. A new day begins without any.
bool IsWhole(const Level2Set& set, int index) {
    if (set.Count() == 0) return true;
    const Level2Slot& slot = *set.Slot(index);
    const HeldTicks ticks = slot.ticks.Held();
    bool isWhole = AreTicks(ticks, ticks.GetFirstSeq(), ticks.GetFirstSeq() + ticks.GetCount());

    const HeldOrders held = slot.orders.Held();
    std::vector<Level2OrderRecord> orders(held.GetCount());
    isWhole &= held.GetOrders(orders, held.GetFirstSeq()) == held.GetCount();
    for (int i = 0; i < held.GetCount(); ++i) isWhole &= orders[i].price == held.GetFirstSeq() + i;

    const QueueSide queue = slot.queue.Held().buy;
    const auto row = set.Report().Rankings().GetRow(0)->sides.buy.items;
    isWhole &= queue.volumes.back() == queue.price && row.front().key == row.back().key;

    common::CancelDetailItem cancels[40];
    const int count = set.Report().GetCancels(set.Report().CountCancels(index), cancels, 0);
    for (int i = 0; i < count; ++i) isWhole &= cancels[i].price == i;
    return isWhole;
}

TEST(Level2Containers, EachMarketPushesItsKindsAndHoldsNoLockMeanwhile) {
    const struct {
        int market;
        size_t trades, orders, rows;
    } cases[] = {{kShanghai, 1, 0, 1}, {kShenzhen, 1, 1, 0}, {kHongKong, 0, 0, 0}};
    for (const auto& [index, trades, orders, rows] : cases) {
        TestLevel2 market(index);
        TestPushes& pushes = market.pushes;
        pushes.onPush = [&] { EXPECT_TRUE(IsWhole(*market.containers.Get(), 1)); };
        AddOfEach(market.containers, 1, 0);
        EXPECT_EQ(pushes.ticks.size(), trades);
        EXPECT_EQ(pushes.queues.size(), trades);
        EXPECT_EQ(pushes.orders.size(), orders);
        for (const size_t size : {pushes.rankings.size(), pushes.cancels.size(), pushes.cancelSums.size()})
            EXPECT_EQ(size, rows);
    }
}

TEST(Level2Containers, WhatIsHeldFollowsItsSecurityUntilANewDay) {
    TestLevel2 market(kShanghai);
    const auto seen = [](const Level2Set& set, int place) {
        const Level2Slot& slot = *set.Slot(place);
        const CTradeReport& report = set.Report();
        return std::tuple(slot.ticks.Held().GetCount(), slot.orders.Held().GetCount(),
                          slot.queue.Held().buy.price, report.CountCancels(place).Total(),
                          report.Cancels().GetRow(0)->sides.buy.items[0].key);
    };
    for (int i = 1; i < 8; ++i) AddOfEach(market.containers, 1, i);
    const auto before = market.containers.Get();
    const auto held = seen(*before, 1);
    EXPECT_EQ(held, std::tuple(7, 7, 7, 7, 1));

    // A login with the same securities, and one with other places and a new one.
    market.containers.TakeCodes(ListOf({"000000", "000001", "000002"}));
    EXPECT_EQ(seen(*market.containers.Get(), 1), held);
    market.containers.TakeCodes(ListOf({"000001", "000009", "000000"}));
    const auto after = market.containers.Get();
    EXPECT_EQ(seen(*after, 0), std::tuple(7, 7, 7, 7, 0));
    for (const int place : {1, 2}) EXPECT_EQ(seen(*after, place), std::tuple(0, 0, 0, 0, 0));
    EXPECT_EQ(seen(*before, 1), held);
    AddOfEach(market.containers, 0, 8);
    EXPECT_EQ(market.pushes.ticks.back().code, "000001");
    for (const int outside : {-1, 3}) EXPECT_FALSE(after->Slot(outside));

    // A server that begins anew has few of them at first.
    for (const char* code : {"000000", "000002"}) {
        market.containers.TakeCodes(ListOf({code}));
        EXPECT_EQ(seen(*market.containers.Get(), 0), std::tuple(0, 0, 0, 0, kNoPlace));
    }
    market.containers.TakeCodes(ListOf({"000000", "000001"}));
    EXPECT_EQ(seen(*market.containers.Get(), 1), std::tuple(8, 8, 8, 0, kNoPlace));
}

TEST(Level2Containers, ReadersSeeWholeItemsWhileTheSourceAddsAndLogsIn) {
    TestLevel2 market(kShanghai, {.TICKLIMIT = {true, 1024}});
    const QuoteList quotes = ListOf({"000000", "000001"});
    std::atomic<int> reads = 0;
    std::atomic<int> torn = 0;
    {
        const auto read = [&](std::stop_token stop) {
            for (; !stop.stop_requested(); ++reads) torn += !IsWhole(*market.containers.Get(), 1);
        };
        const std::jthread readers[] = {std::jthread(read), std::jthread(read)};
        for (int day = 0; day < 4 || reads < 200; ++day) {
            for (int i = 0; i < 3000; ++i) {
                AddOfEach(market.containers, 1, i);
                if (i % 500 == 0) market.containers.TakeCodes(quotes);
            }
            market.containers.Clear();
            market.containers.TakeCodes(quotes);
            market.pushes = {};
        }
    }
    EXPECT_EQ(torn, 0);
}

// Securities "000000" to "000002" with 1300, no and 10 ticks, of which 600 each are saved.
class ContractFile : public testing::Test {
protected:
    static constexpr const char* kPath = "sysdata\\realtime\\Sznse\\contract.dat";
    static constexpr uint32_t kFirstTicks = 4 + 3 * 23;

    ContractFile() {
        CreateLogDirectory();
        platform::CreateFolders("sysdata\\realtime\\Sznse");
        market_.AddTicks(0, 1300);
        market_.AddTicks(2, 10);
    }
    bool Save() { return market_.containers.SaveTickFile(); }
    // After a restart, with the first and the last security in each other's place and the second one gone.
    bool Load() {
        const QuoteList quotes = ListOf({"000002", "000009", "000000"});
        market_.containers.Clear();
        market_.containers.TakeCodes(quotes);
        return market_.containers.LoadTickFile([&](std::string_view code) { return quotes.Find(code); });
    }
    HeldTicks Held(int index) { return market_.Slot(index).ticks.Held(); }

    TestLevel2 market_{kShenzhen, {.ContractNum = 600}};
};

TEST_F(ContractFile, TheNewestTicksComeBackToTheirCodesWithTheirNumbers) {
    ASSERT_TRUE(Save());
    const std::string content = ReadWhole(kPath);
    EXPECT_EQ(content.size(), kFirstTicks + 610 * 20);
    common::ByteReader reader(common::BytesOf(content));
    EXPECT_EQ(reader.Read<uint32_t>(), 3u);
    const TickFileEntry entries[] = {{600, "000000", kFirstTicks, 0, 700},
                                     {0, "000001", 0, 0, 0},
                                     {10, "000002", kFirstTicks + 12000, 0, 0}};
    for (const auto& entry : entries) EXPECT_EQ(common::TextOf(reader.Take(23)), common::RecordText(entry));
    EXPECT_EQ(common::TextOf(reader.Take(20)), common::RecordText(ContractTick{93000, 700, 700, 100}));

    market_.pushes = {};
    EXPECT_TRUE(Load());
    EXPECT_TRUE(AreTicks(Held(2), 700, 1300));
    EXPECT_TRUE(AreTicks(Held(0), 0, 10));
    EXPECT_TRUE(market_.pushes.ticks.empty());
}

TEST_F(ContractFile, SavedListsTakeNoTicksUntilTheNextLogin) {
    ASSERT_TRUE(Save());
    EXPECT_FALSE(market_.Slot(2).ticks.AddTick({}));
    market_.containers.TakeCodes(ListOf({"000000", "000001", "000002"}));
    market_.AddTicks(2, 1);
    EXPECT_TRUE(AreTicks(Held(2), 0, 11));
}

TEST_F(ContractFile, TheOldFileStaysOnAFullDiskAndWithoutTheSetting) {
    platform::ReplaceFile(kPath, "old");
    {
        const FileSizeLimit fullDisk(5000);
        EXPECT_FALSE(Save());
    }
    TestHost unset;
    EXPECT_TRUE(Level2Containers(unset, market_.pushes, kShenzhen).SaveTickFile());
    EXPECT_EQ(ReadWhole(kPath), "old");
}

TEST_F(ContractFile, OfADamagedFileWhatIsSoundIsLoaded) {
    ASSERT_TRUE(Save());
    const std::string sound = ReadWhole(kPath);
    const auto with = [&](size_t offset, uint32_t value) {
        return std::string(sound).replace(offset, sizeof(value), common::RecordText(value));
    };
    const struct {
        const char* damage;
        std::string content;
        int first, last;
    } cases[] = {
        {"ends in a tick", sound.substr(0, kFirstTicks + 550 * 20 + 7), 550, 0},
        {"ends in an entry", sound.substr(0, 40), 0, 0},
        {"number of entries", with(0, UINT32_MAX), 0, 0},
        {"number of ticks", with(4, UINT32_MAX), 0, 10},
        {"offset behind the end", with(4 + 11, UINT32_MAX), 0, 10},
        {"offset in the entries", with(4 + 11, 4), 0, 10},
        {"first number", with(4 + 19, INT32_MAX), 0, 10},
    };
    for (const auto& [damage, content, first, last] : cases) {
        SCOPED_TRACE(damage);
        platform::ReplaceFile(kPath, content);
        EXPECT_FALSE(Load());
        EXPECT_EQ(Held(2).GetCount(), first);
        EXPECT_EQ(Held(0).GetCount(), last);
    }

    platform::ReplaceFile(kPath, "abc");
    EXPECT_TRUE(Load());
    EXPECT_FALSE(platform::Exists(kPath));
    EXPECT_TRUE(Load());
}

}  // namespace
}  // namespace transcoder
