// For tests and benchmarks: an engine in a folder of its own, whose sources do what the test says and whose
// threads aren't started. The test makes the markets' passes, on a clock that only it and the pauses move.
#pragma once

#include <mutex>
#include <optional>

#include "platform/test_wait.h"
#include "transcoder/app/engine/data_proc.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/market/reference/test_reference.h"
#include "transcoder/market/source/hong_kong_source.h"
#include "transcoder/market/test_day.h"
#include "transcoder/net/service/test_terminal.h"

namespace transcoder {

class TestWindow : public EngineWindow {
public:
    void ShowStatusText(std::string_view text) override {
        const std::scoped_lock hold(lock_);
        statusTexts.emplace_back(text);
    }
    void ShowAlarm(std::string_view text) override { alarm = text; }
    void HideAlarm() override { alarm.clear(); }

    // To be read while no thread runs.
    std::vector<std::string> statusTexts;
    std::string alarm;

private:
    std::mutex lock_;
};

// Ready from its start on, as long as it has its feed. Keeps what it is asked to do.
class MadeSource : public TestDriver, public HongKongSource {
public:
    MadeSource(MarketHost& host, int market, std::vector<QuoteRecord> records)
        : TestDriver(host, std::move(records)), market_(market) {
        SetReady(false);
    }
    using CQuoteDriver::isEnabled_;
    using CQuoteDriver::marketTime_;

    bool Start() override { return Begin("start "); }
    bool Activate() override { return Begin("activate "); }
    bool Stop() override { return End("stop "); }
    bool Suspend() override { return End("suspend "); }
    bool IsWorking() const override { return isStarted_ && hasFeed; }
    Told ToldOf(int date) const override {
        if (!hasFeed || !IsQuoteReady(date)) return {};
        if (standsAt != 0) return {common::HhmmToMinutes(standsAt), false};
        return {platform::WallTime().MinuteOfDay() - minutesBehind - kCallMinutes, true};
    }
    int ReloadIndexAndStocks() override { return Note("reload "); }
    int FetchIndexAndStocks() override { return Note("fetch "); }
    int FetchWeightedAverages() override { return Note("averages "); }
    bool PopNews(int& kind, NewsItem& item) override {
        kind = 0;
        return Pop(news, item);
    }
    bool PopHkTick(common::HkTickPacket& item) override { return Pop(hkTicks, item); }

    void SetReady(bool isReady) {
        const int today = isReady ? platform::WallTime().Date8() : 0;
        readiness_.Set({today, today});
    }
    // In thousandths and shares.
    void Trade(std::string_view code, uint32_t price, double volume = 1000) {
        Quote(code, [&](QuoteRecord& quote) {
            if (quote.open == 0) quote.open = quote.high = quote.low = price;
            quote.last = price;
            quote.high = std::max(uint32_t{quote.high}, price);
            quote.low = std::min(uint32_t{quote.low}, price);
            quote.volume += volume;
            quote.amount += volume * price / 1000;
            quote.bids[0] = {price - 10, 500};
            quote.asks[0] = {price + 10, 700};
        });
    }

    bool canStart = true;
    bool hasFeed = true;
    // Else it hears quotes, and waits for new codes.
    bool hasAllCodes = true;
    // HHMM: an exchange's file whose time stands still.
    int standsAt = 0;
    // The time in the file against our clock.
    int minutesBehind = 0;
    std::string calls;
    std::vector<NewsItem> news;
    std::vector<common::HkTickPacket> hkTicks;

private:
    int Note(const char* call) {
        calls += call;
        return 0;
    }
    bool Begin(const char* call) {
        Note(call);
        if (!canStart) return false;
        isStarted_ = true;
        host_.state.stocksNeeded[market_] = GetStockCount();
        SetReady(hasFeed && hasAllCodes);
        return true;
    }
    bool End(const char* call) {
        Note(call);
        isStarted_ = false;
        return true;
    }
    template <class Item>
    static bool Pop(std::vector<Item>& queue, Item& item) {
        if (queue.empty()) return false;
        item = queue.back();
        queue.pop_back();
        return true;
    }

    const int market_;
};

// An index and two shares; Shenzhen has the board of its index too.
inline std::vector<QuoteRecord> MakeSecurities(int market) {
    if (market == kShanghai)
        return {MakeQuote(market, 0, "000001", "上证指数", 3000000),
                MakeQuote(market, 1, "600000", "样本银行"), MakeQuote(market, 1, "600001", "样本钢铁")};
    if (market == kShenzhen)
        return {MakeQuote(market, 0, "399001", "深证成指", 9000000),
                MakeQuote(market, 0, "395099", "总 成 交"), MakeQuote(market, 1, "000001", "样本地产"),
                MakeQuote(market, 1, "000002", "样本电器")};
    return {MakeQuote(market, 0, "HSI", "香港指数", 16000000), MakeQuote(market, 1, "00001", "样本实业")};
}

inline void AddMadeSource(Factories& factories, Source source, int market) {
    factories[source] = [market](CDataEngine& engine) {
        return std::make_unique<MadeSource>(engine, market, MakeSecurities(market));
    };
}

// Made sources in the places of the exchanges' files and the Hong Kong client.
inline Factories MadeFactories() {
    Factories factories = BuiltInFactories();
    AddMadeSource(factories, Source::kMktdt, kShanghai);
    AddMadeSource(factories, Source::kSjs, kShenzhen);
    AddMadeSource(factories, Source::kHkClient, kHongKong);
    return factories;
}

// The working folder of a transcoder, which is its data root too. The lines are settings of [SETTING],
// or of the section that one of them names.
class EngineFolder {
public:
    explicit EngineFolder(std::string_view settings = "") {
        CreateLogDirectory();
        CopySampleSettings();
        Set("[PATH]\nDATA=.\n[Service]\nPort=" + std::to_string(FindServicePort()));
        Set(settings);
    }

    // For the next start.
    static void Set(std::string_view settings) {
        MIniFile ini;
        ini.Open(kSettingsFile);
        std::string_view section = "SETTING";
        for (const std::string_view line : common::SplitLines(settings)) {
            const size_t sign = line.find('=');
            if (sign == line.npos)
                section = common::Trim(line, "[]");
            else
                ini.WriteString(section, line.substr(0, sign), line.substr(sign + 1));
        }
    }

    // The system log or the error log of a day.
    static std::string Log(char kind, int date = 20240305) {
        return ReadWhole(common::Format("log\\%c%06d.log", kind, date % 1000000));
    }

private:
    const platform::TestFolder folder_;
};

// On Tuesday, 2024-03-05, from 09:00 on.
class TestEngine : public EngineFolder {
public:
    explicit TestEngine(std::string_view settings = "", Factories madeFactories = MadeFactories())
        : EngineFolder(settings), factories(std::move(madeFactories)) {
        Restart();
    }

    void Restart(const StartOptions& options = {}) {
        engine.emplace(window, options, factories);
        engine->Create();
    }
    void Pass(int market) { engine->GetDataProc(market)->Pass(); }
    void PassAll() {
        for (int market = 0; market < engine->settings.MarketCount(); ++market) Pass(market);
    }
    // Passes of all markets some seconds apart, until the clock reads this time of its day.
    void RunUntil(int hhmm, int stepSeconds = 10) {
        common::CalendarTime end = platform::WallTime();
        end.hour = hhmm / 100;
        end.minute = hhmm % 100;
        end.second = 0;
        while (platform::WallSeconds() < common::SecondsOf(end)) {
            PassAll();
            const int64_t left = common::SecondsOf(end) * 1000 - platform::WallMillis();
            clock.Advance(std::clamp<int64_t>(left, 0, stepSeconds * 1000));
        }
    }
    // Without passes; a day of March.
    void JumpTo(int day, int hhmm) { clock.SetTime({2024, 3, day, hhmm / 100, hhmm % 100, 0}); }
    // The markets are in session at 09:35.
    void Open() {
        JumpTo(5, 934);
        RunUntil(935);
    }

    CMarketData& Market(int market) { return *engine->GetMarket(market); }
    MadeSource& Made(Source source) { return dynamic_cast<MadeSource&>(*engine->drivers.Get(source)); }
    L2SnapshotRecord Stock(int market, std::string_view code) {
        const std::shared_ptr<MarketDay> day = Market(market).GetDay();
        L2SnapshotRecord stock{};
        EXPECT_TRUE(day && day->CopySnapshot(day->FindStock(code), stock)) << code;
        return stock;
    }
    // The quotes of feeds come on threads of their own.
    bool IsTradedAt(int market, std::string_view code, uint32_t price) {
        return platform::Eventually([&] {
            PassAll();
            return Stock(market, code).last == price;
        });
    }

    platform::ManualClock clock{{2024, 3, 5, 9, 0, 0}};
    TestWindow window;
    Factories factories;
    std::optional<CDataEngine> engine;
};

}  // namespace transcoder
