// The articles of a small index under two rows of tabs, right of the security's name. The chosen tab stays
// from one opening to the next while the index has it.
#pragma once

#include <string>
#include <vector>

#include "terminal/info/viewer/article_pager.h"

namespace terminal {

class TabPage {
public:
    TabPage(Painter& paint, const Session& session) : paint_(paint), session_(session) {}

    // Reads what is then to be drawn. An index that is missing or foreign has no tabs.
    void Open(const InfoViewLayout& layout, const std::string& indexPath);
    // Reads the article of the chosen tab unless it has it.
    void ReadAgain();
    bool IsEmpty() const { return tabs_.empty(); }
    // The cursor goes through the tabs, the pages are those of the tab's article.
    void RunInfoTabPage(const InfoViewEvent& event);
    void Draw();

private:
    struct Tab {
        std::string label;
        ArticleSource text;
    };

    void DrawTabs();
    void DrawLabel(int tab);

    Painter& paint_;
    const Session& session_;
    ArticlePager pager_;
    InfoViewLayout layout_ = kFullScreenLayout;
    std::vector<Tab> tabs_;
    int current_ = 0;
};

}  // namespace terminal
