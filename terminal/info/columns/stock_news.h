// The news about the window's security: their titles under tabs, and below them the text of the one at the
// cursor.
#pragma once

#include "terminal/core/menus/page.h"
#include "terminal/core/terminal.h"
#include "terminal/info/viewer/article_pager.h"
#include "terminal/info/viewer/title_list.h"

namespace terminal {

// The window's item tells the tab: 1 has the older news, 2 to 4 the recent ones, and from 5 on come the
// provider's own.
constexpr ScreenCode kStockNewsCode = 0x540A0000;

// Leads the window there, to one of the recent news that the security's picture marks.
void OpenNewsOfMark(Terminal& terminal, const MessageIndexItem& mark);

class StockNews : public Page {
public:
    explicit StockNews(Terminal& terminal) : terminal_(terminal) {}

    void Enter(Entry entry) override;
    void ReadAgain() override;
    void HandleKey(Key key, std::string_view typed) override;
    void TurnPage() override { Handle({.page = PageCommand::kNext}); }
    void Draw(Due due) override;
    std::string_view HelpTopic() const override { return "NEWSTABS"; }

private:
    struct Tab {
        std::string name;
        TitleSource titles;
        // The window's item while it is shown.
        int item = 0;
    };

    std::vector<Tab> FindTabs() const;
    int CurrentTab() const;
    void OpenTab(int tab);
    void Handle(const InfoViewEvent& event);
    void OpenPreview();
    void DrawHead();
    void DrawColumnTab(int tab);

    Terminal& terminal_;
    std::vector<Tab> tabs_;
    TitleList list_{terminal_};
    ArticlePager preview_;
};

}  // namespace terminal
