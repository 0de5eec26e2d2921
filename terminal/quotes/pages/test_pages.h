// For tests: a terminal whose only screens are the quote pages.
#pragma once

#include "terminal/core/tables/test_lists.h"
#include "terminal/quotes/pages/quote_pages.h"
#include "terminal/quotes/test_scene.h"

namespace terminal {

class PagesTest : public KeysTest {
protected:
    static constexpr ScreenCode kGivenListCode = 0x02FF0000;
    static constexpr int kOwnList = CustomListNumber(kSelfSelectedKind, 0);

    PagesTest() {
        SetScreens({{ScreenId::kQuotePages, Make<QuotePages>, {QuotePages::ListKindOf}},
                    {ScreenId::kRealtime, Make<EmptyPage>}});
        terminal.customLists.Reload(kSelfSelectedKind);
        Start(kTopMenuCode);
    }

    // Without a way back.
    void Open(int list, LayoutIndex layout = LayoutIndex::kList) {
        // The page that is left saves its own layout.
        Start(kTopMenuCode);
        config.windows[0].layout = static_cast<uint8_t>(layout);
        JumpToList(terminal, kGivenListCode, list);
        Pass(kNoKey);
    }
    int ListOf(int market, int category) { return terminal.lists.ListOfCategory({market, category}).value(); }

    // Shanghai's A shares become "600000 N0" and those after it.
    void MakeShares(int count) {
        MakeMarket(tables, kShanghai,
                   {{"上证指数", {"000001 上证指数"}}, {"上证Ａ股", NumberedSecurities(600000, count)}});
    }

    // What stands in the area, a line for each row, with single blanks between the words.
    std::string Words(Rect area) {
        std::string words = screen.Text(area);
        const auto repeated = std::ranges::unique(words, [](char a, char b) { return a == ' ' && b == ' '; });
        words.erase(repeated.begin(), repeated.end());
        return words;
    }
    std::string Header() { return Words({1, 1, 638, 19}); }
    // In the small font.
    static Rect RowArea(int row, int left = 3, int right = 636) {
        return {left, 24 + 18 * row, right, 39 + 18 * row};
    }
    std::string Names() { return Words({3, 24, 66, 442}); }
    const std::string& CursorName() { return tables.QuoteOf(context.stock).name; }
    int Pixel(Point at) { return screen.GetPicture().GetPixel(at); }
    int ColourOf(Colour colour) { return terminal.paint.ColourOf(colour); }
};

}  // namespace terminal
