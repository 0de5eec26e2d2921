// For tests: securities of the kinds that the quote panels tell apart, and a panel's rows as they read.
#pragma once

#include <cstring>
#include <map>

#include "terminal/quotes/test_scene.h"

namespace terminal {

// Makes the market anew with one security in each category. The one asked for has the quote of the bank.
inline StockRef TradeKind(QuoteTables& tables, int market, int category) {
    MakeMainland(tables);
    QuoteSlot traded = TradeBank(tables);
    std::vector<MadeCategory> made;
    for (int i = 0; i < common::kCategoryCount; ++i)
        made.push_back({"类别", {common::Format("7000%02d 品种%d", i, i)}});
    MakeMarket(tables, market, made);

    const StockRef stock(market, category, tables.Category(market, category).first);
    QuoteSlot& slot = *tables.ChangeSlot(stock);
    traded.code = slot.code;
    traded.name = slot.name;
    slot = traded;
    return stock;
}

inline void SetOpenInterest(QuoteSlot& slot, uint32_t interest) {
    slot.record.newsFlag = static_cast<uint16_t>(interest);
    slot.record.peRatio = static_cast<uint16_t>(interest >> 16);
}

// 12345 lots traded on both sides, 9000 open after 8000, settled at 10.10.
inline StockRef TradeFuture(Terminal& terminal) {
    const StockRef future = TradeKind(terminal.tables, kFutures, 1);
    QuoteSlot& slot = *terminal.tables.ChangeSlot(future);
    SetOpenInterest(slot, 900'000);
    slot.base.netAssets = 800'000;
    const int32_t settlement = 10100;
    std::memcpy(slot.record.name + 4, &settlement, sizeof(settlement));
    terminal.side.volumeDivisors.fill(2);
    return future;
}

class QuotePanelTest : public TerminalTest {
protected:
    using Rows = std::vector<std::string>;

    // With a blank between texts of different colours, also where they touch or one stands a pixel lower.
    Rows RowsIn(Rect area) {
        std::vector<std::map<int, std::string>> textsByX;
        int y = 0;
        for (const platform::ShownText& text : screen.GetPicture().ReadTexts(area)) {
            if (textsByX.empty() || text.at.y > y + 1) textsByX.emplace_back();
            y = text.at.y;
            textsByX.back()[text.at.x] = text.text;
        }
        Rows rows;
        for (const auto& texts : textsByX) {
            std::string& row = rows.emplace_back();
            for (const auto& [x, text] : texts) row += (row.empty() ? "" : " ") + text;
        }
        return rows;
    }

    // The row of the upper panel, or of the index box, that begins there.
    std::string RowAt(int y) {
        const Rows rows = RowsIn({455, y + 4, 637, y + 12});
        return rows.empty() ? "" : rows.front();
    }

    // Whether anything at all was drawn by it.
    bool Draws(const std::function<void()>& pass) {
        tables.EndPass();
        screen.Shown().TakeChanged();
        pass();
        return screen.Shown().TakeChanged().has_value();
    }

    static PanelCommand At(DrawLevel level) { return {.level = level}; }
};

}  // namespace terminal
