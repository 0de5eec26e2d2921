// For tests: a terminal with the financial list and the sector analysis. Every other screen is the plain
// page, which knows the way back.
#pragma once

#include "terminal/core/draw/test_pixels.h"
#include "terminal/core/tables/test_lists.h"
#include "terminal/quotes/pages/financial_list.h"
#include "terminal/quotes/pages/sector_analysis.h"
#include "terminal/quotes/test_scene.h"

namespace terminal {

class FigureListTest : public KeysTest {
protected:
    FigureListTest() {
        SetScreens({{ScreenId::kFinancialList, Make<FinancialList>, {[](ScreenCode code) {
                         return kListsOfItems[ItemOf(code, 1)];
                     }}},
                    {ScreenId::kSectorAnalysis, Make<SectorAnalysis>, {[](ScreenCode) {
                         return std::optional(SelectorKind::kBlockGroups);
                     }}}});
    }

    void StartByMenu(ScreenCode code) {
        Start(ParentScreenCode(code));
        GoToScreen(terminal, code);
        Pass(kNoKey);
    }

    // As "[name]\n0,600000\n".
    void PutLists(int kind, const std::string& text) {
        PutFile(BuildBlockFilePath(kind, session.user, session.infoRoot), text);
        terminal.customLists.Reload(kind);
    }

    Rect RowArea(int row, int right = kWorkArea.right) const {
        const int y = firstRowY + 18 * row;
        return {1, y, right, y + 15};
    }
    std::string Head() { return screen.Text({1, 1, kWorkArea.right, 19}); }
    std::string Title() { return screen.Text({1, 1, 68, 19}); }
    // With single blanks.
    std::string Row(int row) {
        std::string text = screen.Text(RowArea(row));
        const auto surplus = std::ranges::unique(text, [](char a, char b) { return a == ' ' && b == ' '; });
        text.erase(surplus.begin(), surplus.end());
        return text;
    }
    std::string Name(int row) { return screen.Text(RowArea(row, 67)); }

    // The names of all rows that have a box, so that one left standing shows.
    std::string Boxed() {
        std::string names;
        for (int row = 0; row < 23; ++row)
            if (PixelsAt(screen.GetPicture(), {2, RowArea(row).top + 6}, 1) != "0")
                names += "[" + Name(row) + "]";
        return names;
    }

    bool Stands(std::string_view text, Point at, Ink ink) {
        return std::ranges::any_of(screen.GetPicture().ReadTexts(), [&](const platform::ShownText& shown) {
            return shown.text == text && shown.at == at && shown.colour == terminal.paint.ColourOf(ink);
        });
    }

    // Whether the pass behind so many seconds draws.
    bool DrawsAfter(int seconds) {
        clock.Advance(seconds * 1000);
        screen.Shown().TakeChanged();
        Pass(kNoKey);
        return screen.Shown().TakeChanged().has_value();
    }

    int firstRowY = 24;

private:
    // By the items of the menu.
    static constexpr std::optional<SelectorKind> kListsOfItems[] = {
        {}, SelectorKind::kOwnLists, SelectorKind::kCategories, SelectorKind::kBlocks, {}};
};

}  // namespace terminal
