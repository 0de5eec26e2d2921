// A terminal that is left on hears each quote, and one that starts later reads the files. Both tell the same
// of a security's trades.
#include <gmock/gmock.h>

#include <random>

#include "platform/screen/broadcast_ring.h"
#include "platform/screen/test_screen.h"
#include "terminal/core/live/test_broadcast.h"
#include "terminal/core/tables/market_loader.h"
#include "terminal/core/terminal.h"
#include "transcoder/market/files/info_file.h"
#include "transcoder/market/test_road.h"

namespace sample {
namespace {

using common::kShanghai;
using common::kShenzhen;

constexpr int kStocks = 3;

// Trades of all sizes, new prices without one, and restarts, also of securities whose volume files have
// rounded.
class DrawnDay {
public:
    DrawnDay(int market, unsigned seed)
        : market_(market),
          road_(market, {transcoder::MakeQuote(market, common::kAShares, "000001", ""),
                         transcoder::MakeQuote(market, common::kFunds, "000002", ""),
                         transcoder::MakeQuote(market, common::kBonds, "000003", "")}),
          random_(seed) {
        WriteInfo();
    }

    void Step() {
        if (UpTo(20) == 0) Restart();
        const int stock = UpTo(kStocks);
        if (UpTo(3) != 0) volumes_[stock] += UpTo(2) ? 1 + UpTo(200) : 1 + UpTo(10'000'000);
        const auto quote = transcoder::MakeTrade(market_, stock == 0 ? 1 : stock + 2,
                                                 road_.Stock(stock).Code(), 10000 + UpTo(5), volumes_[stock]);
        switch (UpTo(10)) {
            case 0:
                road_.road.MergeLevel2(quote);
                [[fallthrough]];
            case 1:
                road_.road.UpdateLevel2(quote);
                break;
            default:
                road_.Update(quote);
        }
    }
    std::vector<common::LanBroadcastRecord> TakeBroadcast() {
        return std::exchange(road_.host.broadcast, {});
    }

private:
    int UpTo(int limit) { return static_cast<int>(random_() % limit); }
    void WriteInfo() {
        road_.context.files.Open(transcoder::RealtimeFile::kInfo,
                                 transcoder::RealtimeFiles::Missing::kIsCreated);
        transcoder::WriteInfoFile(road_.context);
    }
    void Restart() {
        road_.Restart();
        EXPECT_TRUE(road_.writer.nowFiles.InitNowFiles() && road_.writer.trendFiles.InitTrendData() &&
                    road_.writer.tickFile.InitTickData());
    }

    const int market_;
    transcoder::TestRoad road_;
    std::mt19937 random_;
    // The files have that of the last one in hundreds.
    std::array<double, kStocks> volumes_{0, 0, 3e9};
};

struct InTerminalFolder {
    InTerminalFolder() {
        std::filesystem::create_directories("SYSCFG/CFG");
        std::filesystem::create_directories("PROGRAM/RUKD");
        std::filesystem::current_path("PROGRAM/RUKD");
    }
    ~InTerminalFolder() { std::filesystem::current_path("../.."); }
};

TEST(LateTerminal, TellsTheTradesThatAnEarlierOneTells) {
    for (unsigned seed = 1; seed <= 6; ++seed) {
        const int market = seed % 2 ? kShanghai : kShenzhen;
        terminal::StockRef held;
        DrawnDay day(market, seed);
        platform::TestScreen screen;
        terminal::Terminal early(screen);
        {
            const InTerminalFolder folder;
            ASSERT_TRUE(LoadAllMarkets(early.session, early.tables, early.side));
            held = early.tables.StockAt(market, static_cast<int>(seed % kStocks));
            early.trades.LoadTodayTrades(held);
        }
        for (int step = 0; step < 100; ++step) {
            day.Step();
            for (const common::LanBroadcastRecord& record : day.TakeBroadcast()) {
                early.receiver.Ring().Put(terminal::Scrambled({record}));
                early.receiver.PollReceiver();
            }
            const InTerminalFolder folder;
            terminal::QuoteTables tables;
            terminal::SideData side;
            terminal::TradeCache trades(early.session, tables);
            ASSERT_TRUE(LoadAllMarkets(early.session, tables, side));
            for (int i = 0; i < kStocks; ++i) {
                const terminal::QuoteSlot& told = early.tables.Stocks(market)[i];
                const terminal::QuoteSlot& read = tables.Stocks(market)[i];
                ASSERT_EQ(std::tie(told.last, told.volume, told.curVolume),
                          std::tie(read.last, read.volume, read.curVolume))
                    << "seed " << seed << " step " << step << " stock " << i;
            }
            ASSERT_EQ(early.trades.LoadTodayTrades(held), trades.LoadTodayTrades(held))
                << "seed " << seed << " step " << step;
        }
    }
}

}  // namespace
}  // namespace sample
