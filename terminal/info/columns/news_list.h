// The page of a column of news: their titles, or the whole text of a column that has no index. The window's
// item is how many days the news lie back.
#pragma once

#include "terminal/core/menus/page.h"
#include "terminal/info/columns/news_columns.h"
#include "terminal/info/viewer/article_pager.h"

namespace terminal {

class NewsList : public Page {
public:
    explicit NewsList(Terminal& terminal) : terminal_(terminal) {}

    void Enter(Entry entry) override;
    void ReadAgain() override;
    bool TakeKey(Key key, std::string_view typed) override;
    void HandleKey(Key key, std::string_view typed) override;
    void TurnPage() override { Handle({.page = PageCommand::kNext}); }
    void Draw(Due due) override;
    std::string_view HelpTopic() const override { return "NEWSLIST"; }

private:
    void Open();
    bool HasTitles() const;
    void Handle(const InfoViewEvent& event);
    // Nothing happens when the column doesn't go back so far.
    void ShowDay(int daysBack);
    void DrawDay();

    Terminal& terminal_;
    NewsColumn column_;
    bool showsText_ = false;
    TitleList list_{terminal_};
    ArticlePager text_;
};

}  // namespace terminal
