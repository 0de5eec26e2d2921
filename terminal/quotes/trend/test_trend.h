// For tests: the layouts of the screens, and a trading day whose files keep up with its quotes.
#pragma once

#include "common/datatree/trend_file.h"
#include "terminal/core/tables/quote_figures.h"
#include "terminal/core/tables/test_ticks.h"
#include "terminal/info/viewer/test_news.h"
#include "terminal/quotes/test_scene.h"
#include "terminal/quotes/trend/trend_picture.h"

namespace terminal {

constexpr TrendLayout Tall(int left, int right) {
    return {TrendKind::kPlain, {left, 8, right, 431}, 134, {18, 14}, 431, {17, 10}};
}
constexpr TrendLayout WithThird(TrendKind kind, int right = 396) {
    return {kind, {68, 8, right, 431}, 116, {18, 12}, 310, {17, 5}, 321, {22, 5}};
}
constexpr TrendLayout Low(TrendKind kind, int left, int right) {
    return {kind, {left, 8, right, 310}, 116, {18, 12}, 310, {17, 5}};
}
constexpr TrendLayout BesideLevel2(TrendLayout layout) {
    layout.isBesideLevel2 = true;
    return layout;
}
constexpr TrendLayout kTall = Tall(68, 396);
constexpr TrendLayout kWide{TrendKind::kLeading, {68, 32, 578, 431}, 151, {17, 14}, 431, {16, 10}};
constexpr TrendLayout kSmall{
    TrendKind::kPlain, {515, 280, 635, 440}, 328, {16, 6}, 440, {16, 4}, 0, {}, false, false};

constexpr StockRef kEtf(kShanghai, common::kShanghaiFunds, 1);
constexpr StockRef kRepo(kShanghai, common::kLongDayCategory, 0);
constexpr StockRef kFuture(kFutures, 1, 0);
constexpr StockRef kHongKongShare(kHongKong, 1, 0);

class TrendTest : public TerminalTest {
protected:
    TrendTest() {
        MakeMarket(tables, kFutures, {{"期指"}, {"股指期货", {"IF2403 样本期货"}}});
        MakeMarket(tables, kHongKong, {{"港指", {"HSI 样本指数"}}, {"主板", {"00005 样本控股"}}});
        SetPeriods(kHongKong, 1, {2, {{570, 720}, {780, 960}}});
        for (const int market : {kShanghai, kShenzhen, kHongKong, kFutures})
            for (const MarketFile file : {MarketFile::kTrend, MarketFile::kTicks})
                PutFile(BuildMarketFilePath(market, file), "");
    }

    // In place of Shanghai's shares.
    void MakeRepoAndFund() {
        std::vector<MadeCategory> made(common::kShanghaiFunds + 1);
        made[0].securities = {"000001 上证指数"};
        made[kRepo.category].securities = {"204001 回购"};
        made[kEtf.category].securities = {"510050 样本ETF"};
        MakeMarket(tables, kShanghai, made);
        SetPeriods(kShanghai, kRepo.category, {2, {{570, 690}, {780, 930}}});
    }

    // The category is before its open afterwards.
    void SetPeriods(int market, int category, const common::TradingPeriods& periods) {
        QuoteTables::Categories categories;
        for (int i = 0; i < common::kCategoryCount; ++i) categories[i] = tables.Category(market, i);
        categories[category].periods = periods;
        categories[category].trendCount = common::TrendCount(periods);
        categories[category].trendIndex = -1;
        MarketDescriptor descriptor = tables.Market(market);
        descriptor.trendCount = categories[category].trendCount;
        const auto indexes = tables.Indexes(market);
        const auto stocks = tables.Stocks(market);
        tables.SetMarket(market, descriptor, categories, {indexes.begin(), indexes.end()},
                         {stocks.begin(), stocks.end()});
    }

    void SetMinute(StockRef stock, int minute) { tables.SetTrendIndex(stock.market, stock.category, minute); }

    // So many more shares at that price, with what the test has put into the quote's record and book.
    void Trade(StockRef stock, int minute, int32_t price, uint32_t shares) {
        SetMinute(stock, minute);
        Quote& quote = *tables.ChangeQuote(stock);
        quote.last = price;
        quote.high = std::max(quote.high, price);
        quote.low = quote.low == 0 ? price : std::min(quote.low, price);
        quote.volume += shares;
        quote.amount += static_cast<float>(shares / 1000.0 * price);
        quote.changed = kAllChanged;
        terminal.trades.NoteQuote(stock, static_cast<int16_t>(minute));
        WriteTrend(stock, minute);
        if (!stock.IsIndex()) WriteTick(stock, minute);
    }

    // On that day back, which gets a date of March. Only one security is kept of each day.
    void PutPastDay(StockRef stock, int back, uint32_t prevClose,
                    const std::map<int, common::TrendRecord>& points) {
        const int32_t date = terminal.side.backupDates[stock.market][back - 1] = kTestDate - back;
        const auto pathOf = [&](const char* name) {
            return DataPath("REALTIME\\") + MarketDirectory(stock.market) + std::to_string(date) + ".DAT\\" +
                   name + MarketExtension(stock.market);
        };
        common::NowRecord record{};
        SetText(record.code, tables.QuoteOf(stock).code);
        record.prevClose = prevClose;
        PutRecord(pathOf("RUKNOW"), 0, record);
        std::vector<common::TrendRecord> day(tables.Market(stock.market).trendCount);
        for (const auto& [position, point] : points) day[position] = point;
        PutFile(pathOf("RUKHIS"), common::TextOf(common::ArrayBytes(day)));
    }

    // All have one text of two pages.
    void PutMarks(StockRef stock, const std::vector<MadeNews>& marks) {
        const std::string path =
            BuildInfoMarkPath(stock.market, tables.QuoteOf(stock).code, InfoMarks::kOwn, session.infoRoot);
        std::vector<common::MessageIndexItem> items;
        for (MadeNews mark : marks) {
            mark.file = DataPath("ARTICLE.TXT");
            items.push_back(MakeNews(mark));
        }
        PutIndex(path, items);
        PutFile(DataPath("ARTICLE.TXT"), NumberedLines(12));
    }

    void PutStrip(StockRef stock) {
        PutFile(
            BuildInfoStripPath(stock.market, tables.QuoteOf(stock).code),
            "From=20240305\nTo=20240305\nColour=13\n1=一二三四五六七八九十\n2=甲\n3=子丑寅卯辰巳午未申酉\n");
    }

    // One pass of a screen.
    void Pass(TrendPicture& of, StockRef stock, const PanelCommand& command = {}, TrendDays days = {}) {
        if (stock.IsIndex())
            of.DrawIndexTrendPicture(command, stock, days);
        else
            of.DrawStockTrendPicture(command, stock, days);
        tables.EndPass();
    }

    void Show(const TrendLayout& layout, StockRef stock, TrendDays days = {}) {
        terminal.paint.ClearWorkArea();
        picture.SetLayout(layout);
        shown = stock;
        shownDays = days;
        Pass({.level = DrawLevel::kFull});
    }
    void Pass(const PanelCommand& command = {}) { Pass(picture, shown, command, shownDays); }
    void Move(CursorCommand cursor) { Pass({.cursor = cursor}); }

    // Lines joined by blanks.
    std::string Words(Rect area) {
        std::string text = screen.Text(area);
        std::ranges::replace(text, '\n', ' ');
        return text;
    }
    // Each thing that is looked for gets a colour of its own.
    void Highlight(Colour colour) { config.colours[static_cast<int>(colour)] = kHighlight; }
    // The first and the last row of the column that are highlighted; -1 when none is.
    std::pair<int, int> HighlightedRows(int x, int top, int bottom) {
        std::pair rows(-1, -1);
        for (int y = top; y <= bottom; ++y)
            if (screen.GetPicture().GetPixel({x, y}) == kHighlight)
                rows = {rows.first < 0 ? y : rows.first, y};
        return rows;
    }

    static constexpr int kHighlight = platform::kBrown;

    TrendPicture picture{terminal, kTall};
    StockRef shown;
    TrendDays shownDays;

private:
    template <class Tick>
    void AddTick(StockRef stock, int minute, Tick tick, std::vector<Tick>& ticks) {
        const Quote& quote = tables.QuoteOf(stock);
        tick.trendIndex = minute;
        tick.price = quote.last;
        tick.volume = quote.volume;
        tick.amount = quote.amount;
        ticks.push_back(tick);
        PutTickBlock(stock.market, stock.index, ticks);
    }

    void WriteTick(StockRef stock, int minute) {
        if (stock.market != kFutures) return AddTick(stock, minute, {}, ticks_[{stock.market, stock.index}]);
        common::FuturesTickRecord tick{};
        tick.openInterest = OpenInterest(tables.Slot(stock));
        AddTick(stock, minute, tick, futuresTicks_);
    }

    void WriteTrend(StockRef stock, int minute) {
        const std::string path = BuildMarketFilePath(stock.market, MarketFile::kTrend);
        const common::RealtimeLayout layout = LayoutOf(tables, stock.market);
        const Quote& quote = tables.QuoteOf(stock);
        const QuoteSlot& slot = tables.Slot(stock);
        common::TrendRecord point{};
        point.price = quote.last;
        point.volume = quote.volume;
        point.amount = quote.amount;
        if (stock.IsIndex()) {
            const common::NowIndexFigures figures = quote.record.index;
            point.bidVolume = figures.buyVolume;
            point.askVolume = figures.sellVolume;
            point.averageChange = figures.members.averageChange;
            point.riseStrength = figures.members.riseStrength;
            point.fallStrength = figures.members.fallStrength;
            point.advanceDeclineLine = figures.members.advanceDeclineLine;
            PutRecord(path, layout.IndexTrend(stock.index, minute), point);
        } else if (layout.HasSeries(stock.index)) {
            point.refValue = quote.record.stock.refValue;
            PutBytes(path, layout.SeriesTrend(stock.index, minute),
                     common::RecordText(point).substr(0, common::kSeriesTrendSize));
        } else if (stock.market != kFutures) {
            PutRecord(path, layout.StockTrend(stock.index, minute),
                      common::StockTrendRecord{point.price, slot.bids[0].volume, slot.asks[0].volume});
        }
    }

    std::map<std::pair<int, int>, std::vector<common::TickRecord>> ticks_;
    std::vector<common::FuturesTickRecord> futuresTicks_;
};

}  // namespace terminal
