// The grid in which the user chooses a security of the window's list. On the way to a screen the dispatcher
// shows it as a page: the window has the security then.
#pragma once

#include <functional>
#include <vector>

#include "platform/screen/picture.h"
#include "terminal/core/menus/page.h"

namespace terminal {

// Pages of names, row by row. Places count from 0 through all pages.
struct StockGrid {
    static constexpr int kColumns = 8;
    static constexpr int kRows = 14;
    static constexpr int kPageCells = kColumns * kRows;

    static int PageStart(int place) { return place / kPageCells * kPageCells; }
    // Where the name stands; the cursor's frame lies around it.
    static platform::Rect Cell(int place);
    // The arrows go round within the page; PgUp and PgDn stop at the ends.
    static int Moved(int place, int count, Key key);
};

class StockPicker : public Page {
public:
    StockPicker(Terminal& terminal, std::function<void()> chosen)
        : terminal_(terminal), chosen_(std::move(chosen)) {}

    void Enter(Entry entry) override;
    // An index, and whatever a search has found, leads the window to the screen that suits it. From an empty
    // list Enter leads back.
    void HandleKey(Key key, std::string_view typed) override;
    void Draw(Due due) override;
    std::string_view HelpTopic() const override { return "SELSTOCK"; }

private:
    void Take(StockRef stock);
    void MoveCursor(int to);
    void DrawPage();
    void DrawFrame(bool highlighted);

    Terminal& terminal_;
    const std::function<void()> chosen_;
    std::vector<StockRef> stocks_;
    int cursor_ = 0;
};

}  // namespace terminal
