// Leads the window through its pages: the menus, what the user chooses on the way, and the screens.
#pragma once

#include <map>
#include <vector>

#include "terminal/core/menus/menus.h"
#include "terminal/core/menus/screen_table.h"
#include "terminal/core/menus/stock_picker.h"
#include "terminal/core/paged_list.h"

namespace terminal {

class Dispatcher {
public:
    explicit Dispatcher(Terminal& terminal);

    void SetScreens(std::vector<ScreenEntry> screens);

    // One pass of the page, with the context's key. A move that it notes, or that was noted before, is
    // carried out at once: what is drawn is the new page.
    void RunPage();

    // Has the page drawn anew at the end of this pass.
    void DrawAnew() { due_ = Due::kAll; }
    // The user is still choosing what the screen needs.
    bool IsChoosing() const { return way_.size() > 1; }
    std::string_view HelpTopic() const { return way_.empty() ? "" : way_.back()->HelpTopic(); }

private:
    void HandleKey();
    // What happens without a key.
    void Advance();
    void ReadAgain();
    bool IsDiskBack();
    // What the user has changed at another terminal, or was saved late.
    void FollowOwnFiles();
    void Draw(Due due);
    void ChangePage();
    std::vector<Page*> WayTo(const ScreenEntry& screen, Entry entry);
    const ScreenEntry* FindEntry();
    Page& PageOf(const ScreenEntry& screen);
    void EnterPage();
    void EnterNext();
    void TakeSelection(const Selection& selection);

    Terminal& terminal_;
    std::vector<ScreenEntry> screens_;
    // Those that were visited.
    std::map<ScreenId, std::unique_ptr<Page>> pages_;

    Menus menus_;
    ListSelector listSelector_;
    StockPicker stockPicker_;

    // The page that is shown, and before it those that follow behind a choice.
    std::vector<Page*> way_;
    Entry entry_ = Entry::kMenus;
    Due due_ = Due::kAll;
    IntervalTimer turnTimer_;
    // The page lacks what couldn't be read. That is read again until it has all.
    bool isIncomplete_ = false;
    IntervalTimer retryTimer_;
    IntervalTimer ownFilesTimer_;
    bool hasToFollow_ = false;
    bool hasDiskComeBack_ = false;
    IntervalTimer comeBackTimer_;
};

}  // namespace terminal
