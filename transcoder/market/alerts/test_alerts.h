// For tests: a market with an index and one security that has traded once, at its previous close of 10 yuan,
// and whose further trades may raise alerts.
#pragma once

#include "platform/clock.h"
#include "transcoder/market/test_road.h"

namespace transcoder {

// The texts of the records of a "rukbig", one behind the other.
inline std::string AlertTextsOf(std::string_view file) {
    std::string texts;
    for (; file.size() >= 32; file.remove_prefix(32)) texts += TrimTrailingSpaces(file.substr(22, 8));
    return texts;
}

inline void WriteAlertSettings(std::string_view content) {
    platform::CreateFolders("syscfg\\cfg");
    platform::ReplaceFile("syscfg\\cfg\\swparam.ini", content);
}

class TestAlerts : public TestRoad {
public:
    static constexpr int kIndex = 0;
    static constexpr int kStock = 1;

    explicit TestAlerts(const QuoteRecord& stock = MakeQuote(kShanghai, 1, "600000", "浦发银行"),
                        const EngineSettings& settings = {})
        : TestRoad(stock.market, {MakeQuote(stock.market, 0, "000001", "指数"), stock}, settings),
          quote(stock) {
        alerts.InitShortAlerts();
        alerts.SetWriteFlag(true);
        quote.limitUp = 11000;
        quote.limitDown = 9000;
        Trade(10000);
        // Until now no quotes had come.
        clock.Advance(30'000);
    }

    // Gives the next quote a trade and a book around it, with nothing beyond the limits.
    void Prepare(uint32_t last, double shares = 100) {
        quote.last = last;
        quote.volume += shares;
        quote.amount += shares * last / 1000;
        quote.bids[0] = {last > 9000 ? last - 10 : 0, 100};
        quote.asks[0] = {last < 11000 ? last + 10 : 0, 100};
    }
    // Both give the texts of what the file gained.
    std::string Send() {
        const size_t before = File().size() / 32 * 32;
        Update(quote);
        return AlertTextsOf(File().substr(before));
    }
    std::string Trade(uint32_t last, double shares = 100) {
        Prepare(last, shares);
        return Send();
    }

    std::string Path() const { return context.files.PathOf(RealtimeFile::kAlerts); }
    std::string File() const { return ReadWhole(Path()); }

    platform::ManualClock clock{{2024, 3, 5, 10, 4, 37}};
    ShortAlerts& alerts = road.merge.shortAlerts;
    QuoteRecord quote;
};

}  // namespace transcoder
