#include "transcoder/market/market_data.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <thread>

#include "platform/clock.h"
#include "sample/kind_file.h"
#include "transcoder/market/test_market.h"

namespace transcoder {
namespace {

namespace fs = std::filesystem;

// What a first start has.
void CopySampleSettings() {
    EXPECT_FALSE(Failed(platform::CopyFile(SAMPLE_FOLDER "/l2mdx.ini", "l2mdx.ini", true)));
    common::KindFile kinds;
    ASSERT_EQ(sample::MakeKindFile(ReadWhole(SAMPLE_FOLDER "/cfg/kinds.txt"), kinds), "");
    platform::CreateFolder("cfg");
    platform::ReplaceFile("cfg\\rukkind.cfg", common::TextOf(common::RecordBytes(kinds)));
}

// A source whose securities trade every minute, and a market that takes its quotes, from the opening on. What
// the market is told is the same on every day.
class TradingDay {
public:
    TradingDay(int market, const std::vector<QuoteRecord>& stocks, const EngineSettings& settings = {})
        : market_(market), host_(settings), driver_(host_, {}) {
        CopySampleSettings();
        platform::CreateFolders(std::string("sysdata\\history\\") + NamesOf(market).directory);
        host_.quoteDriver = host_.baseDriver = &driver_;
        BeginNext(stocks);
    }
    // The next morning, on which the source has these securities.
    void BeginNext(const std::vector<QuoteRecord>& stocks) {
        ++date_;
        SetTime(920);
        host_.state.spaceNeeds[market_].stocks = static_cast<int>(stocks.size());
        driver_.quotes_.Replace(stocks);
        codes_.clear();
        for (const QuoteRecord& quote : stocks) codes_.emplace_back(quote.Code());
    }

    // The program starts.
    void Start() {
        data_.reset();
        data_ = std::make_unique<CMarketData>(host_, market_);
        data_->GetPacing().SkipPauses();
    }
    // The market opens, as far as its first quotes.
    bool OpenMarket() {
        if (!data_->LoadCategories()) return false;
        wasFull_ = data_->CheckFullInit();
        if (!data_->AllocSpace()) return false;
        if (wasFull_ && !(data_->InitCodeTable() && data_->WriteNameTable())) return false;
        return data_->InitMarket();
    }
    bool Open() {
        Start();
        return OpenMarket();
    }
    bool WasFull() const { return wasFull_; }
    void Close() { data_.reset(); }

    // A minute of trades in the source. The last security trades only at the open.
    void Quote(int hhmm) {
        const uint16_t minute = common::HhmmToMinutes(hhmm);
        const size_t trading = hhmm == 930 ? codes_.size() : codes_.size() - 1;
        for (size_t i = 0; i < trading; ++i)
            driver_.Quote(codes_[i], [&](QuoteRecord& quote) {
                quote.last = quote.prevClose + minute % 7 * 10 + static_cast<uint32_t>(i);
                quote.open = quote.prevClose;
                quote.volume += 1000.0 * minute;
                quote.amount = quote.volume * 10;
                quote.bids[0] = {quote.last - 10, 500};
                quote.asks[0] = {quote.last + 10, 700};
                ++quote.tradeCount;
            });
    }
    // The market takes them, and ends the minute.
    void Take(int hhmm) {
        QuoteRecord quote;
        for (int i = driver_.GetStockCount(); (i = driver_.TakeChangedStock(i - 1, quote)) >= 0;)
            data_->UpdateQuote(quote);
        data_->WriteRealtime(common::HhmmToMinutes(hhmm) + 1, WriteRequest::kMinute);
    }
    void Trade(int hhmm) {
        SetTime(hhmm);
        Quote(hhmm);
        Take(hhmm);
    }

    std::string File(std::string_view name) const {
        return ReadWhole(RealtimeFiles(const_cast<TestHost&>(host_), market_).PathOf(name));
    }
    std::map<std::string, std::string> Files() const {
        std::map<std::string, std::string> files;
        for (const auto& entry :
             fs::directory_iterator(fs::path("sysdata/realtime") / NamesOf(market_).directory))
            if (entry.is_regular_file()) files[entry.path().filename()] = ReadWhole(entry.path());
        return files;
    }
    CMarketData& Data() { return *data_; }
    TestHost& Host() { return host_; }

private:
    void SetTime(int hhmm) { clock_.SetTime({2024, 3, date_, hhmm / 100, hhmm % 100, 0}); }

    const platform::TestFolder folder_;
    int date_ = 4;
    platform::ManualClock clock_{{2024, 3, date_, 0, 0, 0}};
    const int market_;
    TestHost host_;
    TestDriver driver_;
    std::vector<std::string> codes_;
    std::unique_ptr<CMarketData> data_;
    bool wasFull_ = false;
};

std::vector<QuoteRecord> Shenzhen() {
    return {MakeQuote(kShenzhen, 1, "000001", "平安银行"), MakeQuote(kShenzhen, 0, "399001", "深证成指"),
            MakeQuote(kShenzhen, 13, "159001", "货币ETF"), MakeQuote(kShenzhen, 6, "131810", "Ｒ-001"),
            MakeQuote(kShenzhen, 1, "000002", "万科Ａ"),   MakeQuote(kShenzhen, 4, "101301", "国债")};
}

constexpr int kMinutes[] = {930, 931, 932, 1129, 1130, 1301, 1459};

TEST(MarketData, ADayStandsInItsFiles) {
    TradingDay day(kShenzhen, Shenzhen());
    ASSERT_TRUE(day.Open());
    EXPECT_TRUE(day.WasFull());
    EXPECT_TRUE(day.Host().state.g_bMarketReady[kShenzhen]);
    for (const int minute : kMinutes) day.Trade(minute);

    common::InfoFile info;
    const std::string content = day.File("rukinfo");
    ASSERT_EQ(content.size(), sizeof(info));
    std::memcpy(&info, content.data(), sizeof(info));
    EXPECT_EQ(int{info.date}, 20240305);
    EXPECT_EQ(int{info.time}, 1500);
    EXPECT_EQ(int{info.categories[1].trendIndex}, 240);
    EXPECT_EQ(int{info.trendCount}, day.Data().Clock().GetTrendCount());
    const auto layout = common::RealtimeLayout::Of(kShenzhen, info);
    EXPECT_EQ(layout.indexCount, 1);
    EXPECT_EQ(layout.stockCount, 5);

    // The second share, as a terminal finds it.
    constexpr int kPosition = 2;
    const std::string quotes = day.File("ruknow");
    EXPECT_EQ(quotes.substr(kPosition * 128, 7),
              "\x21"
              "000002");
    common::NowRecord now;
    std::memcpy(&now, quotes.data() + kPosition * sizeof(now), sizeof(now));
    constexpr uint32_t kLast = 10000 + 899 % 7 * 10 + 4;
    EXPECT_EQ(uint32_t{now.last}, kLast);
    EXPECT_EQ(uint32_t{now.volume}, 1000u * (570 + 571 + 572 + 689 + 690 + 781 + 899));
    EXPECT_EQ(uint32_t{now.stock.bestBid.price}, kLast - 10);

    const std::string ticks = day.File("ruktran");
    common::ByteReader reader(common::BytesOf(ticks));
    reader.Seek(layout.FirstTickBlock(kPosition - 1));
    EXPECT_EQ(reader.Read<common::TickBlockHead>().count, std::size(kMinutes));
    std::vector<int> minutes;
    for (size_t i = 0; i < std::size(kMinutes); ++i)
        minutes.push_back(reader.Read<common::TickRecord>().trendIndex);
    EXPECT_THAT(minutes, testing::ElementsAre(0, 1, 2, 3, 120, 120, 122));
}

// An index forgets which way its members moved last; all else goes on as if nothing had been.
TEST(MarketData, NeitherRestartsNorCachesLeaveATraceInTheFiles) {
    const std::vector<QuoteRecord> markets[] = {
        {MakeQuote(kShanghai, 1, "600000", "浦发银行"), MakeQuote(kShanghai, 8, "510050", "50ETF"),
         MakeQuote(kShanghai, 6, "204001", "GC001")},
        {MakeQuote(kShenzhen, 1, "000001", "平安银行"), MakeQuote(kShenzhen, 13, "159001", "货币ETF"),
         MakeQuote(kShenzhen, 6, "131810", "Ｒ-001")},
        {MakeQuote(kHongKong, 1, "00001", "长和"), MakeQuote(kHongKong, 2, "10001", "认购证")},
    };
    const auto filesOf = [](const std::vector<QuoteRecord>& stocks, bool restarts, bool caches) {
        TradingDay day(stocks[0].market, stocks,
                       {.CacheTick = caches, .CacheRuknow = caches, .TickCacheCount = 60});
        EXPECT_TRUE(day.Open());
        for (const int minute : kMinutes) {
            day.Trade(minute);
            if (!restarts) continue;
            EXPECT_TRUE(day.Open());
            EXPECT_FALSE(day.WasFull());
        }
        day.Close();
        return day.Files();
    };
    for (const std::vector<QuoteRecord>& stocks : markets) {
        const auto expected = filesOf(stocks, false, false);
        EXPECT_GE(expected.size(), 8u);
        for (const auto& [restarts, caches] : {std::pair(true, false), {false, true}, {true, true}}) {
            auto files = filesOf(stocks, restarts, caches);
            EXPECT_EQ(files.size(), expected.size());
            for (const auto& [name, content] : expected)
                EXPECT_TRUE(files[name] == content) << name << restarts << caches;
        }
    }
}

TEST(MarketData, ANewDayOwesNothingToTheDayBefore) {
    const std::vector<QuoteRecord> all = Shenzhen();
    const std::vector<QuoteRecord> fewer(all.begin() + 1, all.end());
    for (const auto& [before, today] : {std::pair(all, fewer), {fewer, all}}) {
        std::map<bool, std::map<std::string, std::string>> files;
        for (const bool runsSinceTheDayBefore : {false, true}) {
            TradingDay day(kShenzhen, before);
            day.Start();
            if (runsSinceTheDayBefore) {
                ASSERT_TRUE(day.OpenMarket());
                for (const int minute : kMinutes) day.Trade(minute);
            }
            day.BeginNext(today);
            ASSERT_TRUE(day.OpenMarket());
            for (const int minute : kMinutes) day.Trade(minute);
            files[runsSinceTheDayBefore] = day.Files();
        }
        EXPECT_TRUE(files[false] == files[true]);
    }
}

TEST(MarketData, DamagedFilesAreSetAsideAndMadeAnew) {
    struct Case {
        const char* name;
        size_t length;
        bool isAccepted;
    };
    for (const Case& damage : {Case{"rukinfo", 1039, false},
                               {"ruknow", 128, false},
                               {"ruknowex", 30, false},
                               {"rukhisn", 1000, true},
                               {"rukvbs", 0, true},
                               {"ruktran", 3, true}}) {
        TradingDay day(kShenzhen, Shenzhen());
        ASSERT_TRUE(day.Open());
        const size_t size = day.File(damage.name).size();
        day.Trade(930);
        const std::string damaged = day.File(damage.name).substr(0, damage.length);
        day.Close();
        platform::ReplaceFile(RealtimeFiles(day.Host(), kShenzhen).PathOf(damage.name), damaged);

        EXPECT_EQ(day.Open(), damage.isAccepted) << damage.name;
        EXPECT_FALSE(day.WasFull());
        if (!damage.isAccepted) {
            ASSERT_TRUE(day.Data().InitCodeTable());
            day.Data().BackupRealtimeFiles();
            EXPECT_TRUE(day.Data().InitMarket());
            const std::string aside =
                ReadWhole(std::string("sysdata\\realtime\\Sznse\\20240305.Que\\") + damage.name + ".szn");
            EXPECT_TRUE(aside == damaged) << damage.name;
        }
        day.Trade(931);
        EXPECT_EQ(day.File(damage.name).size(), size) << damage.name;
    }
}

TEST(MarketData, ADayKeepsItsLengthWhenTheSettingsChangeAtNoon) {
    const auto setDelayDate = [](const char* date) {
        platform::ReplaceFile("l2mdx.ini", common::Format("[MARKET1]\nHGDELAYDATE=%s\n", date));
    };
    for (const auto& [morning, afternoon] : {std::pair("20141117", "-1"), {"-1", "20141117"}}) {
        std::map<bool, std::string> trends;
        for (const bool changes : {false, true}) {
            TradingDay day(kShenzhen, Shenzhen());
            setDelayDate(morning);
            ASSERT_TRUE(day.Open());
            day.Trade(930);
            if (changes) setDelayDate(afternoon);
            ASSERT_TRUE(day.Open());
            day.Trade(1301);
            trends[changes] = day.File("rukhisn");
        }
        EXPECT_TRUE(trends[false] == trends[true]) << morning;
    }
}

TEST(MarketData, FilesThatCantBeReloadedAreKeptUntilTheSourceIsReady) {
    TradingDay day(kShenzhen, Shenzhen(), {.CacheRuknow = true});
    ASSERT_TRUE(day.Open());
    day.Trade(930);
    day.Close();
    const std::string quotes = day.File("ruknow");
    platform::ReplaceFile(RealtimeFiles(day.Host(), kShenzhen).PathOf("ruknowex"), "");
    EXPECT_FALSE(day.Open());

    // Without a code table the market went back to standby; now there is one.
    ASSERT_TRUE(day.Data().InitCodeTable());
    ASSERT_TRUE(day.Data().InitMarket());
    EXPECT_TRUE(ReadWhole("sysdata\\realtime\\Sznse\\20240305.Que\\ruknow.szn") == quotes);
}

TEST(MarketData, ANameTableThatCantBeWrittenFollowsLater) {
    TradingDay day(kShenzhen, Shenzhen());
    ASSERT_TRUE(day.Open());
    const fs::path table = "sysdata/history/Sznse/nametbl.szn";
    fs::remove(table);
    fs::create_directory(table);
    EXPECT_FALSE(day.Data().WriteNameTable());
    fs::remove(table);
    day.Trade(930);
    EXPECT_EQ(fs::file_size(table), 6 * sizeof(common::NameRecord));
}

TEST(MarketData, AnInterruptedOpeningBeginsAfresh) {
    TradingDay day(kShenzhen, Shenzhen());
    ASSERT_TRUE(day.Open());
    day.Host().state.g_bForceFullInit[kShenzhen] = true;
    // The trend file can't be made this time.
    const fs::path trends = "sysdata/realtime/Sznse/rukhisn.szn";
    day.Close();
    fs::remove(trends);
    fs::create_directory(trends);
    EXPECT_FALSE(day.Open());
    fs::remove(trends);
    EXPECT_TRUE(day.Open());
    EXPECT_TRUE(day.WasFull());
}

// What a reader on another thread finds wrong, in one number.
int CountFaults(const CMarketData& data) {
    const std::shared_ptr<MarketDay> day = data.GetDay();
    if (!day) return 0;
    int faults = data.GetKindTable()->FindByName("深证回购") != 6;
    for (int position = 0; position < day->layout.Count(); ++position) {
        L2SnapshotRecord stock;
        common::NowRecord now;
        faults += !day->CopySnapshot(position, stock) || !day->CopyNowRecord(position, now);
        faults += day->FindStock(stock.Code()) != position;
        const int place = day->layout.PlaceInCategory(position, stock.category);
        faults += place < 0 || place >= day->layout.categories[stock.category].count;
        if (stock.category == 0 || stock.last == 0) continue;
        faults += stock.asks[0].price != stock.bids[0].price + 20;
        common::TrendRecord trend{};
        day->CopyTrend(position, data.Clock().GetTrendIndex(), trend);
        faults += trend.price != 0 && trend.price < stock.prevClose;
    }
    return faults;
}

TEST(MarketData, OtherThreadsReadItWhileItOpensAndTrades) {
    TradingDay day(kShenzhen, Shenzhen());
    day.Start();
    CMarketData& data = day.Data();
    std::atomic<bool> isOver = false;
    std::atomic<int> faults = 0;
    std::atomic<int> requests = 0;
    int served = 0;
    const auto read = [&] {
        for (; !isOver; ++requests) {
            faults += CountFaults(data);
            data.Request([&] { ++served; });
        }
    };
    std::thread readers[] = {std::thread(read), std::thread(read)};
    std::thread source([&] {
        while (!isOver)
            for (const int minute : kMinutes) day.Quote(minute);
    });
    // Two reloads for each new day.
    for (int i = 0; i < 9; ++i) {
        day.Host().state.g_bForceFullInit[kShenzhen] = i % 3 == 0;
        EXPECT_TRUE(day.OpenMarket());
        for (const int minute : kMinutes) day.Take(minute);
        data.ServeRequests();
    }
    isOver = true;
    source.join();
    for (std::thread& reader : readers) reader.join();
    data.ServeRequests();
    EXPECT_EQ(served, requests);
    EXPECT_EQ(faults, 0);
}

TEST(MarketData, SettingsHaveDefaultsAndShenzhenOpensWithShanghai) {
    const platform::TestFolder folder;
    EXPECT_EQ(ReadMarketSettings(kHongKong).ENDTIME, 1515);
    EXPECT_FALSE(ReadMarketSettings(kHongKong).ENABLE_SHOUPAN_PUSH);
    EXPECT_EQ(ReadMarketSettings(kShanghai).HGDELAYDATE, 0xFFFFFFFF);
    platform::ReplaceFile(
        "l2mdx.ini",
        "[Market0]\nSTARTTIME=920\n[MARKET1]\nSTARTTIME=930\nENABLE_DAY=0\nHGDELAYDATE=20141117\n");
    const MarketSettings shenzhen = ReadMarketSettings(kShenzhen);
    EXPECT_EQ(shenzhen.STARTTIME, 920);
    EXPECT_FALSE(shenzhen.ENABLE_DAY);
    EXPECT_EQ(shenzhen.HGDELAYDATE, 20141117u);
    EXPECT_EQ(shenzhen.ENABLE_SHOUPAN_PUSH_TIME, 1503);
}

}  // namespace
}  // namespace transcoder
