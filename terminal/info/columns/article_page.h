// The page of one text: the news that the user chose, the bonds' interest, or what the menu of the
// information centre names.
#pragma once

#include "terminal/core/menus/page.h"
#include "terminal/info/viewer/article_pager.h"

namespace terminal {

struct Terminal;

class ArticlePage : public Page {
public:
    explicit ArticlePage(Terminal& terminal) : terminal_(terminal) {}

    void Enter(Entry entry) override;
    void ReadAgain() override;
    void HandleKey(Key key, std::string_view typed) override;
    void TurnPage() override { Turn(PageCommand::kNext); }
    void Draw(Due due) override;
    void Leave() override;
    std::string_view HelpTopic() const override { return "ARTICLES"; }

protected:
    struct Article {
        std::string title;
        ArticleSource text;
        // YYYYMMDD and HHMMSS; 0 for a text that isn't dated.
        uint32_t date = 0;
        uint32_t time = 0;
    };

    // The article that the window's code stands for.
    virtual Article FindArticle() const;

    Terminal& terminal_;

private:
    void Open();
    void Turn(PageCommand command);

    Article article_;
    ArticlePager pager_;
    bool isLarge_ = false;
};

}  // namespace terminal
